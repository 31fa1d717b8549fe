/*
 * Derives tags from what the player owns and has bought, and ranks bundle offers by how many of
 * these tags they share. GetPlayerBehaviors gives the tags kept in DeviceState while they are
 * recent, and otherwise works them out anew and stores them with the time.
 * CalculateAndSortByPriority drops offers that aren't available, gets a priority for the others
 * from CompareBehaviors and sorts them. As this uses the kept tags, a purchase may not change the
 * order before BEHAVIOR_REFRESH_TIME is over, unless GetPlayerBehaviors(true) is called.
 */
#include "app/store/offers/player_behavior.h"
#include "app/config/game_config.h"
#include "app/player/device/device_state.h"
#include "app/player/player_state.h"
#include "app/player/state_key.h"
#include "app/store/inventory_boosters.h"
#include "app/store/offers/contextual_bundle_offer.h"
#include "app/store/offers/player_behavior_config.h"
#include "app/store/player_currency.h"
#include "app/store/product_config.h"
#include "core/constants/state_keys.h"
#include "core/util/numbers.h"
#include "core/util/time.h"
#include "gs/data/convert.h"

using Tags = std::vector<PlayerBehaviorUtil::PlayerBehaviorTags>;

namespace {

PlayerBehaviorConfig Settings() {
    auto& section = GameConfig::instance().PlayerBehaviorTagConfig;
    // Without the section the defaults in PlayerBehaviorConfig apply.
    return section ? *section : PlayerBehaviorConfig();
}

std::string TagsKey() { return StateKey(GameConst::PLAYER_BEHAVIOR, GameConst::PLAYER_BEHAVIOR_STORED_TAGS); }
std::string TimeKey() { return StateKey(GameConst::PLAYER_BEHAVIOR, GameConst::PLAYER_BEHAVIOR_REFRESH_TIMESTAMP); }

std::optional<Tags> StoredTags() {
    auto stored = DeviceState::GetValue<gs::data::List>(TagsKey());
    if (!stored) return {};
    Tags tags;
    for (auto& each : stored) {
        auto tag = gs::data::TryConvert<int>(each);
        // One entry that can't be read as a number discards the whole list, so a part of the tags
        // is never taken for all of them.
        if (!tag) return {};
        tags.push_back(PlayerBehaviorUtil::PlayerBehaviorTags(*tag));
    }
    return tags;
}
void Store(const Tags& tags) {
    auto list = gs::data::List::New(tags.size());
    // Tags are stored as numbers, since names can't be read back.
    for (auto tag : tags) list.Add(int(tag));
    DeviceState::SetValue(TagsKey(), list);
    // Must be written along with the tags, because GetPlayerBehaviors judges their age by it.
    DeviceState::SetValue(TimeKey(), CGUtil::GetUTCSeconds());
}

int OwnedBoosters() {
    int count = 0;
    for (auto type : {BoosterType::ROCKET, BoosterType::RAINBOW, BoosterType::ROARBURST_METER, BoosterType::SWAP_PIECE,
                      BoosterType::BOMB})
        count = CGUtil::Sum(count, InventoryManager::GetPowerups(type));
    return count;
}

// Its share in the coin products that the player has bought.
float ShareOfThirdCoinProduct() {
    auto& products = GameConfig::instance().StoreCoinProducts;
    if (products.size() < 3) return 0;
    // Three int counts can add up to more than an int holds.
    std::int64_t third = 0, total = 0;
    for (int i = 0; i < 3; i++) {
        auto& id = products[std::size_t(i)].CoinProduct.Id;
        // Overwritten in each round, so after the loop it holds the count of the product at index
        // 2. Counts of 1, 2 and 6 give 6 / 9, about 0.67.
        third =
            id.empty() ? 0 : PlayerState::GetInt(StateKey(GameConst::PLAYER_LIFETIME_COIN_STORE_PURCHASED_PREFIX, id));
        total += third;
    }
    return total > 0 ? float(third) / float(total) : 0;
}

PlayerBehaviorUtil::PlayerBehaviorTags CoinWalletTag(int coins, const PlayerBehaviorConfig& config) {
    using enum PlayerBehaviorUtil::PlayerBehaviorTags;
    // Asked first, so that even a threshold of 0 doesn't make an empty wallet a whale's.
    if (!coins) return CoinWalletEmpty;
    return coins >= config.CoinWhaleThreshold ? CoinWalletWhale : CoinWalletNormal;
}
PlayerBehaviorUtil::PlayerBehaviorTags BoosterWalletTag(int boosters, const PlayerBehaviorConfig& config) {
    using enum PlayerBehaviorUtil::PlayerBehaviorTags;
    // The higher limit comes first. With the defaults 5 and 13, 4 boosters are low, 5 to 12 normal
    // and 13 stockpiled.
    if (boosters >= config.BoosterStockpiledThreshold) return BoosterWalletStockpiled;
    return boosters >= config.BoosterNormalThreshold ? BoosterWalletNormal : BoosterWalletLow;
}
}

std::optional<Tags> PlayerBehaviorUtil::GetPlayerBehaviors(bool update) {
    using enum PlayerBehaviorTags;
    // Tags that are exactly 3600 seconds old still hold. If they can't be read, the caller gets no
    // tags at all rather than new ones.
    if (!update && CGUtil::GetUTCSeconds() - DeviceState::GetValue<std::int64_t>(TimeKey()) <= BEHAVIOR_REFRESH_TIME)
        return StoredTags();
    auto config = Settings();
    Tags tags;

    int coins = PlayerState::GetCoinCurrency();
    tags.push_back(CoinWalletTag(coins, config));
    tags.push_back(BoosterWalletTag(OwnedBoosters(), config));

    int bought = InventoryManager::GetLifetimeBoostersPurchased();
    int got = CGUtil::Sum(bought, InventoryManager::GetLifetimeBoostersReceived());
    // Asking for at least 1 avoids a division by zero. With the default of 0.05, a player who used
    // 4 of 100 boosters is a hoarder, one who used 6 isn't.
    if (got >= 1 && float(InventoryManager::GetLifetimeBoostersUsed()) / float(got) < config.HoardingThreshold)
        tags.push_back(HoarderBooster);
    if (bought > config.BoosterPurchaseThreshold) tags.push_back(BuysBoosters);

    auto& moves = GameConfig::instance().AddMovesExchange;
    if (moves && coins < moves->Cost) tags.push_back(CannotAffordExtraMoves);

    float share = ShareOfThirdCoinProduct();
    // The higher limit must be asked first. With the defaults, 0.6 gives CoinConversionMinMaxer
    // and 0.7 CoinConversionInefficient; the other way round, 0.7 would stop at the lower limit.
    if (share > config.CoinInefficientThreshold)
        tags.push_back(CoinConversionInefficient);
    else if (share > config.CoinMinMaxerThreshold)
        tags.push_back(CoinConversionMinMaxer);

    Store(tags);
    return tags;
}

int PlayerBehaviorUtil::CompareBehaviors(const Tags& bundleTags, int basePriority) {
    auto shared = [&](auto tag) { return std::find(bundleTags.begin(), bundleTags.end(), tag) != bundleTags.end(); };
    auto behaviors = GetPlayerBehaviors(false).value_or(Tags());
    // With a basePriority of 1, two shared tags and the default bonus of 2, the result is 1 + 2 *
    // 2 = 5.
    return basePriority +
           int(std::count_if(behaviors.begin(), behaviors.end(), shared)) * Settings().BehaviorMatchPriorityBonus;
}

int PlayerBehaviorUtil::SortOffersByPriority(const OfferSelectionWrapper& offerA, const OfferSelectionWrapper& offerB) {
    // Priorities 5 and 3 give 0 - 1 = -1, so A comes first. Comparing instead of subtracting the
    // priorities can't overflow.
    return (offerA.Priority < offerB.Priority) - (offerA.Priority > offerB.Priority);
}
std::vector<const ContextualBundleOffer*>
PlayerBehaviorUtil::CalculateAndSortByPriority(const std::vector<const ContextualBundleOffer*>& bundleOffers,
                                               std::string_view context) {
    // Keeps each priority beside its offer, so that the sort doesn't work it out again at each
    // comparison.
    std::vector<OfferSelectionWrapper> available;
    for (auto* offer : bundleOffers)
        if (offer->IsAvailable(context))
            available.push_back({offer, CompareBehaviors(offer->BehaviorTags, offer->BasePriority)});
    // Only a negative result counts as "before". Equal offers must give false, as std::stable_sort
    // requires.
    std::stable_sort(available.begin(), available.end(),
                     [](auto& a, auto& b) { return SortOffersByPriority(a, b) < 0; });
    std::vector<const ContextualBundleOffer*> sorted;
    for (auto& each : available) sorted.push_back(each.Offer);
    return sorted;
}
