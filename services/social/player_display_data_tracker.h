#pragma once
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
    virtual std::string GetDisplayName(std::string_view /*playerId*/) const { return {}; }

    // None when there is no picture.
    virtual std::shared_ptr<ILoader> GetProfilePictureLoader(std::string_view /*playerId*/) const { return {}; }
};
