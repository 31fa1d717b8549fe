#include "core/events/global_event.h"
#include "events/progression/progression_event.h"
#include "services/social/social_events_manager.h"
#include "tests/support/screens_test.h"

namespace {

// Live events as players meet them, with what ships.
class EventScreensTest : public ScreensTest {
protected:
    EventScreensTest() { HasEvents = true; }

    // In the quiet world of a player who has won so many levels.
    void ComeIn(int won) {
        ReachWorld();
        PlayerState::SetMaxLevelCompleted(won);
        ASSERT_TRUE(engine::RunUntil([] { return GameManager->IsWorldIdle(); }));
        ServiceManager::SocialEventsManager().InitScheduledEvents();
    }
    static void Win() { GlobalEvent->MovesLeftInLevel.Invoke("Lion", 3); }
};

// Four wins bring four gifts, and then the event is over for good.
TEST_F(EventScreensTest, TheHarvestIntroducesItselfPaysStageByStageAndEnds) {
    ComeIn(6);
    constexpr auto menu = "ProgressionEventMenu";
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(menu); }, 3));
    engine::RunSeconds(1);
    Take("Harvest");
    Press(menu, "Close");
    for (int i = 0; i < 4; i++) {
        ASSERT_TRUE(engine::RunUntil([] { return GameManager->IsWorldIdle(); }, 5));
        Win();
        if (i == 2) {
            ProgressionEvent::instance()->Tapped();
            engine::RunSeconds(1);
            Take("HarvestLater");
            Press(menu, "Close");
        }
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen("RewardsMenu"); }, 5)) << i;
        EXPECT_EQ(ProgressionEvent::instance() == nullptr, i == 3);
        while (IsOpen("RewardsMenu")) {
            if (auto rewards = MenuManager->GetMenu("RewardsMenu")) rewards->Send("Tap");
            engine::RunSeconds(1);
        }
    }
    EXPECT_EQ(PlayerState::GetInt("progression_event.r"), 4);
    ServiceManager::SocialEventsManager().InitScheduledEvents();
    engine::RunSeconds(3);
    EXPECT_FALSE(IsOpen(menu));
}
}
