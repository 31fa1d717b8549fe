#include "app/store/redeemable_item.h"
#include "app/store/reward_kinds.h"
#include "core/log/log.h"
#include "services/analytics.h"
#include "services/service_manager.h"

RewardKind::RewardKind(Order order, Maker make) : _order(order), _make(make) {
    auto* place = &_first;
    while (*place && (*place)->_order <= order) place = &(*place)->_next;
    _next = std::exchange(*place, this);
}

std::shared_ptr<RedeemableItem> RewardKind::Make(std::string_view type, int amount) {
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
    for (auto& each : inventory) items.push_back(Create(each));
    return items;
}
