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

    // shows its first item. None, or one without items, changes nothing
    void Init(const InventoryExchange* exchange);
    // named by its button; the offer is only shown
    void OnPress() {}
};
