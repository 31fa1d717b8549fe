#pragma once
#include "core/constants/item_kinds.h"
#include "core/records/rewards.h"

// An offer of the configuration: what the player gets, and for how much.
struct InventoryExchange {
    // Also the name of its picture.
    std::string Id;

    ResourceType Resource = ResourceType::Gems;
    int Cost = 0;
    std::vector<SerializedRedeemableItem> Items;
    void Describe(engine::Fields& fields);
};
