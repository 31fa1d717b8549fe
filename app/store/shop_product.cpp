/*
 * Joins what the platform's store and the configuration know of a product, and answers questions
 * about its price and contents.
 */
#include "app/store/shop_product.h"
#include "app/store/reward_kinds.h"
#include "engine/base/text.h"

ShopProductInfo::ShopProductInfo(std::shared_ptr<::StoreProduct> storeProduct,
                                 std::optional<::ProductDefinition> definition,
                                 std::optional<ShopProductDisplayInfo> displayInfo)
    : StoreProduct(std::move(storeProduct)), ProductDefinition(std::move(definition)),
      DisplayInfo(std::move(displayInfo)) {
    // Without a definition the list stays empty, so the product is no bundle and has no boosters.
    if (ProductDefinition) RedeemableItems = RedeemableItem::Create(ProductDefinition->Items);
}

std::string ShopProductInfo::GetDisplayPrice() const {
    if (StoreProduct && !StoreProduct->LocalizedPrice().empty()) return StoreProduct->LocalizedPrice();
    // Dividing by 100.0 keeps the cents: 199 gives 1.99, where a whole division would give 1.
    if (ProductDefinition) return "$" + engine::ToText(ProductDefinition->CanvasCostPennies / 100.0);
    Log::Warning("ShopProductInfo", "Shop product info has no product definition");
    return {};
}

template <class... Kinds> static bool HasAny(const std::vector<std::shared_ptr<RedeemableItem>>& items) {
    return std::any_of(items.begin(), items.end(),
                       [](auto& item) { return (dynamic_cast<const Kinds*>(item.get()) || ...); });
}
// UnlimitedPregameItem doesn't derive from PregameItem, so a product with only unlimited boosters
// answers false.
bool ShopProductInfo::HasBoosters() const { return HasAny<BoosterItem, PregameItem>(RedeemableItems); }
bool ShopProductInfo::HasCollectionEventItem() const { return HasAny<CollectionEventUpsellItem>(RedeemableItems); }
