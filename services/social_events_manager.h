#pragma once

// All live events.
class ISocialEventsManager {
public:
    virtual ~ISocialEventsManager() = default;
};
