#pragma once
#include <string>
#include <string_view>

// Names, animals and levels of other players, as screens show them.
class IPlayerDisplayDataTracker {
public:
    virtual ~IPlayerDisplayDataTracker() = default;

    // Called once the game services have started.
    virtual void Init() {}
    virtual std::string GetDisplayName(std::string_view /*playerId*/) const { return {}; }
};
