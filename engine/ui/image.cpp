/*
 * Turns the rectangle of a UI object into quads and triangles for a Painter. Paint hands a visible
 * image to PaintShape, which fits the rectangle to the picture, has the painter prepare the
 * picture, and splits width and height into two Axis objects. A Stretch in an Axis pairs a piece
 * of the rectangle with a share of the picture, so borders, tiles and straight fills are a matter
 * of building and cutting these lists before rows and columns are crossed into quads. Round fills
 * and outlined pictures return early with a fan of triangles, and a raw texture is one quad.
 */
#include "engine/ui/image.h"
#include "engine/geometry/space.h"
#include "engine/render/drawing.h"
#include "engine/render/shader.h"

namespace engine {

static const Register<Image> image("Image");
static const Register<RawImage> rawImage("RawImage");
static const Register<UIMask> mask("UIMask");

void Image::Describe(Fields& fields) {
    Renderer::Describe(fields);
    fields("Picture", _picture);
    ENGINE_FIELDS(Mode, Fill, FillAmount, FillCenter, KeepAspect, CatchesPointer);
}
void RawImage::Describe(Fields& fields) {
    Renderer::Describe(fields);
    ENGINE_FIELDS(Source, Part, CatchesPointer);
}
void UIMask::Describe(Fields& fields) { ENGINE_FIELDS(ByShape, ShowImage); }

void Image::OnCreated() { NeedRect(Object()); }
void RawImage::OnCreated() { NeedRect(Object()); }
void UIMask::OnCreated() { NeedRect(Object()); }

// Falls back to a default Rect without a UIRect, so callers need no test of their own.
static Rect RectOf(const Component& component) {
    auto rect = component.Object().Find<UIRect>();
    return rect ? rect->LocalRect() : Rect();
}
static Bounds BoundsOf(const Component& component) {
    Rect rect = RectOf(component);
    return Moved(component.Object().ToWorld(), {rect.Center(), {rect.width, rect.height}});
}
Bounds Image::WorldBounds() const { return BoundsOf(*this); }
Bounds RawImage::WorldBounds() const { return BoundsOf(*this); }
Bounds UIMask::WorldBounds() const { return BoundsOf(*this); }

// ---- Painting

namespace {

// A stretch of one axis: where it lies in the rectangle and in the picture.
struct Stretch {
    // The places are in units of the rectangle, the shares run from 0 to 1 over the picture.
    float from, to, fromShare, toShare;
    // Whether it lies between the borders.
    bool isInner;
};

// One axis of an image, from end to end.
class Axis {
public:
    // Splits the axis into low border, middle and high border. A size of 100 for a design of 30
    // with borders of 10 at scale 1 gives 0 to 10 with shares 0 to 1/3, 10 to 90 with the middle
    // third, and 90 to 100 with the rest. A border of 0 adds no stretch.
    Axis(float begin, float size, float design, float low, float high, float borderScale, bool isTiled) {
        float end = begin + size, innerBegin = begin + low * borderScale, innerEnd = end - high * borderScale;
        float lowShare = low / design, highShare = 1 - high / design;
        if (low > 0) Add({begin, innerBegin, 0, lowShare, false});
        // A tile keeps the design size of the middle, but is never so small that more than about
        // 254 are needed: two places in the array belong to the borders.
        float tile =
            isTiled ? std::max(design - low - high, (innerEnd - innerBegin) / float(Room - 2)) : innerEnd - innerBegin;
        // A tile of 0 would never move on, hence the second condition.
        for (float at = innerBegin; at < innerEnd && tile > 0; at += tile) {
            // The last tile is cut off, not squeezed: a middle of 80 with tiles of 30 ends with 20
            // units that show 2/3 of the tile.
            float share = std::min(1.f, (innerEnd - at) / tile);
            Add({at, std::min(at + tile, innerEnd), lowShare, Lerp(lowShare, highShare, share), true});
        }
        if (high > 0) Add({innerEnd, end, highShare, 1, false});
    }
    // Shares are cut along with places, so the picture keeps its scale: 0 to 100 with shares 0 to
    // 1, cut to 0 to 25, keeps shares 0 to 0.25. A stretch outside the range stays in the list
    // with no length, and PaintShape passes over it. Repeated cuts add up.
    void CutTo(float begin, float end) {
        for (int i = 0; i < _count; i++) {
            Stretch& old = _all[i];
            auto shareAt = [&](float at) {
                // A stretch without length would divide by zero here.
                return old.to > old.from ? Lerp(old.fromShare, old.toShare, (at - old.from) / (old.to - old.from))
                                         : old.fromShare;
            };
            float from = std::clamp(begin, old.from, old.to);
            float to = std::clamp(end, old.from, old.to);
            old = {from, to, shareAt(from), shareAt(to), old.isInner};
        }
    }
    // Where that share of the picture lies.
    float PlaceOf(float share) const {
        // The inverse of the shares. With the 100 units and borders of 10 from above, share 0.5
        // lies halfway through the middle, at 50. Stretches that show no share of the picture are
        // passed over, as they would divide by zero.
        for (auto& each : *this)
            if (share <= each.toShare && each.toShare > each.fromShare)
                return Lerp(each.from, each.to, (share - each.fromShare) / (each.toShare - each.fromShare));
        return _count ? _all[_count - 1].to : 0;
    }
    const Stretch* begin() const { return _all; }
    const Stretch* end() const { return _all + _count; }

private:
    static constexpr int Room = 256;
    void Add(const Stretch& stretch) {
        // What comes after the array is full is dropped.
        if (_count < Room) _all[_count++] = stretch;
    }
    Stretch _all[Room];
    int _count = 0;
};

bool IsRound(FillWay way) { return way == FillWay::Clockwise || way == FillWay::CounterClockwise; }

// The part of a rectangle that a hand has swept, in shares: its middle, then along its edge.
int Sweep(float amount, bool clockwise, Vector2 (&points)[7]) {
    // The corners are at odd eighths of a turn.
    auto onEdge = [&](float turn) {
        // Turn 0 points up and grows clockwise. Dividing by twice the larger part pushes the point
        // out to the edge of the unit square: an eighth of a turn has x and y of 0.707, a reach of
        // 1.414, and lands on the corner 1, 1. Counterclockwise mirrors x.
        float x = std::sin(turn * 2 * Pi);
        float y = std::cos(turn * 2 * Pi);
        float reach = 2 * std::max(std::abs(x), std::abs(y));
        return Vector2{0.5f + (clockwise ? x : -x) / reach, 0.5f + y / reach};
    };
    int count = 0;
    points[count++] = {0.5f, 0.5f};
    points[count++] = onEdge(0);
    // Corners that the hand has passed become points, or the fan would cut them off. An amount of
    // 0.5 gives the middle, the top, two corners and the bottom: 5 points. Below a full turn there
    // are at most 7, the size of the array.
    for (float corner = 0.125f; corner < amount; corner += 0.25f) points[count++] = onEdge(corner);
    points[count++] = onEdge(amount);
    return count;
}

// The largest rectangle of a shape that fits into another, in its middle.
Rect Fitted(Rect into, Vector2 shape) {
    // The tighter side decides: a square shape of 50 in 200 by 100 scales by 2, not 4, and begins
    // at 50 from the left. The shape must not have a side of 0.
    float scale = std::min(into.width / shape.x, into.height / shape.y);
    Vector2 size = shape * scale, corner = into.Center() - size / 2;
    return {corner.x, corner.y, size.x, size.y};
}

}

void Image::Paint(Painter& painter) {
    if (_tint.a > 0) PaintShape(painter);
}

// Leaves a share of a rectangle, beginning at one of its sides.
static void Cut(Axis& across, Axis& up, const Rect& rect, FillWay way, float amount) {
    // Expects a straight way; a round one matches no line here and cuts nothing. RightToLeft with
    // 0.25 of a width of 200 keeps 150 to 200.
    float right = rect.x + rect.width, top = rect.y + rect.height;
    if (way == FillWay::LeftToRight) across.CutTo(rect.x, rect.x + rect.width * amount);
    if (way == FillWay::RightToLeft) across.CutTo(right - rect.width * amount, right);
    if (way == FillWay::BottomToTop) up.CutTo(rect.y, rect.y + rect.height * amount);
    if (way == FillWay::TopToBottom) up.CutTo(top - rect.height * amount, top);
}

void Image::PaintShape(Painter& painter) {
    const Matrix4& toWorld = Object().ToWorld();
    Rect rect = RectOf(*this);
    Vector2 design{1, 1};
    Vector4 border;
    PictureOnChip on;
    float sharpness = 1;
    bool isRound = Mode == ImageMode::Filled && IsRound(Fill);
    if (_picture) {
        // Sizes are divided by below, so they must not be 0.
        design = {std::max(_picture->Size().x, 1e-3f), std::max(_picture->Size().y, 1e-3f)};
        if (KeepAspect) rect = Fitted(rect, design);
        // Without a border each axis is one middle stretch. Simple images and round fills rely on
        // that.
        if (Mode != ImageMode::Simple && !isRound) border = _picture->Border();
        bool keepsSize = Mode == ImageMode::Tiled || border != Vector4();
        // How much larger than its design the picture is drawn, by the more stretched side: 100 by
        // 50 in 300 by 100 gives 3. Tiles and borders keep their design size and so count as 1.
        float stretch = keepsSize ? 1 : std::max(rect.width / design.x, rect.height / design.y);
        float scale = std::max(Length(toWorld.Direction({1, 0, 0})), Length(toWorld.Direction({0, 1, 0})));
        sharpness = painter.PixelsPerUnit(Object().Position()) * scale;
        on = painter.Prepare(*_picture, sharpness * stretch);
        // No texture means there is nothing to paint with this time.
        if (!on.texture) return;
    }
    if (rect.width <= 0 || rect.height <= 0) return;

    float amount = Mode == ImageMode::Filled ? std::clamp(FillAmount, 0.f, 1.f) : 1;
    // To find the shader takes time, so only who names a place gets it.
    bool hasPlace = _picture && _material && Value("PlaceX") != 0;
    int placeAt = hasPlace ? Shader::Find(_material->Shader())->PlaceInPicture() : -1;
    // Takes a point of the rectangle and shares of the picture, which it maps to the part of the
    // texture that holds the picture. If the shader wants it, two neighbouring values also get the
    // distance from the pivot: at a width of 100 with the pivot at 0.5, the right edge adds 50 /
    // PixelsPerUnit.
    auto corner = [&](float x, float y, float u, float v) {
        auto made = Corner(toWorld.Point({x, y}), Lerp(on.left, on.right, u), Lerp(on.bottom, on.top, v));
        if (placeAt >= 0) {
            made.values[placeAt] += (u - _picture->Pivot().x) * design.x / PixelsPerUnit;
            made.values[placeAt + 1] += (v - _picture->Pivot().y) * design.y / PixelsPerUnit;
        }
        return made;
    };
    if (isRound && amount < 1) {
        if (amount <= 0) return;
        // Triangles around point 0. A count of n points uses the first n - 2 of them, so 7 points
        // use all 15 numbers.
        static constexpr std::uint16_t fan[] = {0, 1, 2, 0, 2, 3, 0, 3, 4, 0, 4, 5, 0, 5, 6};
        Vector2 points[7];
        Vertex corners[7];
        int count = Sweep(amount, Fill == FillWay::Clockwise, points);
        for (int i = 0; i < count; i++)
            corners[i] =
                corner(rect.x + points[i].x * rect.width, rect.y + points[i].y * rect.height, points[i].x, points[i].y);
        return painter.Triangles(_material.get(), on.texture, {corners, std::size_t(count)},
                                 {fan, std::size_t(count - 2) * 3});
    }

    // Without a picture the design is 1 by 1, and tiling would split a plain area into needless
    // quads.
    bool isTiled = Mode == ImageMode::Tiled && _picture;
    // Borders shrink when they don't fit, but never grow: borders of 20 and 20 in a width of 30
    // give 0.75, and leave the middle empty.
    float room =
        std::min(rect.width / std::max(border.x + border.z, 1e-6f), rect.height / std::max(border.y + border.w, 1e-6f));
    // Both axes scale alike, so that round corners stay round.
    float borderScale = std::min(room, 1.f);
    Axis across(rect.x, rect.width, design.x, border.x, border.z, borderScale, isTiled);
    Axis up(rect.y, rect.height, design.y, border.y, border.w, borderScale, isTiled);
    if (amount < 1) Cut(across, up, rect, Fill, amount);
    Rect solid = _picture ? on.shape.solid : Rect{0, 0, 1, 1};
    // PlaceOf needs every share to lie at one place, which tiles break. A partial fill or an open
    // middle may not cover the solid part.
    if (solid.width > 0 && amount == 1 && !isTiled && FillCenter) {
        float left = across.PlaceOf(solid.x), right = across.PlaceOf(solid.x + solid.width);
        float bottom = up.PlaceOf(solid.y), top = up.PlaceOf(solid.y + solid.height);
        Vertex corners[] = {corner(left, bottom, 0, 0), corner(right, bottom, 0, 0), corner(right, top, 0, 0),
                            corner(left, top, 0, 0)};
        painter.Hide(_material.get(), corners);
    }
    // Where the picture is empty nothing needs painting, unless a material shows something there.
    auto& filled = on.shape.filled;
    // Just then are shares of the picture also shares of the rectangle, as the outline and the
    // filled part below take for granted.
    bool isPictureOnly = !isTiled && border == Vector4() && !_material;
    constexpr float many = 50;
    // At a sharpness of 1, an area of 100 by 60 is large, one of 100 by 40 isn't.
    bool isLarge = sharpness * std::min(rect.width, rect.height) > many;
    if (isPictureOnly && on.shape.HasOutline() && isLarge && amount == 1) {
        Vertex corners[8];
        for (int i = 0; i < 8; i++) {
            auto [x, y] = on.shape.outline[i];
            corners[i] = corner(rect.x + rect.width * x, rect.y + rect.height * y, x, y);
        }
        return painter.Fan(nullptr, on.texture, corners);
    }
    if (isPictureOnly && filled != Rect{0, 0, 1, 1}) {
        // Works on top of a fill: half of 100 units leaves 0 to 50, and a filled part from 0.2 to
        // 0.8 then leaves 20 to 50.
        across.CutTo(rect.x + rect.width * filled.x, rect.x + rect.width * (filled.x + filled.width));
        up.CutTo(rect.y + rect.height * filled.y, rect.y + rect.height * (filled.y + filled.height));
    }
    for (auto& row : up)
        for (auto& cell : across) {
            // Cut stretches may be empty. Without a border the whole image is middle, so
            // FillCenter has no say there, or nothing would be left.
            if (row.from >= row.to || cell.from >= cell.to ||
                (!FillCenter && row.isInner && cell.isInner && border != Vector4()))
                continue;
            painter.Quad(_material.get(), on.texture,
                         {corner(cell.from, row.from, cell.fromShare, row.fromShare),
                          corner(cell.to, row.from, cell.toShare, row.fromShare),
                          corner(cell.to, row.to, cell.toShare, row.toShare),
                          corner(cell.from, row.to, cell.fromShare, row.toShare)});
        }
}

void RawImage::Paint(Painter& painter) {
    if (_tint.a <= 0) return;
    Rect rect = RectOf(*this);
    const Matrix4& toWorld = Object().ToWorld();
    float right = rect.x + rect.width;
    float top = rect.y + rect.height;
    // Part is in shares of the texture: an x and a width of 0.5 show its right half.
    float endU = Part.x + Part.width;
    float endV = Part.y + Part.height;
    painter.Quad(_material.get(), Source.get(),
                 {Corner(toWorld.Point({rect.x, rect.y}), Part.x, Part.y),
                  Corner(toWorld.Point({right, rect.y}), endU, Part.y), Corner(toWorld.Point({right, top}), endU, endV),
                  Corner(toWorld.Point({rect.x, top}), Part.x, endV)});
}
}
