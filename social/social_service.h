#pragma once
#include "core/event.h"
#include <string>

// The player's friends, and the player as friends see them.
class ISocialService {
public:
    virtual ~ISocialService() = default;
    virtual std::string ClientId() const { return {}; } // the player's id at the game services

    OzmEvent<> MyPlayerUpdatedEvent, AppFriendsUpdatedEvent; // the player's own profile; friends who play, too
};
