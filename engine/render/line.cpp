/*
 * Draws bands that turn towards the viewer. Lines and trails each turn their own data into world
 * points with a share of the way in Along(), and hand them to the same two methods: BoundsOf for
 * the box and PaintBand for the triangles. A line measures shares by length, a trail by age.
 * Along() refills one buffer per object, so its result holds only until the next call.
 */
#include "engine/render/line.h"
#include "engine/base/clock.h"
#include "engine/render/camera.h"

namespace engine {

static const Register<LineView> lineView("LineView");
static const Register<Trail> trail("Trail");

void Band::Describe(Fields& fields) {
    Renderer::Describe(fields);
    ENGINE_FIELDS(Width, WidthScale, EndTint, Image);
}

Bounds Band::BoundsOf(const std::vector<Point>& points, float scale) const {
    if (points.empty()) return {Object().Position(), {}};
    Vector3 low = points[0].place, high = low;
    for (auto& [place, share] : points) {
        low = {std::min(low.x, place.x), std::min(low.y, place.y), std::min(low.z, place.z)};
        high = {std::max(high.x, place.x), std::max(high.y, place.y), std::max(high.z, place.z)};
    }
    float widest = 0;
    for (auto& key : Width.Keys) widest = std::max(widest, key.value);
    // Corners are up to twice as wide.
    float rim = 2 * widest * WidthScale * scale;
    // The rim is split between both sides: a width of 0.1 adds 0.2, so 0.1 on each side, which is
    // the half width 0.05 at its greatest stretch of 2.
    return {(low + high) / 2, high - low + Vector3(rim, rim, rim)};
}

namespace {
// Kept, so that painting allocates nothing.
struct BandWorkshop {
    std::vector<Vertex> vertices;
    std::vector<std::uint16_t> indices;
};
constinit Global<BandWorkshop> Workshop;
}

void Band::PaintBand(Painter& painter, const std::vector<Point>& points, bool isClosed, float scale) const {
    std::size_t count = points.size();
    scale *= WidthScale;
    if (count < 2 || scale <= 0 || _tint.a <= 0) return;
    const Camera* camera = painter.View();
    Vector3 eye = camera ? camera->Object().Position() : Vector3();
    Vector3 ahead = camera ? camera->Object().Rotation() * Vector3(0, 0, 1) : Vector3(0, 0, 1);
    PictureOnChip on;
    if (Image) {
        on = painter.Prepare(*Image, painter.PixelsPerUnit(points[0].place) * Width.At(0.5f) * scale /
                                         std::max(1.f, Image->Size().y));
        if (!on.texture) return;
    }

    auto& [vertices, indices] = *Workshop;
    vertices.clear();
    indices.clear();
    // Points across the way from one point to the next, as the viewer sees it.
    auto sideOf = [&](std::size_t from, std::size_t to) {
        Vector3 way = points[to].place - points[from].place;
        // Perspective needs the direction from the eye to this very point; an orthographic view
        // looks the same way everywhere.
        Vector3 view = camera && !camera->Orthographic ? points[from].place - eye : ahead;
        return Normalized(Cross(view, way));
    };
    // A closed band comes back to its first point.
    std::size_t last = isClosed ? count : count - 1;
    // A closed band gets count + 1 cross-sections, the last on the first point again but with
    // share 1, so that picture and colours run to their end.
    for (std::size_t i = 0; i <= last; i++) {
        std::size_t at = i % count;
        bool hasBefore = i > 0 || isClosed, hasNext = i < last || isClosed;
        Vector3 before = hasBefore ? sideOf((at + count - 1) % count, at) : Vector3();
        Vector3 next = hasNext ? sideOf(at, (at + 1) % count) : Vector3();
        Vector3 side = Normalized(before + next);
        // Corners are a little wider, but sharp ones not endlessly.
        float lean = std::max(Dot(side, hasNext && next != Vector3() ? next : before), 0.5f);
        float share = isClosed && i == count ? 1 : points[at].share;
        // Dividing by the cosine of half the turn keeps the band equally thick through a corner: a
        // right angle gives 0.71 and so 1.41 times the half width.
        float half = Width.At(share) * scale / 2 / lean;
        // Half a pixel, but no more than `half`, so that the inner edges don't cross.
        float soft = std::min(0.5f / painter.PixelsPerUnit(points[at].place), half);
        Color end{_tint.r * EndTint.r, _tint.g * EndTint.g, _tint.b * EndTint.b, _tint.a * EndTint.a};
        Color color = Lerp(_tint, end, share);
        // The edges of the band fade over a pixel.
        float far[] = {-half - soft, soft - half, half - soft, half + soft};
        for (int edge = 0; edge < 4; edge++) {
            float up = half > 0 ? std::clamp(far[edge] / half / 2 + 0.5f, 0.f, 1.f) : 0.5f;
            Vertex& vertex = vertices.emplace_back(Corner(points[at].place + side * far[edge],
                                                          Lerp(on.left, on.right, share), Lerp(on.bottom, on.top, up)));
            vertex.color = Packed(edge == 0 || edge == 3 ? color.WithAlpha(0) : color);
        }
        // Three strips join the last four vertices to the four before them; the first
        // cross-section has none before it. With 8 vertices, the first strip is 0, 1, 5 and 0, 5,
        // 4.
        for (std::size_t strip = 0; strip < 3 && vertices.size() > 4; strip++)
            for (std::size_t corner : {0, 1, 5, 0, 5, 4})
                indices.push_back(std::uint16_t(vertices.size() - 8 + strip + corner));
        // Indices have 16 bits, so a long band is sent in pieces. The last four vertices stay as
        // the start of the next piece, which leaves no gap.
        if (vertices.size() < 60000 && i < last) continue;
        painter.Triangles(_material.get(), on.texture, vertices, indices);
        vertices.erase(vertices.begin(), vertices.end() - 4);
        indices.clear();
    }
}

// ---- Lines

void LineView::Describe(Fields& fields) {
    Band::Describe(fields);
    ENGINE_FIELDS(Points, WorldSpace, Loop);
}

const std::vector<Band::Point>& LineView::Along() const {
    _along.clear();
    float length = 0;
    for (Vector3 point : Points) {
        Vector3 place = WorldSpace ? point : Object().ToWorld(point);
        if (!_along.empty()) length += Distance(place, _along.back().place);
        _along.push_back({place, length});
    }
    // The closing stretch counts in the total but adds no point here; PaintBand goes back to the
    // first one. A square has shares 0, 0.25, 0.5 and 0.75.
    if (Loop && !_along.empty()) length += Distance(_along[0].place, _along.back().place);
    for (Point& point : _along) point.share = length > 0 ? point.share / length : 0;
    return _along;
}
float LineView::Scale() const { return WorldSpace ? 1 : std::abs(Object().WorldScale().x); }

Bounds LineView::WorldBounds() const { return BoundsOf(Along(), Scale()); }
void LineView::Paint(Painter& painter) { PaintBand(painter, Along(), Loop && Points.size() > 2, Scale()); }

// ---- Trails

Trail::Trail() {
    // Share 0 is at the object, so the trail gets thinner and fades towards its oldest place.
    Width = Curve::Line(0, 0.2f, 1, 0);
    EndTint = {1, 1, 1, 0};
}

void Trail::Describe(Fields& fields) {
    Band::Describe(fields);
    ENGINE_FIELDS(Time, MinDistance, Emitting);
}

void Trail::OnLateUpdate() {
    double now = engine::Time->GameTime();
    // One place that is too old stays, so that the end does not jump.
    std::size_t old = 0;
    while (old + 1 < _points.size() && _points[old + 1].born + double(Time) < now) old++;
    // The last place left has no newer one to be joined to, so it goes too once it is too old.
    if (old + 1 == _points.size() && _points[old].born + double(Time) < now) old++;
    _points.erase(_points.begin(), _points.begin() + std::ptrdiff_t(old));
    if (!Emitting) return;

    Vector3 place = Object().Position();
    std::size_t count = _points.size();
    // The last place moves along until the one before it is MinDistance away; then it stays where
    // it was and a new one follows. The first two places are added at any distance.
    if (count >= 2 && Distance(_points[count - 2].position, place) < MinDistance)
        _points.back() = {place, now};
    else
        _points.push_back({place, now});
}

const std::vector<Band::Point>& Trail::Along() const {
    _along.clear();
    double now = engine::Time->GameTime();
    for (std::size_t i = _points.size(); i-- > 0;) {
        float share = Time > 0 ? float((now - _points[i].born) / double(Time)) : 1;
        Vector3 place = _points[i].position;
        // The end lies between two places.
        if (share > 1 && !_along.empty()) {
            Point newer = _along.back();
            // With shares 0.8 and 1.2 the end lies halfway: (1 - 0.8) / (1.2 - 0.8) = 0.5. The
            // divisor is above 0, as the newer share is at most 1.
            place = Lerp(newer.place, place, (1 - newer.share) / (share - newer.share));
        }
        _along.push_back({place, std::min(share, 1.f)});
        if (share > 1) break;
    }
    return _along;
}

Bounds Trail::WorldBounds() const { return BoundsOf(Along(), std::abs(Object().WorldScale().x)); }
void Trail::Paint(Painter& painter) { PaintBand(painter, Along(), false, std::abs(Object().WorldScale().x)); }
}
