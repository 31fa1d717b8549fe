/*
 * Spends, adds, gives and exchanges a player's coins, leaves and boosters, then compares the
 * balances and the records with what is expected. There are three kinds of record: warnings caught
 * by LogLines, audit lines and analytics lines. Take hands over what has come since the last Take.
 * Tables run their rows on one and the same player, so a balance or count left by one row is where
 * the next one starts, unless the loop sets it anew.
 */
#include "app/store/audit_logger.h"
#include "app/store/coin_currency.h"
#include "app/store/inventory_boosters.h"
#include "app/store/player_currency.h"
#include "app/store/player_purchases.h"
#include "app/store/player_rewards.h"
#include "app/store/purchase_result.h"
#include "app/store/reward_kinds.h"
#include "core/events/global_event.h"
#include "core/text/script_localization.h"
#include "tests/support/records.h"

namespace {

constexpr int largest = std::numeric_limits<int>::max();
using Lines = std::vector<std::string>;

class RewardsTest : public EconomyTest {
protected:
    static PlayerState::Rewards Items(const std::vector<SerializedRedeemableItem>& items) {
        return RedeemableItem::Create(items);
    }
};

// Coins lie in two pots, purchased (true) and free (false), and the purchased ones go first: 20
// out of 30 and 50 leave 10 and 50. A request is met in full or not at all, so 81 changes nothing
// and logs a warning.
TEST_F(RewardsTest, OnlyWhatIsThereIsSpent) {
    using enum ResourceType;
    struct Case {
        ResourceType type;
        int amount, purchased, free, leaves;
        std::string warning;
    };
    for (auto& [type, amount, purchased, free, leaves, warning] : {
             Case{Coins, 20, 10, 50, 9, ""},
             Case{Coins, 80, 0, 0, 9, ""},
             Case{Coins, 81, 30, 50, 9, "Cannot consume more resource than you have."},
             Case{Coins, 0, 30, 50, 9, "Trying to consume a non-positive number of resource, ignored."},
             Case{Leaves, 9, 30, 50, 0, ""},
             Case{Leaves, 10, 30, 50, 9, "Cannot consume more leaves than you have."},
             Case{Leaves, -1, 30, 50, 9, "Trying to consume a non-positive number of leaves, ignored."},
             Case{Gems, 1, 30, 50, 9, "Cannot consume for resource type: Gems"},
         }) {
        SCOPED_TRACE(std::string(engine::NameOf(type)) + " " + std::to_string(amount));
        CoinCurrency::Set(true, 30);
        CoinCurrency::Set(false, 50);
        PlayerState::SetValue("inventory.leaves", 9);
        LogLines log;
        PlayerState::ConsumeByType(type, amount);
        EXPECT_EQ(log.Take(), warning.empty() ? Lines() : Lines{warning});
        EXPECT_EQ(CoinCurrency::Get(true), purchased);
        EXPECT_EQ(CoinCurrency::Get(false), free);
        EXPECT_EQ(PlayerState::GetLeavesBalance(), leaves);
        // The total has a key of its own and must follow both pots. The second row leaves it at 0
        // and the third consumes nothing, so the Set calls have to bring it back to 80.
        EXPECT_EQ(PlayerState::GetInt("inventory.coins"), purchased + free);
    }
    // Counted over the whole table: 20 + 80 coins and 9 leaves. What was refused adds nothing.
    EXPECT_EQ(PlayerState::GetInt("lifetime.coins.u"), 100);
    EXPECT_EQ(PlayerState::LifetimeUsedLeaves(), 9);
}

// A payment of 80 needs 30 from one pot and 50 from the other. Were CoinsChanged raised between
// the two, the listener would cut the free pot to 10 and 40 coins would be missing. Each bracket
// of the audit line has the pot, what is still to be paid and what stays in the pot.
TEST_F(RewardsTest, NobodyCanTakeCoinsInTheMiddleOfAPayment) {
    PlayerState::AddCoinCurrency(30, true);
    PlayerState::AddCoinCurrency(50, false);
    engine::Owner thief;
    GlobalEvent->CoinsChanged.Register(&thief, [] { PlayerState::SetValue(CoinCurrency::GetKey(false), 10); });
    LogLines log;
    PlayerState::ConsumeByType(ResourceType::Coins, 80);
    EXPECT_EQ(log.Take(), Lines());
    EXPECT_EQ(audit.Take(), Lines{"consume([Coins, 30, 80, 0], [Coins, 50, 50, 0])"});
}

// Adding the largest int to 3 would overflow a plain sum. The balance has to stop there instead,
// and 100 more change nothing.
TEST_F(RewardsTest, WhatIsAddedStopsAtTheLargestNumber) {
    LogLines log;
    PlayerState::AddCoinCurrency(0, true);
    PlayerState::AddLeaves(-3);
    EXPECT_EQ(log.Take(), Lines(2, "Cannot add a 0 or negative balance!"));
    int collected = 0;
    engine::Owner label;
    GlobalEvent->LeavesCollected.Register(&label, [&](int amount) { collected = amount; });
    for (int amount : {3, largest, 100}) {
        PlayerState::AddCoinCurrency(amount, true);
        PlayerState::AddCoinCurrency(amount, false);
        PlayerState::AddLeaves(amount);
        InventoryManager::AddPowerups(BoosterType::BOMB, amount);
        // The event tells the amount asked for, not what the balance grew by: in the last round
        // the leaves are full already and 100 is still reported.
        EXPECT_EQ(collected, amount);
    }
    // GetCoinCurrency covers two pots that are both full, so their sum has to stop at the same
    // number.
    for (int number : {CoinCurrency::Get(true), CoinCurrency::Get(false), PlayerState::GetCoinCurrency(),
                       PlayerState::GetInt("inventory.coins"), PlayerState::GetLeavesBalance(),
                       PlayerState::LifetimeLeaves(), InventoryManager::GetPowerups(BoosterType::BOMB)})
        EXPECT_EQ(number, largest);
}

// The reason decides who hears of a bonus: Shop goes to analytics and audit, CalendarRewards to
// the audit alone, DEVELOPER to analytics alone. Analytics gets one line for both piles of coins,
// 50 + 20 = 70, after the other items. The audit gets a line for each pile, with the balance
// before, the amount and the balance after.
TEST_F(RewardsTest, ABonusIsReportedByItsKind) {
    std::vector<SerializedRedeemableItem> all = {
        {"Coins", 50}, {"Coins", 20}, {"ROCKET", 2}, {"BombSpawnBooster", 1}, {"BombSpawnBooster_unlimited", 30},
        {"Leaves", 0}, {"moves", 1}};
    struct Case {
        const char* reason;
        Lines analytics, audit;
    };
    // The number after "of" is what the player owns by then: two rockets a round make 2 of 2 in
    // the first and 2 of 6 in the third, as the silent second round gives them too.
    for (auto& [reason, heard, written] : {
             Case{"Shop",
                  {"Bonus Shop ROCKET 2 of 2", "Bonus Shop BombSpawnBooster 1 of 1",
                   "Bonus Shop BombSpawnBooster_unlimited 30", "Bonus Shop Leaves 0 of 0", "Bonus Shop Coins 70"},
                  {"earnedItem(Shop, Coins, 0, 50, 50)", "earnedItem(Shop, Coins, 50, 20, 70)"}},
             Case{"CalendarRewards",
                  {},
                  {"earnedItem(CalendarRewards, Coins, 70, 50, 120)",
                   "earnedItem(CalendarRewards, Coins, 120, 20, 140)"}},
             Case{"DEVELOPER",
                  {"Bonus DEVELOPER ROCKET 2 of 6", "Bonus DEVELOPER BombSpawnBooster 1 of 3",
                   "Bonus DEVELOPER BombSpawnBooster_unlimited 30", "Bonus DEVELOPER Leaves 0 of 0",
                   "Bonus DEVELOPER Coins 70"},
                  {}},
         }) {
        LogLines log;
        PlayerState::AddGameBonus(Items(all), reason, false);
        EXPECT_EQ(analytics->Take(), heard);
        EXPECT_EQ(audit.Take(), written);
        EXPECT_EQ(log.Take(), Lines{"This can't be given now: moves"});
    }
    EXPECT_EQ(PlayerState::GetInt("lifetime.boosters.rocket.b"), 6);
    EXPECT_EQ(PlayerState::GetInt("lifetime.boosters.bombspawnbooster.b"), 3);
    // Only boosters for use in a level count here.
    EXPECT_EQ(InventoryManager::GetLifetimeBoostersReceived(), 6);
}

// A gift of coins leaves two audit lines, one for the earning and one for the claim, with its
// giver and the balance before and after. The rocket is seen by analytics alone, and a null gift
// by neither. The sender has to go in as plain text: taken for a format, {0} would be replaced.
TEST_F(RewardsTest, AGiftTellsWhoseItWas) {
    // Ids come from other players, and may look like a pattern.
    std::string sender = "{0} friend";
    PlayerState::AddFriendClanGift(RedeemableItem::Create("Coins", 5), sender);
    // With true as the last argument the 5000 coins don't come at once: the balance grows by 1440,
    // from 5 to 1445, under the name delayed_paid_coins.
    PlayerState::AddAdminMailGift(RedeemableItem::Create("Coins", 5000), "admin", true);
    PlayerState::AddFriendMailGift(RedeemableItem::Create("ROCKET", 2), sender);
    PlayerState::AddFriendMailGift(nullptr, sender);
    EXPECT_EQ(audit.Take(), (Lines{"earnedItem(Clan, Coins, 0, 5, 5)", "claimGift(Coins, {0} friend, 0, 5)",
                                   "earnedItem(Mail, Coins, 5, 1440, 1445)", "claimGift(Coins, admin, 5, 1445)"}));
    EXPECT_EQ(analytics->Take(),
              (Lines{"Gift {0} friend Coins 5", "Gift admin delayed_paid_coins 1440", "Gift {0} friend ROCKET 2"}));
}

TEST_F(RewardsTest, EachRecordOfTheAuditLogHasItsLogger) {
    using enum ResourceType;
    auto& log = ServiceManager::AuditLogger();
    std::string friends[] = {"", "{0}"};
    log.AuditPurchaseIntent("small");
    // Five billion doesn't fit into 32 bits, so the amount must be carried as a wider number.
    log.AuditTransaction("bought", "store", "small", "t1", 5'000'000'000, "none");
    log.AuditGiftSent("Coins", friends);
    log.AuditGiftSent("Coins", {});
    log.AuditGiftFulfilled("Coins", "ada", 1, 3);
    log.AuditEarnedCurrency(Coins, 1, 2, 3, "Shop");
    log.AuditCurrencySpent(Coins, "BOMB", 4, 9, 1, 2, 5, 7);
    // The last number of each bracket is worked out by the log and stops at zero: 10 - 15 gives 0,
    // 100 - 5 gives 95.
    log.AuditConsume(10, 15, 100, 5, Coins);
    log.AuditCurrencyLeak(9, 2, Coins);
    EXPECT_EQ(audit.Take(),
              (Lines{"requestPayment(small)", "transactionEvent(bought, store, small, t1, 5000000000, none)",
                     "sendGift(Coins, [,{0}]", "sendGift(Coins, []", "claimGift(Coins, ada, 1, 3)",
                     "earnedItem(Shop, Coins, 1, 2, 3)", "spendCoins(Coins, BOMB, 4, 9, 1, 2, 5, 7)",
                     "consume([Coins, 10, 15, 0], [Coins, 100, 5, 95])", "leak(Coins, 9, 2"}));
    EXPECT_EQ(audit.Loggers, "iap iap gift gift gift earn coin currency currency ");
}

// An exchange takes the whole price and gives the items, or leaves both as they were. The rows
// share the balances: after 10, 2 and 5 there are 83 of the 100 coins left, so 84 is one too many.
// A price of 0, one in Gems and a list with a missing item are refused too.
TEST_F(RewardsTest, AnExchangeTakesThePriceAndGivesTheItems) {
    using enum ResourceType;
    PlayerState::AddCoinCurrency(100, false);
    PlayerState::AddLeaves(100);
    struct Case {
        ResourceType type;
        int cost;
        std::vector<SerializedRedeemableItem> items;
        bool succeeds;
        Lines analytics;
    };
    // Paying with coins leaves a Buy line for each item, with its share of the price, the amount
    // and how many are owned then. Paying with leaves gives one Spend line with the balance left,
    // then a Bonus line for each item. Coins spent on nothing leave no line.
    for (auto& [type, cost, items, succeeds, heard] : {
             // A single item bears the whole price and its line ends without the id. In the next
             // row a price of 2 is split over three items as 0, 1 and 1, so the shares still add
             // up.
             Case{Coins, 10, {{"BOMB", 2}}, true, {"Buy Coins 10 BOMB 2 2 "}},
             Case{Coins,
                  2,
                  {{"BOMB", 1}, {"CROSS", 1}, {"ROCKET", 1}},
                  true,
                  {"Buy Coins 0 BOMB 1 3 Id", "Buy Coins 1 CROSS 1 1 Id", "Buy Coins 1 ROCKET 1 1 Id"}},
             // A task of the story costs leaves and gives nothing.
             Case{Leaves, 3, {}, true, {"Spend Id Leaves 3 97"}},
             Case{Leaves,
                  7,
                  {{"BOMB", 1}, {"BombSpawnBooster_unlimited", 5}},
                  true,
                  {"Spend Id Leaves 7 90", "Bonus Id BOMB 1 of 4", "Bonus Id BombSpawnBooster_unlimited 5"}},
             Case{Coins, 5, {}, true, {}},
             Case{Coins, 84, {{"BOMB", 1}}, false, {}},
             Case{Coins, 0, {{"BOMB", 1}}, false, {}},
             Case{Gems, 1, {{"BOMB", 1}}, false, {}},
             Case{Leaves,
                  1,
                  {{"", 1}, {"BOMB", 1}, {"", 1}},
                  false,
                  Lines(2, "AppError invalid_exchange Null redemption item")},
         }) {
        SCOPED_TRACE(std::string(engine::NameOf(type)) + " " + std::to_string(cost));
        LogLines log;
        int balance = type == Gems ? 0 : PlayerState::GetCurrencyByType(type);
        int bombs = InventoryManager::GetPowerups(BoosterType::BOMB);
        EXPECT_EQ(PlayerState::Exchange("Id", type, cost, Items(items)), succeeds);
        EXPECT_EQ(analytics->Take(), heard);
        EXPECT_EQ(PlayerState::GetCurrencyByType(type), balance - (succeeds ? cost : 0));
        // Each row with items has a BOMB among them, so bombs can speak for the whole list. In the
        // last row the BOMB between two missing items must not be given either.
        EXPECT_EQ(InventoryManager::GetPowerups(BoosterType::BOMB) > bombs, succeeds && !items.empty());
    }
}

// Names are matched without regard to case, and a number can name a kind too: 0 gives ROCKET, 3
// gives PregameRainbow. Tasks, outfits and RoarburstInstantFill come out with an amount of 1
// whatever is asked. What can't be made becomes an item None 0, not a null pointer, as its methods
// are called at once.
TEST_F(RewardsTest, TextsNameTheKinds) {
    struct Case {
        const char* type;
        int amount;
        std::string item;
        // Says whether no complaint is expected, not whether something useful comes out: an empty
        // type and a bare task give None 0 as well, but in silence.
        bool known = true;
    };
    for (auto& [type, amount, item, known] : {
             Case{"LEAVES", 10, "Leaves 10"},
             Case{"coins", 100, "Coins 100"},
             Case{"rocket", 2, "ROCKET 2"},
             Case{"0", 2, "ROCKET 2"},
             Case{"moves", 5, "moves 5"},
             Case{"RoarburstInstantFill", 5, "RoarburstInstantFill 1"},
             Case{"rainbowspawnbooster_UNLIMITED", 30, "RainbowSpawnBooster_unlimited 30"},
             Case{"RainbowSpawnBooster", 2, "RainbowSpawnBooster 2"},
             Case{"PregameBomb", 2, "PregameBomb 2"},
             Case{"PregameBomb_unlimited", 2, "None 0", false},
             Case{"3", 2, "PregameRainbow 2"},
             Case{"animal_booster", 1, "animal_booster 1"},
             Case{"zebra", 1, "zebra 1"},
             Case{"newClan", 1, "newClan 1"},
             Case{"PlayOnBombItem", 2, "PlayOnBombItem 2"},
             Case{"BasicSpins", 4, "BasicSpins 4"},
             Case{"iconUnlock-3", 1, "None 0", false},
             Case{"task-a-b", 3, "task-a 1"},
             Case{"outfitUnlock-12", 0, "outfitUnlock-12 1"},
             Case{"outfitUnlock-x", 1, "outfitUnlock-0 1"},
             Case{"", 5, "None 0"},
             Case{"task", 1, "None 0"},
             Case{"NONE", 2, "None 0", false},
             Case{"99", 2, "None 0", false},
             Case{"Gems", 3, "None 0", false},
         }) {
        LogLines log;
        auto created = RedeemableItem::Create(type, amount);
        EXPECT_EQ(created->Type() + " " + std::to_string(created->Amount()), item);
        EXPECT_EQ(log.Take(), known ? Lines() : Lines{std::string("Unknown award item type: ") + type});
        EXPECT_EQ(analytics->Take(), known ? Lines() : Lines{std::string("AppError invalid_redeemable_type ") + type});
    }
}

// The amount chooses between singular and plural, so one and two are asked for.
// ButterflyMultiplierBooster counts sets: the rockets in it stay plural even for one.
TEST_F(RewardsTest, LettersNameOneOrMany) {
    for (auto [type, english, german] :
         {std::tuple("ROCKET", "1 target rocket, 2 target rockets", "1 Zielrakete, 2 Zielraketen"),
          {"CROSS", "1 cross, 2 crosses", "1 Kreuz, 2 Kreuze"},
          {"RainbowSpawnBooster", "1 starting prism, 2 starting prisms", "1 Startprisma, 2 Startprismen"},
          {"ButterflyMultiplierBooster", "1 set of winged rockets, 2 sets of winged rockets",
           "1 Bündel Flügelraketen, 2 Bündel Flügelraketen"},
          {"Coins", "1 coin, 2 coins", "1 Münze, 2 Münzen"}})
        for (auto [language, expected] : {std::pair("English", english), {"German", german}}) {
            ScriptLocalization::SetCurrentLanguage(language);
            auto one = RedeemableItem::Create(type, 1), two = RedeemableItem::Create(type, 2);
            EXPECT_EQ(one->AmountInWords() + " " + one->NameInWords() + ", " + two->AmountInWords() + " " +
                          two->NameInWords(),
                      expected);
        }
}

// Takes effect elsewhere, as more moves do.
struct Ride : RedeemableItem {
    using RedeemableItem::RedeemableItem;
    std::string Type() const override { return "Ride"; }
    AnalyticsItemType AnalyticsType() const override { return AnalyticsItemType::Immediate; }
    // A refusal is told by returning false and counts nothing, so given sums up just what took
    // effect.
    bool Redeem(bool) override {
        if (!isRefused) given += Amount();
        return !isRefused;
    }
    // Static, as the factory makes the items and those of an exchange or a bonus are out of the
    // test's hands. Both values outlive a test and have to be put back.
    inline static int given = 0;
    inline static bool isRefused = false;
};
// Building this constant makes the factory know Ride before a test runs. A null result leaves
// other names to other kinds.
const RewardKind rides(RewardKind::Name, [](std::string_view type, int amount) -> std::shared_ptr<RedeemableItem> {
    return type == "Ride" ? std::make_shared<Ride>(amount) : nullptr;
});

// A pack costs 10 coins and holds a rocket and something that works elsewhere. If that part is
// refused, the player must keep the coins and not get the rocket, though it stands first in the
// list.
TEST_F(RewardsTest, WhatTakesEffectElsewhereCanBeRefused) {
    PlayerState::AddCoinCurrency(30, false);
    auto buy = [&](const char* type) {
        return PlayerState::Exchange("Id", ResourceType::Coins, 10, Items({{"ROCKET", 1}, {type, 5}}));
    };
    auto owned = [] {
        return std::pair(PlayerState::GetCoinCurrency(), InventoryManager::GetPowerups(BoosterType::ROCKET));
    };
    EXPECT_TRUE(buy("Ride"));
    EXPECT_EQ(owned(), std::pair(20, 1));
    EXPECT_TRUE(PlayerState::AddGameBonus(RedeemableItem::Create("Ride", 1), "Reason", true));
    // 5 from the purchase and 1 from the bonus. Back at 0, the count can show at the end that the
    // refused ones gave nothing.
    EXPECT_EQ(std::exchange(Ride::given, 0), 6);
    analytics->Take();

    // Nobody pays for what can't be given: here no level is played,
    for (auto type : {"moves", "RoarburstInstantFill"}) EXPECT_FALSE(buy(type)) << type;
    // and here it only turns out when it is given.
    Ride::isRefused = true;
    EXPECT_FALSE(buy("Ride"));
    EXPECT_FALSE(PlayerState::AddFriendMailGift(RedeemableItem::Create("Ride", 5), "ada"));
    EXPECT_FALSE(PlayerState::AddGameBonus(RedeemableItem::Create("Ride", 5), "Reason", false));
    Ride::isRefused = false;
    EXPECT_EQ(owned(), std::pair(20, 1));
    EXPECT_EQ(Ride::given, 0);
    EXPECT_EQ(analytics->Take(), Lines());
}

TEST_F(RewardsTest, PurchasesAreCounted) {
    // Wall time is in milliseconds, the timestamp of a purchase in seconds, so the last three
    // zeros go.
    engine::Time->SetWallTime(1'700'000'000'000);
    EXPECT_FALSE(PlayerState::HasPaid());
    EXPECT_EQ(PlayerState::GetHighestBundlePurchased(), 1);
    PlayerState::paid();
    // The lower bundle comes second and must not replace the higher one: 5 stays.
    for (int bundle : {5, 3}) PlayerState::SetHighestBundlePurchased(bundle);
    for (int i = 0; i < 2; i++) PlayerState::IncrementPurchaseCount("small.1");
    Restart();
    EXPECT_TRUE(PlayerState::HasPaid());
    // Only what was paid makes a payer.
    EXPECT_FALSE(PlayerState::IsPayer());
    EXPECT_EQ(PlayerState::GetHighestBundlePurchased(), 5);
    EXPECT_EQ(PlayerState::GetBundlePurchaseCount("small.1"), 2);
    EXPECT_EQ(PlayerState::GetBundleLastPurchaseTimestamp("small.1"), 1'700'000'000);
}

TEST_F(RewardsTest, AFailedPurchaseSaysWhy) {
    LogLines log;
    // Making a failure logs it at once, while the success built directly below adds no line. The
    // reason is kept as plain text, so {0} comes out unchanged, and the missing transaction id
    // leaves two spaces in a row.
    auto failure = PurchaseResult::CreateFailure("coins.small", "no {0} network");
    EXPECT_EQ(failure.ToString(), "coins.small:  Failed no {0} network");
    const PurchaseResult success("coins.small", PurchaseResultType::Succeeded, "t1", "", "", "ok", 5, "1 €", "");
    EXPECT_EQ(success.ToString(), "coins.small: t1 Succeeded ok");
    EXPECT_EQ(log.Take(), Lines{"Purchase failure [coins.small]: no {0} network"});
}
}
