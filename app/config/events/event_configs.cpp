/*
 * Describes the records that live events share and works out the level names of pools. The kinds
 * that derive from a base record call its Describe first, then add their own fields. Lists for
 * wins, streaks and the like inherit everything from WeekdayEventListConfig.
 */
#include "app/config/events/event_configs.h"
#include "engine/base/record.h"

void BaseEventConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(Enabled, LevelRequirement); }

void ProgressionEventMilestone::Describe(engine::Fields& fields) { ENGINE_FIELDS(Wins, Rewards, IncrementalWins); }

void ProgressionEventConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(Schedule, Milestones); }

void ProgressionEventListConfig::Describe(engine::Fields& fields) {
    BaseEventConfig::Describe(fields);
    ENGINE_FIELDS(Events);
}

void WeekdayEventConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(_scheduleConfig, Milestones); }
void WeekdayEventListConfig::Describe(engine::Fields& fields) {
    BaseEventConfig::Describe(fields);
    ENGINE_FIELDS(Events);
}

std::vector<std::string> EoCLevelPool::Names() const {
    constexpr int most = 10000;
    std::vector<std::string> names;
    // Both ends belong to the pool: "ob_" with 1 and 17 gives 17 names. An end below the start
    // gives none, and the limit keeps a mistaken range from filling the memory.
    for (int number = StartNumber; number <= EndNumber && int(names.size()) < most; number++)
        names.push_back(Prefix + std::to_string(number));
    return names;
}
void EoCLevelPool::Describe(engine::Fields& fields) { ENGINE_FIELDS(Prefix, StartNumber, EndNumber); }

int OutOfLevelsEventConfig::GetLevelCount() const {
    int count = 0;
    // Counting the built names applies the same limit as Names(). A level that is in two pools
    // counts twice.
    for (auto& pool : LevelPools) count += int(pool.Names().size());
    return count;
}
void OutOfLevelsEventConfig::Describe(engine::Fields& fields) {
    BaseEventConfig::Describe(fields);
    ENGINE_FIELDS(Milestones, ResetCost, LevelPools);
}

void SocialEventConfig::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(_startTime, _duration, _usesLocalTime, _minLevel);
}
