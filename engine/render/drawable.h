#pragma once
#include <optional>

namespace engine {

class Camera;
class Painter;
class Renderer;

// Where something stands in the order of drawing.
struct DrawPlace {
    const Camera* camera = nullptr; // null: on the screen, after all cameras
    int layer = 0, order = 0;       // as LayerNames::Sorting answers it
};

// A component that implements this draws its object and all that lies below it by itself, as a canvas does. The engine leaves the renderers there alone, but for
// those that were given a sorting layer: they stand among everything that the same camera draws.
// It is asked when the cameras draw, while its object is active; also when it was doomed in this frame.
class Drawable {
public:
    virtual ~Drawable() = default;
    virtual std::optional<DrawPlace> Place() const = 0; // none: something above paints it, or it stays unseen
    virtual void Paint(Painter& painter) = 0;
    virtual std::optional<DrawPlace> PlaceOf(const Renderer&) const { return {}; } // of one that was given a sorting layer; none: it stays unseen
    virtual void PaintAlone(Renderer&, Painter&) {}
};
}
