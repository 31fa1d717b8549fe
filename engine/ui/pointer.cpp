/*
 * Turns touches and the mouse into calls on the PointerListeners of scene objects. Each frame Step
 * drops fingers that are gone, then for every touch and the mouse calls Follow, which finds the
 * topmost element and tells of entering, leaving and dragging, and after that Press or Release.
 * ElementFinder answers what lies at a pixel by walking the canvases in drawing order; its result
 * is shared and lasts until the next look. What a press has chosen is kept in the Finger until its
 * release. Hooks may hide objects or call LetGo, so objects are tested again before they are told
 * anything.
 */
#include "engine/ui/pointer.h"
#include "engine/base/clock.h"
#include "engine/input/input.h"
#include "engine/input/picks.h"
#include "engine/platform/device.h"
#include "engine/scene/frame.h"
#include "engine/scene/world.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"

namespace engine {

static const FrameStep pointerEvents(Phase::Update, 0, [] { Pointer->Step(); });

// ---- What lies at a pixel

namespace {

// An enabled picture decides alone: with CatchesPointer off, a listener on the same object doesn't
// help. Listeners count where there is no such picture.
bool Catches(const SceneObject& object) {
    if (auto image = object.Find<Image>(); image && image->Enabled()) return image->CatchesPointer;
    if (auto image = object.Find<RawImage>(); image && image->Enabled()) return image->CatchesPointer;
    return bool(object.Find<PointerListener>());
}

// Looks through all canvases in the order in which they are drawn.
class ElementFinder {
public:
    // The topmost element comes last.
    std::vector<SceneObject*> found;

    // Whether an element will show there in a moment. It hides what lies below it from now on: the second of two quick
    // taps shall not reach the button that has just opened a menu.
    bool isAwaited = false;

    void Look(Vector2 point) {
        // Must be set before the canvases are listed, as their cameras are tested against it.
        _point = point;
        found.clear();
        isAwaited = false;
        ListCanvases();
        for (std::size_t i = 0; i < _canvases.size(); i++) {
            _canvas = _canvases[i].canvas;
            _camera = _canvases[i].place.camera;
            // A canvas that has a coming place but no present one isn't drawn yet, so its elements
            // are awaited.
            LookAt(_canvas->Object(), IsOpenAbove(_canvas->Object()), !_canvas->Place());
        }
    }

private:
    struct Shown {
        Canvas* canvas;
        DrawPlace place;

        // The turn of its camera. What has none comes before the cameras that draw over it.
        std::size_t turn;

        int distance;
    };

    void ListCanvases() {
        Camera::List(_cameras);
        _canvases.clear();
        for (ComponentClass* known : Scene->classList) {
            // Subclasses of Canvas are kept in lists of their own, and count as well.
            if (known->type->Info() != typeid(Canvas) && !known->type->Is(typeid(Canvas))) continue;
            for (Component* component : known->all.items)
                if (component && component->ActiveAndEnabled() && !component->Doomed())
                    Add(static_cast<Canvas&>(*component));
        }
        std::ranges::sort(_canvases, [](const Shown& a, const Shown& b) {
            if (a.turn != b.turn) return a.turn < b.turn;
            if (a.place.layer != b.place.layer) return a.place.layer < b.place.layer;
            if (a.place.order != b.place.order) return a.place.order < b.place.order;
            // Farther canvases come first, so that nearer ones lie on top.
            if (a.distance != b.distance) return a.distance > b.distance;
            return StandsBefore(a.canvas->Object(), b.canvas->Object());
        });
    }

    void Add(Canvas& canvas) {
        auto place = canvas.ComingPlace();
        if (!place) return;
        auto isOver = [](auto& camera) { return camera->Depth >= Camera::OverInterface; };
        // With three cameras, the last of them over the interface, a canvas without a camera gets
        // turn 2. Canvases of the first two cameras get 0 and 1, and those of the last get 3,
        // since one is added for it below.
        Shown shown{&canvas, *place, _cameras.size() - std::size_t(std::ranges::count_if(_cameras, isOver)), 0};
        if (const Camera* camera = place->camera) {
            auto known = std::ranges::find(_cameras, camera, [](auto& each) { return each.Get(); });
            // A camera that isn't listed, draws into a target or doesn't cover the point shows
            // nothing at this pixel.
            if (known == _cameras.end() || camera->Target || !camera->Area().Contains(_point)) return;
            shown.turn = std::size_t(known - _cameras.begin()) + isOver(*known);
            // In thousandths, so that tiny differences in depth leave the order to the tree.
            shown.distance = RoundToEven(camera->WorldToViewport(canvas.Object().Position()).z * 1000);
        }
        _canvases.push_back(shown);
    }

    // LookAt starts at the canvas, so the groups above it are asked here. The nearest one speaks
    // first: if it lets the pointer through, the canvas is closed, and one that ignores its
    // parents ends the climb.
    static bool IsOpenAbove(const SceneObject& object) {
        for (auto parent = object.Parent(); parent; parent = parent->Parent()) {
            auto group = parent->Find<CanvasGroup>();
            if (!group || !group->Enabled()) continue;
            if (!group->BlocksPointer) return false;
            if (group->IgnoreParents) return true;
        }
        return true;
    }

    void LookAt(SceneObject& object, bool isOpen, bool isComing) {
        if (!object.Active()) return;
        if (auto canvas = object.Find<Canvas>(); canvas && canvas != _canvas) {
            // A canvas with its own sorting has its own turn in the list, and would be looked at
            // twice.
            if (canvas->OwnSorting || !canvas->Enabled()) return;
            isComing |= !canvas->Shows();
        }
        // A group that lets the pointer through closes all below it, until a deeper group both
        // blocks the pointer and ignores its parents.
        if (auto group = object.Find<CanvasGroup>(); group && group->Enabled())
            isOpen = group->BlocksPointer && (isOpen || group->IgnoreParents);
        auto rect = object.Find<UIRect>();
        // Put off until needed, since most objects fail a cheaper test first. Without a UIRect
        // nothing is inside.
        auto isInside = [&] { return rect && rect->Contains(_point, const_cast<Camera*>(_camera)); };
        // One bit for each layer; without a camera all layers count.
        bool isSeen = !_camera || _camera->PointerMask >> object.Layer() & 1;
        // Comes before the children, which are drawn over it.
        if (isOpen && isSeen && Catches(object) && isInside()) Add(object, isComing);
        // Only the rectangle counts here, also for a mask that goes by shape.
        if (auto mask = object.Find<UIMask>(); mask && mask->Enabled() && !isInside()) return;
        for (int i = 0, count = object.ChildCount(); i < count; i++) LookAt(*object.Child(i), isOpen, isComing);
    }

    void Add(SceneObject& element, bool isComing) {
        isAwaited |= isComing;
        // Drops what lies below. Elements over the awaited one are still found afterwards.
        if (isComing)
            found.clear();
        else
            found.push_back(&element);
    }

    Vector2 _point;
    const Canvas* _canvas = nullptr;
    const Camera* _camera = nullptr;
    std::vector<Shown> _canvases;
    std::vector<Ref<Camera>> _cameras;
};
constinit Global<ElementFinder> TheFinder;

// Leaves isAwaited behind in the finder, where callers read it right after this.
Ref<SceneObject> TopmostAt(Vector2 point) {
    TheFinder->Look(point);
    return TheFinder->found.empty() ? nullptr : TheFinder->found.back();
}

bool IsInterfaceAt(Vector2 point) { return TopmostAt(point) || TheFinder->isAwaited; }
}

std::vector<Ref<SceneObject>> PointerSystem::ElementsAt(Vector2 screenPoint) const {
    TheFinder->Look(screenPoint);
    return {TheFinder->found.rbegin(), TheFinder->found.rend()};
}

// ---- Who hears

namespace {

bool IsThere(const Ref<SceneObject>& object) { return object && !object->Doomed() && object->ActiveInTree(); }

PointerListener* ListenerIn(const Ref<Component>& component) {
    return component && component->Enabled() && !component->Doomed() ? dynamic_cast<PointerListener*>(component.Get())
                                                                     : nullptr;
}

// Takes the object by value, as a hook may call LetGo and empty the very reference it came from.
// An object that is null, doomed or hidden is passed over, so callers needn't test.
template <class... Args>
void Tell(Ref<SceneObject> object, const char* name, void (PointerListener::*hook)(Args...), const auto&... values) {
    if (!IsThere(object)) return;
    for (auto& component : object->Components())
        if (auto* listener = ListenerIn(component))
            Scene->Call(*component, name, [&] { (listener->*hook)(values...); });
}

// The object must not be null. Without a test any enabled listener will do.
bool Takes(const Ref<SceneObject>& object, bool (PointerListener::*takes)() const) {
    for (auto& component : object->Components())
        if (auto* listener = ListenerIn(component); listener && (!takes || (listener->*takes)())) return true;
    return false;
}

// The first object, from this one upwards, that takes something; without `takes` the first that listens at all.
Ref<SceneObject> Nearest(Ref<SceneObject> object, bool (PointerListener::*takes)() const = nullptr) {
    while (object && !Takes(object, takes)) object = object->Parent();
    return object;
}

// The way along which an object is dragged.
DragWay DragsAlong(const Ref<SceneObject>& object) {
    // The first listener that takes drags speaks for the whole object.
    for (auto& component : object->Components())
        if (auto* listener = ListenerIn(component); listener && listener->TakesDrags()) return listener->DragsAlong();
    return DragWay::Any;
}

// Which of several objects, the innermost first, a finger drags that has moved so far. None as long as nobody wants it.
Ref<SceneObject> Dragged(const std::vector<Ref<SceneObject>>& objects, Vector2 way, float threshold) {
    if (objects.empty()) return nullptr;
    // Just the innermost may skip the threshold.
    if (Takes(objects.front(), &PointerListener::DragsAtOnce)) return objects.front();
    if (Length(way) < threshold) return nullptr;
    // An exact diagonal counts as sideways.
    DragWay along = std::abs(way.y) > std::abs(way.x) ? DragWay::Upright : DragWay::Sideways;
    // Take a slider that goes any way inside an upright list. Moved upwards, the slider is noted
    // and the list, which matches, gets the drag. Moved sideways, the list doesn't match and the
    // slider gets it.
    Ref<SceneObject> thing;
    for (auto& object : objects) {
        DragWay wanted = DragsAlong(object);
        if (wanted == along) return object;
        // The list around it has left it this drag.
        if (thing) break;
        if (wanted == DragWay::Any) thing = object;
    }
    return thing;
}

bool IsIn(const Ref<SceneObject>& object, const Ref<SceneObject>& whole) {
    return object && whole && (object == whole || object->IsBelow(whole));
}
}

// A finger that is down, or a mouse that is there.
struct PointerSystem::Finger {
    // The mouse is 0 and shares it with the first touch, so Step never follows both in one frame.
    int id = 0;
    PointerEvent event;
    // A finger that is gone stays until the next Step, so none is removed while they are being
    // gone through.
    bool isDown = false, isKnown = false, isGone = false;

    // Set for a mouse, which is there without being pressed.
    bool hovers = false;

    // Set while something else than what is pressed is dragged.
    bool isTaken = false;

    // Whether it is over any element.
    bool isOver = false;

    // The frame of the last Follow. It tells IsOverInterface whether isOver is still fresh.
    std::int64_t seenIn = 0;

    // The object that takes its clicks, and the one that is dragged.
    Ref<SceneObject> clicks, drags;

    // Until then, all that may be dragged, the innermost first.
    std::vector<Ref<SceneObject>> mayDrag;

    struct Under {
        Ref<SceneObject> object;
        // Whether the object knows of the finger: it got a press or an enter event, and so will get a leave event.
        bool knows;
    };

    // The element under the finger, then all that it is part of.
    std::vector<Under> under;
};

PointerSystem::PointerSystem() = default;
PointerSystem::~PointerSystem() = default;

Ref<SceneObject> PointerSystem::Selected() const { return IsThere(_selected) ? _selected : nullptr; }

void PointerSystem::Select(Ref<SceneObject> object) {
    auto old = Selected();
    if (!IsThere(object)) object = nullptr;
    // Set before anybody hears of it, so that hooks see the new state. If OnDeselected selects
    // something else, the test below keeps the outdated object from hearing OnSelected.
    _selected = object;
    if (old == object) return;
    Tell(old, "OnDeselected", &PointerListener::OnDeselected);
    if (_selected == object) Tell(object, "OnSelected", &PointerListener::OnSelected);
}

// Apart from a deselection nobody is told. A drag that loses its object goes on silently until the
// finger is released.
void PointerSystem::LetGo(Ref<SceneObject> object) {
    if (_selected == object) Select(nullptr);
    for (auto& finger : _fingers)
        for (auto* held : {&finger.event.pressed, &finger.clicks, &finger.drags})
            if (*held == object) *held = nullptr;
    for (auto& finger : _fingers) std::erase(finger.mayDrag, object);
}

bool PointerSystem::IsOverInterface(int finger) const {
    // An answer from this frame is reused. Before Step has run, the pixel is looked at afresh.
    for (auto& known : _fingers)
        if (known.id == finger && known.seenIn == Time->Frame()) return known.isOver;
    for (auto& touch : Input->Touches())
        if (touch.finger == finger) return IsInterfaceAt(touch.position);
    return finger == 0 && !Device->IsMobile && IsInterfaceAt(Input->MousePosition());
}

// ---- The frame

PointerSystem::Finger& PointerSystem::Know(int id) {
    for (auto& finger : _fingers)
        if (finger.id == id && !finger.isGone) return finger;
    Finger& added = _fingers.emplace_back();
    added.id = added.event.finger = id;
    return added;
}

void PointerSystem::Step() {
    std::erase_if(_fingers, [](const Finger& finger) { return finger.isGone; });
    if (!Selected()) _selected = nullptr;
    for (auto& finger : _fingers) {
        // A mouse that is known here has no place on a phone.
        if (Enabled && !(finger.hovers && Device->IsMobile)) continue;
        // Makes Release treat the mouse like a lifted finger, which tells what lies under it that
        // it has left.
        finger.hovers = false;
        Release(finger, false);
    }
    if (!Enabled) return;
    bool hasMouse = !Device->IsMobile;
    for (const Touch& touch : Input->Touches()) {
        // Touch 0 and the mouse would be the same finger.
        hasMouse &= touch.finger != 0;
        Finger& finger = Know(touch.finger);
        // Press and Release use the element that Follow has just found.
        Follow(finger, touch.position);
        if (touch.phase == TouchPhase::Began) Press(finger);
        // A cancelled touch is let go without a click.
        if (touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Cancelled)
            Release(finger, touch.phase == TouchPhase::Ended);
    }
    if (hasMouse) {
        Finger& mouse = Know(0);
        mouse.hovers = true;
        Follow(mouse, Input->MousePosition());
        if (Input->WasPressed(Key::Mouse0)) Press(mouse);
        if (Input->WasReleased(Key::Mouse0)) Release(mouse, true);
    }
    if (Input->MouseWheel() != 0) Scroll(Input->MouseWheel());
}

void PointerSystem::Follow(Finger& finger, Vector2 position) {
    PointerEvent& event = finger.event;
    // The first sight of a finger is no movement, so its delta is 0.
    if (!std::exchange(finger.isKnown, true)) event.position = position;
    event.delta = position - event.position;
    event.position = position;
    event.over = TopmostAt(position);
    finger.isOver = event.over || TheFinder->isAwaited;
    finger.seenIn = Time->Frame();
    // What was hidden meanwhile has lost the finger.
    for (auto* held : {&event.pressed, &finger.clicks, &finger.drags})
        if (!IsThere(*held)) *held = nullptr;
    // A touch that has just begun isn't down yet; Press notes what lies under it.
    if (finger.isDown || finger.hovers) Slide(finger);
    if (finger.isDown) Drag(finger);
}

// Tells what the finger has left, then what it has come to. The objects around an element count, too.
void PointerSystem::Slide(Finger& finger) {
    auto& under = finger.under;
    auto next = finger.event.over;
    // Compares the old chain with the new one step by step. If both end together nothing has
    // changed, and nobody is told.
    std::size_t same = 0;
    for (; next && same < under.size() && under[same].object == next; same++) next = next->Parent();
    if (!next && same == under.size()) return;

    auto before = std::exchange(under, {});
    for (auto object = finger.event.over; object; object = object->Parent()) under.push_back({object, false});
    // When something else is dragged, the pressed object has been told that the finger left. It
    // mustn't hear so twice, nor hear of a return.
    auto isDeaf = [&](auto& object) { return finger.isTaken && object == finger.event.pressed; };
    // From one button to another on the same panel, the first hears a leave and the second an
    // enter. The panel is in both chains, keeps what it knows and hears nothing.
    for (auto& [object, knows] : before) {
        auto still = std::ranges::find(under, object, &Finger::Under::object);
        if (still != under.end())
            still->knows = knows;
        else if (knows && !isDeaf(object))
            Tell(object, "OnPointerLeave", &PointerListener::OnPointerLeave, finger.event);
    }
    for (auto& [object, knows] : under) {
        if (std::ranges::find(before, object, &Finger::Under::object) != before.end()) continue;
        knows = true;
        if (!isDeaf(object)) Tell(object, "OnPointerEnter", &PointerListener::OnPointerEnter, finger.event);
    }
}

void PointerSystem::Press(Finger& finger) {
    PointerEvent& event = finger.event;
    event.start = event.position;
    // Any listener takes the press, while clicks go to the nearest one that wants them. These may
    // be two objects.
    event.pressed = Nearest(event.over);
    event.dragging = finger.isTaken = false;
    finger.isDown = true;
    finger.clicks = Nearest(event.over, &PointerListener::TakesClicks);
    finger.mayDrag.clear();
    for (auto object = event.over; object; object = object->Parent())
        if (Takes(object, &PointerListener::TakesDrags)) finger.mayDrag.push_back(object);
    auto takesPresses = [](auto& object) { return Takes(object, &PointerListener::TakesPresses); };
    // Something draggable that wants presses takes them away from what lies inside it, and then
    // there is no click.
    if (auto taker = std::ranges::find_if(finger.mayDrag, takesPresses); taker != finger.mayDrag.end()) {
        event.pressed = *taker;
        finger.clicks = nullptr;
    }
    if (!finger.hovers)
        for (auto object = event.over; object; object = object->Parent())
            finger.under.push_back({object, object == event.pressed});

    // A press anywhere else ends the selection, before the new object hears of the press.
    if (auto selected = Selected();
        selected && !(IsIn(event.over, selected) && Takes(selected, &PointerListener::TakesSelection)))
        Select(nullptr);
    // A copy, since a hook may call LetGo, which removes entries from the list.
    for (auto& object : std::vector(finger.mayDrag))
        Tell(object, "OnDragPossible", &PointerListener::OnDragPossible, event);
    Tell(event.pressed, "OnPointerDown", &PointerListener::OnPointerDown, event);
    // The hook may have hidden or let go of the object, and Takes can't stand null.
    if (IsThere(event.pressed) && Takes(event.pressed, &PointerListener::TakesSelection)) Select(event.pressed);
}

void PointerSystem::Drag(Finger& finger) {
    PointerEvent& event = finger.event;
    // Without movement even a drag that starts at once doesn't begin.
    if (event.delta == Vector2()) return;
    if (!event.dragging) {
        std::erase_if(finger.mayDrag, [](auto& object) { return !IsThere(object); });
        // Measured from the start of the press, so that slow movements add up to the threshold.
        finger.drags = Dragged(finger.mayDrag, event.position - event.start, DragThreshold);
        if (!finger.drags) return;
        event.dragging = true;
        if (event.pressed != finger.drags) {
            // If the finger had left it before, Slide has told it already.
            if (IsIn(event.over, event.pressed))
                Tell(event.pressed, "OnPointerLeave", &PointerListener::OnPointerLeave, event);
            finger.isTaken = true;
        }
        Tell(finger.drags, "OnDragBegin", &PointerListener::OnDragBegin, event);
    }
    // The frame that begins a drag also brings its first OnDrag.
    Tell(finger.drags, "OnDrag", &PointerListener::OnDrag, event);
}

void PointerSystem::Release(Finger& finger, bool isClick) {
    PointerEvent& event = finger.event;
    // Cleared before the hooks run, and a finger that wasn't down skips them.
    if (std::exchange(finger.isDown, false)) {
        Tell(event.pressed, "OnPointerUp", &PointerListener::OnPointerUp, event);
        // The finger may leave and come back, as long as it ends over the same click taker and no
        // drag has begun.
        if (isClick && !event.dragging && finger.clicks &&
            Nearest(event.over, &PointerListener::TakesClicks) == finger.clicks)
            Tell(finger.clicks, "OnPointerClick", &PointerListener::OnPointerClick, event);
        if (event.dragging) Tell(finger.drags, "OnDragEnd", &PointerListener::OnDragEnd, event);
    }
    auto pressed = std::exchange(event.pressed, nullptr);
    event.dragging = finger.isTaken = false;
    finger.clicks = finger.drags = nullptr;
    finger.mayDrag.clear();
    // The mouse stays where it is and keeps what lies under it.
    if (finger.hovers) return;
    finger.isGone = true;
    // OnPointerUp was the last word for the pressed object, so it gets no leave event.
    for (auto& [object, knows] : std::exchange(finger.under, {}))
        if (knows && object != pressed) Tell(object, "OnPointerLeave", &PointerListener::OnPointerLeave, event);
}

void PointerSystem::Scroll(float steps) {
    // The wheel belongs to no finger, so it gets an event of its own at the place of the mouse.
    PointerEvent event;
    event.position = event.start = Input->MousePosition();
    event.over = TopmostAt(event.position);
    Tell(Nearest(event.over, &PointerListener::TakesScroll), "OnScroll", &PointerListener::OnScroll, event, steps);
}
}
