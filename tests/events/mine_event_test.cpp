/*
 * Checks a shop that opens on Wednesdays and Saturdays and gets cheaper with the blue pieces of
 * won levels. MineEventTest drives the event through GlobalEvent: StartLevel, CollectPiece and
 * MovesLeftInLevel stand for a played level, and Tick lets the event notice that the clock has
 * moved. MineShopTest goes through the real menus instead. Much of it is about time, such as
 * midnight, a wrong clock, a restart or a second device, and about goods that are earned but not
 * yet taken.
 */
#include "app/config/events/collection_config.h"
#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "app/game/game_manager.h"
#include "app/store/player_currency.h"
#include "board/model/block_model.h"
#include "board/view/board_startup_manager.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "events/mine_event.h"
#include "events/steps/event_steps.h"
#include "gs/data/data.h"
#include "services/notifications/notice_stand_in.h"
#include "tests/support/player_test.h"
#include "tests/support/screens_test.h"

namespace {

// Midnight in UTC, in seconds. It is 20103 whole days after the epoch, which was a Thursday, and
// 20103 leaves 6 when divided by 7, so the day is a Wednesday. Counted from here, day 1 is
// Thursday, day 3 Saturday and day 4 Sunday.
constexpr std::int64_t wednesday = 1736899200;

// These goals give a discount of a quarter from 10 pieces, a half from 20 and the full price from
// 40.
static void WantFewPieces() { GameConfig::instance().Events->Mine.Bundles.at(0).ProgressTiers = {10, 20, 40}; }

// What ships, on a Wednesday, with less to find.
class MineEventTest : public PlayerTest {
protected:
    MineEventTest() {
        // The shop opens and closes at local midnight, so the zone has to be fixed or the results
        // would depend on the machine.
        engine::Time->SetZone("UTC");
        GoTo(0, 10);
        PlayerState::SetMaxLevelCompleted(15);
        ComeIn();
    }
    static void GoTo(int day, int hour) { engine::Time->SetWallTime((wednesday + day * 86400 + hour * 3600) * 1000); }
    // Sets the goals before the events are loaded, and ticks once so that the event can open for
    // the current time. Tests call it again after a Restart, which also renews the reference in
    // mine.
    void ComeIn() {
        WantFewPieces();
        auto& events = ServiceManager::SocialEventsManager();
        events.LoadData();
        events.InitScheduledEvents();
        GlobalEvent->Tick.Invoke();
        mine = MineEvent::instance();
    }
    // Begins a new level each time, so finds of an earlier level that was not won are gone.
    // Collect(0) just begins a level.
    static void Collect(int pieces, BlockColors color = BlockColors::BLUE) {
        GlobalEvent->StartLevel.Invoke(LevelLocation::MAIN);
        auto piece = std::make_shared<BlockModel>(color, BlockTypes::MATCH);
        for (int i = 0; i < pieces; i++) GlobalEvent->CollectPiece.Invoke(piece, "Lion");
    }
    static void Win() { GlobalEvent->MovesLeftInLevel.Invoke("Lion", 3); }
    engine::Ref<MineEvent> mine;
};

TEST_F(MineEventTest, FindsOfWonLevelsLowerThePrice) {
    ASSERT_TRUE(mine && mine->IsActive());
    EXPECT_EQ(mine->GetActiveColorForEvent(), BlockColors::BLUE);
    Collect(30);
    GlobalEvent->LevelLost.Invoke();
    EXPECT_EQ(mine->GetDiscount(), 0);
    Collect(5, BlockColors::RED);
    // The red pieces and the 30 of the lost level must not count: 25 blue ones are left, which is
    // past 20 but short of 40.
    Collect(25);
    EXPECT_EQ(mine->GetDiscount(), 0) << "before the win";
    Win();
    // Quarters, halves and one are exact as floats, so EXPECT_EQ can compare them.
    EXPECT_EQ(mine->GetDiscount(), 0.5f);
    Restart();
    GoTo(0, 12);
    ComeIn();
    EXPECT_EQ(mine->GetDiscount(), 0.5f);
    Collect(30);
    Win();
    // 25 and 30 would be 55, but the count stops at the last goal.
    EXPECT_EQ(mine->NumCollected, 40);
    EXPECT_TRUE(mine->CanCollectReward()) << "no other level before the goods are taken";
    EXPECT_EQ(mine->GetDiscount(), 1);
}

TEST_F(MineEventTest, WhatBreaksAfterTheLastGoalCountsToo) {
    GameManager->CurrentLevel = std::make_shared<CurrentLevel>("mt_16", 16, LevelLocation::MAIN);
    Collect(15);
    GameManager->CurrentLevel->IsWon = true;
    Win();
    auto piece = std::make_shared<BlockModel>(BlockColors::BLUE, BlockTypes::MATCH);
    // Sent without Collect, which would begin a new level. The level is won already, so these ten
    // count at once: 15 and 10 pass the goal of 20.
    for (int i = 0; i < 10; i++) GlobalEvent->CollectPiece.Invoke(piece, "Lion");
    EXPECT_EQ(mine->GetCollected(), 25);
    EXPECT_EQ(mine->GetDiscount(), 0.5f);
}

TEST_F(MineEventTest, ARunOnTheEndlessPathAnnouncesNoFinds) {
    int told = 0;
    mine->FeedbackEvent.Register(engine::Nobody, [&](const std::string&, int count) { told += count; });
    // Collect reports MAIN in both passes, so the event can learn of the endless path from
    // CurrentLevel alone. The sum in told runs on, so finds of the first pass that were announced
    // late would show as 8.
    for (auto location : {LevelLocation::ENDOFCONTENT, LevelLocation::MAIN}) {
        GameManager->CurrentLevel = std::make_shared<CurrentLevel>("mt_5", 5, location);
        Collect(4);
        GlobalEvent->CollectFeedbackEvent.Invoke();
        EXPECT_EQ(told, location == LevelLocation::MAIN ? 4 : 0);
    }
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
    // 25 pieces were not enough for free goods, so nothing is carried over from Wednesday.
    EXPECT_EQ(mine->GetDiscount(), 0);
    mine->CollectReward();
    GlobalEvent->Tick.Invoke();
    EXPECT_FALSE(mine->IsActive()) << "once a day";
}

// A server may have sent a list that can't be read.
TEST_F(MineEventTest, WithoutGoodsItStaysClosed) {
    // ComeIn sets the goals again but not the goods, so the bundles stay empty on both days.
    for (auto& bundle : GameConfig::instance().Events->Mine.Bundles) bundle.BundleItems.clear();
    for (int day : {0, 3}) {
        GoTo(day, 12);
        ComeIn();
        EXPECT_FALSE(mine->IsActive()) << "nobody could leave the shop";
    }
}

TEST_F(MineEventTest, AClockThatWasAheadKeepsItOpenOnNoOtherDay) {
    auto isOpen = [&](int day) {
        GoTo(day, 10);
        // Two ticks leave one for closing the old opening and one for beginning another.
        for (int i = 0; i < 2; i++) GlobalEvent->Tick.Invoke();
        return mine->IsActive();
    };
    // 399 days are 57 full weeks, so this is a Wednesday as well, far ahead of the other days.
    constexpr int wednesdayNextYear = 57 * 7;
    EXPECT_TRUE(isOpen(wednesdayNextYear));
    EXPECT_FALSE(isOpen(1));
    EXPECT_TRUE(isOpen(3));
    EXPECT_TRUE(isOpen(wednesdayNextYear));
    Restart();
    GoTo(4, 10);
    ComeIn();
    EXPECT_FALSE(mine->IsActive());
}

TEST_F(MineEventTest, AClockThatIsWrongForAMomentCostsNoFinds) {
    auto goTo = [](int day) {
        GoTo(day, 10);
        GlobalEvent->Tick.Invoke();
    };
    // The first pass meets the wrong clock between two levels, the second inside one. By then it
    // is Saturday, so the 15 pieces of Wednesday are gone and the count begins again.
    for (auto [day, isInLevel] : {std::pair(0, false), {3, true}}) {
        goTo(day);
        Collect(12);
        Win();
        if (isInLevel) Collect(0);
        // Two days back are a Monday or a Thursday, when the shop is closed. The 12 pieces must
        // outlive this visit, and so must the level that Collect(0) has begun.
        goTo(day - 2);
        goTo(day);
        EXPECT_EQ(mine->GetDiscount(), 0.25f) << "the price stays";
        if (!isInLevel) Collect(3);
        Win();
        EXPECT_EQ(mine->GetCollected(), isInLevel ? 12 : 15);
    }
}

TEST_F(MineEventTest, ItOpensAnewThoughAnotherDeviceKnowsOnlyOfTheLastDay) {
    Collect(40);
    Win();
    mine->CollectReward();
    // A copy of the state in which Wednesday's goods are taken. When it arrives on Saturday, it
    // must not mark the new opening as finished.
    auto other = gs::data::Data::Clone(client->State());
    GoTo(3, 10);
    GlobalEvent->Tick.Invoke();
    EXPECT_TRUE(mine->IsActive());
    client->ReceiveState(other);
    GlobalEvent->Tick.Invoke();
    EXPECT_TRUE(mine->IsActive());
}

TEST_F(MineEventTest, NoticesTellWhenItOpensAndCloses) {
    constexpr int hour = 3600;
    // It is ten o'clock on Wednesday. 71 hours later it is nine on Saturday, when the shop has
    // been open for nine hours, and 13 hours later it is eleven at night, one hour before it
    // closes.
    for (auto [category, delay] :
         {std::pair(NotificationCategory::VOV_Start, 71 * hour), {NotificationCategory::VOV_End, 13 * hour}}) {
        DynamicDelayNotificationData data;
        data.Category = category;
        auto notices = mine->SetupNotifications(data);
        ASSERT_EQ(notices.size(), 1u);
        EXPECT_EQ(notices[0].DelayInSeconds, delay);
    }
    mine->CollectReward();
    DynamicDelayNotificationData end;
    end.Category = NotificationCategory::VOV_End;
    EXPECT_TRUE(mine->SetupNotifications(end).empty()) << "there is nothing left to miss";
}

// The shop, from its full price to the crate with the goods.
struct MineShopTest : ScreensTest {
    MineShopTest() { WantFewPieces(); }
};
TEST_F(MineShopTest, TheGoodsGetCheaperAndComeOutOfACrate) {
    engine::Time->SetZone("UTC");
    engine::Time->SetWallTime((wednesday + 36000) * 1000);
    ReachWorld();
    PlayerState::SetMaxLevelCompleted(15);
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }));
    auto& events = ServiceManager::SocialEventsManager();
    events.InitScheduledEvents();
    engine::RunSeconds(2);
    auto mine = MineEvent::instance();
    ASSERT_TRUE(mine && mine->IsActive());
    // The game waits until Saturday, when a notice leads into the next one.
    engine::App->SetPaused(true);
    // Read after the pause, since the notices are set up when the game goes to rest.
    auto waiting = NoticeStandIn::Read().Waiting;
    auto notice = std::ranges::find(waiting, Localizer::Key("notify_mine_start_title"), &NoticeStandIn::Notice::Title);
    ASSERT_NE(notice, waiting.end());
    // One minute after the notice, which is on Saturday. The tap comes while the game still rests,
    // so that its return leads straight into the shop.
    engine::Time->SetWallTime((notice->Time + 60) * 1000);
    NoticeStandIn::Tap(notice->Id);
    engine::App->SetPaused(false);
    engine::RunSeconds(1);
    Take("MineFull");
    Press("VOVMenu", "Close");
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 5));
    mine->SetCollected(25);
    // SetCollected is called from outside a level here, so the change is announced by hand for the
    // badge.
    GlobalEvent->MineEventChanged.Invoke();
    engine::RunSeconds(1.5f);
    Take("MineBadge");
    mine->Tapped();
    engine::RunSeconds(1);
    Take("MineHalf");
    PlayerState::AddCoinCurrency(1000, false);
    int coins = PlayerState::GetCoinCurrency();
    Press("VOVMenu", "Play");
    engine::RunSeconds(1);
    Press("WarningPopup", "Accept");
    // 25 pieces are past the second goal, so half of the cost is paid.
    EXPECT_EQ(PlayerState::GetCoinCurrency(), coins - mine->Bundle()->Cost / 2);
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen("VOVRewardsMenu"); }, 5));
    engine::RunSeconds(1);
    Take("MineCrate");
    MenuManager->GetMenu("VOVRewardsMenu")->Send("CrateTapped");
    engine::RunSeconds(2.5f);
    Take("MineGoods");
    Press("VOVRewardsMenu", "Continue");
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 5));
    EXPECT_FALSE(mine->IsActive());
}

// The last finds may come shortly before midnight, in a level that is won after it, or the app has ended before anybody
// took the goods.
TEST_F(MineEventTest, FreeGoodsWaitUntilTheyAreTaken) {
    // The win comes after midnight and still completes Wednesday's 40 pieces. They have to last
    // through a closed Thursday and the opening on Saturday, with a restart on each day.
    Collect(40);
    GoTo(1, 0);
    GlobalEvent->Tick.Invoke();
    Win();
    for (int day : {1, 3}) {
        GoTo(day, 10);
        GlobalEvent->Tick.Invoke();
        EXPECT_TRUE(mine->CanCollectReward()) << day;
        Restart();
        GoTo(day, 12);
        ComeIn();
        EXPECT_TRUE(mine->CanCollectReward()) << day;
    }
    mine->CollectReward();
    GlobalEvent->Tick.Invoke();
    // The goods belonged to Wednesday, so taking them doesn't use up Saturday, which begins at the
    // full price.
    EXPECT_TRUE(mine->IsActive()) << "it is Saturday";
    EXPECT_EQ(mine->GetDiscount(), 0);
}

// The last finds came shortly before midnight, and free goods must be taken.
TEST_F(MineShopTest, FreeGoodsAreStillThereAfterMidnight) {
    engine::Time->SetZone("UTC");
    // Ten seconds before midnight. The clock later jumps to ten seconds after it, while the menu
    // is open.
    engine::Time->SetWallTime((wednesday + 86390) * 1000);
    ReachWorld();
    PlayerState::SetMaxLevelCompleted(15);
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }));
    ServiceManager::SocialEventsManager().InitScheduledEvents();
    GlobalEvent->Tick.Invoke();
    auto mine = MineEvent::instance();
    ASSERT_TRUE(mine && mine->IsActive());
    mine->SetCollected(40);
    GameManager->PushState(std::make_shared<ActionCollectMineReward>());
    engine::RunSeconds(1);
    engine::Time->SetWallTime((wednesday + 86410) * 1000);
    engine::RunSeconds(2);
    Take("MineFree");
    Press("VOVMenu", "Play");
    // Free goods lead straight to the crate, without the WarningPopup that asks before coins are
    // paid.
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen("VOVRewardsMenu"); }, 5));
    MenuManager->GetMenu("VOVRewardsMenu")->Send("CrateTapped");
    engine::RunSeconds(2.5f);
    Press("VOVRewardsMenu", "Continue");
    EXPECT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 5));
    EXPECT_FALSE(mine->IsActive());

    // The shop was still open when another device had taken them.
    MenuManager->PushMenu("VOVMenu");
    engine::RunSeconds(1);
    Press("VOVMenu", "Play");
    engine::RunSeconds(1);
    // With nothing left to take, Play closes the shop and opens no crate.
    EXPECT_FALSE(IsOpen("VOVMenu") || IsOpen("VOVRewardsMenu"));
}

// The phone slept until the mine opened anew, or the player took them on another device.
TEST_F(MineShopTest, NobodyPaysOtherThanAgreed) {
    engine::Time->SetZone("UTC");
    engine::Time->SetWallTime((wednesday + 36000) * 1000);
    ReachWorld();
    PlayerState::SetMaxLevelCompleted(15);
    ServiceManager::SocialEventsManager().InitScheduledEvents();
    engine::RunSeconds(2);
    auto mine = MineEvent::instance();
    ASSERT_TRUE(mine && mine->IsActive());
    mine->SetCollected(25);
    mine->Tapped();
    engine::RunSeconds(1);
    PlayerState::AddCoinCurrency(1000, false);
    int coins = PlayerState::GetCoinCurrency();
    // In both passes the question is already open when things change. First Saturday comes, and
    // the half price that was agreed no longer holds, so the shop stays open with the new one.
    // Then the goods are gone, and the shop closes. The balance is read once before, so neither
    // pass may cost a coin.
    for (bool isTaken : {false, true}) {
        Press("VOVMenu", "Play");
        engine::RunSeconds(1);
        if (isTaken)
            mine->SetComplete(true);
        else
            engine::Time->SetWallTime((wednesday + 3 * 86400 + 36000) * 1000);
        engine::RunSeconds(2);
        Press("WarningPopup", "Accept");
        engine::RunSeconds(1);
        EXPECT_EQ(PlayerState::GetCoinCurrency(), coins);
        EXPECT_EQ(IsOpen("VOVMenu"), !isTaken);
    }
}
}
