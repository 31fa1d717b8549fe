#include "app/store/product_config.h"

void ProductDefinition::Describe(engine::Fields& fields) {
    fields("Id", Id);
    fields("ProductId", ProductId);
    fields("Title", Title);
    fields("Description", Description);
    fields("BundleIcon", BundleIcon);
    fields("CanvasCostPennies", CanvasCostPennies);
    fields("FacebookObjectId", FacebookObjectId);
    fields("Items", Items);
    fields("DynamicRank", DynamicRank);
}
void ShopProductDisplayInfo::Describe(engine::Fields& fields) {
    fields("ProductId", ProductId);
    fields("IsMostPopular", IsMostPopular);
    fields("IsBestValue", IsBestValue);
    fields("BadgeInfo", BadgeInfo);
    fields("ExcludedPlatforms", ExcludedPlatforms);
}
void ProductConfig::Describe(engine::Fields& fields) {
    fields("ShopLayoutType", ShopLayoutType);
    fields("ProductDefinitions", ProductDefinitions);
    fields("StandardLayoutItems", StandardLayoutItems);
    fields("DefaultLayoutItems", DefaultLayoutItems);
    fields("DynamicLayoutNumStandardItems", DynamicLayoutNumStandardItems);
    fields("ShopExchanges", ShopExchanges);
}
void ProductCoinData::Describe(engine::Fields& fields) {
    fields("IconName", IconName);
    fields("CoinProduct", CoinProduct);
}

int ProductDefinition::GetDynamicRank() const {
    if (DynamicRank) return DynamicRank;
    if (ProductId.empty()) return 1;
    auto digit = ProductId.find_first_of("0123456789");
    return digit == std::string::npos ? 0 : ProductId[digit] - '0';
}
