#pragma once
#include "core/events/event.h"
#include "engine/render/camera.h"

// The cameras of the game, as menus and flows use them.
class CameraService {
public:
    // Draws the interface that shares its places with the board, so that things can fly from one to the other. None
    // outside of a level: canvases that ask for it are then drawn over everything.
    engine::Ref<engine::Camera> GetUICamera() const;

    // Whether the player's finger leaves the camera over the world where it is.
    void Lock(bool locked) { _isLocked = locked; }
    bool IsLocked() const { return _isLocked; }

private:
    bool _isLocked = false;
};
inline constinit engine::Global<CameraService> CameraManager;

// Who covers the whole screen hides the world behind, so that it isn't drawn for nothing. It shows again when everybody
// who has hidden it has shown it.
class WorldEffects {
public:
    void ShowWorld(bool show);
    bool IsWorldShown() const { return _worldRefCount == 0; }

    // The world was hidden, or is seen again.
    OzmEvent<> EffectChangedEvent;

private:
    int _worldRefCount = 0;
};
inline constinit engine::Global<WorldEffects> CameraEffects;
