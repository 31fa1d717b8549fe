#include "board/screens/pregame_menu_controller.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/player/player_state.h"
#include "app/store/inventory_boosters.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "core/util/text.h"
#include "engine/animation/animator.h"
#include "engine/render/text/label.h"
#include "services/sound_manager.h"
#include "story/board_steps.h"
#include "story/flow_steps.h"
#include "story/transition_steps.h"
#include "ui/menu_manager.h"

static const Register<PregameMenuController> registered("PregameMenuController");

void PregameMenuController::Describe(Fields& fields) {
    fields("MainAnim", MainAnim);
    fields("LevelLabel", LevelLabel);
    fields("GametypeDesc", GametypeDesc);
    fields("PlayButtonPressed", &PregameMenuController::PlayButtonPressed);
    fields("CloseMenu", &PregameMenuController::CloseMenu);
}

void PregameMenuController::Init(std::shared_ptr<CurrentLevel> level, bool, bool isRetry) {
    _level = std::move(level);
    _isRetryMenu = isRetry;
    std::string number = _level ? std::to_string(_level->Num) : "";
    if (number.size() == 1) number = "0" + number;
    CGUtil::SetText(LevelLabel, Localizer::Key("level_title_v0", {number}));
    if (_isRetryMenu) CGUtil::SetText(GametypeDesc, Localizer::Key("retry_desc"));
}

void PregameMenuController::PlayButtonPressed() {
    if (std::exchange(_isPlayPressed, true)) return;
    SoundManager::PlaySFX("pre_game_play_button");
    InventoryManager::ResetPregameUsage();
    auto world = GameManager->WorldFSM;
    if (!world) return;
    world->Chain(std::make_shared<ActionTransitionIntro>(TransitionType::LEAVES));
    world->Chain(std::make_shared<ActionPopMenu>(&Object(), 0));
    if (_isRetryMenu) {
        GameManager->ClearActions();
        GameManager->ShutdownBoard(false);
        GameManager->IsReplay = true;
        GameManager->PushState(std::make_shared<ActionLoadBoardLevel>());
    } else {
        PlayerState::SetValue("tracking.ConsecRealLosses", 0);
        if (GameManager->GetWorldStateName() != "StateBoard") world->Chain(std::make_shared<StateBoard>());
    }
    world->PushChain();
    PlayPressedEvent.Invoke();
}

void PregameMenuController::CloseMenu() {
    SoundManager::PlaySFX("popup_close");
    if (MainAnim) MainAnim->Play("Outro");
    MenuManager->PopMenu(&Object(), 0.3f);
}
