#pragma once
#include "core/engine.h"

struct InventoryExchange;
namespace engine {
class Image;
class Label;
}

// A button of the store that offers one thing for coins or leaves.
class StoreExchangeItemController : public Component {
public:
    void Describe(Fields& fields) override;
    Ref<engine::Label> PriceLabel;
    Ref<engine::Image> PriceIcon, ItemIcon;

    // Shows the first item of the offer. Without an offer or an item nothing changes.
    void Init(const InventoryExchange* exchange);

    // Its button names it. The offer is only shown.
    void OnPress() {}
};
