#pragma once
#include "engine/base/global.h"
#include "engine/render/material.h"
#include "engine/ui/canvas.h"
#include <list>

namespace engine {

// A picture of a canvas that was destroyed. It shows in its place until the canvas that replaces it is whole.
class CanvasStill : public Drawable {
public:
    // Draws the canvas once more, aside.
    CanvasStill(Canvas& canvas, const DrawPlace& place);

    std::optional<DrawPlace> Place() const override;
    void Paint(Painter& painter) override;
    bool Shows(const Canvas& canvas) const { return _canvas == &canvas; }

private:
    Ref<Canvas> _canvas;
    Ref<Camera> _camera;
    DrawPlace _place;
    float _distance;
    std::shared_ptr<RenderTexture> _texture;
};

class CanvasStills {
public:
    // Called before the cameras draw, when it is known which new canvases are whole.
    void Update();

    std::list<CanvasStill> all;

private:
    // The canvases that are not whole yet.
    std::vector<Ref<Canvas>> _awaited;
};
inline constinit Global<CanvasStills> Stills;
}
