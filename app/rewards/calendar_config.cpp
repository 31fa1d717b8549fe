// What the configuration says of the calendar.
#include "app/rewards/login_calendar.h"
#include "engine/base/registry.h"

void CalendarDayReward::Describe(engine::Fields& fields) {
    fields("Name", Name);
    fields("Rewards", Rewards);
}

void CalendarConfig::Describe(engine::Fields& fields) {
    fields("Enabled", Enabled);
    fields("MinLevel", MinLevel);
    fields("Days", Days);
    fields("RewardPool", RewardPool);
    fields("LastDayRewardPool", LastDayRewardPool);
    fields("DefaultItem", DefaultItem);
    fields("DefaultLastItem", DefaultLastItem);
}
