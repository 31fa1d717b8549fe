#pragma once
#include "engine/render/painter.h"
#include "engine/render/renderer.h"
#include "engine/scene/roles.h"
#include "engine/scene/world.h"
#include <vector>

namespace engine {

class Canvas;
class UIMask;

// Paints what lies below a canvas, in the order of the tree, with the alpha of the groups and inside the masks that it
// stands in.
class CanvasPainter final : private Painter {
public:
    void Paint(const Canvas& canvas, Painter& painter);

    // Asks for all pictures that will be seen when the canvas shows, also those of canvases inside it and of what leaves
    // it.
    void AskForPictures(const Canvas& canvas, Painter& painter);

    // Paints a renderer that has left the canvas. It fades with the canvas all the same.
    void PaintAlone(const Canvas& canvas, Renderer& renderer, Painter& painter);

private:
    // What holds for an object and all that is below it.
    struct Scope {
        const SceneObject* object;
        float alpha;
        bool isHidden, isMasked, isGone;
    };
    enum class Role : std::uint8_t { None, Renderer, Group, Mask, Canvas };
    static Role RoleOf(const Type& type);
    void PaintObject(const TreeWalk& walk, std::size_t step, std::size_t steps);
    void PaintRenderers(const TreeWalk& walk, std::size_t begin, std::size_t end, const Scope& scope,
                        const UIMask* mask);
    void BeginMask(const UIMask& mask);
    void EndScopes(const SceneObject* next);

    const Camera* View() const override { return _to->View(); }
    float PixelsPerUnit(Vector3) const override { return _pixelsPerUnit; }
    bool Sees(const Bounds& bounds) const override { return _to->Sees(bounds); }
    PictureOnChip Prepare(const Picture& picture, float pixelsPerDesignPixel) override;
    void Triangles(const Material* material, const Texture* texture, std::span<const Vertex> vertices,
                   std::span<const std::uint16_t> indices) override;
    void Hide(const Material* material, std::span<const Vertex, 4> corners) override {
        if (!_isShape && _alpha >= 1) _to->Hide(material, corners);
    }
    void BeginMask() override { _to->BeginMask(); }
    void EndMask() override { _to->EndMask(); }
    void PopMask() override { _to->PopMask(); }

    Painter* _to = nullptr;
    const Canvas* _canvas = nullptr;
    float _pixelsPerUnit = 1, _alpha = 1;

    // Set while the shape of a mask is painted, where tints don't count.
    bool _isShape = false;

    // Set while only the pictures count.
    bool _isAsking = false;

    std::vector<Scope> _scopes;
    std::vector<Vertex> _faded;
    Roles<Role> _roles{RoleOf};
};
}
