#pragma once
#include "engine/base/global.h"
#include "engine/base/handlers.h"
#include "engine/render/picture.h"
#include "engine/scene/object.h"
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace engine {

// How a button looks. Without a picture it is a plain area.
struct GuiLook {
    std::shared_ptr<Picture> Normal;

    // These take the normal one's place if they are there.
    std::shared_ptr<Picture> Over, Pressed;
};

// Simple controls over all canvases, for tools and for what a server sends. They are named anew in each frame, and are gone
// when nobody names them any longer:
//     Gui->Drawing.Register(this, [this] {
//         Gui->Box({3, 5, 200, 80}, "Alerts");
//         if (Gui->Button({10, 30, 180, 24}, "First")) TakeFirst();
//     });
// Places are in pixels, counted from the upper left corner of the screen.
class ImmediateGui {
public:
    // Raised once a frame. Only its listeners may name controls.
    Handlers<> Drawing;

    // An area with a title. It leaves the pointer to what lies below it.
    void Box(const Rect& place, const std::string& text);

    // A picture that fills its place.
    void Image(const Rect& place, std::shared_ptr<Picture> picture);

    // Answers whether it was clicked since the last frame.
    bool Button(const Rect& place, const std::string& text, const GuiLook& look = {});

    // An area that catches the pointer, also when it isn't visible. What the content names counts from its corner, and is
    // as opaque as the window.
    void Window(const Rect& place, const std::function<void()>& content, bool isVisible = true, float opacity = 1);

    // Called by the frame loop.
    void Step();

private:
    struct Control;
    Control& Next(const Rect& place, const std::string& text, Color tint, bool catchesPointer);

    // They stay when nobody needs them, the first one at the bottom.
    std::vector<Control> _controls;
    std::size_t _used = 0;
    Vector2 _corner;
    float _opacity = 1;
    Ref<SceneObject> _canvas;

public:
    ImmediateGui();
    ~ImmediateGui();
};
inline constinit Global<ImmediateGui> Gui;
}
