#include "app/config/events/shop_configs.h"
#include "engine/base/record.h"

float ReziRivOruruzoBundle::GetDiscount(int numCollected) const {
    if (DiscountTiers.size() != ProgressTiers.size()) return 0;
    auto next = std::ranges::find_if(ProgressTiers, [=](int tier) { return tier > numCollected; });
    auto reached = next - ProgressTiers.begin();
    return reached ? float(DiscountTiers[std::size_t(reached) - 1]) / 100 : 0;
}

void ReziRivOruruzoBundle::Describe(engine::Fields& fields) {
    fields("Id", Id);
    fields("Enabled", Enabled);
    fields("RankGate", RankGate);
    fields("DurationSeconds", DurationSeconds);
    fields("GoalMode", GoalMode);
    fields("GoalType", GoalType);
    fields("GoalType2", GoalType2);
    fields("GoalColor", GoalColor);
    fields("ProgressTiers", ProgressTiers);
    fields("DiscountTiers", DiscountTiers);
    fields("Cost", Cost);
    fields("ResourceType", ResourceType);
    fields("BundleItems", BundleItems);
}

void ReziRivOruruzoConfig::Describe(engine::Fields& fields) {
    fields("Enabled", Enabled);
    fields("LevelRequirement", LevelRequirement);
    fields("Schedule", Schedule);
    fields("Bundles", Bundles);
    fields("NoteImageUrl", NoteImageUrl);
}
