/*
 * Checks what the shop shows: a product's price, contents and rank, the pictures of rewards and
 * the widget of an exchange. Products and exchanges are built in place, and their items are named
 * by type. A kind called Toy is added to the factory for the widget's sake.
 */
#include "app/store/reward_kinds.h"
#include "app/store/shop_product.h"
#include "app/store/store_exchange_item_controller.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "tests/support/player_test.h"
#include <set>

namespace {

class StoreTest : public PlayerTest {};

// Differs from an item that gives nothing just by its picture, so that the widget's icon can be
// told from that of a BOMB.
class Toy : public NullRedeemableItem {
public:
    std::shared_ptr<engine::Picture> GetRewardSprite() const override {
        return engine::Resources->Load<engine::Picture>("Pictures/Outfits/Crown");
    }
};
const RewardKind toys(RewardKind::Name, [](std::string_view type, int) -> std::shared_ptr<RedeemableItem> {
    return type == "Toy" ? std::make_shared<Toy>() : nullptr;
});

// A local price wins unless it is empty; then the pennies are written as dollars without closing
// zeros, 200 as $2 and 50 as $0.5. With neither, the price is empty and one line is logged.
TEST_F(StoreTest, AProductTellsItsPriceAndWhatIsInIt) {
    auto price = [](const char* local, std::optional<int> pennies) {
        std::optional<ProductDefinition> definition;
        if (pennies) definition.emplace().CanvasCostPennies = *pennies;
        return ShopProductInfo(local ? std::make_shared<StoreProduct>("coins", local) : nullptr, definition, {})
            .GetDisplayPrice();
    };
    LogLines log;
    EXPECT_EQ(price("1,99 €", 199), "1,99 €");
    EXPECT_EQ(price("", 199), "$1.99");
    EXPECT_EQ(price(nullptr, 200), "$2");
    EXPECT_EQ(price(nullptr, 50), "$0.5");
    EXPECT_EQ(price("", {}), "");
    EXPECT_EQ(log.Take(), std::vector<std::string>{"Shop product info has no product definition"});

    auto facts = [](std::vector<SerializedRedeemableItem> items) {
        ProductDefinition definition;
        definition.Items = std::move(items);
        ShopProductInfo info(nullptr, definition, {});
        // Two items make a bundle; one doesn't, even if it is a booster.
        return std::tuple(info.HasBoosters(), info.HasCollectionEventItem(), info.IsBundle());
    };
    EXPECT_EQ(facts({}), std::tuple(false, false, false));
    EXPECT_EQ(facts({{"Coins", 5}}), std::tuple(false, false, false));
    EXPECT_EQ(facts({{"Coins", 5}, {"ROCKET", 1}}), std::tuple(true, false, true));
    EXPECT_EQ(facts({{"BombSpawnBooster", 1}}), std::tuple(true, false, false));
    EXPECT_EQ(facts({{"CollectionEventUpsellItem", 1}}), std::tuple(false, true, false));
}

// A rank of 0 gives way to one taken from the id, 4 for coins_42 and 1 for an empty id, while 7
// stays as it is.
TEST_F(StoreTest, ProductsAreRankedByTheirId) {
    for (auto [id, rank, expected] : {std::tuple("coins_42", 0, 4), {"coins_42", 7, 7}, {"coins", 0, 0}, {"", 0, 1}}) {
        ProductDefinition product;
        product.ProductId = id;
        product.DynamicRank = rank;
        EXPECT_EQ(product.GetDynamicRank(), expected) << id;
    }
}

TEST_F(StoreTest, EachRewardHasItsPicture) {
    // Compares pointers, so two types that share one picture object clash on the second insert.
    std::set<std::shared_ptr<engine::Picture>> pictures;
    const char* types[] = {"Coins",
                           "Leaves",
                           "ROCKET",
                           "CROSS",
                           "RAINBOW",
                           "ROARBURST_METER",
                           "SWAP_PIECE",
                           "BOMB",
                           "RainbowSpawnBooster",
                           "BombSpawnBooster",
                           "ButterflyMultiplierBooster",
                           "RainbowSpawnBooster_unlimited",
                           "BombSpawnBooster_unlimited",
                           "ButterflyMultiplierBooster_unlimited",
                           "RoarburstInstantFill",
                           "outfitUnlock-32",
                           "task-c1"};
    for (auto type : types) {
        auto picture = RedeemableItem::Create(type, 1)->GetRewardSprite();
        EXPECT_TRUE(picture) << type;
        EXPECT_TRUE(pictures.insert(picture).second) << type << " looks like another one";
    }
}

TEST_F(StoreTest, AnExchangeShowsItsPrice) {
    auto item = SceneObject::Make("Item")->Add<StoreExchangeItemController>();
    // Toy stands first, and its picture is the one the icon has to take; BOMB is passed over.
    InventoryExchange exchange{"AddBombs", ResourceType::Coins, 120, {{"Toy", 1}, {"BOMB", 1}}};
    // There is no widget yet.
    item->Init(&exchange);
    item->PriceLabel = SceneObject::Make("Price")->Add<engine::Label>();
    item->ItemIcon = SceneObject::Make("Icon")->Add<engine::Image>();
    // The label is there but the currency's icon is not, and no exchange is given: Init has to
    // bear both and leave the text empty.
    item->Init(nullptr);
    EXPECT_EQ(item->PriceLabel->Text(), "");
    item->PriceIcon = SceneObject::Make("Currency")->Add<engine::Image>();
    item->Init(&exchange);
    EXPECT_EQ(item->PriceLabel->Text(), "120");
    EXPECT_EQ(item->PriceIcon->GetPicture(), engine::Resources->Load<engine::Picture>("Pictures/Rewards/goldCoin"));
    EXPECT_EQ(item->ItemIcon->GetPicture(), engine::Resources->Load<engine::Picture>("Pictures/Outfits/Crown"));
}
}
