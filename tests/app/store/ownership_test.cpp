/*
 * Checks that payments and rewards are booked as a whole and survive trouble around them. The
 * tests pay through Exchange, offers, promotions, gifts and bonuses, then compare a one-line
 * summary of the balances, often once more after Restart(), which shows what was really stored.
 * Events are the second subject: listeners may throw or spend coins themselves, and neither may
 * leave a payment half done. PlayerState is shared by the cases, so the first test clears it
 * between rounds.
 */
#include "app/config/game_config.h"
#include "app/store/inventory_boosters.h"
#include "app/store/inventory_cosmetics.h"
#include "app/store/offers/contextual_bundle_offer.h"
#include "app/store/offers/promotion.h"
#include "app/store/offers/promotion_helper.h"
#include "app/store/player_currency.h"
#include "app/store/player_purchases.h"
#include "app/store/player_rewards.h"
#include "app/store/redeemable_item.h"
#include "core/events/global_event.h"
#include "services/time_manager.h"
#include "tests/support/records.h"

namespace {

using Lines = std::vector<std::string>;

// What the player has paid for or was given stays, once.
class OwnershipTest : public EconomyTest, public engine::Owner {
protected:
    // Puts the balances in one text, so a single comparison also notices a change in something
    // that should have stayed the same.
    static std::string Owned() {
        return gs::data::Format("{0} coins, {1} leaves, {2} rockets, {3} bombs", PlayerState::GetCoinCurrency(),
                                PlayerState::GetLeavesBalance(), InventoryManager::GetPowerups(BoosterType::ROCKET),
                                InventoryManager::GetPowerups(BoosterType::BOMB));
    }
    static PlayerState::Rewards Items(const std::vector<SerializedRedeemableItem>& items) {
        return RedeemableItem::Create(items);
    }
};

TEST_F(OwnershipTest, AListenerThatFailsTakesNothing) {
    ContextualBundleOffer offer;
    offer.ID = 3;
    offer.MaxRedeemed = 1;
    offer.BundleItems = {{PurchaseableItem::TargetBooster, 2}, {PurchaseableItem::BombBooster, 1}};
    Promotion promotion;
    promotion.Rewards = {{"Coins", 50}, {"ROCKET", 1}};
    // Each case holds an action, the balances expected after it and the last audit line. All start
    // with 200 coins and 50 leaves, so the purchase for 100 leaves 100 coins, and the one for 50
    // leaves ends with 0 leaves and 201 coins.
    struct Case {
        const char* what;
        std::function<void()> act;
        std::string owned, audit;
    };
    // The audit field is bound as written, because audit in the loop body has to mean the record
    // that belongs to the fixture.
    for (auto& [what, act, owned, written] : {
             Case{"purchase",
                  [&] {
                      PlayerState::Exchange("Id", ResourceType::Coins, 100, Items({{"ROCKET", 2}, {"BOMB", 1}}));
                  },
                  "100 coins, 50 leaves, 2 rockets, 1 bombs", "spendCoins(Coins, BOMB, 0, 101, 1, 1, 1, 100)"},
             Case{"purchase for leaves",
                  [&] {
                      PlayerState::Exchange("Id", ResourceType::Leaves, 50, Items({{"ROCKET", 2}, {"Coins", 1}}));
                  },
                  "201 coins, 0 leaves, 2 rockets, 0 bombs", ""},
             Case{"offer", [&] { offer.PurchaseItems("oom"); }, "100 coins, 50 leaves, 2 rockets, 1 bombs",
                  "spendCoins(Coins, BOMB, 0, 101, 1, 1, 1, 100)"},
             Case{"promotion", [&] { PromotionHelper::Consume("summer", promotion); },
                  "250 coins, 50 leaves, 1 rockets, 0 bombs", "earnedItem(summer, Coins, 200, 50, 250)"},
             Case{"gift", [&] { PlayerState::AddFriendMailGift(RedeemableItem::Create("Coins", 5), "ada"); },
                  "205 coins, 50 leaves, 0 rockets, 0 bombs", "claimGift(Coins, ada, 200, 205)"},
             Case{"bonus",
                  [&] {
                      PlayerState::AddGameBonus(Items({{"Leaves", 5}, {"BOMB", 1}}), "Win", false);
                  },
                  "200 coins, 55 leaves, 0 rockets, 1 bombs", ""},
         }) {
        SCOPED_TRACE(what);
        // Without this the goods of earlier rounds would add up, and the offer would stay sold out
        // after its own round.
        for (auto key : {"inventory", "lifetime", "main.offers"}) PlayerState::Remove(key);
        // The starting balance is added before the failing listeners are registered and outside
        // Guard, so listeners of the round before must be gone by now. The audit lines it causes
        // are then thrown away.
        PlayerState::AddCoinCurrency(200, false);
        PlayerState::AddLeaves(50);
        audit.Take();

        // Lives for one round and owns all the listeners registered below.
        engine::Owner broken;
        auto fail = [](auto...) { throw std::runtime_error("no such label"); };
        GlobalEvent->CoinsChanged.Register(&broken, fail);
        GlobalEvent->LeavesChanged.Register(&broken, fail);
        GlobalEvent->BoosterChanged.Register(&broken, fail);
        // The last one hears all the same, when nothing is missing any more.
        int heard = 0;
        GlobalEvent->LeavesCollected.Register(&broken, [&](int) { heard++; });
        // Guard keeps the exception from ending the test, so the balances can be compared
        // afterwards.
        engine::Guard(what, act);
        EXPECT_EQ(Owned(), owned);
        auto lines = audit.Take();
        // Only the last line is compared. A purchase of rockets and bombs therefore shows the line
        // for BOMB.
        EXPECT_EQ(lines.empty() ? "" : lines.back(), written);
        // The bonus is the one case that raises LeavesCollected, and it must do so once although
        // LeavesChanged has thrown. The comparison turns the bool into 1 or 0.
        EXPECT_EQ(heard, what == std::string("bonus"));
        // MaxRedeemed is 1, so the sale must be on record in the offer's own round although a
        // listener failed during it.
        EXPECT_EQ(offer.IsAvailable("oom"), what != std::string("offer"));
        // The second link was valid, too.
        if (what == std::string("promotion")) engine::Guard(what, act);
        Restart();
        EXPECT_EQ(Owned(), owned);
    }
}

TEST_F(OwnershipTest, ListenersHearOfAPurchaseWhenAllOfItStands) {
    PlayerState::AddCoinCurrency(30, true);
    PlayerState::AddCoinCurrency(50, false);
    Lines heard;
    // Records the balances as the listener sees them. If the event came in the middle of the
    // purchase, the text would show the price paid but no bomb yet.
    GlobalEvent->CoinsChanged.Register(this, [&] { heard.push_back(Owned()); });
    GlobalEvent->BoosterChanged.Register(this, [&](BoosterType) {
        heard.push_back("booster");
        // What a listener does itself is heard at once.
        PlayerState::ConsumeByType(ResourceType::Coins, 5);
    });
    EXPECT_TRUE(PlayerState::Exchange("Id", ResourceType::Coins, 40, Items({{"BOMB", 1}})));
    std::string bought = "40 coins, 0 leaves, 0 rockets, 1 bombs", later = "35 coins, 0 leaves, 0 rockets, 1 bombs";
    // 80 coins less 40 are 40, and the bomb is there in the first text already. The 5 coins spent
    // inside the booster listener are heard before Exchange returns, as 35, and not held back
    // until the end.
    EXPECT_EQ(heard, (Lines{bought, bought, bought, "booster", later, later}));
}

TEST_F(OwnershipTest, NobodyPaysForWhatIsOwnedAlready) {
    PlayerState::AddCoinCurrency(100, false);
    auto buy = [&](const std::vector<SerializedRedeemableItem>& items) {
        return PlayerState::Exchange("Id", ResourceType::Coins, 10, Items(items));
    };
    EXPECT_TRUE(buy({{"outfitUnlock-32", 1}}));
    EXPECT_FALSE(buy({{"outfitUnlock-32", 1}}));
    // A rocket with the amount 0 is nothing new, so the purchase is refused like the one before it
    // and the 90 coins stay.
    EXPECT_FALSE(buy({{"outfitUnlock-32", 1}, {"ROCKET", 0}}));
    EXPECT_EQ(PlayerState::GetCoinCurrency(), 90);
    // There is something new in this one.
    EXPECT_TRUE(buy({{"outfitUnlock-32", 1}, {"ROCKET", 1}}));
    // The owned outfit doesn't lower the price: the full 10 is taken for the rocket.
    EXPECT_EQ(Owned(), "80 coins, 0 leaves, 1 rockets, 0 bombs");
}

TEST_F(OwnershipTest, IdsWithDotsStayApart) {
    // Player state is addressed by paths with dots, so an id such as com.game.coins could be taken
    // for the parent of com.game.coins.large. Brackets and the empty id are further texts that
    // must not run into a neighbour.
    const Lines ids = {
        "com.game.coins", "com.game.coins.large", "com.game.coins.count", "com", "a[0]", "a[0]<<", "a", ""};
    // The rounds are the outer loop, so each id is counted again after all the others were stored.
    // An entry that overwrote another would end below 2.
    for (int round = 1; round <= 2; round++)
        for (auto& id : ids) PlayerState::IncrementPurchaseCount(id);
    for (auto& id : ids) EXPECT_EQ(PlayerState::GetBundlePurchaseCount(id), 2) << id;

    // ValidatePromotion refuses everything while the clock is not valid.
    client->ClockValid = true;
    Promotion promotion;
    // The longer and shorter ids come after a related one was used, and each must still be valid
    // until its own Consume. The promotion has no rewards and is marked as used all the same.
    for (auto id : {"summer.2", "summer", "summer.2.b"}) {
        EXPECT_TRUE(PromotionHelper::ValidatePromotion(id, &promotion)) << id;
        PromotionHelper::Consume(id, promotion);
        EXPECT_FALSE(PromotionHelper::ValidatePromotion(id, &promotion)) << id;
    }
}
}
