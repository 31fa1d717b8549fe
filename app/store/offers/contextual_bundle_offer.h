#pragma once
#include "app/store/offers/player_behavior.h"
#include "core/constants/item_kinds.h"
#include <cstdint>
#include <memory>
#include <string>

class RedeemableItem;
namespace engine {
class Picture;
}

// Numbers are stored: never change them.
ENGINE_ENUM(PurchaseableItem, Gems, Coins, Moves, RainbowBooster, TargetBooster, RoarburstFillBooster, SwapBooster,
            InteractItem, Outfit, RoarburstInstantFill, BombBooster)

struct ContextualBundleItem {
    PurchaseableItem Type = PurchaseableItem::Gems;
    int ItemReceivedAmount = 0;

    // The id of an outfit.
    int ItemReceivedId = 0;

    std::shared_ptr<engine::Picture> Icon;
    void Describe(engine::Fields& fields);

    // None for what can't be given any more.
    std::shared_ptr<RedeemableItem> GetRedeemableItem() const;
};

// Several things at one price, offered where they are of use, for example when the moves have run out. Each such
// context, "oom", counts for itself.
struct ContextualBundleOffer {
    // The offer is counted under it: never change one.
    int ID = 0;

    std::string Name;
    std::shared_ptr<engine::Picture> Icon;
    ResourceType CurrencyType = ResourceType::Coins;
    int Cost = 100;
    std::vector<ContextualBundleItem> BundleItems;

    // Seconds between two displays.
    std::int64_t DisplayCooldown = 0;

    // -1 stands for as often as the player likes.
    int MaxDisplayed = -1, MaxRedeemed = -1;

    // The highest completed level must lie between them. Below 1 there is no upper end.
    int MinLevelAvailable = 0, MaxLevelAvailable = -1;

    int BasePriority = 1;

    // The players whom the offer suits.
    std::vector<PlayerBehaviorUtil::PlayerBehaviorTags> BehaviorTags;

    void Describe(engine::Fields& fields);

    std::vector<std::shared_ptr<RedeemableItem>> RedeemableBundleItems() const;
    bool IsAvailable(std::string_view context) const;

    // Counts that the offer was shown.
    void DisplayOffer(std::string_view context) const;

    // False when nothing was paid.
    bool PurchaseItems(std::string_view context) const;
};

struct OfferSelectionWrapper {
    const ContextualBundleOffer* Offer;
    int Priority;
};
