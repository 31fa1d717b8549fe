#include "app/player/story_progress.h"
#include "app/store/player_currency.h"
#include "progression/rewards_menu.h"
#include "story/story_util.h"
#include "tests/support/game_test.h"
#include "ui/transition_manager.h"
#include "world/world_manager.h"

namespace {

class ChapterEndTest : public GameTest {};

// The reward is shown and given, the next chapter opens, and the world is the player's again.
TEST_F(ChapterEndTest, TheNextChapterFollows) {
    ReachWorld();
    ASSERT_TRUE(engine::RunUntil([] { return GameManager->IsWorldIdle(); }, 10));
    for (auto* task : StoryUtil::CurrentGraph()->GetAllTasks()) {
        task->SetComplete();
        while (auto* story = task->GetNextStory()) story->SetComplete();
    }
    int coins = PlayerState::GetCoinCurrency();
    GameManager->CurrentWorld->Story.PushIdleEvent(NodeEventType::EVENT_RESUME);
    ASSERT_TRUE(engine::RunUntil([] { return bool(engine::FindComponent<RewardsMenu>()); }, 5));
    EXPECT_EQ(StoryUtil::GetPlayerChapter(), 1);
    auto tap = [] {
        if (auto menu = engine::FindComponent<RewardsMenu>()) menu->Tap();
        engine::RunSeconds(1);
        return !engine::FindComponent<RewardsMenu>();
    };
    for (int taps = 0; taps < 20 && !tap(); taps++) {
    }
    auto isThePlayers = [] { return GameManager->IsWorldIdle() && GameManager->HUDState() == HUDState::ALL; };
    EXPECT_TRUE(engine::RunUntil(isThePlayers, 30)) << "after the opening story of the new chapter";
    EXPECT_EQ(StoryUtil::GetPlayerChapter(), 2);
    EXPECT_EQ(PlayerState::GetCoinCurrency(), coins + 100);
    EXPECT_EQ(StoryUtil::GetCurrentTask()->TaskId, "ch2_bridge");
    EXPECT_FALSE(TransitionManager::HasTransition());
}
}
