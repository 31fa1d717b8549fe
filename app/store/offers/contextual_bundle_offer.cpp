/*
 * Turns the items of a bundle into rewards, decides whether an offer may be shown in a context,
 * and carries out its purchase. Counters and display times are in PlayerState under the context
 * and the offer's ID, so one offer in two contexts has separate cooldowns and limits. IsAvailable
 * only reads them: whoever shows an offer must call DisplayOffer, or neither the cooldown nor
 * MaxDisplayed takes hold.
 */
#include "app/store/offers/contextual_bundle_offer.h"
#include "app/player/player_change.h"
#include "app/player/player_state.h"
#include "app/player/state_key.h"
#include "app/store/player_rewards.h"
#include "app/store/reward_kinds.h"
#include "core/constants/state_keys.h"
#include "core/util/time.h"
#include "engine/render/picture.h"

void ContextualBundleItem::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Type, ItemReceivedAmount, ItemReceivedId, Icon);
}
void ContextualBundleOffer::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(ID, Name, Icon, CurrencyType, Cost, BundleItems, DisplayCooldown, MaxDisplayed, MaxRedeemed,
                  MinLevelAvailable, MaxLevelAvailable, BasePriority, BehaviorTags);
}

std::shared_ptr<RedeemableItem> ContextualBundleItem::GetRedeemableItem() const {
    auto booster = [&](BoosterType type) { return std::make_shared<BoosterItem>(type, ItemReceivedAmount); };
    switch (Type) {
    case PurchaseableItem::Coins: return std::make_shared<CoinsItem>(ItemReceivedAmount);
    case PurchaseableItem::Moves: return RedeemableItem::Create("moves", ItemReceivedAmount);
    case PurchaseableItem::RainbowBooster: return booster(BoosterType::RAINBOW);
    case PurchaseableItem::TargetBooster: return booster(BoosterType::ROCKET);
    case PurchaseableItem::RoarburstFillBooster: return booster(BoosterType::ROARBURST_METER);
    case PurchaseableItem::SwapBooster: return booster(BoosterType::SWAP_PIECE);
    case PurchaseableItem::BombBooster: return booster(BoosterType::BOMB);
    case PurchaseableItem::Outfit: return std::make_shared<OutfitItem>(ItemReceivedId);
    // The amount is fixed at 1, whatever ItemReceivedAmount says.
    case PurchaseableItem::RoarburstInstantFill: return RedeemableItem::Create("RoarburstInstantFill", 1);
    // Gems and InteractItem end here, and RedeemableBundleItems leaves them out.
    default: return nullptr;
    }
}
std::vector<std::shared_ptr<RedeemableItem>> ContextualBundleOffer::RedeemableBundleItems() const {
    std::vector<std::shared_ptr<RedeemableItem>> items;
    for (auto& each : BundleItems)
        if (auto item = each.GetRedeemableItem()) items.push_back(std::move(item));
    return items;
}

static std::string KeyOf(const ContextualBundleOffer& offer, std::string_view what, std::string_view context) {
    return StateKey(GameConst::CONTEXTUAL_OFFERS, what, context, offer.ID);
}

bool ContextualBundleOffer::IsAvailable(std::string_view context) const {
    auto isUsedUp = [&](int most, std::string_view what) {
        // -1 must be ruled out first, since a count of 0 is already above it. With a limit of 3,
        // counts up to 2 pass.
        return most != -1 && PlayerState::GetInt(KeyOf(*this, what, context)) >= most;
    };
    // With a DisplayCooldown of 600, an offer shown at second 10000 is held back until 10600, when
    // the stored time is no longer greater than now less 600.
    if (PlayerState::GetLong(KeyOf(*this, GameConst::CONTEXTUAL_OFFER_TIMESTAMPS, context)) >
        CGUtil::GetUTCSeconds() - DisplayCooldown)
        return false;
    if (isUsedUp(MaxDisplayed, GameConst::CONTEXTUAL_OFFERS_DISPLAYED) ||
        isUsedUp(MaxRedeemed, GameConst::CONTEXTUAL_OFFERS_REDEEMED))
        return false;
    int level = PlayerState::MaxLevelCompleted();
    return level >= MinLevelAvailable && (MaxLevelAvailable < 1 || level <= MaxLevelAvailable);
}
void ContextualBundleOffer::DisplayOffer(std::string_view context) const {
    PlayerState::IncrementInt(KeyOf(*this, GameConst::CONTEXTUAL_OFFERS_DISPLAYED, context), 1);
    PlayerState::SetValue(KeyOf(*this, GameConst::CONTEXTUAL_OFFER_TIMESTAMPS, context), CGUtil::GetUTCSeconds());
}
bool ContextualBundleOffer::PurchaseItems(std::string_view context) const {
    auto items = RedeemableBundleItems();
    // Spans the payment, the rewards and both counters.
    PlayerChange purchase;
    // A bundle with nothing to give is refused before the exchange, so nobody pays for it.
    if (items.empty() || !PlayerState::Exchange(GameConst::INTERACT_ITEM_EXCHANGE_ID, CurrencyType, Cost, items))
        return false;
    PlayerState::IncrementInt(KeyOf(*this, GameConst::CONTEXTUAL_OFFERS_REDEEMED, context), 1);
    // This key has neither context nor ID, so it adds up the purchases of all offers.
    PlayerState::IncrementInt(StateKey(GameConst::CONTEXTUAL_OFFERS, GameConst::CONTEXTUAL_OFFERS_PURCHASED), 1);
    return true;
}
