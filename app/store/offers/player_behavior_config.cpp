/*
 * Names the fields of PlayerBehaviorConfig to engine::Fields, so a limit added to the struct has
 * to be added to this list as well.
 */
#include "app/store/offers/player_behavior_config.h"

void PlayerBehaviorConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(GemWhaleThreshold, CoinWhaleThreshold, BoosterNormalThreshold, BoosterStockpiledThreshold,
                  FoodWalletNormalModifier, FoodWalletStockpiledModifier, GemsPurchasedWhaleThreshold,
                  HoardingThreshold, BoosterPurchaseThreshold, ToyPurchaseThreshold, VanityPurchaseThreshold,
                  ActiveFeederThreshold, CoinMinMaxerThreshold, CoinInefficientThreshold, BehaviorMatchPriorityBonus);
}
