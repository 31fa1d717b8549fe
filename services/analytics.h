#pragma once

// What the makers of the game learn about how it is played.
class IAnalytics {
public:
    virtual ~IAnalytics() = default;
};
