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
ProgressionEventConfig ProgressionEventConfig::CreateFakeConfig(std::int64_t startTime, std::int64_t duration) {
    ProgressionEventConfig config;
    config.Schedule.StartTime = startTime;
    config.Schedule.Duration = duration;
    config.Milestones = {{.Wins = 1, .Rewards = {{"rocket", 1}}}};
    return config;
}

void ProgressionEventListConfig::Describe(engine::Fields& fields) {
    BaseEventConfig::Describe(fields);
    fields("Events", Events);
}

void SocialEventConfig::Describe(engine::Fields& fields) {
    fields("_startTime", _startTime);
    fields("_duration", _duration);
    fields("_usesLocalTime", _usesLocalTime);
    fields("_minLevel", _minLevel);
}
