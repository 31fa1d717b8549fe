#pragma once
#include "engine/base/curve.h"
#include "engine/render/renderer.h"

namespace engine {

// A band through points that faces the viewer, with width and colour along it. Base of lines and trails; widths are
// units of the world.
class Band : public Renderer {
public:
    void Describe(Fields& fields) override;
    // from 0 to 1 along it
    Curve Width = Curve::Line(0, 0.1f, 1, 0.1f);
    // times the width, to widen all of it at run time
    float WidthScale = 1;
    // the tint is multiplied by it towards the end
    Color EndTint;
    // from its left to its right edge along the band
    std::shared_ptr<Picture> Image;

protected:
    struct Point {
        Vector3 place;
        // of the way along the band
        float share = 0;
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
    // the points in the world
    const std::vector<Point>& Along() const;
    float Scale() const;
    mutable std::vector<Point> _along;
};

// The trail that a moving object leaves.
class Trail : public Band {
public:
    Trail();
    void Describe(Fields& fields) override;
    // seconds until a place is forgotten
    float Time = 0.5f;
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
    // from the object back to the oldest place
    const std::vector<Point>& Along() const;
    // the oldest first; the last one follows the object
    std::vector<Place> _points;
    mutable std::vector<Point> _along;
};
}
