#pragma once
#include "core/constants/item_kinds.h"
#include <memory>
#include <string>
#include <vector>

class RedeemableItem;
struct ContextualBundleOffer;
struct InventoryExchange;

// What a player without moves can buy now, and for how much. A bundle that suits the player has a price of its own.
// Without one it is the regular exchange, or the next of those that rise with each purchase; the first purchase in a
// level may then cost what suits the player's coins.
class MovesOffer {
public:
    explicit MovesOffer(const ContextualBundleOffer* bundle = nullptr);

    // What is paid.
    int Cost() const { return _usingDynamicCost ? _dynamicCost : _cost; }

    // What it costs otherwise.
    int RegularCost() const { return _cost; }
    bool UsingDynamicCost() const { return _usingDynamicCost; }
    ResourceType Resource() const { return _resource; }
    const std::vector<std::shared_ptr<RedeemableItem>>& Items() const { return _items; }

    // The moves among the items.
    int Moves() const;

    // False without an offer, too, and when no moves would come.
    bool CanPay() const;

    // The player sees it: bundles don't come too often.
    void CountDisplay() const;

    // Pays and gives everything, or does nothing.
    bool Buy() const;

private:
    // A copy: the configuration may change while the player thinks.
    std::shared_ptr<const ContextualBundleOffer> _bundle;

    std::string _id;
    ResourceType _resource = ResourceType::Coins;
    std::vector<std::shared_ptr<RedeemableItem>> _items;
    int _cost = 0, _dynamicCost = 0;
    bool _usingDynamicCost = false;
};

// The moves among some items.
int CountMoves(const std::vector<std::shared_ptr<RedeemableItem>>& items);
