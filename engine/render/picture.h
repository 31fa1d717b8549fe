#pragma once
#include "engine/base/math.h"
#include "engine/render/texture.h"
#include <memory>
#include <string>
#include <vector>

namespace engine {

// What sprites and images show: a drawing (SVG, rasterised by workers at the size the screen needs, packed into
// atlases), a PNG or JPEG, or a part of a texture. 100 of its pixels are one unit of the world. An SVG's root element
// may carry data-pivot="0.5 0" (from the lower left, in shares) and data-border="24" or "left bottom right top" for
// nine-part stretching. data-foot="120 40" is for pictures that stand in the world.
class Picture : public Asset {
public:
    static std::shared_ptr<Picture> From(std::shared_ptr<Texture> texture, Rect pixels, Vector2 pivot = {0.5f, 0.5f},
                                         std::string name = {});
    static std::shared_ptr<Picture> From(std::shared_ptr<Texture> texture);

    // The name of its file, without the folder.
    const std::string& Name() const { return _name; }

    // In design pixels.
    Vector2 Size() const { return _size; }

    Vector2 Pivot() const { return _pivot; }

    // Left, bottom, right and top, in design pixels.
    Vector4 Border() const { return _border; }

    // Width and depth of the ground around the pivot that the pictured thing covers, in design pixels.
    Vector2 Foot() const { return _foot; }

    // For materials that show it: a texture that holds it, and the part of that texture, in shares.
    std::shared_ptr<Texture> InTexture() const;
    Rect TextureRect() const;

private:
    friend class Atlas;
    friend struct PictureReader;
    std::string _name;
    Vector2 _size, _pivot{0.5f, 0.5f}, _foot;
    Vector4 _border;

    // The texture that it is a part of. A picture from a file gets its own one when somebody asks for it.
    mutable std::shared_ptr<Texture> _texture;

    // Its part of the texture.
    Rect _pixels;

    std::shared_ptr<const class Drawing> _drawing;

    // Where it lies in the atlas, at each size that was needed.
    mutable std::vector<struct DrawnSize> _drawn;

public:
    Picture();
    ~Picture() override;
};
}
