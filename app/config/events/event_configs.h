#pragma once
#include "app/config/events/schedule_config.h"
#include "core/records/rewards.h"

// What all live events of one kind share.
struct BaseEventConfig {
    bool Enabled = false;

    // The lowest level to play next at which they run.
    int LevelRequirement = 0;

    void Describe(engine::Fields& fields);
};

// A stage on the way through an event, with what it pays.
struct ProgressionEventMilestone {
    // Counted from the event's start.
    int Wins = 0;

    std::vector<SerializedRedeemableItem> Rewards;

    // Counted from the stage before. The event finds it out.
    int IncrementalWins = 0;

    void Describe(engine::Fields& fields);
};

// A single window in which each won level counts.
struct ProgressionEventConfig {
    TimedScheduleConfig Schedule;

    // By their wins.
    std::vector<ProgressionEventMilestone> Milestones;

    void Describe(engine::Fields& fields);
};

struct ProgressionEventListConfig : BaseEventConfig {
    std::vector<ProgressionEventConfig> Events;
    void Describe(engine::Fields& fields);
};

// An event that comes again each week. The stages of a streak name all that players get into their next level; those of
// other events what they pay.
struct WeekdayEventConfig {
    EventScheduleConfig _scheduleConfig;
    std::vector<ProgressionEventMilestone> Milestones;
    void Describe(engine::Fields& fields);
};

struct WeekdayEventListConfig : BaseEventConfig {
    std::vector<WeekdayEventConfig> Events;
    void Describe(engine::Fields& fields);
};
struct FirstWinEventListConfig : WeekdayEventListConfig {};
struct WinStreakEventListConfig : WeekdayEventListConfig {};
struct LostLoreEventListConfig : WeekdayEventListConfig {};
struct SlowAndSteadyEventListConfig : WeekdayEventListConfig {};

// Levels that are named by a prefix and a number: "ob_1" to "ob_17".
struct EoCLevelPool {
    std::string Prefix;
    int StartNumber = 0, EndNumber = 0;

    // All of them. A pool that is far too large is cut off.
    std::vector<std::string> Names() const;

    void Describe(engine::Fields& fields);
};

// The event for players who have won all levels: each day brings some of these, and each win a key.
struct OutOfLevelsEventConfig : BaseEventConfig {
    // By their wins, which are keys.
    std::vector<ProgressionEventMilestone> Milestones;

    // What new levels cost at once, in coins.
    int ResetCost = 0;

    std::vector<EoCLevelPool> LevelPools;

    // How many levels there are in all pools.
    int GetLevelCount() const;

    void Describe(engine::Fields& fields);
};

// When an event runs that comes once. The entries of its kind add what it is about.
struct SocialEventConfig {
    // In seconds since 1970.
    std::int64_t _startTime = 0, _duration = 0;

    // It begins when the clocks of each place show that time.
    bool _usesLocalTime = false;

    // Counts completed levels.
    int _minLevel = 0;

    void Describe(engine::Fields& fields);
};
