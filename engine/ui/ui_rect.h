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

    // Position and size difference stay as they are.
    void SetAnchors(Vector2 min, Vector2 max);

    Vector2 Pivot() const { return Now().pivot; }

    // The position stays, so the rectangle moves.
    void SetPivot(Vector2 pivot);

    // The place of the pivot, counted from the anchors.
    Vector2 Position() const { return Now().position; }
    void SetPosition(Vector2 position);

    // The size, less that of the anchors' rectangle.
    Vector2 SizeDelta() const { return Now().sizeDelta; }
    void SetSizeDelta(Vector2 size);

    // The way from an anchor to the corner of the same name.
    Vector2 OffsetMin() const;
    Vector2 OffsetMax() const;
    void SetOffsetMin(Vector2 offset) { SetOffsets(offset, OffsetMax()); }
    void SetOffsetMax(Vector2 offset) { SetOffsets(OffsetMin(), offset); }

    Vector2 Size() const;

    // Gives it this size, whatever the anchors are.
    void SetSize(Vector2 size);

    // The rectangle around the pivot.
    Rect LocalRect() const;

    // In the order lower left, upper left, upper right, lower right.
    void WorldCorners(Vector3 (&corners)[4]) const;

    Ref<UIRect> ParentRect() const;
    Ref<class Canvas> GetCanvas() const;

    // The place of a screen point in its own units; none where the rectangle is seen from the edge. The camera is the
    // one that sees the canvas: none for one that is drawn over everything.
    std::optional<Vector2> PointAt(Vector2 screenPoint, Ref<class Camera> camera) const;
    bool Contains(Vector2 screenPoint, Ref<class Camera> camera) const;

    // Called in the layout phase.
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
    void SetOffsets(Vector2 min, Vector2 max);

    // The parent's rectangle, or a single point without one.
    Rect Around() const;

    void Place();
    void Follow() override;
    void OnMoved() override;
    Vector3 WrittenPosition() const override;
    void SetWrittenPosition(Vector3 position) override;

    // The present numbers, and those at which it was placed last. They differ when a clip wrote fields without a word.
    Numbers _now, _shown;

    // What a template gives is kept here until the object comes into the scene.
    std::optional<Anchor> _anchor;
    std::optional<float> _left, _right, _top, _bottom;

    bool _placed = false;

    // The point in the parent that the position counts from.
    Vector2 _anchorPoint;

    Rect _rect;
};

// Answers the object's rectangle, or adds a new one.
Ref<UIRect> NeedRect(SceneObject& object);
}
