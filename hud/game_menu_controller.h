#pragma once
#include "core/engine.h"

namespace engine {
class Camera;
}

// What buttons of several menus do. It keeps nothing, so each menu has one of its own.
class GameMenuController : public Component {
public:
    void Describe(Fields& fields) override;

    // ---------------------------------------------------------------- Menus
    // Closes the menu in front. Only data calls it OnQuit: a function of that name would run when the program ends.
    void CloseFront();

    // Closes the menu that is called like its root object.
    void OnClose(Ref<SceneObject> menu);

    // ---------------------------------------------------------------- The world
    void OnSettings();

    // Opens the menu for players without a clan, and closes it again.
    void OnNoClan();

    void ShowClanChat();
    void OnSpinner();

    // ---------------------------------------------------------------- A level
    void OnResumeGame();

    // Asks first, where a live event would suffer.
    void OnQuitGame();

    void QuitGame();

    // ---------------------------------------------------------------- For developers
    // The list of all levels.
    void OnDev();

    void OnPrevLevel();
    void OnNextLevel();
    void OnRestartLevel();

    // The point of a canvas, from its middle, that lies over a place of the world.
    static Vector3 WorldToCanvas(const Ref<engine::Camera>& camera, const Ref<SceneObject>& canvas, Vector3 position);
};
