#pragma once
#include "engine/scene/component.h"

namespace engine {

// The rectangle of an element of the interface. Anchors are shares of the parent's rectangle; position, size and offsets always agree:
// what one sets, another reads on the next line, and children follow their parent's size at once. Units are canvas units, y up.
class UIRect : public Component {
public:
    void Describe(Fields& fields) override;
    Vector2 AnchorMin() const { return _anchorMin; }
    Vector2 AnchorMax() const { return _anchorMax; }
    void SetAnchors(Vector2 min, Vector2 max); // position and size difference stay
    Vector2 Pivot() const { return _pivot; }
    void SetPivot(Vector2 pivot);
    Vector2 Position() const { return _position; } // of the pivot, from the anchors
    void SetPosition(Vector2 position);
    Vector2 SizeDelta() const { return _sizeDelta; } // the size, less that of the anchors' rectangle
    void SetSizeDelta(Vector2 size);
    Vector2 OffsetMin() const; // of the lower left corner from the lower left anchor
    Vector2 OffsetMax() const;
    void SetOffsetMin(Vector2 offset);
    void SetOffsetMax(Vector2 offset);

    Vector2 Size() const { return _size; }
    void SetSize(Vector2 size);                     // whatever the anchors
    Rect LocalRect() const;                         // around the pivot
    void WorldCorners(Vector3 (&corners)[4]) const; // lower left, upper left, upper right, lower right
    bool Contains(Vector2 screenPoint, Ref<class Camera> camera) const;
    Ref<UIRect> ParentRect() const;
    Ref<class Canvas> GetCanvas() const;

private:
    friend class Canvas;
    Vector2 _anchorMin{0.5f, 0.5f}, _anchorMax{0.5f, 0.5f}, _pivot{0.5f, 0.5f}, _position, _sizeDelta{100, 100}, _size{100, 100};
};

Tween MoveAnchored(Ref<UIRect> rect, Vector2 to, float seconds);
}
