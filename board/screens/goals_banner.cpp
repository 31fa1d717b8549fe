#include "board/screens/goals_banner.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "board/screens/goal_row.h"
#include "board/view/board_startup_manager.h"
#include "engine/animation/animator.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"

static const Register<GoalsBanner> registered("GoalsBanner");

void GoalsBanner::Describe(Fields& fields) { fields("GoalPrefab", GoalPrefab); }

void GoalsBanner::OnStart() {
    constexpr float seconds = 1.8f;
    if (GameManager->CurrentLevel) FillGoalRow(GoalPrefab, *GameManager->CurrentLevel);
    if (auto animator = Object().FindBelow<engine::Animator>()) animator->Play("GoalsBannerDefault");
    After(seconds, [this] { MenuManager->PopMenu(&Object(), 0); });
    SoundManager::PlaySFX("objective_banner_in", 0.2f, &Object());
}

void GoalsBanner::OnDestroyed() {
    if (BoardStartupManager::GetState() == BoardStartupState::GOALS_BANNER) BoardStartupManager::AdvanceState();
}
