#include "app/config/events/collection_config.h"
#include "app/config/game_config.h"
#include "app/store/player_currency.h"
#include "core/events/global_event.h"
#include "events/shops/mine_event.h"
#include "tests/support/block_test.h"
#include "tests/support/player_test.h"

namespace {

constexpr std::int64_t wednesday = 1736899200;

// What ships, on a Wednesday. The mine wants 10, 20 and 40 blue pieces.
class MineEventTest : public PlayerTest {
protected:
    MineEventTest() {
        engine::Time->SetZone("UTC");
        GoTo(0, 10);
        PlayerState::SetMaxLevelCompleted(15);
        ComeIn();
    }
    static void GoTo(int day, int hour) {
        engine::Time->SetWallTime((wednesday + day * 86400 + hour * 3600) * 1000);
    }
    void ComeIn() {
        auto& events = ServiceManager::SocialEventsManager();
        events.LoadData();
        events.InitScheduledEvents();
        GlobalEvent->Tick.Invoke();
        mine = ReziRivOruruzoEvent::instance();
    }
    static void Collect(int pieces, const char* kind = "blue") {
        GlobalEvent->StartLevel.Invoke(LevelLocation::MAIN);
        for (int i = 0; i < pieces; i++) GlobalEvent->CollectPiece.Invoke(NewBlock(kind), "Lion");
    }
    static void Win() { GlobalEvent->MovesLeftInLevel.Invoke("Lion", 3); }
    engine::Ref<ReziRivOruruzoEvent> mine;
};

TEST_F(MineEventTest, FindsOfWonLevelsLowerThePrice) {
    ASSERT_TRUE(mine && mine->IsActive());
    EXPECT_EQ(mine->GetActiveColorForEvent(), BlockColors::BLUE);
    Collect(30);
    GlobalEvent->LevelLost.Invoke();
    EXPECT_EQ(mine->GetDiscount(), 0);
    Collect(5, "red");
    Collect(25);
    EXPECT_EQ(mine->GetDiscount(), 0) << "before the win";
    Win();
    EXPECT_EQ(mine->GetDiscount(), 0.5f);
    Restart();
    GoTo(0, 12);
    ComeIn();
    EXPECT_EQ(mine->GetDiscount(), 0.5f);
    Collect(30);
    Win();
    EXPECT_EQ(mine->NumCollected, 40);
    EXPECT_EQ(mine->GetDiscount(), 1);
}

TEST_F(MineEventTest, ItClosesAtMidnightAndBeginsAnewOnSaturday) {
    Collect(25);
    Win();
    GoTo(1, 0);
    GlobalEvent->Tick.Invoke();
    EXPECT_FALSE(mine->IsActive());
    GoTo(3, 0);
    GlobalEvent->Tick.Invoke();
    EXPECT_TRUE(mine->IsActive());
    EXPECT_EQ(mine->GetDiscount(), 0);
    mine->CollectReward();
    GlobalEvent->Tick.Invoke();
    EXPECT_FALSE(mine->IsActive()) << "once a day";
}
}
