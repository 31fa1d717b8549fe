/*
 * Checks how a daily gift is chosen, paid out and replaced as the local date changes. The fixture
 * sets the time zone, the wall clock and a short list of coin gifts; the tests then move the
 * clock, call Today() to bring the choice up to date, and redeem what GetCurrentGift() returns.
 * The clock and GameConfig are shared state, which the constructor sets again for each test.
 */
#include "app/config/game_config.h"
#include "app/store/inventory_boosters.h"
#include "app/store/player_currency.h"
#include "app/store/store_daily_gift.h"
#include "core/util/time.h"
#include "tests/support/player_test.h"

namespace {

class DailyGiftTest : public PlayerTest {
protected:
    static constexpr std::int64_t hour = 3600 * 1000;
    DailyGiftTest() {
        engine::Time->SetZone("Europe/Berlin");
        // In Berlin this is 23:45 on 29 March 2024, so midnight is 15 minutes away and 31 March, a
        // day of 23 hours, falls within the five rounds of the first test.
        engine::Time->SetWallTime(1711752300000); // a quarter to midnight, two days before the clocks change
        auto gifts = std::make_shared<StoreDailyGiftConfig>();
        gifts->Enabled = true;
        gifts->PotentialGifts.resize(2);
        for (int i : {0, 1}) {
            auto& gift = gifts->PotentialGifts[std::size_t(i)];
            gift.giftID = i + 1;
            // The chances are 3 and 2 and the amounts 10 and 20 coins, so a gift pays ten times
            // its id.
            gift.chanceToSelect = float(3 - i);
            gift.Type = PurchaseableItem::Coins;
            gift.ItemReceivedAmount = 10 * (i + 1);
        }
        GameConfig::instance().StoreDailyGift.SetContent(gifts);
    }
    // Refreshes first, so call it after each move of the clock. The ids start at 1, which leaves 0
    // free to mean that there is no gift.
    static int Today() {
        StoreDailyGift::Refresh();
        auto* gift = StoreDailyGift::GetCurrentGift();
        return gift ? gift->giftID : 0;
    }
};

TEST_F(DailyGiftTest, EachLocalMidnightBringsTheOtherGift) {
    int gift = Today();
    ASSERT_TRUE(gift);
    EXPECT_EQ(StoreDailyGift::GetTimeLeft(), "15:00");
    for (int day = 0; day < 5; day++) {
        SCOPED_TRACE(day);
        EXPECT_EQ(Today(), gift);
        EXPECT_TRUE(StoreDailyGift::RedeemItem(*StoreDailyGift::GetCurrentGift()));
        // Some days have another length.
        std::int64_t before = CGUtil::GetLocalSeconds() / 86400;
        // Steps of a quarter hour land exactly on local midnight, because the start lies on a
        // quarter. The first round needs one step, and the one across 31 March needs 92 instead of
        // 96.
        while (CGUtil::GetLocalSeconds() / 86400 == before)
            engine::Time->SetWallTime(engine::Time->WallTime() + hour / 4);
        // Turns id 1 into 2 and 2 into 1: with two gifts, the one of the day before is not
        // repeated.
        gift = 3 - gift;
        EXPECT_EQ(Today(), gift);
        EXPECT_FALSE(StoreDailyGift::isGiftRedeemedToday());
    }
    // A clock that is set back brings nothing.
    engine::Time->SetWallTime(engine::Time->WallTime() - 30 * hour);
    EXPECT_EQ(Today(), gift);
}

TEST_F(DailyGiftTest, AGiftIsGivenOnceADay) {
    int coins = PlayerState::GetCoinCurrency(), gift = Today();
    ASSERT_TRUE(gift);
    EXPECT_TRUE(StoreDailyGift::RedeemItem(*StoreDailyGift::GetCurrentGift()));
    EXPECT_FALSE(StoreDailyGift::RedeemItem(*StoreDailyGift::GetCurrentGift()));
    EXPECT_EQ(PlayerState::GetCoinCurrency(), coins + 10 * gift);
    // What nobody can give now stays to be taken.
    DailyGiftItem moves;
    moves.Type = PurchaseableItem::Moves;
    moves.ItemReceivedAmount = 5;
    engine::Time->SetWallTime(engine::Time->WallTime() + 24 * hour);
    Today();
    EXPECT_FALSE(StoreDailyGift::RedeemItem(moves));
    EXPECT_FALSE(StoreDailyGift::isGiftRedeemedToday());
}

TEST_F(DailyGiftTest, EachDayBringsSomethingThatThePlayerLacks) {
    auto& gifts = GameConfig::instance().StoreDailyGift->PotentialGifts;
    gifts.resize(5);
    for (std::size_t i : {2, 3, 4}) {
        gifts[i].giftID = int(i) + 1;
        gifts[i].chanceToSelect = 9;
    }
    // The third is of a kind that only a later version knows.
    gifts[3].Type = PurchaseableItem::Outfit;
    gifts[3].ItemReceivedId = 38;
    // Level 6 explains the fifth.
    gifts[4].Type = PurchaseableItem::TargetBooster;
    gifts[4].ItemReceivedAmount = 1;
    int clothes = 0, rockets = 0;
    for (int day = 0; day < 40; day++) {
        if (day == 20) {
            EXPECT_EQ(rockets, 0);
            PlayerState::SetMaxLevelCompleted(5);
        }
        int gift = Today();
        // Id 3 belongs to gifts[2], which keeps its default Type. It must not come up, although
        // its chance of 9 is as high as that of the two after it.
        EXPECT_NE(gift, 3);
        clothes += gift == 4;
        rockets += gift == 5;
        EXPECT_TRUE(StoreDailyGift::RedeemItem(*StoreDailyGift::GetCurrentGift()));
        // This can skip a local date: 24 hours after 23:45 on 30 March it is 00:45 on 1 April.
        engine::Time->SetWallTime(engine::Time->WallTime() + 24 * hour);
    }
    // The outfit is redeemed on the day it comes up and owned from then on, so it is passed over
    // for the rest of the 40 days.
    EXPECT_EQ(clothes, 1);
    EXPECT_GT(rockets, 0);
}

TEST_F(DailyGiftTest, AWrongClockCostsOneDayAtMost) {
    std::int64_t now = engine::Time->WallTime();
    // 9000 hours are 375 days. Once the clock is right again, the gift taken there counts as the
    // one for today, and the wait lasts until the next real midnight instead of 375 days.
    engine::Time->SetWallTime(now + 9000 * hour);
    Today();
    EXPECT_TRUE(StoreDailyGift::RedeemItem(*StoreDailyGift::GetCurrentGift()));
    engine::Time->SetWallTime(now);
    Today();
    EXPECT_TRUE(StoreDailyGift::isGiftRedeemedToday());
    EXPECT_EQ(StoreDailyGift::GetTimeLeft(), "15:00");
    engine::Time->SetWallTime(now + hour);
    Today();
    EXPECT_FALSE(StoreDailyGift::isGiftRedeemedToday());
    EXPECT_TRUE(StoreDailyGift::RedeemItem(*StoreDailyGift::GetCurrentGift()));
    Today();
    EXPECT_TRUE(StoreDailyGift::isGiftRedeemedToday());
}

TEST_F(DailyGiftTest, WhoTakesYesterdaysGiftAfterMidnightStillGetsTheNewOne) {
    Today();
    // A copy is needed, because Today() moves the current gift on while the test still has to
    // redeem the old one.
    DailyGiftItem shown = *StoreDailyGift::GetCurrentGift();
    engine::Time->SetWallTime(engine::Time->WallTime() + hour);
    Today();
    int before = PlayerState::GetCoinCurrency();
    EXPECT_TRUE(StoreDailyGift::RedeemItem(shown));
    EXPECT_FALSE(StoreDailyGift::isGiftRedeemedToday());
    EXPECT_TRUE(StoreDailyGift::RedeemItem(*StoreDailyGift::GetCurrentGift()));
    EXPECT_FALSE(StoreDailyGift::RedeemItem(shown));
    EXPECT_EQ(PlayerState::GetCoinCurrency(), before + 30) << "10 and 20, each once";

    // A server may switch the gifts off while one waits.
    GameConfig::instance().StoreDailyGift->Enabled = false;
    EXPECT_EQ(Today(), 0);
}
}
