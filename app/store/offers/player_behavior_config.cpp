#include "app/store/offers/player_behavior_config.h"

void PlayerBehaviorConfig::Describe(engine::Fields& fields) {
    fields("GemWhaleThreshold", GemWhaleThreshold);
    fields("CoinWhaleThreshold", CoinWhaleThreshold);
    fields("BoosterNormalThreshold", BoosterNormalThreshold);
    fields("BoosterStockpiledThreshold", BoosterStockpiledThreshold);
    fields("FoodWalletNormalModifier", FoodWalletNormalModifier);
    fields("FoodWalletStockpiledModifier", FoodWalletStockpiledModifier);
    fields("GemsPurchasedWhaleThreshold", GemsPurchasedWhaleThreshold);
    fields("HoardingThreshold", HoardingThreshold);
    fields("BoosterPurchaseThreshold", BoosterPurchaseThreshold);
    fields("ToyPurchaseThreshold", ToyPurchaseThreshold);
    fields("VanityPurchaseThreshold", VanityPurchaseThreshold);
    fields("ActiveFeederThreshold", ActiveFeederThreshold);
    fields("CoinMinMaxerThreshold", CoinMinMaxerThreshold);
    fields("CoinInefficientThreshold", CoinInefficientThreshold);
    fields("BehaviorMatchPriorityBonus", BehaviorMatchPriorityBonus);
}
