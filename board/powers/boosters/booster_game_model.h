#pragma once
#include "app/store/booster_definitions.h"

struct InventoryExchange;

// A kind of booster during a level: how many the player has, what one more costs, and whether it is there yet.
class BoosterGameModel {
public:
    explicit BoosterGameModel(BoosterDefinition data) : _data(std::move(data)) {}
    BoosterType Type() const { return _data.Type; }
    int UnlockAtLevel() const { return _data.UnlockAtLevel; }

    // With the one that a tutorial has given.
    int Amount() const;

    // A tutorial's booster is used before those that the player owns.
    bool HasTutorialInventory() const { return _hasTutorialInventory; }
    void SetHasTutorialInventory(bool has);

    // A tutorial's booster can be used in any level, or its panel would never end.
    bool IsUnlocked() const;

    // In coins, for one purchase.
    int Cost() const;

    // How many one purchase brings.
    int AmountSold() const;

    // False when the player can't pay, or nobody sells it.
    bool TryToPurchase();

    // Takes one that the player owns.
    void ConsumeOne();

    void tryGiveOneTimeAward();

private:
    // None when the configuration doesn't sell it.
    const InventoryExchange* getExchange() const;
    BoosterDefinition _data;
    bool _hasTutorialInventory = false;
};
