#pragma once

namespace engine {
class Fields;
}

// The limits that sort players by what they own and buy: the section "PlayerBehaviorTagConfig" of the configuration.
struct PlayerBehaviorConfig {
    // How many the player owns.
    int GemWhaleThreshold = 500, CoinWhaleThreshold = 2000;

    // How many boosters the player owns.
    int BoosterNormalThreshold = 5, BoosterStockpiledThreshold = 13;

    int FoodWalletNormalModifier = 3, FoodWalletStockpiledModifier = 5;

    // How many gems the player has bought.
    int GemsPurchasedWhaleThreshold = 275;

    // Boosters used, as a share of all that the player got.
    float HoardingThreshold = 0.05f;

    // The player has bought more than this.
    int BoosterPurchaseThreshold = 1, ToyPurchaseThreshold = 1, VanityPurchaseThreshold = 1;

    float ActiveFeederThreshold = 0.85f;

    // The third coin product's share in all that the player bought.
    float CoinMinMaxerThreshold = 0.5f, CoinInefficientThreshold = 0.65f;

    // Counts for each tag that an offer shares with the player.
    int BehaviorMatchPriorityBonus = 2;

    void Describe(engine::Fields& fields);
};
