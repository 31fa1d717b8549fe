#pragma once
#include "app/store/player_behavior.h"
#include "core/item_kinds.h"
#include <cstdint>
#include <memory>
#include <string>

class RedeemableItem;
namespace engine {
class Picture;
}

// Numbers are stored: never change them.
ENGINE_ENUM(PurchaseableItem, Gems, Coins, Moves, RainbowBooster, TargetBooster, RoarburstFillBooster, SwapBooster, InteractItem, Outfit, RoarburstInstantFill,
            BombBooster)

struct ContextualBundleItem {
    PurchaseableItem Type = PurchaseableItem::Gems;
    int ItemReceivedAmount = 0;
    int ItemReceivedId = 0; // of an outfit
    std::shared_ptr<engine::Picture> Icon;
    void Describe(engine::Fields& fields);

    std::shared_ptr<RedeemableItem> GetRedeemableItem() const; // none for what can't be given any more
};

// Several things at one price, offered where they are of use, for example when the moves have run out. Each such context, "oom", counts for itself.
struct ContextualBundleOffer {
    int ID = 0; // counted under it: never change one
    std::string Name;
    std::shared_ptr<engine::Picture> Icon;
    ResourceType CurrencyType = ResourceType::Coins;
    int Cost = 100;
    std::vector<ContextualBundleItem> BundleItems;
    std::int64_t DisplayCooldown = 0;                  // seconds between two displays
    int MaxDisplayed = -1, MaxRedeemed = -1;           // -1: as often as you like
    int MinLevelAvailable = 0, MaxLevelAvailable = -1; // the highest completed level; below 1 there is no last one
    int BasePriority = 1;
    std::vector<PlayerBehaviorUtil::PlayerBehaviorTags> BehaviorTags; // players it suits
    void Describe(engine::Fields& fields);

    std::vector<std::shared_ptr<RedeemableItem>> RedeemableBundleItems() const;
    bool IsAvailable(std::string_view context) const;
    void DisplayOffer(std::string_view context) const;  // counts it
    bool PurchaseItems(std::string_view context) const; // false: nothing was paid
};

struct OfferSelectionWrapper {
    const ContextualBundleOffer* Offer;
    int Priority;
};
