#pragma once
#include "core/events/event.h"
#include <string>

// The player's friends, and the player as friends see them.
class ISocialService {
public:
    virtual ~ISocialService() = default;

    // The player's id at the game services.
    virtual std::string ClientId() const { return {}; }

    // The player's own profile has changed, or the friends who play have.
    OzmEvent<> MyPlayerUpdatedEvent, AppFriendsUpdatedEvent;
};
