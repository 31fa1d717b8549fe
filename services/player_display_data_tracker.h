#pragma once

// Names, animals and levels of other players, as screens show them.
class IPlayerDisplayDataTracker {
public:
    virtual ~IPlayerDisplayDataTracker() = default;
};
