#pragma once
#include "engine/base/math.h"
#include <cstdint>
#include <span>

namespace engine {

class Camera;
class Material;
class Picture;
class Texture;

// One corner of a triangle, in world space; v grows upwards. The color is not multiplied by its alpha; values are the
// renderer's own, read by its material.
struct Vertex {
    Vector3 position;
    float u = 0, v = 0;

    // Red stands in the lowest byte.
    std::uint32_t color = 0xffffffff;

    float values[4] = {};
};
std::uint32_t Packed(Color color);

// What of a picture shows, in shares from its lower left.
struct PictureShape {
    // Nothing shows through this part.
    Rect solid;

    // Beyond this part it is empty.
    Rect filled{0, 0, 1, 1};

    // Where its corners are empty, too, this is around all that shows, against the clock. Else zeros.
    Vector2 outline[8];
    bool HasOutline() const { return outline[0] != outline[4]; }
};

// Where a picture lies on the graphics chip just now. Letters and other small pixels that code makes go to the same
// textures: see atlas.h.
struct PictureOnChip {
    // Null while a worker still draws it. Then show nothing.
    const Texture* texture = nullptr;

    float left = 0, bottom = 0, right = 1, top = 1;

    PictureShape shape;
};

// What a renderer paints with, once per camera and frame. Triangles that share material, texture and mask become one
// draw call, in the order in which they come.
class Painter {
public:
    virtual ~Painter() = default;

    // The camera that is painted for. Null means over everything; there the world is the screen, in pixels.
    virtual const Camera* View() const = 0;

    // Pixels of the screen for a unit, at a place in the world.
    virtual float PixelsPerUnit(Vector3 at) const = 0;

    // Whether something in these bounds may be seen: in the view, and inside the masks that hold just now.
    virtual bool Sees(const Bounds& bounds) const = 0;

    // Asks for a picture at that sharpness.
    virtual PictureOnChip Prepare(const Picture& picture, float pixelsPerDesignPixel) = 0;

    virtual void Triangles(const Material* material, const Texture* texture, std::span<const Vertex> vertices,
                           std::span<const std::uint16_t> indices) = 0;

    // Says that the next triangles have a part, between these corners, through which nothing shows. So what lies behind
    // isn't drawn there. Colours and material are those of the triangles.
    virtual void Hide(const Material*, std::span<const Vertex, 4>) {}

    // A shape without dents.
    void Fan(const Material* material, const Texture* texture, const Vertex (&corners)[8]);

    // The corners are the lower left, lower right, upper right and upper left one.
    void Quad(const Material* material, const Texture* texture, const Vertex (&corners)[4]);

    // Masks: what is painted between BeginMask and EndMask draws no colour but the shape; until PopMask only what lies
    // inside shows. They may be nested. A pixel belongs to the shape from an alpha of 0.5 on, or of the vertices' first
    // value when that is set. One upright rectangle without texture costs nothing.
    virtual void BeginMask() = 0;
    virtual void EndMask() = 0;
    virtual void PopMask() = 0;
};
}
