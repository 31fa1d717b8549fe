#pragma once
#include "engine/base/curve.h"
#include "engine/render/renderer.h"

namespace engine {

// A band through points that faces the viewer, with width and colour along it. Base of lines and trails; widths are units of the world.
class Band : public Renderer {
public:
    void Describe(Fields& fields) override;
    Curve Width = Curve::Line(0, 0.1f, 1, 0.1f); // from 0 to 1 along it
    float WidthScale = 1;                        // times the width, to widen all of it at run time
    Color EndTint;                               // the tint is multiplied by it towards the end
    std::shared_ptr<Picture> Image;              // from its left to its right edge along the band

protected:
    struct Point {
        Vector3 place;
        float share = 0; // of the way along the band
    };
    Bounds BoundsOf(const std::vector<Point>& points, float scale) const;
    void PaintBand(Painter& painter, const std::vector<Point>& points, bool isClosed, float scale) const;
};

// A line through points.
class LineView : public Band {
public:
    void Describe(Fields& fields) override;
    std::vector<Vector3> Points;
    bool WorldSpace = true, Loop = false;
    Bounds WorldBounds() const override;
    void Paint(Painter& painter) override;

private:
    const std::vector<Point>& Along() const; // the points in the world
    float Scale() const;
    mutable std::vector<Point> _along;
};

// The trail that a moving object leaves.
class Trail : public Band {
public:
    Trail();
    void Describe(Fields& fields) override;
    float Time = 0.5f; // seconds until a place is forgotten
    float MinDistance = 0.05f;
    bool Emitting = true;
    void Clear() { _points.clear(); }
    void OnEnabled() override { Clear(); }
    void OnLateUpdate() override;
    Bounds WorldBounds() const override;
    void Paint(Painter& painter) override;

private:
    struct Place {
        Vector3 position;
        double born = 0;
    };
    const std::vector<Point>& Along() const; // from the object back to the oldest place
    std::vector<Place> _points;              // the oldest first; the last one follows the object
    mutable std::vector<Point> _along;
};
}
