/*
 * Computes where a rectangle lies in its parent from anchors, pivot, position and size difference.
 * Until Follow runs for the first time, the numbers are worked out from the written fields on each
 * request; Follow then fixes them in _now and drops the edges. From there on a setter copies the
 * present numbers, changes some and passes them to Set, which places the rectangle at once and, if
 * its rectangle changed, its children. _shown holds the numbers of the last placing, so Refresh
 * can find fields that were changed directly.
 */
#include "engine/ui/ui_rect.h"
#include "engine/ui/canvas.h"

namespace engine {

static const Register<UIRect> registered("UIRect");

Ref<UIRect> NeedRect(SceneObject& object) {
    auto rect = object.Find<UIRect>();
    return rect ? rect : object.Add<UIRect>();
}

void UIRect::Describe(Fields& fields) {
    fields("Anchor", _anchor);
    fields("Left", _left);
    fields("Right", _right);
    fields("Top", _top);
    fields("Bottom", _bottom);
    fields("Size", _now.sizeDelta);
    fields("Pivot", _now.pivot);
    fields("AnchorMin", _now.anchorMin);
    fields("AnchorMax", _now.anchorMax);
}

namespace {

struct Edges {
    // How far they lie inside the parent's edges.
    std::optional<float> low, high;
};

// One axis of a rectangle that hangs from its parent's edges.
void HangFrom(const Edges& edges, float& anchorMin, float& anchorMax, float pivot, float& position, float& size) {
    // An axis without edges keeps its anchors. With pivot 0.5 and size 100, a low edge of 10 gives
    // anchors 0 and position 60. Edges of 10 and 20 together give anchors 0 and 1, size -30 and
    // position -5: in a parent of 200 it reaches from 10 to 180. A written position is added on
    // top.
    if (!edges.low && !edges.high) return;
    anchorMin = edges.low ? 0 : 1;
    anchorMax = edges.high ? 1 : 0;
    if (edges.low && edges.high) size = -*edges.low - *edges.high;
    position += edges.low ? *edges.low + pivot * size : (pivot - 1) * size - *edges.high;
}

}

UIRect::Numbers UIRect::Written() const {
    Numbers now = _now;
    // Before the first placing, the object's own position holds the one counted from the anchors.
    now.position = Object().LocalPosition().XY();
    Edges across{_left, _right}, up{_bottom, _top};
    if (_anchor == Anchor::Stretch) {
        // Stretch takes a missing edge as 0, so without any edges it fills the parent.
        for (auto* edge : {&across.low, &across.high, &up.low, &up.high}) *edge = edge->value_or(0);
    } else if (_anchor) {
        // The names run in rows of three from the top, while y points up. Right is 5: column 2
        // gives x 1, row 1 gives y 0.5. Edges that are given replace this on their axis below.
        now.anchorMin = now.anchorMax = {float(int(*_anchor) % 3) / 2, 1 - float(int(*_anchor) / 3) / 2};
    }
    HangFrom(across, now.anchorMin.x, now.anchorMax.x, now.pivot.x, now.position.x, now.sizeDelta.x);
    HangFrom(up, now.anchorMin.y, now.anchorMax.y, now.pivot.y, now.position.y, now.sizeDelta.y);
    return now;
}

Vector3 UIRect::WrittenPosition() const { return {_now.position.x, _now.position.y, Object().LocalPosition().z}; }
void UIRect::SetWrittenPosition(Vector3 position) {
    // The written position counts from the anchors and the local one from the parent's origin;
    // _anchorPoint is the way between them.
    Object().SetLocalPosition(_anchorPoint + position.XY() + Vector3(0, 0, position.z));
}

// ---- Keeping all in agreement

static Rect RectOf(Vector2 size, Vector2 pivot) { return {-pivot.x * size.x, -pivot.y * size.y, size.x, size.y}; }
// Anchors from 0 to 1 in a parent of 200 with a difference of -30 make 170. With both anchors at
// one point the difference is the size itself.
static Vector2 SizeIn(const Rect& parent, Vector2 anchorMin, Vector2 anchorMax, Vector2 sizeDelta) {
    return {(anchorMax.x - anchorMin.x) * parent.width + sizeDelta.x,
            (anchorMax.y - anchorMin.y) * parent.height + sizeDelta.y};
}

Rect UIRect::Around() const {
    auto parent = ParentRect();
    return parent ? parent->LocalRect() : Rect();
}

void UIRect::Place() {
    Rect parent = Around(), before = _rect;
    // The pivot picks the point between the two anchors from which the position counts: with
    // anchors 0 and 1 and pivot 0.5, that is the parent's middle.
    Vector2 share{Lerp(_now.anchorMin.x, _now.anchorMax.x, _now.pivot.x),
                  Lerp(_now.anchorMin.y, _now.anchorMax.y, _now.pivot.y)};
    _anchorPoint = {parent.x + share.x * parent.width, parent.y + share.y * parent.height};
    _rect = RectOf(SizeIn(parent, _now.anchorMin, _now.anchorMax, _now.sizeDelta), _now.pivot);
    // This and _anchorPoint must be up to date before the object moves. An OnMoved or Refresh that
    // comes back during the move then finds nothing to do.
    _shown = _now;
    Vector2 place = _anchorPoint + _now.position;
    Vector3 old = Object().LocalPosition();
    if (old.XY() != place) Object().SetLocalPosition({place.x, place.y, old.z});
    // Children depend on this rectangle, not on where it lies, so a mere move doesn't place them
    // again.
    if (_rect != before) Object().PlaceChildren();
}

void UIRect::Follow() {
    // Set must run while _placed is still false: it then only stores the numbers and clears the
    // edges, and Place below does the rest.
    if (!_placed) Set(Written());
    _placed = true;
    Place();
    if (!ParentRect())
        if (auto canvas = Object().Find<Canvas>()) canvas->Fit();
}

void UIRect::OnMoved() {
    Vector2 place = Object().LocalPosition().XY();
    // Both are set, so that Refresh doesn't take the move for a change still to be placed. Other
    // fields that differ stay different.
    if (place != _anchorPoint + _now.position) _now.position = _shown.position = place - _anchorPoint;
}

void UIRect::Set(const Numbers& numbers) {
    _now = numbers;
    if (_placed) return Refresh();
    // The numbers contain the effect of anchor and edges already. If these stayed, the next
    // Written would add the edges to the position once more.
    _anchor = {};
    _left = _right = _top = _bottom = {};
    Object().SetLocalPosition({numbers.position.x, numbers.position.y, Object().LocalPosition().z});
}

void UIRect::SetAnchors(Vector2 min, Vector2 max) {
    Numbers now = Now();
    now.anchorMin = min;
    now.anchorMax = max;
    Set(now);
}
void UIRect::SetPivot(Vector2 pivot) {
    Numbers now = Now();
    now.pivot = pivot;
    Set(now);
}
void UIRect::SetPosition(Vector2 position) {
    Numbers now = Now();
    now.position = position;
    Set(now);
}
void UIRect::SetSizeDelta(Vector2 size) {
    Numbers now = Now();
    now.sizeDelta = size;
    Set(now);
}

Vector2 UIRect::OffsetMin() const {
    Numbers now = Now();
    // With position -5, pivot 0.5 and size difference -30 this gives 10, and OffsetMax gives -20.
    // SetOffsets goes the same way back.
    return {now.position.x - now.pivot.x * now.sizeDelta.x, now.position.y - now.pivot.y * now.sizeDelta.y};
}
Vector2 UIRect::OffsetMax() const { return OffsetMin() + SizeDelta(); }
void UIRect::SetOffsets(Vector2 min, Vector2 max) {
    Numbers now = Now();
    now.sizeDelta = max - min;
    now.position = min + Vector2{now.pivot.x * now.sizeDelta.x, now.pivot.y * now.sizeDelta.y};
    Set(now);
}

Rect UIRect::LocalRect() const {
    // Before the placing, the rectangle is worked out afresh, and the parents' with it where they
    // aren't placed either.
    if (_placed) return _rect;
    Numbers now = Written();
    return RectOf(SizeIn(Around(), now.anchorMin, now.anchorMax, now.sizeDelta), now.pivot);
}
Vector2 UIRect::Size() const {
    Rect rect = LocalRect();
    return {rect.width, rect.height};
}
void UIRect::SetSize(Vector2 size) {
    Numbers now = Now();
    // What the anchors span is taken off: 150 wide, stretched over a parent of 200, is a
    // difference of -50.
    now.sizeDelta = size - SizeIn(Around(), now.anchorMin, now.anchorMax, {});
    Set(now);
}

// ---- Its surroundings

Ref<UIRect> UIRect::ParentRect() const {
    auto parent = Object().Parent();
    if (!parent) return {};
    // Nothing else places objects, so the placement is a UIRect.
    return _placed ? static_cast<UIRect*>(parent->GetPlacement()) : parent->Find<UIRect>();
}
Ref<Canvas> UIRect::GetCanvas() const { return Object().FindAbove<Canvas>(); }

void UIRect::WorldCorners(Vector3 (&corners)[4]) const {
    Rect rect = LocalRect();
    float right = rect.x + rect.width, top = rect.y + rect.height;
    Vector2 local[4] = {{rect.x, rect.y}, {rect.x, top}, {right, top}, {right, rect.y}};
    for (int i = 0; i < 4; i++) corners[i] = Object().ToWorld(Vector3(local[i]));
}

std::optional<Vector2> UIRect::PointAt(Vector2 screenPoint, Ref<Camera> camera) const {
    // Scaled to nothing it has no points, though ToLocal would find some.
    const float* m = Object().ToWorld().m;
    // The cross product of the two axes is the area that a unit square takes up in the world.
    if (Length(Cross({m[0], m[1], m[2]}, {m[4], m[5], m[6]})) < 1e-9f) return {};
    auto at = [&](float ahead) {
        Vector3 point(screenPoint.x, screenPoint.y, ahead);
        return Object().ToLocal(camera ? camera->ScreenToWorld(point) : point);
    };
    // Two points are taken about where the rectangle is, for the sake of precision.
    float ahead = camera ? std::max(camera->WorldToViewport(Object().Position()).z, 1.f) : 1;
    // Both lie on the line of sight, in the rectangle's own units, where its plane is z = 0. If z
    // doesn't change between them, the line runs along the plane and there is no single point.
    Vector3 near = at(ahead), far = at(2 * ahead);
    if (std::abs(far.z - near.z) < 1e-9f) return {};
    // Counted from near in steps of the way to far: z of 4 and 2 give 2 steps. One step equals the
    // distance ahead of the camera, so -1 is the camera itself.
    float steps = near.z / (near.z - far.z);
    // The point would lie behind the camera.
    if (camera && !camera->Orthographic && steps <= -1) return {};
    return Lerp(near.XY(), far.XY(), steps);
}
bool UIRect::Contains(Vector2 screenPoint, Ref<Camera> camera) const {
    auto point = PointAt(screenPoint, camera);
    return point && LocalRect().Contains(*point);
}
}
