#pragma once
#include "engine/base/curve.h"
#include "engine/render/renderer.h"

namespace engine {

// A band through points that faces the viewer, with width and colour along it. Base of lines and trails; widths are
// units of the world.
class Band : public Renderer {
public:
    void Describe(Fields& fields) override;

    // The width along the band, whose length runs from 0 to 1.
    Curve Width = Curve::Line(0, 0.1f, 1, 0.1f);

    // Multiplies the width, so that all of it can change at run time.
    float WidthScale = 1;

    // The tint is multiplied by this towards the end.
    Color EndTint;

    // The picture's left edge lies at the beginning of the band, its right edge at the end.
    std::shared_ptr<Picture> Image;

protected:
    struct Point {
        Vector3 place;

        // How much of the way along the band lies before it, from 0 to 1.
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
    // The points in the world.
    const std::vector<Point>& Along() const;

    float Scale() const;
    mutable std::vector<Point> _along;
};

// The trail that a moving object leaves.
class Trail : public Band {
public:
    Trail();
    void Describe(Fields& fields) override;

    // Seconds until the trail forgets a place.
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

    // The points in the world, from the object back to the oldest place.
    const std::vector<Point>& Along() const;

    // The oldest comes first, and the last one follows the object.
    std::vector<Place> _points;

    mutable std::vector<Point> _along;
};
}
