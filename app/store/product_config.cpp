/*
 * Names the fields of the store's product records for the engine and works out a product's rank.
 */
#include "app/store/product_config.h"

void ProductDefinition::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Id, ProductId, Title, Description, BundleIcon, CanvasCostPennies, FacebookObjectId, Items,
                  DynamicRank);
}
void ShopProductDisplayInfo::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(ProductId, IsMostPopular, IsBestValue, BadgeInfo, ExcludedPlatforms);
}
void ProductConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(ShopLayoutType, ProductDefinitions, StandardLayoutItems, DefaultLayoutItems,
                  DynamicLayoutNumStandardItems, ShopExchanges);
}
void ProductCoinData::Describe(engine::Fields& fields) { ENGINE_FIELDS(IconName, CoinProduct); }

int ProductDefinition::GetDynamicRank() const {
    // A rank that is set wins over the ProductId.
    if (DynamicRank) return DynamicRank;
    if (ProductId.empty()) return 1;
    // Only one digit counts: "coins25" ranks 2, not 25. An id without digits ranks 0, an empty one
    // 1.
    auto digit = ProductId.find_first_of("0123456789");
    return digit == std::string::npos ? 0 : ProductId[digit] - '0';
}
