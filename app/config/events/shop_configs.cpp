/*
 * Works out how much finds have taken off a bundle, and lists the fields of bundles and of the
 * mine.
 */
#include "app/config/events/shop_configs.h"
#include "engine/base/record.h"

float MineBundle::GetDiscount(int numCollected) const {
    if (DiscountTiers.size() != ProgressTiers.size()) return 0;
    // Tiers have to rise. With tiers 10, 20, 30 and discounts 5, 10, 20, 25 finds give 0.1.
    auto next = std::ranges::find_if(ProgressTiers, [=](int tier) { return tier > numCollected; });
    auto reached = next - ProgressTiers.begin();
    return reached ? float(DiscountTiers[std::size_t(reached) - 1]) / 100 : 0;
}

void MineBundle::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Id, Enabled, RankGate, DurationSeconds, GoalMode, GoalType, GoalType2, GoalColor, ProgressTiers,
                  DiscountTiers, Cost, ResourceType, BundleItems);
}

void MineConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Enabled, LevelRequirement, Schedule, Bundles, NoteImageUrl);
}
