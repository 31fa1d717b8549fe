#pragma once
#include "engine/base/global.h"
#include "engine/scene/component.h"

namespace engine {

// One finger or the mouse, on the interface.
struct PointerEvent {
    int finger = 0;

    // In pixels of the screen.
    Vector2 position, delta, start;

    Ref<SceneObject> pressed, over;
    bool dragging = false;
};

// The ways a drag may go for something to be dragged along.
enum class DragWay { Any, Sideways, Upright };

// What an element can hear. A component that implements it hears the events of its object. A press goes to the nearest
// object, from the touched element upwards, that has such a component; clicks, drags and the wheel to the nearest that
// takes them. A drag also needs the right way: a list takes those along itself, a thing in it only those across, and
// what neither wants goes to the next one above.
// Order: Down, Selected, (Leave when the finger slides off), Up, Click. A drag begins after 25 pixels, and then no
// click comes.
class PointerListener {
public:
    virtual ~PointerListener() = default;

    // A finger slides onto the object or something in it.
    virtual void OnPointerEnter(const PointerEvent&) {}

    // The finger slides off, or something above begins to be dragged.
    virtual void OnPointerLeave(const PointerEvent&) {}

    virtual void OnPointerDown(const PointerEvent&) {}

    // The finger that went down here goes up, wherever it is now.
    virtual void OnPointerUp(const PointerEvent&) {}

    virtual void OnPointerClick(const PointerEvent&) {}
    virtual bool TakesClicks() const { return false; }
    virtual bool TakesDrags() const { return false; }

    // What moves along one way only takes no other drags, and those before the things that it contains.
    virtual DragWay DragsAlong() const { return DragWay::Any; }

    // Whether a drag begins without waiting for the 25 pixels.
    virtual bool DragsAtOnce() const { return false; }

    // Whether it takes presses just now, so that what it contains hears nothing of them. A gliding list does, since a
    // touch only stops it.
    virtual bool TakesPresses() const { return false; }

    // A press on it, or on something in it, may become a drag.
    virtual void OnDragPossible(const PointerEvent&) {}

    virtual void OnDragBegin(const PointerEvent&) {}
    virtual void OnDrag(const PointerEvent&) {}
    virtual void OnDragEnd(const PointerEvent&) {}

    // Whether it takes the steps of the mouse wheel.
    virtual bool TakesScroll() const { return false; }

    virtual void OnScroll(const PointerEvent&, float) {}

    // Whether it can be selected just now.
    virtual bool TakesSelection() const { return false; }

    virtual void OnSelected() {}
    virtual void OnDeselected() {}
};

// Hands the input of each frame to the interface, before any other update.
// An element catches the pointer when its Image or RawImage does, and without a picture when it has a PointerListener.
class PointerSystem {
public:
    // The selected object; none once it is hidden.
    Ref<SceneObject> Selected() const;

    void Select(Ref<SceneObject> object);

    // The object loses the finger and the selection, as what is hidden does, even if it is shown again a line later.
    void LetGo(Ref<SceneObject> object);

    // The elements below a point of the screen, the topmost first.
    std::vector<Ref<SceneObject>> ElementsAt(Vector2 screenPoint) const;

    // Whether a finger is over the interface, with the same answer during the whole frame. On a desktop the mouse is
    // finger 0, too.
    bool IsOverInterface(int finger = 0) const;

    float DragThreshold = 25;

    // When it is switched off, it lets go of all that is pressed.
    bool Enabled = true;

    // Called by the frame loop.
    void Step();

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
