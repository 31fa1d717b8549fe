#pragma once
#include "app/player/achievement_stats.h"

// The game's own achievements.
class IAchievementService {
public:
    virtual ~IAchievementService() = default;
    virtual void Init() {}

    // What counts towards them: Stats.IncrementIntStat("wins", 1).
    AchievementStats Stats;
};
