#pragma once
#include "core/events/event.h"

// Achievements at the platform that the game runs on, which mirror those of the game.
class IPlatformAchievementService {
public:
    virtual ~IPlatformAchievementService() = default;

    // The player has signed in there.
    OzmEvent<bool> SignedInEvent;

    virtual bool IsSignedIn() const { return false; }
    virtual void Init() {}
    virtual void SignIn() {}
    virtual void SignOut() {}

    // The player's achievements may have changed.
    virtual void UpdateAchievements() {}

    // Opens the platform's own screen.
    virtual void DisplayAchievements() {}
};
