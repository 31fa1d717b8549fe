#pragma once
#include "app/config/events/event_configs.h"
#include "core/constants/item_kinds.h"

// A golden animal that players can earn.
struct GoldGuiseEventConfig : SocialEventConfig {
    std::string Animal;

    // What the animal costs when half of the gold is found.
    ResourceType CostType = ResourceType::Coins;
    int Cost = 0;

    int GoldGoal = 0;

    // Their files.
    std::vector<std::string> Levels;

    void Describe(engine::Fields& fields);
};

struct GoldGuiseConfig {
    std::vector<GoldGuiseEventConfig> Events;
    void Describe(engine::Fields& fields);
};
