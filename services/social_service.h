#pragma once
#include "core/events/event.h"
#include "services/response_code.h"
#include <functional>
#include <optional>
#include <string>

// How a login to a social network has ended.
struct LoginResult {
    ResponseCode Status = ResponseCode::Failed;

    // The player has earned the gift for the first login.
    bool WasFirstTimeRedemption = false;
};

// The player's friends, and the player as friends see them.
class ISocialService {
public:
    virtual ~ISocialService() = default;

    // The player's id at the game services.
    virtual std::string ClientId() const { return {}; }

    virtual void Logout(const std::function<void(ResponseCode)>& callback) { callback(ResponseCode::Failed); }

    // Takes over what a login has brought. There may be no result.
    virtual void HandleResult(const std::optional<LoginResult>& /*result*/, bool /*returnToWorld*/) {}

    // The player's own profile has changed, or the friends who play have.
    OzmEvent<> MyPlayerUpdatedEvent, AppFriendsUpdatedEvent;
};
