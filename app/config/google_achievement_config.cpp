#include "app/config/google_achievement_config.h"
#include "engine/base/registry.h"

void GoogleAchievement::Describe(engine::Fields& fields) {
    fields("SafariId", SafariId);
    fields("GoogleId", GoogleId);
    fields("IsIncremental", IsIncremental);
}
void GoogleAchievementConfig::Describe(engine::Fields& fields) { fields("Achievements", Achievements); }
