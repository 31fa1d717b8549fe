#pragma once

// Whether the player may touch the world. That depends on the menus above it, so it is decided beside them, in
// ui/world_touch.cpp. Everybody asks ServiceManager::WorldTouch().
class IWorldTouch {
public:
    virtual ~IWorldTouch() = default;
    virtual bool IsWorldIdle() const { return false; }

    // Goals and events of a new day may take the place of yesterday's. Pages that list them may stay open overnight.
    virtual bool CanDayBegin() const { return IsWorldIdle(); }
    virtual bool IsInteractive() const { return false; }
    virtual bool IsInteractiveUI() const { return false; }
};
