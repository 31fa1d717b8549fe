/*
 * Moves a content larger than its parent by finger, wheel, glide, tween or a set position. Along
 * measures where the content lies on one axis, the callers work out a distance from that, and Move
 * applies it. Tell then compares the position with the last one reported and informs the listeners
 * of a change. While a finger drags, OnDrag moves the content and OnLateUpdate measures its speed;
 * after the drag, Glide carries on with that speed and brings back what lies past an end. The bar
 * follows later, in the layout phase.
 */
#include "engine/ui/scroll_view.h"
#include "engine/base/clock.h"
#include "engine/scene/frame.h"
#include "engine/scene/world.h"
#include "engine/ui/canvas.h"
#include "engine/ui/layout.h"

namespace engine {

static const Register<ScrollView> registered("ScrollView");

void ScrollView::Describe(Fields& fields) {
    ENGINE_FIELDS(Content, Bar, Horizontal, Vertical, Inertia, Elastic, Deceleration, ScrollSpeed, Change);
    fields("SetVerticalPosition", &ScrollView::SetVerticalPosition);
    fields("SetHorizontalPosition", &ScrollView::SetHorizontalPosition);
}

static float& Part(Vector2& vector, bool vertical) { return vertical ? vector.y : vector.x; }
static float Part(const Vector2& vector, bool vertical) { return vertical ? vector.y : vector.x; }

Ref<UIRect> ScrollView::View() const { return Content ? Content->ParentRect() : nullptr; }

// Without a view each number is 0, so the content counts as fitting and nothing moves.
ScrollView::Axis ScrollView::Along(bool vertical) const {
    auto view = View();
    if (!view) return {};
    Rect around = view->LocalRect(), rect = Content->LocalRect();
    Vector3 place = Content->Object().LocalPosition(), scale = Content->Object().LocalScale();
    Axis axis;
    axis.view = vertical ? around.height : around.width;
    axis.size = vertical ? rect.height * scale.y : rect.width * scale.x;
    axis.low = vertical ? place.y + rect.y * scale.y - around.y : place.x + rect.x * scale.x - around.x;
    float room = axis.view - axis.size;
    // Content that is too large may rest from room, where its upper end meets the view's, to 0,
    // where the lower ends meet: a view of 300 and a content of 1000 give -700 to 0. Content that
    // fits has one resting place: with a size of 200 and a pivot of 1 it is 100.
    axis.least = room < 0 ? room : room * Part(Content->Pivot(), vertical);
    axis.most = room < 0 ? 0 : axis.least;
    return axis;
}

// ---- Its position

Vector2 ScrollView::Position() const {
    auto share = [this](bool vertical) {
        Axis axis = Along(vertical);
        // Keeps the division below from a least of 0.
        if (axis.size <= axis.view) return vertical ? 1.f : 0.f;
        // The share leaves 0 to 1 while the content is pulled past an end.
        float exact = axis.low / axis.least, whole = std::round(exact);
        // Adding 0 avoids a negative zero.
        return std::abs(exact - whole) < 1e-5f ? whole + 0.f : exact;
    };
    return {share(false), share(true)};
}

// The outermost layout above the content runs first, since Along reads sizes that it may change.
// The position isn't clamped here.
void ScrollView::Place(Vector2 position) {
    Ref<Layout> outermost;
    for (auto object = Content ? &Content->Object() : nullptr; object; object = object->Parent().Get())
        if (auto layout = object->Find<Layout>()) outermost = layout;
    if (outermost) outermost->LayOut();
    Vector2 way;
    for (bool vertical : {false, true}) {
        Axis axis = Along(vertical);
        Part(way, vertical) = (axis.size > axis.view ? Part(position, vertical) * axis.least : axis.least) - axis.low;
    }
    Velocity = {};
    Move(way);
}

void ScrollView::SetPosition(Vector2 position) {
    Place(position);
    Tell();
}
void ScrollView::SetPositionSilently(Vector2 position) {
    Place(position);
    // Counts as reported, so that the next Tell doesn't raise it after all.
    _reported = Position();
}

// Leaves the speed and the report to the caller.
void ScrollView::Move(Vector2 way) {
    if (Content && way != Vector2()) Content->SetPosition(Content->Position() + way);
}

void ScrollView::Tell() {
    Vector2 now = Position();
    // The new position is stored before anyone is called, so a handler that sets the same position
    // again doesn't start another round.
    if (std::exchange(_reported, now) == now) return;
    Raise(Change, Vertical ? now.y : now.x);
    Changed.Invoke(now);
}

void ScrollView::OnEnabled() { _reported = Position(); }
void ScrollView::OnDisabled() {
    Velocity = {};
    if (std::exchange(_dragging, false)) DragEnded.Invoke();
}

// ---- Under the finger

namespace {

// What is pulled past an end follows more and more slowly.
float Held(float pulled, float view) { return view > 0 ? 0.55f * pulled / (0.55f * std::abs(pulled) / view + 1) : 0; }
// The inverse of Held: 46.5 in a view of 300 gives about 100 again. Close to the full view the
// divisor nears 0, so there the value stays as it is.
float Pulled(float held, float view) {
    float free = view > 0 ? 1 - std::abs(held) / view : 0;
    return free > 0.01f ? held / (0.55f * free) : held;
}
}

std::optional<Vector2> ScrollView::FingerAt(const PointerEvent& event) const {
    auto view = View();
    if (!view) return {};
    auto canvas = view->GetCanvas();
    return view->PointAt(event.position, canvas ? canvas->SeenBy() : nullptr);
}

bool ScrollView::TakesPresses() const {
    // What is slower is hit where it seems to be.
    constexpr float visible = 50;
    return !_dragging && std::max(std::abs(Velocity.x), std::abs(Velocity.y)) > visible;
}
void ScrollView::OnDragPossible(const PointerEvent&) { Velocity = {}; }

void ScrollView::OnDragBegin(const PointerEvent& event) {
    auto finger = FingerAt(event);
    if (_dragging || !finger) return;
    _dragging = true;
    _dragger = event.finger;
    _finger = *finger;
    for (bool vertical : {false, true}) {
        Axis axis = Along(vertical);
        float past = axis.Past(axis.low);
        // Content caught while it is past an end starts with the pull that would have brought it
        // there, so it doesn't jump under the finger.
        Part(_pulled, vertical) = axis.low - past + Pulled(past, axis.view);
        Part(_last, vertical) = axis.low;
    }
    DragBegan.Invoke();
}

void ScrollView::OnDrag(const PointerEvent& event) {
    auto finger = FingerAt(event);
    if (!_dragging || event.finger != _dragger || !finger) return;
    Vector2 way;
    for (bool vertical : {false, true}) {
        if (!Moves(vertical)) continue;
        Axis axis = Along(vertical);
        float& pulled = Part(_pulled, vertical);
        // A list that has grown may have moved its content, so that the finger keeps what it holds.
        if (axis.Past(axis.low) == 0 && axis.Past(pulled) == 0) pulled = axis.low;
        // The finger's way adds to the unhindered place, not to the visible one. After a pull past
        // an end, the finger has to come back just as far before the content leaves that end.
        pulled += Part(*finger - _finger, vertical);
        float past = axis.Past(pulled);
        Part(way, vertical) = pulled - past + (Elastic ? Held(past, axis.view) : 0) - axis.low;
    }
    _finger = *finger;
    Move(way);
    Tell();
}

void ScrollView::OnDragEnd(const PointerEvent& event) {
    // The speed stays, for Glide to use.
    if (event.finger == _dragger && std::exchange(_dragging, false)) DragEnded.Invoke();
}

void ScrollView::OnScroll(const PointerEvent&, float steps) {
    bool vertical = Vertical;
    if (!Moves(vertical)) return;
    Axis axis = Along(vertical);
    Vector2 way;
    // A positive step moves upright content down, towards its top: with a speed of 40, low goes
    // from -100 to -140. The clamp also ends any pull past an end.
    Part(way, vertical) =
        std::clamp(axis.low + steps * (vertical ? -ScrollSpeed : ScrollSpeed), axis.least, axis.most) - axis.low;
    Velocity = {};
    Move(way);
    Tell();
}

void ScrollView::ShowBar() {
    if (!Bar) return;
    Axis axis = Along(true);
    // A view of 300 over a content of 1000 gives a length of 0.3, which at position 1 reaches from
    // 0.7 to 1. Very long content still leaves a tenth.
    float length = axis.size > axis.view ? std::clamp(axis.view / axis.size, 0.1f, 1.f) : 1;
    float begin = std::clamp(Position().y, 0.f, 1.f) * (1 - length);
    if (auto track = Bar->ParentRect()) track->Object().SetActive(length < 1);
    if (Bar->AnchorMin().y != begin || Bar->AnchorMax().y != begin + length)
        Bar->SetAnchors({Bar->AnchorMin().x, begin}, {Bar->AnchorMax().x, begin + length});
}

static const FrameStep showBars(Phase::Layout, 200, [] {
    ForAll<ScrollView>([](ScrollView& view) {
        if (view.ActiveAndEnabled()) view.ShowBar();
    });
});

// ---- On its own

void ScrollView::OnLateUpdate() {
    // Menus move while the game's time stands still.
    float seconds = std::min(Time->UnscaledFrameTime(), Time->MaxFrameTime());
    if (seconds <= 0) return;
    for (bool vertical : {false, true}) {
        if (!Moves(vertical)) continue;
        if (!_dragging) {
            Glide(vertical, seconds);
            continue;
        }
        float& velocity = Part(Velocity, vertical);
        float& last = Part(_last, vertical);
        float low = Along(vertical).low;
        // Blends the measured speed in, at 60 frames a second by a quarter each frame, so one
        // uneven frame counts little and a finger that rests before it lifts leaves hardly any
        // speed.
        velocity = Lerp(velocity, (low - last) / seconds, std::min(1.f, seconds * 15));
        last = low;
    }
    Tell();
}

void ScrollView::Glide(bool vertical, float seconds) {
    // How fast an end takes its content back.
    constexpr float pull = 12;
    float& velocity = Part(Velocity, vertical);
    Axis axis = Along(vertical);
    float past = axis.Past(axis.low), next = axis.low;
    if (past != 0 && Elastic) {
        // A spring that returns without swinging, solved exactly for the time passed, so that the
        // frame rate doesn't change its path. From 100 past the end at rest, a frame of 1/60
        // second leaves about 98.3 and a speed of about -197.
        float push = velocity + pull * past, fall = std::exp(-pull * seconds);
        float rest = (past + push * seconds) * fall;
        velocity = (velocity - pull * push * seconds) * fall;
        // Within half a unit, or once across the end, it lands right on the end; otherwise it
        // would creep on for long.
        bool isBack = std::abs(rest) < 0.5f || (rest > 0) != (past > 0);
        if (isBack) velocity = 0;
        next += (isBack ? 0 : rest) - past;
    } else {
        // The power makes the loss independent of the frame rate: with 0.135, a speed of 1000 is
        // 135 after a second. An elastic content may run past an end here, and the spring takes
        // over in the next frame.
        velocity *= Inertia ? std::pow(std::clamp(Deceleration, 0.f, 1.f), seconds) : 0;
        if (std::abs(velocity) < 5) velocity = 0;
        next += velocity * seconds;
        if (!Elastic) {
            next = std::clamp(next, axis.least, axis.most);
            if (next == axis.least || next == axis.most) velocity = 0;
        }
    }
    if (next == axis.low) return;
    Vector2 way;
    Part(way, vertical) = next - axis.low;
    Move(way);
}

// ---- Tweens

static constexpr Property position{2,
                                   [](void* target, float* values) {
                                       Vector2 now = static_cast<ScrollView*>(target)->Position();
                                       values[0] = now.x;
                                       values[1] = now.y;
                                   },
                                   [](void* target, const float* values) {
                                       // Each step of a tween thus stops a glide and reports, as a
                                       // direct call does.
                                       static_cast<ScrollView*>(target)->SetPosition({values[0], values[1]});
                                   }};
static constexpr Property verticalPosition{
    1, [](void* target, float* value) { *value = static_cast<ScrollView*>(target)->Position().y; },
    [](void* target, const float* value) { static_cast<ScrollView*>(target)->SetVerticalPosition(*value); }};

Tween Scroll(Ref<ScrollView> view, Vector2 to, float seconds) {
    // Both floats are read from the address of x, so y must follow it directly. Without a view
    // nothing is scheduled.
    return view ? Schedule->Move(view, position, view.Get(), &to.x, seconds) : Tween();
}
Tween Scroll(Ref<ScrollView> view, float to, float seconds) {
    return view ? Schedule->Move(view, verticalPosition, view.Get(), &to, seconds) : Tween();
}
}
