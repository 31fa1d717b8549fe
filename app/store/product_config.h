#pragma once
#include "core/records/prices.h"

// What the store sells, and how it shows it.

ENGINE_ENUM(ShopLayoutType, Standard, Default, Dynamic)

// Something that is sold for real money.
struct ProductDefinition {
    int Id = 0;

    // Its name at the platform's store.
    std::string ProductId;

    std::string Title, Description, BundleIcon;

    // The price where no store tells it, in hundredths of the currency's unit.
    int CanvasCostPennies = 0;

    // Its name at the social network's own pages for games.
    std::string FacebookObjectId;

    std::vector<SerializedRedeemableItem> Items;

    // 0 stands for the first digit of its ProductId.
    int DynamicRank = 0;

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

    // What is paid with things that are earned in the game.
    std::vector<InventoryExchange> ShopExchanges;

    void Describe(engine::Fields& fields);
};

// Coins that are sold for real money.
struct ProductCoinData {
    std::string IconName;
    InventoryExchange CoinProduct;
    void Describe(engine::Fields& fields);
};
