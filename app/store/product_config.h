#pragma once
#include "core/inventory_exchange.h"

// What the store sells, and how it shows it.

ENGINE_ENUM(ShopLayoutType, Standard, Default, Dynamic)

struct ProductDefinition { // for real money
    int Id = 0;
    std::string ProductId; // at the platform's store
    std::string Title, Description, BundleIcon;
    int CanvasCostPennies = 0;    // where no store tells the price: hundredths of the currency's unit
    std::string FacebookObjectId; // at the social network's own pages for games
    std::vector<SerializedRedeemableItem> Items;
    int DynamicRank = 0; // 0: the first digit of its ProductId
    void Describe(engine::Fields& fields);

    int GetDynamicRank() const;
};

struct ShopProductDisplayInfo {
    std::string ProductId;
    bool IsMostPopular = false, IsBestValue = false;
    std::string BadgeInfo;
    std::vector<std::string> ExcludedPlatforms;
    void Describe(engine::Fields& fields);
};

struct ProductConfig {
    ::ShopLayoutType ShopLayoutType = ::ShopLayoutType::Standard;
    std::vector<ProductDefinition> ProductDefinitions;
    std::vector<ShopProductDisplayInfo> StandardLayoutItems, DefaultLayoutItems;
    int DynamicLayoutNumStandardItems = 3;
    std::vector<InventoryExchange> ShopExchanges; // for what is earned in the game
    void Describe(engine::Fields& fields);
};

struct ProductCoinData { // coins, for real money
    std::string IconName;
    InventoryExchange CoinProduct;
    void Describe(engine::Fields& fields);
};
