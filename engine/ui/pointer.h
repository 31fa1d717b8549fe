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

// What an element can hear. A component that implements it hears the events of its object. A press goes to the nearest object, from the touched element
// upwards, that has such a component; clicks, drags and the wheel to the nearest that takes them.
// Order: Down, Selected, (Leave when the finger slides off), Up, Click. A drag begins after 25 pixels, and then no click comes.
class PointerListener {
public:
    virtual ~PointerListener() = default;
    virtual void OnPointerEnter(const PointerEvent&) {} // a finger slides onto the object or something in it
    virtual void OnPointerLeave(const PointerEvent&) {} // it slides off, or something above begins to be dragged
    virtual void OnPointerDown(const PointerEvent&) {}
    virtual void OnPointerUp(const PointerEvent&) {} // of the finger that went down here, wherever it is now
    virtual void OnPointerClick(const PointerEvent&) {}
    virtual bool TakesClicks() const { return false; }
    virtual bool TakesDrags() const { return false; }
    virtual bool DragsAtOnce() const { return false; }  // without waiting for the 25 pixels
    virtual bool TakesPresses() const { return false; } // just now: what it contains hears nothing of a press, as in a list that a touch only stops
    virtual void OnDragPossible(const PointerEvent&) {} // a press on it, or on something in it
    virtual void OnDragBegin(const PointerEvent&) {}
    virtual void OnDrag(const PointerEvent&) {}
    virtual void OnDragEnd(const PointerEvent&) {}
    virtual bool TakesScroll() const { return false; } // of the mouse wheel
    virtual void OnScroll(const PointerEvent&, float) {}
    virtual bool TakesSelection() const { return false; } // just now
    virtual void OnSelected() {}
    virtual void OnDeselected() {}
};

// Hands the input of each frame to the interface, before any other update.
// An element catches the pointer when its Image or RawImage does, and without a picture when it has a PointerListener.
class PointerSystem {
public:
    Ref<SceneObject> Selected() const; // none once it is hidden
    void Select(Ref<SceneObject> object);
    void LetGo(Ref<SceneObject> object); // it loses the finger and the selection, as what is hidden does, even if it is back a line later
    std::vector<Ref<SceneObject>> ElementsAt(Vector2 screenPoint) const; // topmost first
    bool IsOverInterface(int finger = 0) const;                          // the same for the whole frame. On a desktop the mouse is finger 0, too
    float DragThreshold = 25;
    bool Enabled = true; // switched off, it lets go of all that is pressed

    void Step(); // for the frame loop

private:
    struct Finger;
    Finger& Know(int id);
    void Follow(Finger& finger, Vector2 position);
    void Slide(Finger& finger);
    void Press(Finger& finger);
    void Drag(Finger& finger);
    void Release(Finger& finger, bool isClick);
    void Scroll(float steps);
    std::vector<Finger> _fingers;
    Ref<SceneObject> _selected;

public:
    PointerSystem();
    ~PointerSystem();
};
inline constinit Global<PointerSystem> Pointer;
}
