#pragma once
#include "engine/base/enum.h"
#include "engine/scene/component.h"
#include <optional>

namespace engine {

ENGINE_ENUM(Anchor, TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight, Stretch)

// The rectangle of an element of the interface. Anchors are shares of the parent's rectangle; position, size and offsets always agree:
// what one sets, another reads on the next line, and children follow their parent's size at once. Units are canvas units, y up.
// Whoever moves the object itself moves its rectangle. docs/interface.md says how templates write one.
class UIRect : public Component, public Placement {
public:
    void Describe(Fields& fields) override;
    Vector2 AnchorMin() const { return Now().anchorMin; }
    Vector2 AnchorMax() const { return Now().anchorMax; }
    void SetAnchors(Vector2 min, Vector2 max); // position and size difference stay
    Vector2 Pivot() const { return Now().pivot; }
    void SetPivot(Vector2 pivot);                       // the position stays, so the rectangle moves
    Vector2 Position() const { return Now().position; } // of the pivot, from the anchors
    void SetPosition(Vector2 position);
    Vector2 SizeDelta() const { return Now().sizeDelta; } // the size, less that of the anchors' rectangle
    void SetSizeDelta(Vector2 size);
    Vector2 OffsetMin() const; // of the lower left corner from the lower left anchor
    Vector2 OffsetMax() const;
    void SetOffsetMin(Vector2 offset);
    void SetOffsetMax(Vector2 offset);

    Vector2 Size() const;
    void SetSize(Vector2 size);                     // whatever the anchors
    Rect LocalRect() const;                         // around the pivot
    void WorldCorners(Vector3 (&corners)[4]) const; // lower left, upper left, upper right, lower right
    Ref<UIRect> ParentRect() const;
    Ref<class Canvas> GetCanvas() const;

    // The camera is the one that sees the canvas: none for one that is drawn over everything.
    std::optional<Vector2> PointAt(Vector2 screenPoint, Ref<class Camera> camera) const; // in its own units; none where it is seen from the edge
    bool Contains(Vector2 screenPoint, Ref<class Camera> camera) const;

    void Refresh() { // for the layout phase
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
    Rect Around() const; // the parent's rectangle, or one point
    void Place();
    void Follow() override;
    void OnMoved() override;
    Vector3 WrittenPosition() const override;
    void SetWrittenPosition(Vector3 position) override;

    Numbers _now, _shown;          // the latter as it was placed last: clips write fields without a word
    std::optional<Anchor> _anchor; // as a template gives it, until the object comes into the scene
    std::optional<float> _left, _right, _top, _bottom;
    bool _placed = false;
    Vector2 _anchorPoint; // in the parent: what the position counts from
    Rect _rect;
};
Ref<UIRect> NeedRect(SceneObject& object); // the one that it has, or a new one
}
