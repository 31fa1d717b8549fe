#include "board/screens/goals_banner.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "board/view/block_view.h"
#include "board/view/board_startup_manager.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"

static const Register<GoalsBanner> registered("GoalsBanner");

void GoalsBanner::Describe(Fields& fields) { fields("GoalPrefab", GoalPrefab); }

void GoalsBanner::OnStart() {
    constexpr float seconds = 1.8f;
    if (GameManager->CurrentLevel && GoalPrefab) {
        for (auto& goal : GameManager->CurrentLevel->Goals)
            AddGoal(BlockView::GetSpriteFromBlockTypeAndColor(goal.BlockType, goal.Color), std::to_string(goal.Value));
        engine::Destroy(&GoalPrefab->Object());
    }
    After(seconds, [this] { MenuManager->PopMenu(&Object(), 0); });
    SoundManager::PlaySFX("objective_banner_in", 0.2f);
}

void GoalsBanner::AddGoal(const std::shared_ptr<engine::Picture>& picture, const std::string& text) {
    auto goal = engine::Copy(&GoalPrefab->Object(), GoalPrefab->Object().Parent());
    goal->SetActive(true);
    goal->Find<engine::Image>()->SetPicture(picture);
    if (auto label = goal->FindBelow<engine::Label>()) CGUtil::SetText(label, text);
}

void GoalsBanner::OnDestroyed() {
    if (BoardStartupManager::GetState() == BoardStartupState::GOALS_BANNER) BoardStartupManager::AdvanceState();
}
