#pragma once
#include "core/events/event.h"
#include "engine/base/enum.h"
#include "services/response_code.h"
#include <functional>
#include <optional>
#include <string>

// Where something social was begun. Analytics knows the numbers.
ENGINE_ENUM(SocialReferenceType, Developer, MainMenu, Settings, ConnectToFacebookIncentive, AutoConnect, Pregame,
            MessagePanel, SafariParkSign, Crm, Share, Reconnect, WorldHUD)

struct SocialFriend;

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

    virtual bool IsSocialConnected() const { return false; }

    // The player as friends see them. None until the social network has told it.
    virtual const SocialFriend* MyProfile() const { return nullptr; }

    // Asks the player for a login to the social network. The reference says where that was begun.
    virtual void Login(SocialReferenceType /*reference*/,
                       const std::function<void(const std::optional<LoginResult>&)>& callback) {
        callback(LoginResult());
    }
    virtual void Logout(const std::function<void(ResponseCode)>& callback) { callback(ResponseCode::Failed); }

    // Takes over what a login has brought. There may be no result.
    virtual void HandleResult(const std::optional<LoginResult>& /*result*/, bool /*returnToWorld*/) {}

    // Asks for a look at the player's friends. Answers whether it was granted.
    virtual void RequestPermissions(const std::function<void(bool)>& callback) { callback(false); }

    // The player is connected to the social network, or no longer.
    OzmEvent<> SocialConnectionUpdatedEvent;

    // The player's own profile has changed, or the friends who play have.
    OzmEvent<> MyPlayerUpdatedEvent, AppFriendsUpdatedEvent;
};
