/*
 * Shows a level's goals for a fixed time, with a medal if a live event offers one, and then closes
 * itself. OnStart fills the row and lets the answer of ShowMedal decide on the animation and the
 * time on screen. OnDestroyed then moves the start of the board on to its next state.
 */
#include "board/screens/goals_banner.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "board/level/board_util.h"
#include "board/level/goal_tracker_model.h"
#include "board/level/in_game_model.h"
#include "board/level/level_definition.h"
#include "board/screens/goal_row.h"
#include "board/view/board_startup_manager.h"
#include "engine/animation/animator.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "services/service_manager.h"
#include "services/social/social_events_manager.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"
#include "ui/text_fixer.h"

static const Register<GoalsBanner> registered("GoalsBanner");

void GoalsBanner::Describe(Fields& fields) {
    ENGINE_FIELDS(GoalPrefab, FirstWinBanner, MedalSprite, MedalText, AmountText);
}

// False means no medal or a missing part of the screen; in the second case nothing is touched.
bool GoalsBanner::ShowMedal() {
    if (!FirstWinBanner || !MedalSprite || !MedalText || !AmountText) return false;
    auto medal = ServiceManager::SocialEventsManager().GetLevelMedal();
    FirstWinBanner->SetActive(bool(medal));
    if (!medal) return false;
    MedalSprite->SetPicture(medal->Sprite);
    FixedText(MedalText, medal->Text);
    AmountText->SetText(std::to_string(medal->Amount));
    // An amount of 0 hides only the number; the medal and its text stay.
    AmountText->Object().SetActive(medal->Amount > 0);
    return true;
}

void GoalsBanner::OnStart() {
    constexpr float seconds = 1.8f, withMedal = 3;
    if (auto& level = GameManager->CurrentLevel) {
        FillGoalRow(GoalPrefab, level->LevelType, level->Goals);
    } else if (auto* tried = BoardUtil::InGameModel()) {
        // Levels that their makers try have no place in the game.
        std::vector<Goal> goals;
        for (auto& tracker : tried->GoalTrackers) goals.push_back(tracker->MyGoal);
        FillGoalRow(GoalPrefab, tried->MyLevelDefinition->GetLevelType(), goals);
    }
    bool hasMedal = ShowMedal();
    if (auto animator = hasMedal ? nullptr : Object().FindBelow<engine::Animator>())
        animator->Play("GoalsBannerDefault");
    // The banner stays 3 seconds with a medal and 1.8 without.
    After(hasMedal ? withMedal : seconds, [this] { MenuManager->PopMenu(&Object(), 0); });
    SoundManager::PlaySFX("objective_banner_in", 0.2f, &Object());
}

void GoalsBanner::OnDestroyed() {
    // The test keeps a banner that goes in another state from skipping a step of the start.
    if (BoardStartupManager::GetState() == BoardStartupState::GOALS_BANNER) BoardStartupManager::AdvanceState();
}
