#pragma once
#include "core/item_kinds.h"
#include "core/rewards.h"

// An offer of the configuration: what the player gets, and for how much.
struct InventoryExchange {
    std::string Id; // also the name of its picture
    ResourceType Resource = ResourceType::Gems;
    int Cost = 0;
    std::vector<SerializedRedeemableItem> Items;
    void Describe(engine::Fields& fields);
};
