#pragma once
#include <string_view>

// The game's own achievements.
class IAchievementService {
public:
    virtual ~IAchievementService() = default;
    virtual void Init() {}

    // Counts towards the achievements, such as "wins".
    virtual void IncrementIntStat(std::string_view /*key*/, int /*amount*/) {}
};
