#include "engine/render/text/label.h"
#include "engine/render/camera.h"
#include "engine/render/text/letters.h"
#include "engine/scene/world.h"
#include "engine/ui/ui_rect.h"

namespace engine {

static const Register<Label> registered("Label");

void Label::Describe(Fields& fields) {
    Renderer::Describe(fields);
    fields("Text", _text);
    fields("Font", _style.font);
    fields("Size", _style.size);
    fields("LineSpacing", _style.lineSpacing);
    fields("LetterSpacing", _style.letterSpacing);
    fields("Align", _style.align);
    fields("Place", _style.place);
    fields("Wrap", _style.wrap);
    fields("Balance", _style.balance);
    fields("Cut", _style.cut);
    fields("Tags", _style.tags);
    fields("ShrinkTo", _style.fitFrom);
    ENGINE_FIELDS(Box, ShadowColor, ShadowOffset, OutlineColor, OutlineWidth, GradientBottom);
}

static UIRect* RectOf(const SceneObject& object) {
    auto* placement = object.GetPlacement();
    return placement ? static_cast<UIRect*>(placement) : object.Find<UIRect>().Get();
}

// The length of a design pixel in the space of the label's object.
static float UnitOf(const Label& label) { return RectOf(label.Object()) ? 1 : 0.01f; }

Rect Label::TextBox() const {
    if (auto* rect = RectOf(Object())) return rect->LocalRect();
    return {-Box.x / 2, -Box.y / 2, Box.x, Box.y};
}

const TextLayout& Label::Layout() const {
    Rect rect = TextBox();
    Vector2 box{rect.width, rect.height};
    if (_laidOut.box != box || _laidOut.text != _text || _laidOut.style != _style) {
        _layout = LayOut(_text, _style, box);
        _laidOut = {_text, _style, box};
    }
    return _layout;
}

Vector2 Label::PreferredSize(std::string_view trial) const {
    Vector2 size = engine::PreferredSize(trial, _style);
    float width = TextBox().width;
    if (_style.wrap && width > 0 && size.x > width) size.y = engine::PreferredSize(trial, _style, width).y;
    return size;
}

Bounds Label::WorldBounds() const {
    const TextLayout& layout = Layout();
    Rect box = TextBox();
    Vector2 size = layout.size;
    float left = box.x + (box.width - size.x) * float(int(_style.align)) / 2;
    float top = box.y + box.height - (box.height - size.y) * float(int(_style.place)) / 2;
    float unit = UnitOf(*this);
    // The rim also leaves room for what effects move.
    float rim = layout.fontSize / 2 + OutlineWidth + std::max(std::abs(ShadowOffset.x), std::abs(ShadowOffset.y));
    const Matrix4& toWorld = Object().ToWorld();
    Vector3 across = toWorld.Direction({(size.x + 2 * rim) * unit, 0});
    Vector3 up = toWorld.Direction({0, (size.y + 2 * rim) * unit});
    return {toWorld.Point({(left + size.x / 2) * unit, (top - size.y / 2) * unit}),
            {std::abs(across.x) + std::abs(up.x), std::abs(across.y) + std::abs(up.y),
             std::abs(across.z) + std::abs(up.z)}};
}

// ---- Drawing

// What labels share while they are painted, so that none allocates.
class LabelPainter {
public:
    void Paint(const Label& label, Painter& painter);

private:
    // What is drawn for one character.
    struct Letter {
        const Typeface* face = nullptr;
        std::uint32_t shape = 0;

        // The part of a pixel by which it stands further to the right.
        float shift = 0;

        // Where its picture lies, counted from its origin.
        float left = 0, top = 0, width = 0, height = 0;
    };

    LetterSize& SizeOf(const Typeface& face, float outline);
    void AddLetter(const TextLayout::Glyph& glyph);
    void AddBelow(Color color, Vector2 offset, float outline);
    void Send(Painter& painter, std::span<const Vertex> vertices, std::span<const Texture* const> textures);
    Vector3 ToWholePixels(const Painter& painter) const;

    const Label* _label = nullptr;

    // Pixels for a design pixel, and pixels for the font size.
    float _scale = 1, _pixels = 1;

    Rect _box;

    // The size that was used last.
    LetterSize* _size = nullptr;

    float _outline = 0;
    std::vector<Letter> _letters;
    std::vector<Vertex> _vertices, _below;

    // One for each six vertices. Null shows nothing.
    std::vector<const Texture*> _textures, _belowTextures;

    std::vector<std::uint16_t> _indices;
};
static constinit Global<LabelPainter> TheLabelPainter;

// The corners are the upper left, upper right, lower right and lower left one.
static void AddQuad(std::vector<Vertex>& vertices, const Vertex (&corners)[4]) {
    for (int corner : {0, 1, 2, 2, 3, 0}) vertices.push_back(corners[corner]);
}

void Label::Paint(Painter& painter) {
    if (!_text.empty() && _tint.a > 0) TheLabelPainter->Paint(*this, painter);
}

void LabelPainter::Paint(const Label& label, Painter& painter) {
    const TextLayout& layout = label.Layout();
    SceneObject& object = label.Object();
    const Matrix4& toWorld = object.ToWorld();
    float unit = UnitOf(label);
    float size = std::max(Length(toWorld.Direction({1, 0})), Length(toWorld.Direction({0, 1})));
    _label = &label;
    _scale = painter.PixelsPerUnit(object.Position()) * size * unit;
    // In perspective each place in the world would want letters of its own size, so these go in steps.
    const Camera* camera = painter.View();
    if (camera && !camera->Orthographic && !RectOf(object)) _scale = std::exp2(std::ceil(std::log2(_scale) * 4) / 4);
    _pixels = layout.fontSize * _scale;
    _box = label.TextBox();
    _size = nullptr;
    if (layout.glyphs.empty() || _pixels <= 0) return;

    for (auto* list : {&_vertices, &_below}) list->clear();
    for (auto* list : {&_textures, &_belowTextures}) list->clear();
    _letters.clear();
    for (auto& glyph : layout.glyphs) AddLetter(glyph);
    {
        TreeWalk parts;
        parts.AddParts(object);
        for (std::size_t i = 0; i < parts.Count(); i++)
            if (auto* effect = dynamic_cast<TextEffect*>(parts[i].component); effect && effect->ActiveAndEnabled())
                effect->Change(_vertices);
    }
    float outline = label.OutlineColor.a > 0 ? label.OutlineWidth : 0;
    if (label.ShadowColor.a > 0) AddBelow(label.ShadowColor, label.ShadowOffset, outline);
    if (outline > 0) AddBelow(label.OutlineColor, {}, outline);

    Vector3 toPixels = ToWholePixels(painter);
    for (auto* list : {&_below, &_vertices})
        for (Vertex& vertex : *list) vertex.position = toWorld.Point(vertex.position * unit) + toPixels;
    Send(painter, _below, _belowTextures);
    Send(painter, _vertices, _textures);
}

LetterSize& LabelPainter::SizeOf(const Typeface& face, float outline) {
    if (!_size || _size->face != &face || _outline != outline) _size = &Letters->For(face, _pixels, outline * _scale);
    _outline = outline;
    return *_size;
}

// At its true size a letter stands on a whole pixel, and on a quarter of one along the line, as good print does.
void LabelPainter::AddLetter(const TextLayout::Glyph& glyph) {
    Letter letter{glyph.face, glyph.shape};
    float x = (_box.x + glyph.x) * _scale, y = (_box.y + _box.height + glyph.y) * _scale;
    PictureOnChip on;
    if (glyph.shape) {
        LetterSize& size = SizeOf(*glyph.face, 0);
        float ratio = _pixels / size.pixels;
        if (std::abs(ratio - 1) < 0.01f) {
            ratio = 1;
            float quarters = std::round(x * 4);
            x = std::floor(quarters / 4);
            y = std::round(y);
            letter.shift = quarters / 4 - x;
        }
        auto found = size.Find(glyph.shape, letter.shift);
        on = found.picture;
        ratio /= _scale;
        letter.left = found.left * ratio;
        letter.top = found.top * ratio;
        letter.width = found.width * ratio;
        letter.height = found.height * ratio;
    }
    _letters.push_back(letter);
    _textures.push_back(on.texture);

    float left = x / _scale + letter.left;
    float right = left + letter.width;
    float top = y / _scale + letter.top;
    float bottom = top - letter.height;
    Vertex corners[] = {_label->Corner({left, top}, on.left, on.top), _label->Corner({right, top}, on.right, on.top),
                        _label->Corner({right, bottom}, on.right, on.bottom),
                        _label->Corner({left, bottom}, on.left, on.bottom)};
    Color tint = _label->Tint(), end = _label->GradientBottom;
    if (glyph.colored) {
        for (Vertex& corner : corners) corner.color = Packed(glyph.color.WithAlpha(glyph.color.a * tint.a));
    } else if (end.a > 0) {
        // The gradient runs from the top of high letters to the foot of deep ones.
        float size = _label->Layout().fontSize, high = 0.75f * size, deep = -0.2f * size;
        for (Vertex& corner : corners)
            corner.color = Packed(
                Lerp(end.WithAlpha(end.a * tint.a), tint, (corner.position.y - y / _scale - deep) / (high - deep)));
    }
    AddQuad(_vertices, corners);
}

// The same letters in one colour, wider by the outline. They follow what effects did to the letters, which are the last
// of the vertices.
void LabelPainter::AddBelow(Color color, Vector2 offset, float outline) {
    if (_vertices.size() < _letters.size() * 6) return;
    const Vertex* vertices = &_vertices[_vertices.size() - _letters.size() * 6];
    for (std::size_t i = 0; i < _letters.size(); i++) {
        const Letter& letter = _letters[i];
        if (!_textures[i]) continue;
        LetterSize& size = SizeOf(*letter.face, outline);
        auto found = size.Find(letter.shape, letter.shift);
        float ratio = _pixels / size.pixels / _scale;
        float left = (found.left * ratio - letter.left) / letter.width;
        float right = left + found.width * ratio / letter.width;
        float top = (letter.top - found.top * ratio) / letter.height;
        float bottom = top + found.height * ratio / letter.height;

        const Vertex* own = vertices + i * 6;
        Vector3 corner = own[0].position + Vector3(offset);
        Vector3 across = own[1].position - own[0].position;
        Vector3 down = own[4].position - own[0].position;
        std::uint32_t packed = Packed(color.WithAlpha(color.a * float(own[0].color >> 24) / 255));
        auto at = [&](float x, float y, float u, float v) {
            Vertex vertex = own[0];
            vertex.position = corner + across * x + down * y;
            vertex.u = u;
            vertex.v = v;
            vertex.color = packed;
            return vertex;
        };
        auto& on = found.picture;
        AddQuad(_below, {at(left, top, on.left, on.top), at(right, top, on.right, on.top),
                         at(right, bottom, on.right, on.bottom), at(left, bottom, on.left, on.bottom)});
        _belowTextures.push_back(on.texture);
    }
}

// How far an upright text must move for its pixels to fall onto those of the screen. While it travels it stays where it
// is. A new one is at rest, or each list would come blurred.
Vector3 LabelPainter::ToWholePixels(const Painter& painter) const {
    const Matrix4& toWorld = _label->Object().ToWorld();
    const Camera* camera = painter.View();
    Vector3 origin = toWorld.Point({});
    Vector3 place = camera ? camera->WorldToScreen(origin) : origin;
    Vector3 before = std::exchange(_label->_paintedAt, place);
    bool isAtRest = before == place || before == Vector3() || TheAtlas->Exact;
    bool isUpright = toWorld.m[1] == 0 && toWorld.m[4] == 0 &&
                     (!camera || (camera->Orthographic && camera->Object().Rotation() == Quaternion()));
    if (!isAtRest || !isUpright) return {};
    float pixels = painter.PixelsPerUnit(origin);
    return {(std::round(place.x) - place.x) / pixels, (std::round(place.y) - place.y) / pixels};
}

void LabelPainter::Send(Painter& painter, std::span<const Vertex> vertices, std::span<const Texture* const> textures) {
    // The most letters that go into one call.
    constexpr std::size_t most = 10000;
    std::size_t count = vertices.size() / 6;
    while (_indices.size() < std::min(most, count) * 6) _indices.push_back(std::uint16_t(_indices.size()));
    for (std::size_t begin = 0, end; begin < count; begin = end) {
        const Texture* texture = textures[begin % textures.size()];
        for (end = begin + 1; end < count && end - begin < most && textures[end % textures.size()] == texture;) end++;
        std::size_t corners = (end - begin) * 6;
        if (texture)
            painter.Triangles(_label->SharedMaterial().get(), texture, vertices.subspan(begin * 6, corners),
                              std::span(_indices).first(corners));
    }
}
}
