#pragma once
#include "core/engine.h"
#include <functional>
#include <string>

namespace engine {
class Canvas;
}

// What any part of the game may ask of the buttons around the world. They open nearly all of it, so they stand above it:
// see StatusMenu (hud/status_menu.h).
class WorldButtons : public Component {
public:
    // None while the world doesn't show.
    static Ref<WorldButtons> instance();
    void OnCreated() override;
    void OnDestroyed() override;

    // Whether Looks lies over the world: there the player changes how places look.
    static bool IsLooksOpen();

    // Before the first frame: shows all at once, as after a reload.
    virtual void AnimateOnStart() = 0;
    virtual void ShowEventBadges(bool show) = 0;
    virtual void ShowNewTask() = 0;

    // Locked buttons do nothing. All are while the partner's screen is open.
    void LockButtons(bool lockStatus) { _buttonsLocked = lockStatus; }
    bool AreButtonsLocked() const;

    // They take one press at a time. It counts as being handled for a moment, and as long as Looks lies over the world: then
    // the others do nothing.
    bool WasButtonPressed() const;

    // The same for the badges of events.
    bool EventBadgePressed() const { return WasButtonPressed(); }
    virtual void SetEventBadgePressed(bool pressed) = 0;

    virtual void PlayButtonPressed() = 0;

    // Whether it leads to a level: the next one or, when all are won, one of the hunt for keys.
    virtual bool HasLevel() const = 0;

    // Whether there is a way into the album yet.
    virtual bool HasAlbum() const = 0;

    // A hand shows new players how to go on, until they do. It waits while the journal has something to mend.
    virtual void PointAtPlayButton() = 0;
    virtual void JournalPressed() = 0;
    virtual void OpenTaskMenu() = 0;

    // A menu tells what leaves are good for, or what live events are.
    virtual void ExplainLeaves() = 0;
    virtual void ExplainEvents() = 0;

    // The camera goes with an animal of the world: with the next one in turn where no name is given.
    virtual void FollowAnimal(const std::string& name) = 0;
    virtual void FollowAnimalTutorial() = 0;

    // Tells that the player can have an animal, and calls back when that was seen.
    virtual void ShowAnimalUnlockReadyNotification(const std::string& animalName, std::function<void()> whenShown) = 0;

    Ref<engine::Canvas> MainCanvas, CameraCanvas;

    // The player's balances. The bar is made from a template, and goes with this menu.
    Ref<class ResourcesHUD> ResourcesHUD;

    Ref<SceneObject> PlayButton, PlayButtonTutorialArrow;

protected:
    bool _buttonPressed = false, _buttonsLocked = false, _eventBadgePressed = false;
};
