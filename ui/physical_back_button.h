#pragma once
#include "core/engine.h"

namespace engine {
class Button;
class CanvasGroup;
}

// Lets the device's back key press the button that closes a menu. It stands on that button, so that the key does nothing
// while the button is hidden:
//     "PhysicalBackButton": {"ThisCloseButton": ".", "MainCanvas": "/"}
// While the camera flies, the game's name covers the screen or a tutorial says what to touch, the key does nothing either.
class PhysicalBackButton : public Component {
public:
    // Set while a request runs that must not be interrupted.
    static inline constinit Global<bool> IsOverridden;

    // Whether the world wants the player to watch it. The world answers.
    static inline constinit Global<bool (*)()> IsWorldWatched;

    void Describe(Fields& fields) override;
    void OnEnabled() override;
    void OnUpdate() override;
    void OnDisabled() override { CancelCalls(&PhysicalBackButton::Arm); }

    // Pressed also when it isn't interactable.
    Ref<engine::Button> ThisCloseButton;

    // Closes what may lie over a part of the menu. The key presses it instead as long as it shows.
    Ref<engine::Button> FrontCloseButton;

    // The menu must be usable. Without one it always is.
    Ref<engine::CanvasGroup> MainCanvas;

    // Seconds from when it is shown. Nobody closes what they haven't seen yet.
    float DelayUntilActive = 0.2f;

    // Otherwise it acts once each time it is shown.
    bool Repeatable = false;

private:
    void Arm() { _canExit = true; }
    void CloseList();
    void Press();
    bool _canExit = false;

    // The key went down while this one could hear it. What has opened the menu doesn't close it.
    bool _isHeld = false;
};
