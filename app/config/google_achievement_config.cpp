/*
 * Lists the fields of an achievement and of the section that holds them.
 */
#include "app/config/google_achievement_config.h"
#include "engine/base/registry.h"

void GoogleAchievement::Describe(engine::Fields& fields) { ENGINE_FIELDS(SafariId, GoogleId, IsIncremental); }
void GoogleAchievementConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(Achievements); }
