#pragma once
#include "core/engine.h"
#include "core/records/prices.h"
#include <functional>

namespace engine {
class Animator;
class Label;
}

// Sells boosters before a level, a row for each offer.
class BoosterStoreMenu : public Component {
public:
    // Success tells how many were bought.
    void Init(const std::vector<InventoryExchange>& offers, std::function<void(int amount)> success);

    // Says what is sold here.
    void SetTitle(const SerializedRedeemableItem& item);

    // Pays and gives. False, and the way to more coins, when the player can't pay.
    bool BuyPressed(const InventoryExchange& exchange);

    void Close();

    void Describe(Fields& fields) override;

    // The rows stand below it.
    Ref<SceneObject> holder;

    Ref<engine::Animator> Anim;
    Ref<engine::Label> BoosterTitle;

private:
    std::function<void(int amount)> _success;
};
