#pragma once
#include "core/events/event.h"
#include <string>

// The player's friends, and the player as friends see them.
class ISocialService {
public:
    virtual ~ISocialService() = default;
    // the player's id at the game services
    virtual std::string ClientId() const { return {}; }

    // the player's own profile; friends who play, too
    OzmEvent<> MyPlayerUpdatedEvent, AppFriendsUpdatedEvent;
};
