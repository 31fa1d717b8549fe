#pragma once
#include "engine/base/enum.h"
#include <optional>
#include <string_view>
#include <vector>

struct ContextualBundleOffer;
struct OfferSelectionWrapper;

// Sorts players by what they own and buy, and offers by how well they suit the player.
class PlayerBehaviorUtil {
public:
    // Stored as numbers: never change one.
    ENGINE_INNER_ENUM(PlayerBehaviorTags, GemWalletEmpty, GemWalletNormal, GemWalletWhale, CoinWalletEmpty,
                      CoinWalletNormal, CoinWalletWhale, BoosterWalletLow, BoosterWalletNormal, BoosterWalletStockpiled,
                      GemsPurchasedF2P, GemsPurchasedNormal, GemsPurchasedWhale, HoarderBooster, BuysBoosters,
                      CannotAffordExtraMoves, CoinConversionMinMaxer, CoinConversionInefficient)

    // Seconds for which the tags hold.
    static constexpr int BEHAVIOR_REFRESH_TIME = 3600;

    // None when the tags on the device can't be read.
    static std::optional<std::vector<PlayerBehaviorTags>> GetPlayerBehaviors(bool update);

    static int CompareBehaviors(const std::vector<PlayerBehaviorTags>& bundleTags, int basePriority);

    // The available offers, the best first. Equal ones keep their order.
    static std::vector<const ContextualBundleOffer*>
    CalculateAndSortByPriority(const std::vector<const ContextualBundleOffer*>& bundleOffers, std::string_view context);

    // Negative when A comes first.
    static int SortOffersByPriority(const OfferSelectionWrapper& offerA, const OfferSelectionWrapper& offerB);
};
