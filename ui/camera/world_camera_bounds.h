#pragma once
#include "core/engine.h"
#include <optional>

// The land over which the camera may look in a chapter: a polygon whose corners are the object's children. Seen from
// above, with x to the right and z up, they go round clockwise.
class WorldCameraBounds : public Component {
public:
    // The camera's heights. They come from the world's layout.
    float minHeight = 0, maxHeight = 0;

    void OnCreated() override;

    // Corners are x and z, and so is the middle of the rectangle around them.
    const std::vector<Vector2>& GetPolygon() const { return _polygon; }
    Vector2 GetCenter() const { return _center; }
    float GetWidth() const { return _width; }
    float GetHeight() const { return _height; }

    // Where a way that leads out of the land ends instead: it slides along the edge, and stops in a corner. None for a
    // way that stays inside, or leads back to the middle. `hits` counts the edges that it met.
    std::optional<Vector2> BoundaryTest(Vector2 end, Vector2 begin, int& hits) const;

private:
    void SetUpBoundary();

    std::vector<Vector2> _polygon;
    Vector2 _center;
    float _width = 0, _height = 0;
};
