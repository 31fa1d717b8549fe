#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>

class ILoader;

// Names, animals and levels of other players, as screens show them.
class IPlayerDisplayDataTracker {
public:
    virtual ~IPlayerDisplayDataTracker() = default;

    // Called once the game services have started.
    virtual void Init() {}

    // From now on what that player looks like is of interest. Fetch asks for all that is still unknown, and calls back
    // when it is there: at once when there is nothing to ask.
    virtual void RegisterId(std::string_view /*playerId*/) {}
    virtual void Fetch(const std::function<void()>& callback) { callback(); }

    virtual std::string GetDisplayName(std::string_view /*playerId*/) const { return {}; }

    // None when there is no picture.
    virtual std::shared_ptr<ILoader> GetProfilePictureLoader(std::string_view /*playerId*/) const { return {}; }
};
