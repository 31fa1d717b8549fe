/*
 * Collects what is painted for one view and turns it into as few draw calls as the order of
 * painting allows. After Begin, Triangles appends corners and indices and lets CallFor find a call
 * to join; a call may so gather runs of indices that lie apart, and End has to bring them together
 * before the list is drawn. _now holds the state that the next call will get, such as clip, kind
 * and depth of masks, and the mask methods change it. Hide, called just before the triangles it
 * speaks of, notes which pixels they cover fully, so that what lies beneath can be dropped.
 */
#include "engine/render/draw_list.h"
#include "engine/render/atlas.h"
#include "engine/render/camera.h"
#include "engine/render/chip/graphics.h"

namespace engine {

// The whole view, in places from -1 to 1.
static constexpr ViewPart everywhere{{-1, -1}, {1, 1}};

// Red lies in the lowest byte and alpha in the highest, where Hide reads it. Shares are clamped
// and rounded: 0.5 becomes 128.
std::uint32_t Packed(Color color) {
    auto byte = [](float share) { return std::uint32_t(std::clamp(share, 0.f, 1.f) * 255 + 0.5f); };
    return byte(color.r) | byte(color.g) << 8 | byte(color.b) << 16 | byte(color.a) << 24;
}

void Painter::Quad(const Material* material, const Texture* texture, const Vertex (&corners)[4]) {
    static constexpr std::uint16_t indices[] = {0, 1, 2, 0, 2, 3};
    Triangles(material, texture, corners, indices);
}

// Six triangles around the first corner, so the eight corners must go around a shape without
// dents.
void Painter::Fan(const Material* material, const Texture* texture, const Vertex (&corners)[8]) {
    static constexpr std::uint16_t indices[] = {0, 1, 2, 0, 2, 3, 0, 3, 4, 0, 4, 5, 0, 5, 6, 0, 6, 7};
    Triangles(material, texture, corners, indices);
}

// Rects that don't meet give a size of 0, never a negative one. EndMask relies on this for masks
// without a shape.
PixelRect Overlap(const PixelRect& a, const PixelRect& b) {
    int left = std::max(a.x, b.x), bottom = std::max(a.y, b.y);
    int right = std::min(a.x + a.width, b.x + b.width);
    int top = std::min(a.y + a.height, b.y + b.height);
    return {left, bottom, std::max(0, right - left), std::max(0, top - bottom)};
}

static float ShareOf(const PixelRect& rect, const PixelRect& all) {
    return float(rect.width) * float(rect.height) / (float(all.width) * float(all.height));
}

// Whatever changes how a call is drawn has to be compared here, or things would join a call that
// draws them wrongly. Triangles that the chip keeps have indices of their own, so nothing can be
// appended to them.
bool DrawCall::GoesWith(const DrawCall& other) const {
    return material == other.material && texture == other.texture && clip == other.clip && kind == other.kind &&
           !still && masks == other.masks && spriteMasks == other.spriteMasks && solid == other.solid &&
           inFog == other.inFog;
}

// Clearing keeps the memory for the next frame. inPerspective, replaces and repeatsScreen fall
// back to false, so they must be set after this; onlyAsks and isFar stay as they are.
void DrawList::Begin(const Camera* camera, const Matrix4& matrix, PixelRect part) {
    _camera = camera;
    toScreen = matrix;
    area = part;
    calls.clear();
    vertices.clear();
    layers.clear();
    indices.clear();
    _parts.clear();
    _masks.clear();
    hidden.clear();
    _hiding = {};
    inPerspective = false;
    replaces = false;
    repeatsScreen = false;
    _now = {};
    _now.clip = area;
}

// An area 1080 high that shows 5 units to each side of its middle gives 1080 / 10 = 108. Without a
// camera a unit is a pixel. The distance never falls below the near plane, so a point behind the
// camera gives a finite answer too.
float DrawList::PixelsPerUnit(Vector3 at) const {
    if (!_camera) return 1;
    float ahead =
        _camera->Orthographic ? 1 : std::max(_camera->ViewMatrix().Point(at).z, std::max(_camera->Near, 1e-3f));
    return float(area.height) / (2 * std::abs(_camera->HalfView(ahead).y));
}

// Bounds without a size count as unknown and are seen. The test may say yes to a box just past a
// corner of the clip, but near and far aren't looked at.
bool DrawList::Sees(const Bounds& bounds) const {
    if (bounds.size == Vector3()) return true;
    const PixelRect& clip = _now.clip;
    if (clip.width <= 0 || clip.height <= 0) return false;
    // Whether some of it lies on the inner side of an edge of the clip, which stands at a place from -1 to 1.
    auto reaches = [&](int axis, float edge, float inwards) {
        // The edge is kept as x - edge * w, without dividing by w, so that the sign also holds for
        // points behind the camera.
        auto along = [&](int column) {
            const float* part = toScreen.m + column * 4;
            return inwards * (part[axis] - edge * part[3]);
        };
        Vector3 way{along(0), along(1), along(2)};
        Vector3 reach{std::abs(way.x), std::abs(way.y), std::abs(way.z)};
        // The value at the middle of the box plus the most that half its size can add: if even
        // that is negative, the whole box lies outside.
        return Dot(way, bounds.center) + along(3) + Dot(reach, bounds.size) / 2 >= 0;
    };
    // A pixel more to each side makes up for rounding.
    auto place = [](int pixel, int begin, int size) { return 2 * float(pixel - begin) / float(size) - 1; };
    return reaches(0, place(clip.x - 1, area.x, area.width), 1) &&
           reaches(0, place(clip.x + clip.width + 1, area.x, area.width), -1) &&
           reaches(1, place(clip.y - 1, area.y, area.height), 1) &&
           reaches(1, place(clip.y + clip.height + 1, area.y, area.height), -1);
}

// With isFar set the picture is only kept in the atlas, and the caller has to cope with an empty
// answer.
PictureOnChip DrawList::Prepare(const Picture& picture, float pixelsPerDesignPixel) {
    if (!isFar) return TheAtlas->Prepare(picture, pixelsPerDesignPixel, inPerspective);
    TheAtlas->Keep(picture);
    return {};
}

// False means that the caller must hand over the corners themselves: Around and UprightRect read
// the shape of a mask from vertices. True means dealt with, even when nothing is drawn. The call
// points to the triangles, so they must outlive the list.
bool DrawList::Triangles(const Material* material, const Texture* texture, const StillTriangles& triangles) {
    if (_now.kind != DrawCall::Colors) return false;
    if (onlyAsks || triangles.indices.empty() || (texture && texture->Freed())) return true;
    DrawCall& call = calls.emplace_back(_now);
    call.material = material;
    call.texture = texture;
    call.inFog = inPerspective && Fog->Enabled;
    call.still = &triangles;
    call.count = std::uint32_t(triangles.indices.size());
    // Their extent isn't known here, so nothing painted later may slip in front of this call.
    call.place = everywhere;
    return true;
}

void DrawList::Triangles(const Material* material, const Texture* texture, std::span<const Vertex> corners,
                         std::span<const std::uint16_t> order) {
    // Taken out before anything can return, so that a hint from Hide never reaches later
    // triangles.
    PixelRect hiding = std::exchange(_hiding, {});
    if (onlyAsks || order.empty() || (texture && texture->Freed())) return;
    // Plain materials become null, which lets things with different ones share a call.
    bool isPlain = !replaces && (!material || Graphics::IsPlain(*material));
    _now.material = isPlain ? nullptr : material;
    // Plain white is a spot in the atlas, so that it goes with the pictures around it.
    PictureOnChip white;
    // Shapes of masks stay without a texture, since UprightRect accepts no other.
    if (isPlain && !texture && _now.kind == DrawCall::Colors) white = TheAtlas->White();
    if (white.texture) texture = white.texture;
    auto* layer = LayeredTexture::Of(texture);
    // The call names the whole texture and each corner its layer, so pictures from several layers
    // can share a call.
    _now.texture = layer ? layer->whole.get() : texture;
    _now.inFog = inPerspective && Fog->Enabled;

    std::size_t first = vertices.size();
    vertices.insert(vertices.end(), corners.begin(), corners.end());
    // Fills only the new entries, which is why layers must be as long as vertices at all times.
    layers.resize(vertices.size(), layer ? float(layer->layer) : 0);
    // The fourth value of what is plain says how much of it is light.
    if (isPlain && material && material->Blending() == Blend::Add)
        for (std::size_t i = first; i < vertices.size(); i++) vertices[i].values[3] = 1;
    if (white.texture)
        for (std::size_t i = first; i < vertices.size(); i++) {
            // The middle of the white spot, so that smoothing doesn't bring in its neighbours.
            vertices[i].u = (white.left + white.right) / 2;
            vertices[i].v = (white.bottom + white.top) / 2;
        }

    auto begin = std::uint32_t(indices.size());
    // An index too high for the corners is pulled down to the last one: of 4 corners, 7 becomes 3.
    // Then it is moved by first.
    for (auto index : order)
        indices.push_back(std::uint32_t(first) + std::min<std::uint32_t>(index, std::uint32_t(corners.size()) - 1));
    // What hides more than a tenth of the area gets a call of its own. Had it joined an older one,
    // only the calls before that one would count as hidden.
    DrawCall& call = CallFor(PlaceOf(corners), ShareOf(hiding, area) > 0.1f);
    AddIndices(call, begin, std::uint32_t(order.size()));
    if (hiding.width) hidden.push_back({std::size_t(&call - calls.data()), hiding});
}

// The caller vouches that the picture is opaque between these corners; only colour, material and
// state are checked here. A cover of the whole area empties the list at once, and one of at most
// 0.5 percent isn't worth noting.
void DrawList::Hide(const Material* material, std::span<const Vertex, 4> corners) {
    bool isWhole = _now.kind == DrawCall::Colors && _now.spriteMasks == MaskMode::None && !_now.masks && !_now.solid;
    if (!isWhole || replaces) return;
    if (material && (material->Blending() != Blend::Normal || !Graphics::IsPlain(*material))) return;
    for (auto& corner : corners)
        if (corner.color >> 24 != 255 || corner.values[3] != 0) return;
    PixelRect rect = Overlap(Covered(corners), _now.clip);
    if (rect == area) return DropHidden();
    if (ShareOf(rect, area) > 0.005f) _hiding = rect;
}

// Finds the pixels that lie wholly inside four corners, even slightly turned ones. Corners at (0,
// 1), (100, 0), (101, 50) and (1, 51) give the inner edges 1 to 100 and 1 to 50, and each corner
// lies beyond another corner of that box, so all four bits are set.
PixelRect DrawList::Covered(std::span<const Vertex, 4> corners) const {
    float x[4], y[4];
    for (std::size_t i = 0; i < 4; i++) {
        auto seen = SeenAt(corners[i].position);
        if (!seen) return {};
        x[i] = (seen->x + 1) / 2 * float(area.width);
        y[i] = (seen->y + 1) / 2 * float(area.height);
    }
    auto inner = [](const float(&all)[4], int which) {
        float sorted[4];
        std::ranges::copy(all, sorted);
        std::ranges::sort(sorted);
        return sorted[which];
    };
    float left = inner(x, 1), right = inner(x, 2), bottom = inner(y, 1), top = inner(y, 2);
    // What lies between is covered when one corner lies beyond each of its corners.
    int beyond = 0;
    for (int i = 0; i < 4; i++)
        if ((x[i] <= left || x[i] >= right) && (y[i] <= bottom || y[i] >= top))
            beyond |= 1 << ((x[i] >= right) + 2 * (y[i] >= top));
    if (beyond != 15) return {};
    // A pixel is covered with its middle. The chip rounds a little.
    constexpr float rounding = 0.02f;
    // The first pixel whose middle lies at or after the place: 10.4 gives 10, and 10.6 gives 11.
    // The same serves as the end, which is itself left out.
    auto pixel = [](float at, int size) { return int(std::ceil(std::clamp(at - 0.5f, 0.f, float(size)))); };
    int fromX = pixel(left + rounding, area.width), fromY = pixel(bottom + rounding, area.height);
    int toX = pixel(right - rounding, area.width), toY = pixel(top - rounding, area.height);
    // A very thin shape can come out with a size of -1 here; Overlap in Hide makes 0 of it.
    return {area.x + fromX, area.y + fromY, toX - fromX, toY - fromY};
}

// Masks and what hides by depth stay, since they count for what follows.
void DrawList::DropHidden() {
    // This moves calls to other indices. The masks open at this point are all rectangles, for
    // which PopMask doesn't look at calls.
    std::erase_if(calls, [](const DrawCall& call) { return call.kind == DrawCall::Colors && !call.solid; });
    hidden.clear();
    // Calls that stay still point into vertices, indices and _parts, so those can only go when no
    // call is left.
    if (!calls.empty()) return;
    vertices.clear();
    layers.clear();
    indices.clear();
    _parts.clear();
}

ViewPart DrawList::PlaceOf(std::span<const Vertex> corners) const {
    // Meshes of many corners cover much, and would take long to look at.
    if (corners.size() > 64) return everywhere;
    ViewPart place;
    for (auto& corner : corners) {
        auto seen = SeenAt(corner.position);
        if (!seen) return everywhere;
        place.Add(*seen);
    }
    return place;
}

std::optional<Vector2> DrawList::SeenAt(Vector3 at) const {
    auto* m = toScreen.m;
    auto along = [&](int axis) { return m[axis] * at.x + m[axis + 4] * at.y + m[axis + 8] * at.z + m[axis + 12]; };
    float ahead = along(3);
    bool isBehind = ahead < 1e-4f;
    // Dividing by a distance near or below zero would throw the point far off or to the wrong
    // side.
    if (isBehind) return {};
    return Vector2{along(0) / ahead, along(1) / ahead};
}

ViewPart DrawList::PlaceOf(const PixelRect& clip) const {
    auto place = [](int pixel, int begin, int size) { return 2 * float(pixel - begin) / float(size) - 1; };
    return {{place(clip.x, area.x, area.width), place(clip.y, area.y, area.height)},
            {place(clip.x + clip.width, area.x, area.width), place(clip.y + clip.height, area.y, area.height)}};
}

// They join the last call, or one before it when nothing that came in between lies in their place. So things of two kinds
// that stand side by side cost two calls, however often they take turns.
DrawCall& DrawList::CallFor(const ViewPart& place, bool isNew) {
    DrawCall now = _now;
    now.place = place;
    // What its clip doesn't cut goes with the clipped as well as with the rest.
    DrawCall whole = now;
    // The clip is widened to the area when the shape lies inside it anyway, as the picture comes
    // out the same.
    if (!(now.clip == area) && place.IsIn(PlaceOf(now.clip))) whole.clip = area;
    // A pixel to each side makes up for rounding.
    Vector2 pixel{2 / float(std::max(area.width, 1)), 2 / float(std::max(area.height, 1))};
    ViewPart around{place.low - pixel, place.high + pixel};
    constexpr std::size_t mostBetween = 32;
    for (std::size_t i = calls.size(); !isNew && i-- > 0 && calls.size() - i <= mostBetween;) {
        DrawCall& call = calls[i];
        // Asked before looking whether the places meet: within one call triangles keep their
        // order, so overlapping its own call does no harm.
        if (call.GoesWith(now) || call.GoesWith(whole)) {
            // The place must grow along, since later shapes are tested against it.
            call.place.Add(place.low);
            call.place.Add(place.high);
            return call;
        }
        // Nothing leaves the masks that it lies in.
        bool isMask = now.kind != DrawCall::Colors || call.kind != DrawCall::Colors;
        // Joining a call further back means being drawn before this one, which would show where
        // the two overlap.
        if (isMask || call.place.Meets(around)) break;
    }
    return calls.emplace_back(whole);
}

// A call's first run lies in the call itself, the others in a chain through _parts. If A gets
// indices 0 to 5, B 6 to 11 and A again 12 to 17, A holds 0 to 5 and one part from 12.
void DrawList::AddIndices(DrawCall& call, std::uint32_t first, std::uint32_t count) {
    if (!call.count) call.first = first;
    Part* last = call.lastPart < 0 ? nullptr : &_parts[std::size_t(call.lastPart)];
    std::uint32_t& lastFirst = last ? last->first : call.first;
    std::uint32_t& lastCount = last ? last->count : call.count;
    if (lastFirst + lastCount == first) {
        lastCount += count;
        return;
    }
    (last ? last->next : call.nextPart) = call.lastPart = int(_parts.size());
    // Comes after the link is set, because growing _parts may move what last points to.
    _parts.push_back({first, count, -1});
}

// Brings the parts of each call together.
void DrawList::End() {
    // A cover that joined an older call carries a lower index than covers noted before it.
    std::ranges::sort(hidden, {}, &HiddenPart::before);
    // Without parts each call is a single run already.
    if (_parts.empty()) return;
    _sorted.clear();
    for (DrawCall& call : calls) {
        // Its count speaks of indices outside this list.
        if (call.still) continue;
        Part part{call.first, call.count, call.nextPart};
        call.first = std::uint32_t(_sorted.size());
        while (true) {
            auto begin = indices.begin() + part.first;
            _sorted.insert(_sorted.end(), begin, begin + part.count);
            if (part.next < 0) break;
            part = _parts[std::size_t(part.next)];
        }
        call.count = std::uint32_t(_sorted.size()) - call.first;
    }
    // Swapping keeps the memory of both. The calls still hold links into _parts, so nothing more
    // may be added until Begin.
    indices.swap(_sorted);
    _parts.clear();
}

// ---- Masks

void DrawList::BeginMask() {
    // Remembers the clip for PopMask. All that is painted until EndMask is the shape of the mask.
    _masks.push_back({calls.size(), 0, _now.clip, false});
    _now.kind = DrawCall::AddMask;
}

void DrawList::EndMask() {
    if (_masks.empty()) return;
    Mask& mask = _masks.back();
    mask.lastCall = calls.size();
    _now.kind = DrawCall::Colors;
    PixelRect rect;
    // An upright rectangle becomes a mere clip: nothing is drawn for it, and masks doesn't rise.
    if (mask.lastCall == mask.firstCall + 1 && UprightRect(calls.back(), rect)) {
        mask.isRect = true;
        _now.clip = Overlap(_now.clip, rect);
        // Its corners go too: with nothing inside the mask, what follows joins the call before it.
        vertices.resize(indices[calls.back().first]);
        layers.resize(vertices.size());
        indices.resize(calls.back().first);
        calls.pop_back();
    } else {
        _now.masks++;
        _now.clip = Around(mask);
    }
}

// A shape without corners leaves low above high, which Overlap turns into an empty clip, so
// nothing inside shows. In perspective the clip stays as it was.
PixelRect DrawList::Around(const Mask& mask) const {
    if (_camera && !_camera->Orthographic) return _now.clip;
    Vector2 low{1, 1}, high{-1, -1};
    for (std::size_t call = mask.firstCall; call < mask.lastCall; call++)
        for (std::uint32_t i = 0; i < calls[call].count; i++) {
            // Reading first and count is enough, as a mask shape joins only the last call and so
            // stays one run.
            Vector3 corner = toScreen.Point(vertices[indices[calls[call].first + i]].position);
            low = {std::min(low.x, corner.x), std::min(low.y, corner.y)};
            high = {std::max(high.x, corner.x), std::max(high.y, corner.y)};
        }
    auto pixel = [](float place, int size) { return (std::clamp(place, -1.f, 1.f) + 1) / 2 * float(size); };
    // Rounded outwards, to keep pixels that the shape covers in part.
    int left = RoundDown(pixel(low.x, area.width)), right = RoundUp(pixel(high.x, area.width));
    int bottom = RoundDown(pixel(low.y, area.height)), top = RoundUp(pixel(high.y, area.height));
    return Overlap(_now.clip, {area.x + left, area.y + bottom, right - left, top - bottom});
}

// Draws the shape again, to take it away.
void DrawList::PopMask() {
    if (_masks.empty()) return;
    Mask mask = _masks.back();
    _masks.pop_back();
    if (!mask.isRect) {
        for (std::size_t i = mask.firstCall; i < mask.lastCall; i++) {
            // A copy, since push_back may move the calls. The loop ends at lastCall and so never
            // meets those it adds.
            DrawCall call = calls[i];
            call.kind = DrawCall::TakeMask;
            // The depth with this mask still counted: a first mask is added at 0, and its content
            // and its removal are at 1.
            call.masks = _now.masks;
            calls.push_back(call);
        }
        _now.masks--;
    }
    _now.clip = mask.clip;
}

bool DrawList::UprightRect(const DrawCall& call, PixelRect& rect) const {
    if (call.texture || call.material || call.count != 6) return false;
    float left = 1e9f, right = -1e9f, bottom = 1e9f, top = -1e9f;
    Vector3 corners[4];
    std::uint32_t first = indices[call.first];
    // The four corners must be the last ones in the list, because EndMask cuts them off its end.
    if (vertices.size() != first + 4) return false;
    for (std::uint32_t i = 0; i < 4; i++) {
        Vector3 place = toScreen.Point(vertices[first + i].position);
        corners[i] = {(place.x + 1) / 2 * float(area.width), (place.y + 1) / 2 * float(area.height)};
        left = std::min(left, corners[i].x);
        right = std::max(right, corners[i].x);
        bottom = std::min(bottom, corners[i].y);
        top = std::max(top, corners[i].y);
    }
    // They are an upright rectangle when each lies in a corner of what they span.
    for (auto& corner : corners)
        if (std::min(corner.x - left, right - corner.x) > 0.01f || std::min(corner.y - bottom, top - corner.y) > 0.01f)
            return false;
    // Edges go to the nearest pixel: 10.4 to 50.6 becomes x = 10 and a width of 41.
    auto pixel = [](float at, int size) { return int(std::round(std::clamp(at, 0.f, float(size)))); };
    int x = pixel(left, area.width), y = pixel(bottom, area.height);
    rect = {area.x + x, area.y + y, pixel(right, area.width) - x, pixel(top, area.height) - y};
    return true;
}

// The clearing call has no triangles. It goes in directly, and since it isn't of the kind Colors,
// nothing painted later can join a call before it.
void DrawList::BeginSpriteMasks() {
    DrawCall clear = _now;
    clear.kind = DrawCall::ClearSpriteMasks;
    calls.push_back(clear);
    _now.kind = DrawCall::AddSpriteMask;
    _now.spriteMasks = MaskMode::None;
    _now.solid = false;
}
}
