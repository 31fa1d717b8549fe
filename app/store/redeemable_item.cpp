/*
 * Turns a type and an amount into a reward object and holds what the kinds of rewards share. Kinds
 * enter a linked list through RewardKind's constructor, and Create asks their makers in that order
 * until one answers. What nobody claims becomes a NullRedeemableItem, so callers get an object in
 * any case. The display methods here are fallbacks for kinds that don't override them.
 */
#include "app/store/redeemable_item.h"
#include "app/store/reward_kinds.h"
#include "core/log/log.h"
#include "core/text/localizer.h"
#include "engine/render/picture.h"
#include "engine/scene/resources.h"
#include "services/analytics.h"
#include "services/service_manager.h"

RewardKind::RewardKind(Order order, Maker make) : _order(order), _make(make) {
    // Walks the links themselves, so that inserting at the head needs no special case. Equal
    // orders are passed over, so Name, Part, Name ends as first Name, second Name, Part. The list
    // keeps the address of the kind, which must therefore stay alive.
    auto* place = &_first;
    while (*place && (*place)->_order <= order) place = &(*place)->_next;
    _next = std::exchange(*place, this);
}

std::shared_ptr<RedeemableItem> RewardKind::Make(std::string_view type, int amount) {
    // The first maker that answers wins, so a type that two kinds accept goes to the one earlier
    // in the list.
    for (auto* kind = _first; kind; kind = kind->_next)
        if (auto item = kind->_make(type, amount)) return item;
    return nullptr;
}

std::shared_ptr<RedeemableItem> RedeemableItem::Create(std::string_view type, int amount) {
    if (type.empty()) return std::make_shared<NullRedeemableItem>();
    if (auto item = RewardKind::Make(type, amount)) return item;
    Log::Warning("RedeemableItem", "Unknown award item type: " + std::string(type));
    ServiceManager::Analytics().AppError("invalid_redeemable_type", type);
    return std::make_shared<NullRedeemableItem>();
}

std::vector<std::shared_ptr<RedeemableItem>>
RedeemableItem::Create(const std::vector<SerializedRedeemableItem>& inventory) {
    std::vector<std::shared_ptr<RedeemableItem>> items;
    for (auto& each : inventory) {
        // Unknown items stay in the result, so positions match those of the inventory. An empty
        // type, silent in the other Create, gets its warning here.
        items.push_back(Create(each));
        if (dynamic_cast<NullRedeemableItem*>(items.back().get()))
            Log::Warning("RedeemableItem", "SerializedRedeemableItem was null");
    }
    return items;
}

// Pieces of the board have their pictures there.
static constexpr std::pair<std::string_view, const char*> pieces[] = {
    {"any_bomb_breaker", "AnyBomb"},
    {"any_row_breaker", "AnyRow"},
    {"any_rocket", "AnyRocket"},
    {"red", "Red"},
    {"blue", "Blue"},
    {"green", "Green"},
    {"orange", "Orange"},
    {"purple", "Purple"},
    {"orange_x_breaker", "OrangeX"},
    {"plus1", "PlusOne"},
    {"plus2", "PlusTwo"},
};
std::shared_ptr<engine::Picture> RedeemableItem::Sprite(std::string_view name) {
    if (name.empty()) return nullptr;
    // The size is tested before the fifth letter is read. "iconLion" leads to the animals, "icon"
    // or "icon_lion" to the rewards, and "red" is redirected by the table below.
    bool isAnimal = name.starts_with("icon") && name.size() > 4 && name[4] >= 'A' && name[4] <= 'Z';
    auto path = (isAnimal ? "Textures/AnimalIcons/" : "Pictures/Rewards/") + std::string(name);
    for (auto& [piece, picture] : pieces)
        if (piece == name) path = std::string("Pictures/Pieces/") + picture;
    return engine::Resources->Load<engine::Picture>(path);
}

static void Miss(const RedeemableItem& item, std::string_view what) {
    Log::Error("RedeemableItem", "Item " + std::string(what) + ":" + item.Type());
}
std::string RedeemableItem::AmountToString() const { return Localizer::Times(_amount); }
std::string RedeemableItem::AmountInWords() const {
    auto amount = AmountToString();
    // If the kind kept the default text, the bare number replaces it. A kind's own wording for its
    // amount is left as it is.
    return amount == Localizer::Times(_amount) ? Localizer::Number(_amount) : amount;
}
// GetLocalization is virtual, so a kind without a name logs its error through here too.
std::string RedeemableItem::NameInWords() const { return Localizer::InSentence(GetLocalization()); }
std::string RedeemableItem::GetLocalization() const {
    Miss(*this, "name is not localized");
    return {};
}
std::string RedeemableItem::GetDescription() const {
    Miss(*this, "description is not localized");
    return {};
}
std::shared_ptr<engine::Picture> RedeemableItem::GetRewardSprite() const {
    Miss(*this, "has no reward sprite");
    return nullptr;
}
std::string RedeemableItem::GetPathToPrefab() const {
    Miss(*this, "has no prefab sprite");
    return {};
}
