#pragma once
#include <string>
#include <string_view>

// Names, animals and levels of other players, as screens show them.
class IPlayerDisplayDataTracker {
public:
    virtual ~IPlayerDisplayDataTracker() = default;
    virtual std::string GetDisplayName(std::string_view /*playerId*/) const { return {}; }
};
