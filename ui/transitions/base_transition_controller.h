#pragma once
#include "core/engine.h"
#include "engine/render/camera.h"
#include "engine/render/renderer.h"
#include <functional>

// What covers the screen during a transition. It is a menu, so that there is one of each kind at most and nothing below
// it can be pressed. Only TransitionManager plays them. Where a view can't be had, the callback comes at once: whoever
// waits for it goes on.
class BaseTransitionController : public Component {
public:
    using Callback = std::function<void()>;
    void Describe(Fields& fields) override;
    void OnStart() override { FitBackgroundToScreen(); }

    // Fills the screen.
    Ref<engine::Sprite> Background;

    // It sees nothing but the transition, and draws it over everything.
    Ref<engine::Camera> TransitionCamera;

protected:
    void FitBackgroundToScreen();

    // The open one, or a new one. None where menus can't be opened now.
    template <class T> static Ref<T> Open(std::string_view menuName) {
        auto menu = OpenMenu(menuName);
        return menu ? menu->FindBelow<T>() : nullptr;
    }

    // Plays a state of the animator so fast that it takes `duration`, then calls back.
    void Play(std::string_view animation, Callback callback, float duration);

    // The same, but the menu is closed first: the callback may begin the next transition.
    void PlayAndClose(std::string_view animation, Callback callback, float duration);

private:
    static Ref<SceneObject> OpenMenu(std::string_view menuName);
};
