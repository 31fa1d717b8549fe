#include "core/events/global_event.h"
#include "events/progression/lost_lore_event.h"
#include "services/social/social_events_manager.h"
#include "tests/support/screens_test.h"
#include <set>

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

// Each menu introduces itself on its day. On Mondays there are two.
TEST_F(EventScreensTest, EachDayHasItsMenus) {
    constexpr std::int64_t monday = 1736762400, day = 86400; // at ten in the morning
    engine::Time->SetZone("UTC");
    engine::Time->SetWallTime(monday * 1000);
    ComeIn(18);
    PlayerState::SetValue("progression_event.c", true);
    std::set<std::string> seen;
    for (int i = 0; i < 2; i++) {
        engine::Time->SetWallTime((monday + i * day) * 1000);
        ServiceManager::SocialEventsManager().InitScheduledEvents();
        engine::RunSeconds(2);
        while (auto menu = MenuManager->TopActiveMenu()) {
            std::string name(menu->Name());
            name = name.substr(0, name.find('('));
            if (!name.ends_with("EventMenu") && !name.ends_with("EventPopup")) break;
            if (seen.insert(name).second) Take(name);
            MenuManager->PopMenu(menu);
            engine::RunSeconds(2);
        }
    }
    Take("EventBadges");
    EXPECT_EQ(seen, (std::set<std::string>{"FirstWinEventMenu", "WinStreakEventMenu", "LostLoreEventPopup",
                                           "SlowAndSteadyEventMenu"}));
    LostLoreEvent::instance()->SetPlayerWins(4);
    LostLoreEvent::instance()->Tapped();
    engine::RunSeconds(1);
    Take("LostLoreEventMenu");
}
}
