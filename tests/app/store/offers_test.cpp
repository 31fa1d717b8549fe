/*
 * Checks which offers and promotions a player gets and what they give. PlayerBehaviorUtil sorts
 * players by tags drawn from their wallet and purchases; those tags raise the priority of bundle
 * offers, which have limits of their own on level, display and sales. Promotions pass through
 * ValidatePromotion and then Consume, which records them as used. The tests share PlayerState,
 * DeviceState and GameConfig, and they move a fixed clock to reach the exact edge of each limit.
 */
#include "app/config/game_config.h"
#include "app/player/device/device_state.h"
#include "app/store/inventory_boosters.h"
#include "app/store/offers/contextual_bundle_offer.h"
#include "app/store/offers/player_behavior_config.h"
#include "app/store/offers/promotion.h"
#include "app/store/offers/promotion_helper.h"
#include "app/store/player_currency.h"
#include "app/store/product_config.h"
#include "app/store/redeemable_item.h"
#include "core/records/prices.h"
#include "engine/base/record.h"
#include "gs/data/data.h"
#include "services/time_manager.h"
#include "tests/support/records.h"

namespace {

using enum PlayerBehaviorUtil::PlayerBehaviorTags;
using Tags = std::vector<PlayerBehaviorUtil::PlayerBehaviorTags>;
using Lines = std::vector<std::string>;
constexpr std::int64_t start = 1'800'000'000;

class OffersTest : public EconomyTest {
protected:
    OffersTest() { SetClock(0); }
    // Takes seconds after start, while the wall clock counts milliseconds. Promotion dates are in
    // milliseconds as well.
    static void SetClock(std::int64_t seconds) { engine::Time->SetWallTime((start + seconds) * 1000); }
    // With update the tags are worked out anew; without it, stored ones that are recent enough are
    // used. The text none means that there is no list, which differs from an empty one.
    static std::string TagNames(bool update) {
        auto tags = PlayerBehaviorUtil::GetPlayerBehaviors(update);
        if (!tags) return "none";
        std::string names;
        for (auto tag : *tags) names += (names.empty() ? "" : " ") + std::string(engine::NameOf(tag));
        return names;
    }
    // Updates first, so a test sees the values it has just stored. It reads the list without a
    // check and needs one to exist.
    static bool Has(PlayerBehaviorUtil::PlayerBehaviorTags wanted) {
        auto tags = *PlayerBehaviorUtil::GetPlayerBehaviors(true);
        return std::find(tags.begin(), tags.end(), wanted) != tags.end();
    }
};

TEST_F(OffersTest, PlayersAreSortedByWhatTheyOwn) {
    EXPECT_EQ(TagNames(false), "CoinWalletEmpty BoosterWalletLow CannotAffordExtraMoves");
    // These boosters don't count.
    InventoryManager::AddPowerups(BoosterType::CROSS, 4);
    // The amounts add up over the rounds: 4, 5, 12 and 13 rockets with 99, 100, 1999 and 2000
    // coins. Each change of tags thus falls on an exact limit: extra moves at 100 coins, a normal
    // booster wallet at 5, a stockpile at 13 and a whale at 2000 coins.
    for (auto [rockets, coins, tags] : {
             std::tuple(4, 99, "CoinWalletNormal BoosterWalletLow CannotAffordExtraMoves"),
             {1, 1, "CoinWalletNormal BoosterWalletNormal"},
             {7, 1899, "CoinWalletNormal BoosterWalletNormal"},
             {1, 1, "CoinWalletWhale BoosterWalletStockpiled"},
         }) {
        InventoryManager::AddPowerups(BoosterType::ROCKET, rockets);
        PlayerState::AddCoinCurrency(coins, false);
        EXPECT_EQ(TagNames(true), tags);
    }

    // For an hour they hold, whatever changes.
    PlayerState::ConsumeByType(ResourceType::Coins, 2000);
    std::string before = "CoinWalletWhale BoosterWalletStockpiled";
    EXPECT_EQ(TagNames(false), before);
    Restart();
    // The hour includes its last second: at 3600 the tags still hold, even after a restart, and at
    // 3601 they are worked out again.
    SetClock(3600);
    EXPECT_EQ(TagNames(false), before);
    ContextualBundleOffer offers[4];
    offers[0].BasePriority = 12;
    offers[1].BasePriority = 10;
    offers[1].BehaviorTags = {CoinWalletWhale, GemWalletWhale, BoosterWalletStockpiled};
    offers[2].BasePriority = 12;
    // The player hasn't come so far yet.
    offers[3].BasePriority = 20;
    offers[3].MinLevelAvailable = 5;
    // Two of the three tags fit this player, and each adds 2 to the base: 10 + 2 * 2 = 14.
    // GemWalletWhale adds nothing.
    EXPECT_EQ(PlayerBehaviorUtil::CompareBehaviors(offers[1].BehaviorTags, 10), 14);
    // The offer with 14 overtakes the two with 12, which keep the order they were passed in. The
    // fourth has the highest base, but it is dropped for its level before that counts.
    EXPECT_EQ(PlayerBehaviorUtil::CalculateAndSortByPriority({&offers[0], &offers[1], &offers[2], &offers[3]}, "oom"),
              (std::vector<const ContextualBundleOffer*>{&offers[1], &offers[0], &offers[2]}));
    SetClock(3601);
    EXPECT_EQ(TagNames(false), "CoinWalletEmpty BoosterWalletStockpiled CannotAffordExtraMoves");

    // With this stored value there is no list of tags, and CompareBehaviors returns the base 10
    // unchanged.
    DeviceState::SetValue("habits.stored", gs::data::Data::Arr("Whale"));
    EXPECT_EQ(TagNames(false), "none");
    EXPECT_EQ(PlayerBehaviorUtil::CompareBehaviors({CoinWalletEmpty}, 10), 10);
}

TEST_F(OffersTest, PlayersAreSortedByWhatTheyBuy) {
    auto counts = [](int used, int received, int bought) {
        // With 0 for all three there is nothing to form a share of, and neither tag is set. In the
        // other two cases b and p make 30: using 1 still counts as hoarding and 2 no longer does,
        // while buying 1 is too few for BuysBoosters and 2 is enough.
        PlayerState::SetValue("lifetime.boosters.rocket", gs::data::Data::Obj("u", used, "b", received, "p", bought));
        return std::pair(Has(HoarderBooster), Has(BuysBoosters));
    };
    EXPECT_EQ(counts(0, 0, 0), std::pair(false, false));
    EXPECT_EQ(counts(1, 29, 1), std::pair(true, false));
    EXPECT_EQ(counts(2, 28, 2), std::pair(false, true));

    auto products = [](int small, int medium, int large) {
        PlayerState::SetValue("lifetime.coin_sku.p",
                              gs::data::Data::Obj("coins_small", small, "coins_medium", medium, "coins_large", large));
        return std::pair(Has(CoinConversionInefficient), Has(CoinConversionMinMaxer));
    };
    // Each case has 10 purchases, so the tags follow the shares: 8 large ones give the first tag,
    // 6 the second and 2 neither.
    EXPECT_EQ(products(1, 1, 8), std::pair(true, false));
    EXPECT_EQ(products(2, 2, 6), std::pair(false, true));
    EXPECT_EQ(products(4, 4, 2), std::pair(false, false));
    // Nobody can have bought a product without an id.
    GameConfig::instance().StoreCoinProducts[2].CoinProduct = {};
    LogLines log;
    // The same counts gave a tag above. With one product lacking its id they give none, and
    // nothing is logged.
    EXPECT_EQ(products(1, 1, 8), std::pair(false, false));
    EXPECT_EQ(log.Take(), Lines());
}

TEST_F(OffersTest, WithoutSettingsNothingFails) {
    // This is the state after an empty file.
    const GameConfig nothing;
    // Overwrites the shared settings with default values, field by field through the record
    // description.
    engine::CopyValue(&GameConfig::instance(), &nothing, engine::KindOf<GameConfig>::kind);
    ASSERT_FALSE(GameConfig::instance().PlayerBehaviorTagConfig || GameConfig::instance().AddMovesExchange);
    // The same empty wallet also had CannotAffordExtraMoves in the first test; without settings
    // that tag is left out. A match still adds 2, so a base of 1 becomes 3.
    EXPECT_EQ(TagNames(true), "CoinWalletEmpty BoosterWalletLow");
    EXPECT_EQ(PlayerBehaviorUtil::CompareBehaviors({CoinWalletEmpty}, 1), 3);
}

TEST_F(OffersTest, AnOfferIsShownAndSoldWithinItsLimits) {
    ContextualBundleOffer offer;
    offer.ID = 3;
    // Moves the clock as a side effect, so a DisplayOffer that follows is recorded at the time of
    // the last call.
    auto available = [&](std::int64_t seconds = 0, const char* context = "oom") {
        SetClock(seconds);
        return offer.IsAvailable(context);
    };
    EXPECT_TRUE(available());
    offer.DisplayCooldown = 3600;
    offer.DisplayOffer("oom");
    // The cooldown runs from the display at 0 and ends at 3600 exactly. It holds for the context
    // oom alone, and store stays open.
    EXPECT_FALSE(available(3599));
    EXPECT_TRUE(available(3599, "store"));
    EXPECT_TRUE(available(3600));
    offer.MaxDisplayed = 2;
    EXPECT_TRUE(available(3600));
    offer.DisplayOffer("oom");
    // The cooldown from the second display at 3600 is over by 9000, so it is MaxDisplayed that
    // closes the offer here.
    EXPECT_FALSE(available(9000));
    EXPECT_TRUE(available(9000, "store"));

    // A value of -1 lifts the display limit, which leaves MaxRedeemed as the one under test.
    offer.MaxDisplayed = -1;
    offer.MaxRedeemed = 1;
    offer.BundleItems = {
        {PurchaseableItem::TargetBooster, 2}, {PurchaseableItem::Gems, 5}, {PurchaseableItem::Outfit, 1, 33}};
    // The player has no coins.
    EXPECT_FALSE(offer.PurchaseItems("oom"));
    // A purchase that fails must not use up the single sale.
    EXPECT_TRUE(available(9000));
    PlayerState::AddCoinCurrency(250, false);
    // The bundle is sold although its gems can't be given: one item that can be given is enough.
    // The price is 100, so 250 coins become 150.
    EXPECT_TRUE(offer.PurchaseItems("oom"));
    EXPECT_FALSE(available(9000));
    EXPECT_EQ(PlayerState::GetCoinCurrency(), 150);
    EXPECT_EQ(InventoryManager::GetPowerups(BoosterType::ROCKET), 2);
    EXPECT_EQ(PlayerState::GetInt("main.offers.contextual.redeemed.oom.3") +
                  PlayerState::GetInt("main.offers.contextual.purchased"),
              2);

    // The offer holds nothing that can be given.
    offer.BundleItems = {{PurchaseableItem::Gems, 5}, {PurchaseableItem::InteractItem, 1}};
    EXPECT_FALSE(offer.PurchaseItems("oom"));
    // The amount is 0.
    offer.BundleItems = {{PurchaseableItem::TargetBooster}};
    EXPECT_FALSE(offer.PurchaseItems("oom"));
    EXPECT_EQ(PlayerState::GetCoinCurrency(), 150);
    EXPECT_EQ(PlayerState::GetInt("main.offers.contextual.purchased"), 1);

    offer = {};
    offer.MinLevelAvailable = 5;
    for (auto [level, last, isThere] :
         {std::tuple(4, -1, false), {5, -1, true}, {20, 20, true}, {21, 20, false}, {21, 0, true}}) {
        PlayerState::SetValue("maxLevel", level);
        offer.MaxLevelAvailable = last;
        EXPECT_EQ(available(), isThere) << level << " of " << last;
    }
}

TEST_F(OffersTest, EachThingInABundleIsKnown) {
    std::string types;
    // Relies on BombBooster being the last value: a type added after it would not be checked here.
    for (int i = 0; i <= int(PurchaseableItem::BombBooster); i++) {
        auto item = ContextualBundleItem{PurchaseableItem(i), 7, 33}.GetRedeemableItem();
        types += item ? gs::data::Format("{0}:{1} ", item->Type(), item->Amount()) : "- ";
    }
    // A dash is a type without an item. The outfit and the instant fill come as 1 although 7 was
    // asked for, and the id 33 shows up in the outfit alone.
    EXPECT_EQ(types, "- Coins:7 moves:7 RAINBOW:7 ROCKET:7 ROARBURST_METER:7 SWAP_PIECE:7 - outfitUnlock-33:1 "
                     "RoarburstInstantFill:1 BOMB:7 ");
}

TEST_F(OffersTest, APromotionIsPaidOnce) {
    auto* shipped = GameConfig::instance().Promos->Find("welcome_back");
    ASSERT_TRUE(shipped);
    // Works on a copy, so that the dates and types set below don't change the shipped promotion.
    Promotion promotion = *shipped;
    promotion.StartDate = start * 1000;
    promotion.EndDate = (start + 10) * 1000;
    auto valid = [&](std::int64_t seconds) {
        SetClock(seconds);
        return PromotionHelper::ValidatePromotion("welcome_back", &promotion);
    };
    client->ClockValid = false;
    EXPECT_FALSE(valid(5));
    client->ClockValid = true;
    // Both ends are left out: with dates at 0 and 10 seconds, 1 and 9 are valid and 0 and 10 are
    // not.
    for (auto [seconds, isValid] : {std::pair(-1, false), {0, false}, {1, true}, {9, true}, {10, false}})
        EXPECT_EQ(valid(seconds), isValid) << seconds;
    EXPECT_FALSE(PromotionHelper::ValidatePromotion("unknown", nullptr));

    LogLines log;
    promotion.PromotionType = PromotionType(1);
    EXPECT_FALSE(valid(5));
    EXPECT_EQ(log.Take(), Lines{"Invalid PromotionType encountered: 1"});
    promotion.PromotionType = PromotionType::SingleUse;

    EXPECT_TRUE(valid(5));
    // Two links were valid together.
    for (int i = 0; i < 2; i++) PromotionHelper::Consume("welcome_back", promotion);
    EXPECT_EQ(PlayerState::GetCoinCurrency(), 50);
    EXPECT_EQ(InventoryManager::GetPowerups(BoosterType::ROCKET), 1);
    Restart();
    client->ClockValid = true;
    // A date of 0 sets no limit, as the last check of this test shows. The refusal therefore comes
    // from the use that was stored before the restart.
    promotion.StartDate = 0;
    promotion.EndDate = 0;
    EXPECT_FALSE(valid(5));
    // This version doesn't know what is given. A later one will.
    promotion.Rewards = {{"Balloon", 1}};
    PromotionHelper::Consume("another", promotion);
    // Nothing could be given, so Consume must not mark the promotion as used.
    EXPECT_TRUE(PromotionHelper::ValidatePromotion("another", &promotion));
}
}
