#pragma once
#include <optional>

namespace engine {

class Camera;
class Painter;
class Renderer;

// Where something stands in the order of drawing.
struct DrawPlace {
    // Null means on the screen, after all cameras.
    const Camera* camera = nullptr;

    // The layer is a number from LayerNames::Sorting.
    int layer = 0, order = 0;
};

// A component that implements this draws its object and all that lies below it by itself, as a canvas does. The engine
// leaves the renderers there alone, but for those that were given a sorting layer: they stand among everything that the
// same camera draws.
// It is asked when the cameras draw, while its object is active; also when it was doomed in this frame.
class Drawable {
public:
    virtual ~Drawable() = default;

    // None when something above paints it, or when it stays unseen.
    virtual std::optional<DrawPlace> Place() const = 0;

    virtual void Paint(Painter& painter) = 0;

    // The place of a renderer below it that was given a sorting layer. None leaves it unseen.
    virtual std::optional<DrawPlace> PlaceOf(const Renderer&) const { return {}; }
    virtual void PaintAlone(Renderer&, Painter&) {}
};
}
