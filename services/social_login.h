#pragma once
#include "engine/base/enum.h"

ENGINE_ENUM(SocialNetwork, Facebook, Weibo)

struct SocialNetworkConfig {
    // The one that players can connect to.
    static constexpr SocialNetwork Network = SocialNetwork::Facebook;
};

// The account at a social network.
class ISocialLogin {
public:
    virtual ~ISocialLogin() = default;
};
