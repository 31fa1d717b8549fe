#pragma once
#include "engine/render/material.h"
#include "engine/render/painter.h"
#include "engine/render/renderer.h"
#include <optional>
#include <vector>

namespace engine {

// Whole pixels from the lower left corner.
struct PixelRect {
    int x = 0, y = 0, width = 0, height = 0;
    bool operator==(const PixelRect&) const = default;
};
PixelRect Overlap(const PixelRect& a, const PixelRect& b);

// Many triangles that stay the same over many frames. The graphics chip keeps them, so they are sent only once.
struct StillTriangles {
    std::vector<Vertex> vertices;
    std::vector<std::uint32_t> indices;

    // Its names on the graphics chip: the array, then its two buffers.
    mutable std::uint32_t names[3] = {};

    StillTriangles() = default;
    StillTriangles(const StillTriangles&) = delete;
    ~StillTriangles();
};

// A part of the view, which reaches from -1 to 1 in both directions. It begins as nothing.
struct ViewPart {
    Vector2 low{2, 2}, high{-2, -2};
    void Add(Vector2 point) {
        low = {std::min(low.x, point.x), std::min(low.y, point.y)};
        high = {std::max(high.x, point.x), std::max(high.y, point.y)};
    }
    bool Meets(const ViewPart& other) const {
        return low.x < other.high.x && other.low.x < high.x && low.y < other.high.y && other.low.y < high.y;
    }
    bool IsIn(const ViewPart& other) const {
        return low.x >= other.low.x && low.y >= other.low.y && high.x <= other.high.x && high.y <= other.high.y;
    }
};

// Triangles that go to the graphics chip in one call.
struct DrawCall {
    enum Kind : std::uint8_t { Colors, AddMask, TakeMask, AddSpriteMask, ClearSpriteMasks };

    // Null draws it like a sprite.
    const Material* material = nullptr;

    // Null stands for plain white.
    const Texture* texture = nullptr;

    PixelRect clip;
    Kind kind = Colors;

    // In how many masks it lies.
    std::uint8_t masks = 0;

    MaskMode spriteMasks = MaskMode::None;
    bool solid = false;

    // Whether distance fog reaches it.
    bool inFog = false;

    // Its part of the list's indices.
    std::uint32_t first = 0, count = 0;

    // The other parts, which came when later calls had begun: the first and the last of them. -1 for none.
    int nextPart = -1, lastPart = -1;

    // What it covers at most.
    ViewPart place;

    // What the chip keeps, in place of a part of the list.
    const StillTriangles* still = nullptr;

    bool GoesWith(const DrawCall& other) const;
};

// A part of the screen where the calls before one aren't seen.
struct HiddenPart {
    std::size_t before;
    PixelRect rect;
};

// What is painted for one camera, in the order of painting.
class DrawList : public Painter {
public:
    // The area is the part of the target that it draws into.
    void Begin(const Camera* camera, const Matrix4& toScreen, PixelRect area);

    const Camera* View() const override { return _camera; }
    float PixelsPerUnit(Vector3 at) const override;
    bool Sees(const Bounds& bounds) const override;
    PictureOnChip Prepare(const Picture& picture, float pixelsPerDesignPixel) override;
    void Triangles(const Material* material, const Texture* texture, std::span<const Vertex> vertices,
                   std::span<const std::uint16_t> indices) override;
    void Hide(const Material* material, std::span<const Vertex, 4> corners) override;

    // These must stay until the picture is drawn. They cost a draw call of their own. In the shape of a mask nothing can
    // be kept: then the answer is false, and they must be painted like others.
    bool Triangles(const Material* material, const Texture* texture, const StillTriangles& triangles);
    void BeginMask() override;
    void EndMask() override;
    void PopMask() override;

    // To be called when all is painted.
    void End();

    // For whoever walks the renderers.
    void SetLook(MaskMode spriteMasks, bool solid) {
        _now.spriteMasks = spriteMasks;
        _now.solid = solid;
    }

    // Forgets the present sprite masks. What is painted until EndSpriteMasks becomes their shapes.
    void BeginSpriteMasks();
    void EndSpriteMasks() { _now.kind = DrawCall::Colors; }

    // Whether what is painted stands in the world before a perspective camera. There pictures are drawn in sizes that
    // double, since each place would want a size of its own, and distance fog reaches them.
    bool inPerspective = false;

    // Whether what is painted now only asks for its pictures, and whether it is far from coming into view.
    bool onlyAsks = false, isFar = false;

    // Whether it replaces what is there, as a full-screen pass does, however its materials blend.
    bool replaces = false;

    // Whether it shows what was on the screen before. Filters that count for the whole screen have changed that already.
    bool repeatsScreen = false;

    Matrix4 toScreen;
    PixelRect area;
    std::vector<DrawCall> calls;
    std::vector<Vertex> vertices;

    // For each vertex the layer of its texture.
    std::vector<float> layers;

    std::vector<std::uint32_t> indices;

    // After End in the order of the calls.
    std::vector<HiddenPart> hidden;

private:
    struct Mask {
        // The calls that drew its shape.
        std::size_t firstCall, lastCall;

        // The clip that held before the mask began.
        PixelRect clip;

        bool isRect;
    };
    struct Part {
        std::uint32_t first, count;
        int next;
    };
    // From -1 to 1. None behind the camera.
    std::optional<Vector2> SeenAt(Vector3 at) const;
    ViewPart PlaceOf(std::span<const Vertex> corners) const;
    ViewPart PlaceOf(const PixelRect& clip) const;

    // The call that new triangles in that place go to. What hides much of the screen begins one, so that it isn't drawn
    // together with what it hides.
    DrawCall& CallFor(const ViewPart& place, bool isNew);
    void AddIndices(DrawCall& call, std::uint32_t first, std::uint32_t count);

    // The pixels that a shape of four corners covers, if it is nearly an upright rectangle. Else none.
    PixelRect Covered(std::span<const Vertex, 4> corners) const;
    void DropHidden();
    bool UprightRect(const DrawCall& call, PixelRect& rect) const;

    // The part of the clip that the shape of a mask can reach.
    PixelRect Around(const Mask& mask) const;

    const Camera* _camera = nullptr;
    DrawCall _now;

    // What the next triangles hide.
    PixelRect _hiding;
    std::vector<Mask> _masks;
    std::vector<Part> _parts;
    std::vector<std::uint32_t> _sorted;
};
}
