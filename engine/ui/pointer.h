#pragma once
#include "engine/base/global.h"
#include "engine/scene/component.h"

namespace engine {

// One finger or the mouse, on the interface.
struct PointerEvent {
    int finger = 0;
    Vector2 position, delta, start; // screen pixels
    Ref<SceneObject> pressed, over;
    bool dragging = false;
};

// What an element can hear. A component that implements it hears the events of its object; clicks and drags go up to the nearest ancestor that wants them.
// Order: Down, Select, (Leave when the finger slides off), Up, Click. A drag begins after 25 pixels.
class PointerListener {
public:
    virtual ~PointerListener() = default;
    virtual void OnPointerEnter(const PointerEvent&) {}
    virtual void OnPointerLeave(const PointerEvent&) {}
    virtual void OnPointerDown(const PointerEvent&) {}
    virtual void OnPointerUp(const PointerEvent&) {}
    virtual void OnPointerClick(const PointerEvent&) {}
    virtual bool TakesClicks() const { return false; }
    virtual bool TakesDrags() const { return false; }
    virtual void OnDragBegin(const PointerEvent&) {}
    virtual void OnDrag(const PointerEvent&) {}
    virtual void OnDragEnd(const PointerEvent&) {}
    virtual void OnScroll(const PointerEvent&, float) {}
    virtual void OnSelected() {}
    virtual void OnDeselected() {}
};

// Hands the input of each frame to the interface, before any other update.
class PointerSystem {
public:
    Ref<SceneObject> Selected() const { return _selected; }
    void Select(Ref<SceneObject> object);
    std::vector<Ref<SceneObject>> ElementsAt(Vector2 screenPoint) const; // topmost first
    bool IsOverInterface(int finger = 0) const;
    float DragThreshold = 25;
    bool Enabled = true;

    void Step(); // for the frame loop

private:
    struct Press;
    std::vector<Press> _presses;
    Ref<SceneObject> _selected;

public:
    PointerSystem();
    ~PointerSystem();
};
inline constinit Global<PointerSystem> Pointer;
}
