#pragma once
#include <optional>

namespace engine {

class Camera;
class Painter;

// Where something stands in the order of drawing.
struct DrawPlace {
    const Camera* camera = nullptr; // null: on the screen, after all cameras
    int layer = 0, order = 0;       // as LayerNames::Sorting answers it
};

// A component that implements this draws its object and all that lies below it by itself, as a canvas does: the engine leaves the renderers there alone.
// It is asked when the cameras draw, while its object is active; also when it was doomed in this frame.
class Drawable {
public:
    virtual ~Drawable() = default;
    virtual std::optional<DrawPlace> Place() const = 0; // none: something above paints it, or it stays unseen
    virtual void Paint(Painter& painter) = 0;
};
}
