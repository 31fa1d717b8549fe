#include "app/config/events/event_configs.h"
#include "engine/base/record.h"

void BaseEventConfig::Describe(engine::Fields& fields) {
    fields("Enabled", Enabled);
    fields("LevelRequirement", LevelRequirement);
}

void ProgressionEventMilestone::Describe(engine::Fields& fields) {
    fields("Wins", Wins);
    fields("Rewards", Rewards);
    fields("IncrementalWins", IncrementalWins);
}

void ProgressionEventConfig::Describe(engine::Fields& fields) {
    fields("Schedule", Schedule);
    fields("Milestones", Milestones);
}

void ProgressionEventListConfig::Describe(engine::Fields& fields) {
    BaseEventConfig::Describe(fields);
    fields("Events", Events);
}

void WeekdayEventConfig::Describe(engine::Fields& fields) {
    fields("_scheduleConfig", _scheduleConfig);
    fields("Milestones", Milestones);
}
void WeekdayEventListConfig::Describe(engine::Fields& fields) {
    BaseEventConfig::Describe(fields);
    fields("Events", Events);
}

void SocialEventConfig::Describe(engine::Fields& fields) {
    fields("_startTime", _startTime);
    fields("_duration", _duration);
    fields("_usesLocalTime", _usesLocalTime);
    fields("_minLevel", _minLevel);
}
