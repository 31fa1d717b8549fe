#pragma once
#include "engine/base/ordered_map.h"
#include "engine/render/material.h"
#include "engine/render/painter.h"
#include "engine/render/picture.h"
#include "engine/scene/component.h"

namespace engine {

// Where a sprite shows: everywhere, or only inside or outside of the sprite masks.
ENGINE_ENUM(MaskMode, None, Inside, Outside)

// Base of everything that draws: sprites, meshes, labels, particles, and the images of the interface.
// Sorting layer decides what lies over what, then order, then distance, then place in the tree. Below a canvas the tree
// decides, unless the renderer has been given another layer than "Default": then it stands among everything else,
// outside of the canvas and its masks.
class Renderer : public Component {
public:
    void Describe(Fields& fields) override;
    const std::string& SortingLayer() const { return _layer; }
    void SetSortingLayer(std::string_view name) { _layer = name; }
    int SortingOrder() const { return _order; }
    void SetSortingOrder(int order) { _order = order; }
    bool LeavesCanvas() const { return _layer != "Default" && !_layer.empty(); }

    Color Tint() const { return _tint; }
    virtual void SetTint(Color color);
    float Alpha() const { return _tint.a; }
    void SetAlpha(float alpha) { SetTint(_tint.WithAlpha(alpha)); }

    const std::shared_ptr<Material>& SharedMaterial() const { return _material; }
    void SetSharedMaterial(std::shared_ptr<Material> material);

    // The material of this renderer alone, free to be changed. The shared one is copied on first use.
    Material& OwnMaterial();

    // Values of this renderer alone. Its shared material reads those that its shader names as its own; the others wait
    // for a material that does.
    void SetValue(std::string_view name, float value);

    // Answers 0 when it was never set.
    float Value(std::string_view name) const;

    // What lies outside a camera's view is not painted. Bounds with a size of zero always are.
    virtual Bounds WorldBounds() const = 0;

    // May run several times a frame, so it changes nothing.
    virtual void Paint(Painter& painter) = 0;

    // How sprite masks cut it.
    virtual MaskMode Masks() const { return MaskMode::None; }

    // Solid things hide each other by depth.
    virtual bool HidesByDepth() const { return false; }

protected:
    // A corner with the tint and the renderer's own values.
    Vertex Corner(Vector3 position, float u, float v) const;

    Color _tint;
    std::shared_ptr<Material> _material;

private:
    Vector4 ValuesInPlace() const;
    OrderedMap<float> _values;

    // The own values in the shader's order, and the shader for which that was worked out.
    mutable Vector4 _inPlace;
    mutable std::shared_ptr<const class Shader> _placedFor;

    std::string _layer = "Default";
    int _order = 0;
    bool _ownMaterial = false;
};

// A picture in the world.
class Sprite : public Renderer {
public:
    void Describe(Fields& fields) override;
    const std::shared_ptr<Picture>& Image() const { return _image; }
    void SetImage(std::shared_ptr<Picture> picture) { _image = std::move(picture); }

    // Mirrors the picture around its pivot.
    bool FlipX = false, FlipY = false;

    // In units; zero takes the picture's own size. A picture with borders stretches in nine parts.
    Vector2 Size;

    MaskMode Masking = MaskMode::None;
    MaskMode Masks() const override { return Masking; }
    Bounds WorldBounds() const override;
    void Paint(Painter& painter) override;

private:
    std::shared_ptr<Picture> _image;
};

// A shape inside or outside of which sprites with a MaskMode show.
class SpriteMask : public Component {
public:
    void Describe(Fields& fields) override;
    std::shared_ptr<Picture> Image;

    // The alpha from which a pixel belongs to the shape.
    float Cutoff = 0.5f;

    int FromOrder = -32768, ToOrder = 32767;

    // Empty names mean all layers.
    std::string FromLayer, ToLayer;

    void PaintShape(Painter& painter) const;
};

// What lies below it is sorted among itself, and counts as one for the rest.
class SortingGroup : public Component {
public:
    void Describe(Fields& fields) override;
    std::string SortingLayer = "Default";
    int SortingOrder = 0;
};
}
