/*
 * Reads two exchange offers from JSON and checks that a currency may be given by name or by
 * number, and that an offer may leave out its items.
 */
#include "core/records/prices.h"
#include "engine/base/record.h"

namespace {

TEST(ExchangeTest, OffersNameOrNumberTheirCurrency) {
    auto offers = engine::Json::Parse(R"([
        {"Id": "moves", "Resource": "Coins", "Cost": 90, "Items": [{"Id": "moves", "Count": 5}, {"Id": "ROCKET", "Count": 1}]},
        {"Resource": 2}
    ])",
                                      "offers");
    auto first = engine::ReadRecord<InventoryExchange>(offers.items[0], "offers");
    auto second = engine::ReadRecord<InventoryExchange>(offers.items[1], "offers");
    EXPECT_EQ(first.Resource, ResourceType::Coins);
    // The number 2 and the name "Coins" stand for the same enumerator.
    EXPECT_EQ(second.Resource, ResourceType::Coins);
    EXPECT_EQ(first.Cost, 90);
    EXPECT_EQ(first.Items, (std::vector<SerializedRedeemableItem>{{"moves", 5}, {"ROCKET", 1}}));
    EXPECT_TRUE(second.Items.empty());
}
}
