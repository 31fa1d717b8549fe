/*
 * Paints flat pictures of the world, and keeps the tint, material and own values that all
 * renderers share. Sprite::Paint asks the painter for its picture at the sharpness that the screen
 * needs, cuts it along both axes with Cuts, and hands over a fan, a single quad or nine stretched
 * parts. Its vertices pass through Renderer::Corner, which adds the tint and the own values in the
 * order of the shader. SpriteMask paints its shape in a simpler way, always as one quad.
 */
#include "engine/render/renderer.h"
#include "engine/geometry/space.h"
#include "engine/render/chip/graphics.h"
#include "engine/render/drawing.h"
#include "engine/render/shader.h"

namespace engine {

static const Register<Sprite> sprite("Sprite");
static const Register<SpriteMask> spriteMask("SpriteMask");
static const Register<SortingGroup> sortingGroup("SortingGroup");

void Renderer::Describe(Fields& fields) {
    fields("SortingLayer", _layer);
    fields("SortingOrder", _order);
    fields("Tint", _tint);
    fields("Material", _material);
    fields("Values", _values);
}

void Renderer::SetTint(Color color) { _tint = color; }

void Renderer::SetSharedMaterial(std::shared_ptr<Material> material) {
    _material = std::move(material);
    // The next OwnMaterial() has to copy again, or it would change a material that others use too.
    _ownMaterial = false;
}
Material& Renderer::OwnMaterial() {
    // Without a material the copy is made from "Sprite". Don't keep the returned reference beyond
    // a call of SetSharedMaterial, which lets go of this copy.
    if (!_ownMaterial) _material = (_material ? _material : Material::Make("Sprite"))->Copy();
    _ownMaterial = true;
    return *_material;
}

void Renderer::SetValue(std::string_view name, float value) {
    _values[name] = value;
    // Forgetting the shader makes ValuesInPlace work out the order anew.
    _placedFor = nullptr;
}
float Renderer::Value(std::string_view name) const {
    const float* value = _values.Find(name);
    return value ? *value : 0;
}
Vector4 Renderer::ValuesInPlace() const {
    if (_values.Empty() || !_material) return {};
    if (_placedFor != _material->_shader) {
        // Holding the shader, and not just its address, means that no new shader can turn up at
        // the same address and pass for this one.
        _placedFor = _material->_shader;
        // Starts from zeros, so nothing stays from the former shader. Names that the new one
        // doesn't know have a negative place and are left out. The write by index needs x, y, z
        // and w to lie in a row.
        _inPlace = {};
        for (auto& [name, value] : _values)
            if (int place = _placedFor->OwnValue(name); place >= 0) (&_inPlace.x)[place] = value;
    }
    return _inPlace;
}

Vertex Renderer::Corner(Vector3 position, float u, float v) const {
    Vector4 own = ValuesInPlace();
    return {position, u, v, Packed(_tint), {own.x, own.y, own.z, own.w}};
}

// ---- Sprites

namespace {

float LargestScale(const Matrix4& toWorld) {
    auto* m = toWorld.m;
    // The lengths of the x and y axes after the transform. The z axis doesn't matter for a flat
    // picture.
    return std::sqrt(std::max(m[0] * m[0] + m[1] * m[1] + m[2] * m[2], m[4] * m[4] + m[5] * m[5] + m[6] * m[6]));
}

// Where a picture is cut for stretching: its two edges keep their size, unless there is no room for them.
struct Cuts {
    // Where the cuts lie in the world, and in the picture.
    float place[4], share[4];

    int count;
    Cuts(float size, float pivot, float design, float low, float high, bool flip) {
        float begin = -size * pivot, end = begin + size;
        float lowEdge = low / PixelsPerUnit;
        float highEdge = high / PixelsPerUnit;
        // Edges that need more room than there is shrink by the same factor. Two edges of 0.24
        // units in a size of 0.24 give 0.5, so each takes 0.12 and they meet.
        float fit = std::min(1.f, size / std::max(lowEdge + highEdge, 1e-6f));
        bool isCut = low > 0 || high > 0;
        count = isCut ? 4 : 2;
        place[0] = begin;
        share[0] = 0;
        place[1] = begin + lowEdge * fit;
        share[1] = low / design;
        place[2] = end - highEdge * fit;
        share[2] = 1 - high / design;
        // Written after the inner cuts: with a count of 2 this replaces what was put in slot 1.
        place[count - 1] = end;
        share[count - 1] = 1;
        if (flip)
            for (float& at : place) at = -at;
    }

    // Where that share of the picture lies.
    float PlaceOf(float at) const {
        int next = 1;
        while (next + 1 < count && share[next] < at) next++;
        // Goes evenly through the piece that holds the share. With places -1, -0.75, 0.75, 1 and
        // shares 0, 0.25, 0.75, 1, a share of 0.875 lies at 0.875, and 0.5 at 0.
        return Lerp(place[next - 1], place[next], (at - share[next - 1]) / (share[next] - share[next - 1]));
    }

    // Leaves a part of a picture that isn't cut, in shares.
    void CutTo(float from, float to) {
        if (count != 2) return;
        // Both ends are read before the first is overwritten, as the second still needs them.
        float low = place[0], high = place[1];
        place[0] = Lerp(low, high, share[0] = from);
        place[1] = Lerp(low, high, share[1] = to);
    }
};

}

void Sprite::Describe(Fields& fields) {
    Renderer::Describe(fields);
    fields("Image", _image);
    ENGINE_FIELDS(FlipX, FlipY, Size, Masking);
}

Bounds Sprite::WorldBounds() const {
    if (!_image) return {Object().Position(), {}};
    Vector2 size = Size == Vector2() ? _image->Size() / PixelsPerUnit : Size;
    Vector2 pivot = _image->Pivot();
    // The middle as seen from the pivot, which is the object's origin. A pivot of (0.5, 0) and a
    // size of 2 by 4 give (0, 2), or (0, -2) with FlipY.
    Vector3 middle((0.5f - pivot.x) * size.x * (FlipX ? -1 : 1), (0.5f - pivot.y) * size.y * (FlipY ? -1 : 1));
    return Moved(Object().ToWorld(), {middle, size});
}

void Sprite::Paint(Painter& painter) {
    if (!_image || _tint.a <= 0) return;
    const Matrix4& toWorld = Object().ToWorld();
    Vector2 design = _image->Size();
    Vector2 own = design / PixelsPerUnit;
    Vector2 size = Size == Vector2() ? own : Size;
    // At its own size nothing stretches, so the borders are dropped and one quad will do.
    Vector4 border = size == own ? Vector4() : _image->Border();
    bool isStretched = border == Vector4();
    float stretch = isStretched ? std::max(size.x / own.x, size.y / own.y) : 1;
    float sharpness = painter.PixelsPerUnit(Object().Position()) * LargestScale(toWorld);
    // Dividing by PixelsPerUnit turns pixels for a unit into pixels for a design pixel. A picture
    // without borders needs more of them when stretched, by the larger of both factors.
    auto on = painter.Prepare(*_image, sharpness * stretch / PixelsPerUnit);
    if (!on.texture) return;

    Cuts across(size.x, _image->Pivot().x, design.x, border.x, border.z, FlipX);
    Cuts up(size.y, _image->Pivot().y, design.y, border.y, border.w, FlipY);
    int placeAt = _material ? _material->_shader->PlaceInPicture() : -1;
    auto corner = [&](float x, float y, float u, float v) {
        auto made = Corner(toWorld.Point({x, y}), Lerp(on.left, on.right, u), Lerp(on.bottom, on.top, v));
        if (placeAt >= 0) {
            // Adds the place relative to the pivot, in units before the object's transform, on top
            // of the own values that Corner has set.
            made.values[placeAt] += x;
            made.values[placeAt + 1] += y;
        }
        return made;
    };
    // To look closely at each blade of grass takes time.
    constexpr float many = 50;
    auto isLarge = [&](const Rect& part) {
        return sharpness * size.x * part.width > many && sharpness * size.y * part.height > many;
    };
    auto& [solid, filled, outline] = on.shape;
    if (isLarge(solid)) {
        float left = across.PlaceOf(solid.x), right = across.PlaceOf(solid.x + solid.width);
        float bottom = up.PlaceOf(solid.y), top = up.PlaceOf(solid.y + solid.height);
        Vertex corners[] = {corner(left, bottom, 0, 0), corner(right, bottom, 0, 0), corner(right, top, 0, 0),
                            corner(left, top, 0, 0)};
        painter.Hide(_material.get(), corners);
    }
    // Other materials may show something where the picture is empty.
    bool isPictureOnly = !_material || Graphics::IsPlain(*_material) || _material->_shader->ShowsPictureOnly();
    // Not for nine parts: a fan spreads the texture evenly between its corners, which would smear
    // the edges that should keep their size.
    if (isPictureOnly && isStretched && on.shape.HasOutline() && isLarge(filled)) {
        Vertex corners[8];
        for (int i = 0; i < 8; i++) {
            auto [x, y] = outline[i];
            corners[i] = corner(across.PlaceOf(x), up.PlaceOf(y), x, y);
        }
        return painter.Fan(_material.get(), on.texture, corners);
    }
    // Cuts off the empty margin. An axis with borders stays as it is, since CutTo leaves four cuts
    // alone. Filled from 0.25 to 0.75, places -1 to 1 become -0.5 to 0.5.
    if (isPictureOnly && filled != Rect{0, 0, 1, 1}) {
        across.CutTo(filled.x, filled.x + filled.width);
        up.CutTo(filled.y, filled.y + filled.height);
    }
    // Room for the largest case: 4 by 4 corners, and 9 parts of two triangles with 3 indices each.
    Vertex corners[16];
    std::uint16_t indices[54];
    int count = 0;
    for (int y = 0; y < up.count; y++)
        for (int x = 0; x < across.count; x++) {
            int at = y * across.count + x;
            corners[at] = corner(across.place[x], up.place[y], across.share[x], up.share[y]);
            // The last column and row only close the parts before them and begin none.
            if (x + 1 == across.count || y + 1 == up.count) continue;
            for (int next : {0, across.count, across.count + 1, 0, across.count + 1, 1})
                indices[count++] = std::uint16_t(at + next);
        }
    painter.Triangles(_material.get(), on.texture, {corners, std::size_t(across.count * up.count)},
                      {indices, std::size_t(count)});
}

// ---- What sprites are cut and sorted by

void SpriteMask::Describe(Fields& fields) { ENGINE_FIELDS(Image, Cutoff, FromOrder, ToOrder, FromLayer, ToLayer); }

void SpriteMask::PaintShape(Painter& painter) const {
    if (!Image) return;
    const Matrix4& toWorld = Object().ToWorld();
    Vector2 size = Image->Size() / PixelsPerUnit;
    Vector2 from{-size.x * Image->Pivot().x, -size.y * Image->Pivot().y};
    Vector2 to = from + size;
    auto on =
        painter.Prepare(*Image, painter.PixelsPerUnit(Object().Position()) * LargestScale(toWorld) / PixelsPerUnit);
    if (!on.texture) return;
    auto corner = [&](float x, float y, float u, float v) {
        // The cutoff travels in the first value of each corner, and stays above zero even when
        // Cutoff is 0.
        return Vertex{toWorld.Point({x, y}), u, v, 0xffffffff, {std::max(Cutoff, 0.002f)}};
    };
    painter.Quad(nullptr, on.texture,
                 {corner(from.x, from.y, on.left, on.bottom), corner(to.x, from.y, on.right, on.bottom),
                  corner(to.x, to.y, on.right, on.top), corner(from.x, to.y, on.left, on.top)});
}

void SortingGroup::Describe(Fields& fields) { ENGINE_FIELDS(SortingLayer, SortingOrder); }
}
