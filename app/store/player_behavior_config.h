#pragma once

namespace engine {
class Fields;
}

// From where on a player counts as what: the section "PlayerBehaviorTagConfig" of the game's configuration.
struct PlayerBehaviorConfig {
    // owned
    int GemWhaleThreshold = 500, CoinWhaleThreshold = 2000;
    // owned
    int BoosterNormalThreshold = 5, BoosterStockpiledThreshold = 13;
    // owned
    int FoodWalletNormalModifier = 3, FoodWalletStockpiledModifier = 5;
    // bought
    int GemsPurchasedWhaleThreshold = 275;
    // boosters used, as a share of all that the player got
    float HoardingThreshold = 0.05f;
    // bought: more than this
    int BoosterPurchaseThreshold = 1, ToyPurchaseThreshold = 1, VanityPurchaseThreshold = 1;
    float ActiveFeederThreshold = 0.85f;
    // the third coin product's share in all that the player bought
    float CoinMinMaxerThreshold = 0.5f, CoinInefficientThreshold = 0.65f;
    // for each tag that an offer shares with the player
    int BehaviorMatchPriorityBonus = 2;
    void Describe(engine::Fields& fields);
};
