#pragma once
#include "app/config/events/schedule_config.h"
#include "core/constants/item_kinds.h"
#include "core/constants/piece_kinds.h"
#include "core/records/rewards.h"

// Goods whose price falls with what players find on the board.
struct MineBundle {
    // How a find counts: a piece that is collected, one that is made, or two that are combined.
    ENGINE_INNER_ENUM(CollectionMode, COLLECT, CREATE, COMBINE)

    std::string Id;
    bool Enabled = false;
    int RankGate = 0;
    std::int64_t DurationSeconds = 43200;
    CollectionMode GoalMode = CollectionMode::COLLECT;

    // The second kind is for pieces that are combined. When pieces are made, no colour means any.
    BlockTypes GoalType{}, GoalType2{};
    BlockColors GoalColor = BlockColors::NONE;

    // So many finds take off so many percent. The last one is the goal.
    std::vector<int> ProgressTiers, DiscountTiers;

    int Cost = 0;
    ::ResourceType ResourceType = ::ResourceType::Coins;
    std::vector<SerializedRedeemableItem> BundleItems;

    int GetGoalAmount() const { return ProgressTiers.empty() ? 0 : ProgressTiers.back(); }

    // From 0 to 1. Nothing is taken off when there aren't as many discounts as tiers.
    float GetDiscount(int numCollected) const;

    void Describe(engine::Fields& fields);
};

// The mine.
struct MineConfig {
    bool Enabled = false;

    // The lowest level to play next at which it opens.
    int LevelRequirement = 0;

    EventScheduleConfig Schedule;

    // Each day brings one of them.
    std::vector<MineBundle> Bundles;

    std::string NoteImageUrl;

    void Describe(engine::Fields& fields);
};
