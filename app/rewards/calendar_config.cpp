// What the configuration says of the calendar.
#include "app/rewards/login_calendar.h"
#include "engine/base/registry.h"

void CalendarDayReward::Describe(engine::Fields& fields) { ENGINE_FIELDS(Name, Rewards); }

void CalendarConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Enabled, MinLevel, Days, RewardPool, LastDayRewardPool, DefaultItem, DefaultLastItem);
}
