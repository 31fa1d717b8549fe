/*
 * Makes pictures from the bytes of a file or from a region of a texture, and answers where in a
 * texture each one lies. A file becomes a Drawing whose measures are copied into the picture,
 * while a picture made from a texture has no drawing at all. The other methods tell the two kinds
 * apart by that.
 */
#include "engine/render/picture.h"
#include "engine/render/atlas.h"
#include "engine/render/drawing.h"
#include "engine/render/picture_parts.h"

namespace engine {

Picture::Picture() = default;
Picture::~Picture() {
    // Only a picture with entries in the atlas has to leave it, and only while there still is an
    // atlas.
    if (!_drawn.empty() && TheAtlas.Made()) TheAtlas->Drop(*this);
}

struct PictureReader {
    static std::shared_ptr<Asset> Read(std::string bytes, std::string_view file) {
        // Without a slash rfind gives npos, and npos + 1 wraps to 0, so the whole text is the
        // name. "ui/hat.big.svg" ends up as "hat.big".
        std::string_view name = file.substr(file.rfind('/') + 1);
        return Of(std::make_shared<Drawing>(std::move(bytes), file), name.substr(0, name.rfind('.')));
    }
    static std::shared_ptr<Picture> Without(const std::shared_ptr<Picture>& picture, std::string_view id) {
        auto rest = picture && picture->_drawing ? picture->_drawing->Without(id) : nullptr;
        return rest ? Of(rest, picture->_name) : picture;
    }

private:
    static std::shared_ptr<Picture> Of(std::shared_ptr<const Drawing> drawing, std::string_view name) {
        auto picture = std::make_shared<Picture>();
        picture->_name = name;
        picture->_size = drawing->size;
        picture->_pivot = drawing->pivot;
        picture->_border = drawing->border;
        picture->_foot = drawing->foot;
        // Moved last, because the lines above still read from the drawing.
        picture->_drawing = std::move(drawing);
        return picture;
    }
};
std::shared_ptr<Picture> WithoutPart(const std::shared_ptr<Picture>& picture, std::string_view id) {
    return PictureReader::Without(picture, id);
}
static const AssetLoader pictures(typeid(Picture), ".svg .png .jpg", PictureReader::Read);

std::shared_ptr<Picture> Picture::From(std::shared_ptr<Texture> texture, Rect pixels, Vector2 pivot, std::string name) {
    if (!texture) return nullptr;
    auto picture = std::make_shared<Picture>();
    picture->_name = std::move(name);
    picture->_size = {pixels.width, pixels.height};
    picture->_pivot = pivot;
    picture->_pixels = pixels;
    picture->_texture = std::move(texture);
    return picture;
}
std::shared_ptr<Picture> Picture::From(std::shared_ptr<Texture> texture) {
    return texture ? From(texture, {0, 0, float(texture->Width()), float(texture->Height())}) : nullptr;
}

std::shared_ptr<Texture> Picture::InTexture() const {
    if (!_texture && _drawing) _texture = Texture::FromDrawing(_drawing);
    return _texture;
}

Rect Picture::TextureRect() const {
    // A drawing's own texture holds it whole. The other tests keep the division below from meeting
    // a zero.
    if (_drawing || !_texture || _texture->Width() <= 0 || _texture->Height() <= 0) return {0, 0, 1, 1};
    float width = float(_texture->Width()), height = float(_texture->Height());
    return {_pixels.x / width, _pixels.y / height, _pixels.width / width, _pixels.height / height};
}
}
