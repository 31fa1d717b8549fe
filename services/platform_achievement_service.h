#pragma once

// Achievements at the platform that the game runs on.
class IPlatformAchievementService {
public:
    virtual ~IPlatformAchievementService() = default;
    virtual void Init() {}

    // The player's achievements may have changed.
    virtual void UpdateAchievements() {}

    // Asks the player to sign in there.
    virtual void SignIn() {}
};
