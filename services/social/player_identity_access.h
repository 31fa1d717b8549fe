#pragma once
#include "app/player/player_data.h"
#include "engine/base/enum.h"
#include <functional>
#include <vector>

// How it went to tell others what the player looks like.
ENGINE_ENUM(PlayerUpdateResult, Success, Connectivity, Profanity, Unknown)

// The way to what players show of themselves at the game services. Each call is answered once; there may be no callback.
class IPlayerIdentityAccess {
public:
    using Callback = std::function<void(PlayerUpdateResult)>;

    // None when the answer has not come.
    using FetchCallback = std::function<void(const std::optional<std::vector<PlayerData>>&)>;

    virtual ~IPlayerIdentityAccess() = default;

    // Each replaces one part of the player's own profile, and keeps the others.
    virtual void UpdateDisplayData(const gs::data::Dictionary& data, const Callback& callback) = 0;
    virtual void UpdateImage(const std::string& url, const Callback& callback) = 0;
    virtual void UpdateName(const std::string& name, const Callback& callback) = 0;

    virtual void FetchDisplay(const std::vector<std::string>& playerIds, const FetchCallback& callback) = 0;
};
