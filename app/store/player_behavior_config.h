#pragma once

namespace engine {
class Fields;
}

// From where on a player counts as what: the section "PlayerBehaviorTagConfig" of the game's configuration.
struct PlayerBehaviorConfig {
    int GemWhaleThreshold = 500, CoinWhaleThreshold = 2000;                                  // owned
    int BoosterNormalThreshold = 5, BoosterStockpiledThreshold = 13;                         // owned
    int FoodWalletNormalModifier = 3, FoodWalletStockpiledModifier = 5;                      // owned
    int GemsPurchasedWhaleThreshold = 275;                                                   // bought
    float HoardingThreshold = 0.05f;                                                         // boosters used, as a share of all that the player got
    int BoosterPurchaseThreshold = 1, ToyPurchaseThreshold = 1, VanityPurchaseThreshold = 1; // bought: more than this
    float ActiveFeederThreshold = 0.85f;
    float CoinMinMaxerThreshold = 0.5f, CoinInefficientThreshold = 0.65f; // the third coin product's share in all that the player bought
    int BehaviorMatchPriorityBonus = 2;                                   // for each tag that an offer shares with the player
    void Describe(engine::Fields& fields);
};
