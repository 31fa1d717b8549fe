/*
 * Switches a screen's three sets of objects by difficulty: HARD and SUPERHARD each turn on their
 * own set and turn ItemsToTurnOff off, while EASY leaves the scene as it was set up.
 */
#include "board/screens/hard_mode_assets.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "core/util/objects.h"

static const Register<HardModeAssets> registered("HardModeAssets");

void HardModeAssets::Describe(Fields& fields) {
    ENGINE_FIELDS(ItemsToTurnOff, HardModeItems, SuperHardModeItems, ManualInit);
}

void HardModeAssets::OnCreated() {
    if (!ManualInit) InitHardMode();
}

void HardModeAssets::InitHardMode() {
    auto& level = GameManager->CurrentLevel;
    // With no current level this counts as EASY, so nothing is switched.
    InitWithDifficulty(level ? level->Difficulty : LevelDifficulty::EASY);
}

void HardModeAssets::InitWithDifficulty(LevelDifficulty difficulty) {
    if (difficulty == LevelDifficulty::EASY) return;
    auto set = [](auto& items, bool active) {
        for (auto& item : items) CGUtil::SetActive(item, active);
    };
    if (difficulty == LevelDifficulty::HARD) set(HardModeItems, true);
    if (difficulty == LevelDifficulty::SUPERHARD) set(SuperHardModeItems, true);
    set(ItemsToTurnOff, false);
}
