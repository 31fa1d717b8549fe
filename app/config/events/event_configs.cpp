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

std::vector<std::string> EoCLevelPool::Names() const {
    constexpr int most = 10000;
    std::vector<std::string> names;
    for (int number = StartNumber; number <= EndNumber && int(names.size()) < most; number++)
        names.push_back(Prefix + std::to_string(number));
    return names;
}
void EoCLevelPool::Describe(engine::Fields& fields) {
    fields("Prefix", Prefix);
    fields("StartNumber", StartNumber);
    fields("EndNumber", EndNumber);
}

int OutOfLevelsEventConfig::GetLevelCount() const {
    int count = 0;
    for (auto& pool : LevelPools) count += int(pool.Names().size());
    return count;
}
void OutOfLevelsEventConfig::Describe(engine::Fields& fields) {
    BaseEventConfig::Describe(fields);
    fields("Milestones", Milestones);
    fields("ResetCost", ResetCost);
    fields("LevelPools", LevelPools);
}

void SocialEventConfig::Describe(engine::Fields& fields) {
    fields("_startTime", _startTime);
    fields("_duration", _duration);
    fields("_usesLocalTime", _usesLocalTime);
    fields("_minLevel", _minLevel);
}
