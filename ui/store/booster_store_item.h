#pragma once
#include "core/engine.h"
#include "core/records/prices.h"
#include <functional>

class RedeemableItem;
namespace engine {
class Image;
class Label;
class Picture;
}

// An offer of the store, with the button that buys it.
class BoosterStoreItem : public Component {
public:
    // Answers whether the player has got it.
    using Purchase = std::function<bool(const InventoryExchange& exchange)>;

    void Init(const InventoryExchange& exchange, Purchase onBuyPressed);
    void SetItem(const RedeemableItem& item);

    // None when no picture bears the name of the offer.
    std::shared_ptr<engine::Picture> GetOfferSprite() const;

    // Asks first whether the player means it.
    void BuyPressed();
    void OpenConfirmationMenu();

    void Describe(Fields& fields) override;

    // The picture of the offer, and that of what is in it.
    Ref<engine::Image> ItemImage, AmountImage;

    Ref<engine::Label> CostAmount, ItemAmount;

    // A row sells once.
    Purchase OnBuyPressed;

private:
    void Accept();
    InventoryExchange _exchange;
};
