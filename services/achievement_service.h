#pragma once

// The game's own achievements.
class IAchievementService {
public:
    virtual ~IAchievementService() = default;
};
