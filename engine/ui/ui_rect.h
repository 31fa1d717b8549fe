#pragma once
#include "engine/base/enum.h"
#include "engine/scene/component.h"
#include <optional>

namespace engine {

ENGINE_ENUM(Anchor, TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight, Stretch)

// The rectangle of an element of the interface. Anchors are shares of the parent's rectangle; position, size and
// offsets always agree: what one sets, another reads on the next line, and children follow their parent's size at once.
// Units are canvas units, y up. Whoever moves the object itself moves its rectangle. docs/interface.md says how
// templates write one.
class UIRect : public Component, public Placement {
public:
    void Describe(Fields& fields) override;
    Vector2 AnchorMin() const { return Now().anchorMin; }
    Vector2 AnchorMax() const { return Now().anchorMax; }
    // position and size difference stay
    void SetAnchors(Vector2 min, Vector2 max);
    Vector2 Pivot() const { return Now().pivot; }
    // the position stays, so the rectangle moves
    void SetPivot(Vector2 pivot);
    // of the pivot, from the anchors
    Vector2 Position() const { return Now().position; }
    void SetPosition(Vector2 position);
    // the size, less that of the anchors' rectangle
    Vector2 SizeDelta() const { return Now().sizeDelta; }
    void SetSizeDelta(Vector2 size);
    // of the lower left corner from the lower left anchor
    Vector2 OffsetMin() const;
    Vector2 OffsetMax() const;
    void SetOffsetMin(Vector2 offset);
    void SetOffsetMax(Vector2 offset);

    Vector2 Size() const;
    // whatever the anchors
    void SetSize(Vector2 size);
    // around the pivot
    Rect LocalRect() const;
    // lower left, upper left, upper right, lower right
    void WorldCorners(Vector3 (&corners)[4]) const;
    Ref<UIRect> ParentRect() const;
    Ref<class Canvas> GetCanvas() const;

    // The camera is the one that sees the canvas: none for one that is drawn over everything.
    // in its own units; none where it is seen from the edge
    std::optional<Vector2> PointAt(Vector2 screenPoint, Ref<class Camera> camera) const;
    bool Contains(Vector2 screenPoint, Ref<class Camera> camera) const;

    // for the layout phase
    void Refresh() {
        if (_placed && _now != _shown) Place();
    }

private:
    struct Numbers {
        Vector2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f}, pivot{0.5f, 0.5f}, position, sizeDelta{100, 100};
        bool operator==(const Numbers&) const = default;
    };
    Numbers Now() const { return _placed ? _now : Written(); }
    Numbers Written() const;
    void Set(const Numbers& numbers);
    // the parent's rectangle, or one point
    Rect Around() const;
    void Place();
    void Follow() override;
    void OnMoved() override;
    Vector3 WrittenPosition() const override;
    void SetWrittenPosition(Vector3 position) override;

    // the latter as it was placed last: clips write fields without a word
    Numbers _now, _shown;
    // as a template gives it, until the object comes into the scene
    std::optional<Anchor> _anchor;
    std::optional<float> _left, _right, _top, _bottom;
    bool _placed = false;
    // in the parent: what the position counts from
    Vector2 _anchorPoint;
    Rect _rect;
};
// the one that it has, or a new one
Ref<UIRect> NeedRect(SceneObject& object);
}
