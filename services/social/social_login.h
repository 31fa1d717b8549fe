#pragma once
#include "engine/base/enum.h"
#include "engine/base/owner.h"
#include <functional>
#include <string>

enum class ResponseCode : int;

ENGINE_ENUM(SocialNetwork, Facebook, Weibo)

struct SocialNetworkConfig {
    // The one that players can connect to.
    static constexpr SocialNetwork Network = SocialNetwork::Facebook;
};

// The account at a social network.
class ISocialLogin {
public:
    virtual ~ISocialLogin() = default;

    // The network has ended the player's login, so the game should ask for another.
    virtual bool ShouldRelogin() const { return false; }

    virtual bool IsLoggedIn() const { return false; }

    // Whether the id is the logged-in player's.
    virtual void ValidateId(const std::string& /*id*/, engine::OwnerRef /*owner*/,
                            std::function<void(ResponseCode)> /*callback*/) {}

    // The player lets the game see the friends at the network.
    virtual bool HasFriendPermission() const { return false; }
};
