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
    void Describe(Fields& fields) override;

    // Success tells how many were bought.
    void Init(const std::vector<InventoryExchange>& offers, std::function<void(int amount)> success);

    void Close();

    Ref<engine::Animator> MainAnim;

    // The model of the rows: what is sold, how many, and the button with its price.
    Ref<SceneObject> Row;

private:
    void AddRow(const InventoryExchange& offer);
    void BuyPressed(const InventoryExchange& offer);
    std::function<void(int amount)> _success;
    std::vector<ResourceType> _counters;
    bool _isClosing = false;
};
