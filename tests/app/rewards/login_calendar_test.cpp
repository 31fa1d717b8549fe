/*
 * Checks the presents for coming back each day and the weighted pools they are drawn from. The
 * calendar cases move the wall clock by whole days and go through the same steps as a player:
 * CanCollect, then a look at the day or its present, then GiveRewards. The pool cases draw from a
 * RewardPool directly. What was drawn is remembered under the pool's name and not in the
 * RewardPool object, so a new object with the same name still knows what rests.
 */
#include "app/config/game_config.h"
#include "app/rewards/login_calendar.h"
#include "app/store/inventory_cosmetics.h"
#include "app/store/player_currency.h"
#include "app/store/redeemable_item.h"
#include "core/events/global_event.h"
#include "engine/base/random.h"
#include "tests/support/player_test.h"

namespace {

// In milliseconds, as the wall clock counts. The last number of a pooled reward is its rest and
// counts in seconds, so there the same number means 1000 days, far longer than the cases that use
// it so.
constexpr std::int64_t aDay = 86'400'000;

// Starts each case with a known configuration and a player who has just reached the lowest level
// that gets presents.
class LoginCalendarTest : public PlayerTest {
protected:
    LoginCalendarTest() { Configure(); }

    // Days bring coins, the last one leaves.
    static void Configure() {
        auto config = std::make_shared<CalendarConfig>();
        config->Enabled = true;
        config->MinLevel = 3;
        config->Days.resize(7);
        config->RewardPool = {{{"Coins", 10}, 1, 0}};
        config->LastDayRewardPool = {{{"Leaves", 2}, 1, 0}};
        GameConfig::instance().CalendarConfig.SetContent(config);
        PlayerState::SetMaxLevelCompleted(3);
        // One second into a UTC day. GoOn adds whole days, so the time of day stays the same and
        // no step lands on the change of day by accident.
        engine::Time->SetWallTime(20'000 * aDay + 1000);
    }
    static void GoOn(int days) { engine::Time->SetWallTime(engine::Time->WallTime() + days * aDay); }
};

TEST_F(LoginCalendarTest, EachDayBringsItsPresentOnce) {
    std::vector<int> days;
    for (int i = 0; i < 10; i++) {
        EXPECT_TRUE(CalendarDayReward::CanCollect());
        days.push_back(CalendarDayReward::GetNumDays());
        EXPECT_TRUE(CalendarDayReward::GiveRewards());
        EXPECT_FALSE(CalendarDayReward::GiveRewards());
        EXPECT_FALSE(CalendarDayReward::CanCollect());
        GoOn(1);
    }
    EXPECT_EQ(days, (std::vector{1, 2, 3, 4, 5, 6, 7, 1, 2, 3}));
    // Nine of the ten days bring 10 coins each. The seventh brings the 2 leaves instead, and the
    // eighth counts as day 1 again.
    EXPECT_EQ(PlayerState::GetCoinCurrency(), 90);
    EXPECT_EQ(PlayerState::GetLeavesBalance(), 2);

    // Who misses a day begins anew.
    GoOn(1);
    // The loop has already gone on one day after the tenth present, so this is the second day
    // after it.
    EXPECT_TRUE(CalendarDayReward::CanCollect());
    EXPECT_EQ(CalendarDayReward::GetNumDays(), 1);
}

TEST_F(LoginCalendarTest, WithoutTheServersTimeNothingIsGivenAndNothingLost) {
    ASSERT_TRUE(CalendarDayReward::CanCollect() && CalendarDayReward::GiveRewards());
    GoOn(1);
    client->ClockValid = false;
    // A refusal for want of a valid clock mustn't touch the count. When the clock is valid again
    // it is still day 2, not a new day 1.
    EXPECT_FALSE(CalendarDayReward::CanCollect() || CalendarDayReward::GiveRewards());
    client->ClockValid = true;
    EXPECT_TRUE(CalendarDayReward::CanCollect());
    EXPECT_EQ(CalendarDayReward::GetNumDays(), 2);
}

TEST_F(LoginCalendarTest, AClockThatWasAheadCostsOneDayAtMost) {
    GoOn(400);
    ASSERT_TRUE(CalendarDayReward::CanCollect() && CalendarDayReward::GiveRewards());
    GoOn(-400);
    // The last present lies 400 days ahead of this clock. Waiting until that day comes round would
    // lock the player out for over a year, so just this day is refused and the next one pays
    // again, once.
    EXPECT_FALSE(CalendarDayReward::CanCollect() || CalendarDayReward::GiveRewards());
    GoOn(1);
    EXPECT_TRUE(CalendarDayReward::CanCollect() && CalendarDayReward::GiveRewards());
    EXPECT_FALSE(CalendarDayReward::CanCollect() || CalendarDayReward::GiveRewards());
}

TEST_F(LoginCalendarTest, WhatWasShownIsGiven) {
    auto& config = *GameConfig::instance().CalendarConfig;
    // The counts differ, so the change in the balance tells which entry was given. Eight rounds
    // make it unlikely that a second draw would match the shown one by luck each time.
    config.RewardPool = {{{"Coins", 1}, 1, 0}, {{"Coins", 2}, 1, 0}, {{"Coins", 4}, 1, 0}};
    for (int i = 0; i < 8; i++) {
        CalendarDayReward::CanCollect();
        int before = PlayerState::GetCoinCurrency(), shown = CalendarDayReward::GetRewardForDay(1).Count;
        CalendarDayReward::GiveRewards();
        EXPECT_EQ(PlayerState::GetCoinCurrency() - before, shown);
        // Two days leave a gap, so each round begins at day 1 and GetRewardForDay(1) is the
        // present of that very day.
        GoOn(2);
    }
    // The last day's present can be seen all week.
    config.LastDayRewardPool = {{{"Leaves", 1}, 1, aDay}, {{"Leaves", 2}, 1, aDay}};
    // Both entries rest for 1000 days once drawn. A second draw during the week would bring the
    // other count, and the balance at the end would differ from what was shown on day 1.
    int shown = 0;
    for (int day = 1; day <= 7; day++) {
        CalendarDayReward::CanCollect();
        if (day == 1) shown = CalendarDayReward::GetRewardForDay(7).Count;
        CalendarDayReward::GiveRewards();
        GoOn(1);
    }
    EXPECT_EQ(PlayerState::GetLeavesBalance(), shown);
    // Where nothing can be drawn, there are coins.
    config.RewardPool.clear();
    config.LastDayRewardPool.clear();
    EXPECT_TRUE(CalendarDayReward::CanCollect());
    EXPECT_EQ(CalendarDayReward::GetRewardForDay(1), (SerializedRedeemableItem{"coins", 100}));
    EXPECT_EQ(CalendarDayReward::GetRewardForDay(7), (SerializedRedeemableItem{"coins", 69}));
}

TEST_F(LoginCalendarTest, TheLastDayBringsNothingThatThePlayerHasByThen) {
    auto& config = *GameConfig::instance().CalendarConfig;
    config.LastDayRewardPool = {{{"outfitUnlock-32", 1}, 1, 0}, {{"animalLion", 1}, 1, 0}};
    for (int day = 1; day <= 7; day++) {
        EXPECT_TRUE(CalendarDayReward::CanCollect());
        if (day == 7) break;
        EXPECT_NE(CalendarDayReward::GetRewardForDay(7).Id, "coins") << day;
        CalendarDayReward::GiveRewards();
        GoOn(1);
        // By now the sixth present is given and the clock stands on the seventh day. The present
        // shown all week has become worthless overnight, whichever of the two it was.
        if (day == 6)
            for (auto bought : {"outfitUnlock-32", "animalLion"}) RedeemableItem::Create(bought, 1)->Redeem(true);
    }
    EXPECT_EQ(CalendarDayReward::GetRewardForDay(7), (SerializedRedeemableItem{"coins", 69}));
}

// After each level the game asks for the calendar.
TEST_F(LoginCalendarTest, LevelsOfTheDayTakeNothingFromTomorrow) {
    auto& pool = GameConfig::instance().CalendarConfig->RewardPool;
    // The first entry never rests, so there is something to draw at any time. The other three drop
    // out for 1000 days once drawn, and a needless draw would show as a smaller number of
    // available rewards.
    pool = {{{"Coins", 1}, 1, 0}, {{"Coins", 2}, 1, aDay}, {{"Coins", 3}, 1, aDay}, {{"Coins", 4}, 1, aDay}};
    ASSERT_TRUE(CalendarDayReward::CanCollect() && CalendarDayReward::GiveRewards());
    auto left = [&] { return RewardPool(pool, "main.events.calendar.pool").GetAvailableRewards().size(); };
    auto before = left();
    // With thirty calls, draws behind a refused CanCollect would almost surely hit a resting entry
    // at least once.
    for (int level = 0; level < 30; level++) EXPECT_FALSE(CalendarDayReward::CanCollect());
    EXPECT_EQ(left(), before);
}

TEST_F(LoginCalendarTest, TellsHowLongTheNextPresentTakes) {
    CalendarDayReward::CanCollect();
    EXPECT_EQ(CalendarDayReward::ParsedTimeUntilReward(), "Ready!");
    CalendarDayReward::GiveRewards();
    // 11,045 seconds before the next UTC day: 3 hours are 10,800, 4 minutes are 240, and 5 seconds
    // are left.
    engine::Time->SetWallTime(20'001 * aDay - 11'045'000);
    EXPECT_EQ(CalendarDayReward::ParsedTimeUntilReward(), "03:04:05");
}

// Each Draw makes a new RewardPool with the same name, so rests carry over from one call to the
// next within a case.
class RewardPoolTest : public PlayerTest {
protected:
    // The counts of what is drawn.
    static std::vector<int> Draw(const std::vector<PooledReward>& pool, int picks) {
        std::vector<int> counts;
        for (auto& drawn : RewardPool(pool, "pool").SelectRewards(picks)) counts.push_back(drawn.Count);
        return counts;
    }
};

TEST_F(RewardPoolTest, RatiosDecide) {
    // The ratios 1 and 3 add up to 4, so the first entry holds the numbers below 0.25 and the
    // second the rest. 0.25 itself already belongs to the second.
    engine::Random->Script({0, 0.25f, 0.5f, 0.75f});
    EXPECT_EQ(Draw({{{"Coins", 1}, 1, 0}, {{"Coins", 2}, 3, 0}}, 4), (std::vector{1, 2, 2, 2}));
}

TEST_F(RewardPoolTest, WhatWasDrawnRests) {
    engine::Time->SetWallTime(1'000'000'000);
    std::vector<PooledReward> pool = {{{"Coins", 1}, 1, 3600}, {{"Coins", 2}, 1, 3600}};
    // Either may come first. The counts 1 and 2 add up to 3, which gives the other one.
    int first = Draw(pool, 1).front(), other = 3 - first;
    // 3599 seconds later, one short of the rest. At 3600 seconds the first is free again, while
    // the other was drawn just a second before.
    engine::Time->SetWallTime(1'003'599'000);
    EXPECT_EQ(Draw(pool, 1), std::vector{other});
    // The first may come again. The other one still rests.
    engine::Time->SetWallTime(1'003'600'000);
    EXPECT_EQ(Draw(pool, 1), std::vector{first});
    // Both rest, so both begin anew.
    EXPECT_EQ(Draw(pool, 2).size(), 2u);
}

TEST_F(RewardPoolTest, TheCalendarThatShipsBringsCoinsOnNoTwoDaysInARow) {
    PlayerState::SetMaxLevelCompleted(20);
    bool wereCoins = false;
    for (int day = 0; day < 200; day++) {
        engine::Time->SetWallTime((20'000 + day) * aDay);
        // One draw a day from the pool that ships. If a day had nothing to draw, at(0) would throw
        // and the case would fail, too.
        auto drawn = RewardPool(GameConfig::instance().CalendarConfig->RewardPool, "pool").SelectRewards(1).at(0);
        ASSERT_FALSE(wereCoins && drawn.Id == "Coins") << day;
        wereCoins = drawn.Id == "Coins";
    }
}

TEST_F(RewardPoolTest, EmptyPresentsAreNeverDrawn) {
    // The empty entry outweighs the coins 99 to 1. If it took part in the draw, its count of 1 or
    // 0 would almost surely come back instead of 2.
    for (SerializedRedeemableItem empty : {SerializedRedeemableItem("Gems", 1), {"animalOfTomorrow", 1}, {"Coins", 0}})
        EXPECT_EQ(Draw({{empty, 99, 0}, {{"Coins", 2}, 1, 0}}, 1), std::vector{2}) << empty.Id;
}

TEST_F(RewardPoolTest, PoolsWithoutAnythingToDrawEnd) {
    InventoryManager::UnlockOutfit(32);
    // The outfit is owned already, so nothing is left to draw. The three picks end with an empty
    // result instead of a search without end, and so they do below when the ratios add up to 0.
    EXPECT_EQ(Draw({{{"outfitUnlock-32", 1}, 1, 0}}, 3), std::vector<int>());
    EXPECT_EQ(Draw({{{"Coins", 1}, 0, 0}, {{"Coins", 2}, 0, 0}}, 3), std::vector<int>());
    EXPECT_EQ(Draw({}, 3), std::vector<int>());
}
}
