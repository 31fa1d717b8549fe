#pragma once
#include "app/store/product_config.h"
#include <cstdint>
#include <memory>
#include <optional>

class RedeemableItem;

// A product as the platform's store knows it.
class StoreProduct {
public:
    StoreProduct(std::string sku, std::string localizedPrice)
        : _sku(std::move(sku)), _localizedPrice(std::move(localizedPrice)) {}
    virtual ~StoreProduct() = default;
    const std::string& Sku() const { return _sku; }
    const std::string& LocalizedPrice() const { return _localizedPrice; }

private:
    std::string _sku, _localizedPrice;
};

// What a platform's store answers when it is asked for its products: these, or why there are none.
struct ProductListResult {
    explicit ProductListResult(std::string message) : Message(std::move(message)) {}
    explicit ProductListResult(std::vector<std::shared_ptr<StoreProduct>> products)
        : IsSuccess(true), Products(std::move(products)) {}
    bool IsSuccess = false;
    std::string Message;
    std::vector<std::shared_ptr<StoreProduct>> Products;
};

// A product on the social network's own pages for games.
class CanvasStoreProduct : public StoreProduct {
public:
    CanvasStoreProduct(std::string productId, std::string localizedPrice, std::string facebookObjectId)
        : StoreProduct(std::move(productId), std::move(localizedPrice)), FacebookObjectId(std::move(facebookObjectId)) {
    }
    std::string FacebookObjectId;
};

// All that a screen of the store needs to know of a product. Each part may be missing.
class ShopProductInfo {
public:
    ShopProductInfo(std::shared_ptr<::StoreProduct> storeProduct, std::optional<::ProductDefinition> definition,
                    std::optional<ShopProductDisplayInfo> displayInfo);
    std::shared_ptr<::StoreProduct> StoreProduct;
    std::optional<::ProductDefinition> ProductDefinition;
    std::optional<ShopProductDisplayInfo> DisplayInfo;
    std::vector<std::shared_ptr<RedeemableItem>> RedeemableItems;

    // The price that the store tells, or else one such as "$1.99".
    std::string GetDisplayPrice() const;

    bool HasBoosters() const;
    bool HasCollectionEventItem() const;
    bool IsBundle() const { return RedeemableItems.size() > 1; }
};

struct BundlePurchaseTracker {
    std::shared_ptr<ShopProductInfo> Product;
    int PurchaseCount = 0;
    std::int64_t LastPurchasedTs = 0;
};
