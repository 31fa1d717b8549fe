/*
 * Draws a land record once into a texture of distances and a mesh. A Ground shares that mesh but
 * copies the distances when it is created, so what blooms later changes its own copy alone.
 * Restore draws into the copy and sets a flag, and the next late update hands the new texture to
 * the material. Lines become smooth strokes on the way, and hills give the heights for the mesh
 * and for whoever asks.
 */
#include "world/scenery/ground.h"
#include "engine/geometry/spline.h"
#include "engine/render/camera.h"
#include "engine/render/lightmaps.h"

static const Register<GroundRecord> groundRecord("GroundRecord");
static const Register<Ground> ground("Ground");

void GroundRecord::Ledge::Describe(Fields& fields) { ENGINE_FIELDS(Line, Material); }
void GroundRecord::Describe(Fields& fields) {
    ENGINE_FIELDS(Area, Paths, Water, Restored, Savannah, Rainforest, Jungle, Pines, Hills, Ledges);
}

void Ground::Describe(Fields& fields) {
    MeshView::Describe(fields);
    ENGINE_FIELDS(Land);
}

namespace {

// Texels to the unit.
constexpr int fineness = 4;

// The points of a line and, between them, three more on a smooth curve.
std::vector<Vector3> Smoothed(const std::vector<Vector3>& line) {
    // Three points give 2 * 4 + 1 = 9, one gives itself and none gives none. The z, a width or a
    // height, is smoothed as well.
    std::vector<Vector3> points;
    auto at = [&](std::size_t i) { return line[std::min(i, line.size() - 1)]; };
    for (std::size_t i = 0; i + 1 < line.size(); i++)
        for (float share : {0.f, 0.25f, 0.5f, 0.75f})
            points.push_back(engine::CatmullRom(at(i ? i - 1 : 0), at(i), at(i + 1), at(i + 2), share));
    if (!line.empty()) points.push_back(line.back());
    return points;
}
}

float InsideStroke(Vector2 place, Vector3 from, Vector3 to) {
    Vector2 way(to.x - from.x, to.y - from.y), start(place.x - from.x, place.y - from.y);
    float length = way.x * way.x + way.y * way.y;
    // Two equal points give a share of 0 and so a circle. From (0, 0) with radius 1 to (4, 0) with
    // radius 3, the place (1, 1) has the share 4 / 16, the radius 1.5 and the distance 1, so it
    // lies 0.5 inside.
    float share = length > 0 ? std::clamp((start.x * way.x + start.y * way.y) / length, 0.f, 1.f) : 0;
    return engine::Lerp(from.z, to.z, share) - engine::Length(start - way * share);
}

// From 0 to 1 over the soft edge of a land.
static float ShareOf(const GroundRecord::Lines& land, Vector3 place) {
    constexpr float edge = 2.5f;
    // This start is also the lower bound, so a land without lines gets a share of exactly 0.
    float inside = -edge;
    for (auto& line : land)
        for (std::size_t i = 0; i < line.size(); i++)
            inside = std::max(inside, InsideStroke({place.x, place.z}, line[i ? i - 1 : 0], line[i]));
    float share = std::min((inside + edge) / (2 * edge), 1.f);
    return share * share * (3 - 2 * share);
}

void Ground::OnCreated() {
    if (!Land) return;
    auto& drawn = Land->Drawn();
    _shapes = drawn.shapes;
    // Set only in the copy: in the shared shapes, which the record owns, it would make the record
    // own itself and never be freed.
    _shapes.land = Land;
    SharedMesh = drawn.mesh;
    Materials.clear();
    // Ledge i is drawn from triangle list i + 1, as list 0 is the land, with the shared material.
    for (auto& ledge : Land->Ledges) Materials.push_back(ledge.Material);
    ShowShapes();
}

// The water moves. Many places may come into bloom at once.
void Ground::OnLateUpdate() {
    // Starting again after an hour keeps the float fine enough for smooth motion.
    OwnMaterial().SetFloat("_Time", float(std::fmod(engine::Time->GameTime(), 3600.0)));
    if (std::exchange(_hasNewBloom, false)) ShowShapes();
}

void Ground::ShowLightmap() {
    auto light = engine::LightmapOf(*this);
    OwnMaterial().SetFloat("_HasLightmap", light ? 1 : 0);
    if (!light) return;
    OwnMaterial().SetTexture("_Lightmap", light);
    OwnMaterial().SetVector("_LightmapArea", engine::LightmapAreaOf(*this));
}

// The colours of the meadow go by the height in the picture, which is lower when it is blurred or a photo.
void Ground::Paint(engine::Painter& painter) {
    if (auto* camera = painter.View()) OwnMaterial().SetFloat("_PictureHeight", camera->PixelSize().y);
    ShowLightmap();
    MeshView::Paint(painter);
}

float GroundRecord::HeightAt(Vector3 place) const {
    float top = 0;
    for (auto& hill : Hills) {
        Vector2 away(place.x - hill.x, place.z - hill.y);
        // A hill of radius 10 and height 2 has at 5 units a share of 0.25 and a height of 2 * 0.75
        // * 0.75 = 1.125. It runs out flat at its rim, and hills that overlap add up.
        float share = (away.x * away.x + away.y * away.y) / (hill.z * hill.z);
        if (share < 1) top += hill.w * (1 - share) * (1 - share);
    }
    return top;
}

float GroundShapes::DistanceInside(Vector3 place, Shape shape) const {
    if (texels.empty()) return -1;
    // Places beyond the area read the nearest texel at its border.
    int x = std::clamp(int((place.x - land->Area.x) * fineness), 0, width - 1);
    int y = std::clamp(int((place.z - land->Area.y) * fineness), 0, height - 1);
    return float(texels[std::size_t(y * width + x) * 4 + shape]) / 127.5f - 1;
}

void Ground::Restore(Vector3 place, float radius) {
    if (_shapes.texels.empty()) return;
    Vector3 middle(place.x, place.z, radius);
    // Both ends are the same, so the stroke is a circle. A smaller radius than before changes
    // nothing, as Draw keeps the larger value.
    _shapes.Draw(Land->Area, middle, middle, Shapes::Bloom);
    _hasNewBloom = true;
}

void Ground::ShowShapes() {
    const engine::Rect& area = Land->Area;
    OwnMaterial().SetTexture("_Shapes", engine::Texture::FromPixels(_shapes.width, _shapes.height, _shapes.texels));
    OwnMaterial().SetVector("_Area", {area.x, area.y, area.width, area.height});
}

// ---- Its shapes

const DrawnGround& GroundRecord::Drawn() const {
    // Threads that ask meanwhile wait here until the drawing is whole. Later calls only read it.
    std::call_once(_isDrawn, [this] { _drawn = std::make_shared<DrawnGround>(*this); });
    return *_drawn;
}

DrawnGround::DrawnGround(const GroundRecord& land) {
    // These names bind to the members of GroundShapes in the order of their declaration, so a
    // change there must be matched here.
    auto& [whole, width, height, texels] = shapes;
    width = int(land.Area.width) * fineness;
    height = int(land.Area.height) * fineness;
    texels.assign(std::size_t(width * height) * 4, 0);
    for (std::size_t i = 3; i < texels.size(); i += 4) texels[i] = 255;
    shapes.Draw(land.Area, land.Paths, GroundShapes::Way);
    shapes.Draw(land.Area, land.Water, GroundShapes::Stream);
    shapes.Draw(land.Area, land.Restored, GroundShapes::Bloom);
    BuildMesh(land);
    // For the first finger on the land, which looks for its place among all triangles.
    mesh->Tree();
}

void GroundShapes::Draw(const engine::Rect& area, const GroundRecord::Lines& lines, Shape shape) {
    for (auto& line : lines) {
        auto points = Smoothed(line);
        // The first point is joined to itself, so a line of one point still draws a circle.
        for (std::size_t i = 0; i < points.size(); i++) Draw(area, points[i ? i - 1 : 0], points[i], shape);
    }
}

void GroundShapes::Draw(const engine::Rect& area, Vector3 from, Vector3 to, Shape shape) {
    // One unit more than the brush, since distances are kept up to 1 outside.
    float reach = std::max(from.z, to.z) + 1;
    auto texel = [](float place, int most) { return std::clamp(int(place * fineness), 0, most); };
    int left = texel(std::min(from.x, to.x) - reach - area.x, width);
    int right = texel(std::max(from.x, to.x) + reach - area.x + 1, width);
    int low = texel(std::min(from.y, to.y) - reach - area.y, height);
    int high = texel(std::max(from.y, to.y) + reach - area.y + 1, height);
    for (int y = low; y < high; y++)
        for (int x = left; x < right; x++) {
            Vector2 place(area.x + (float(x) + 0.5f) / fineness, area.y + (float(y) + 0.5f) / fineness);
            float inside = std::clamp(InsideStroke(place, from, to), -1.f, 1.f);
            // The larger value wins, so strokes unite and none takes away from another.
            auto& known = texels[std::size_t(y * width + x) * 4 + shape];
            // A place right on the edge gives 127.5, which rounds to 128 and reads back as just
            // above 0, so it counts as inside.
            known = std::max(known, std::uint8_t(std::lround((inside + 1) * 127.5f)));
        }
}

// ---- Its mesh

void DrawnGround::BuildMesh(const GroundRecord& land) {
    const engine::Rect& area = land.Area;
    int columns = int(area.width), rows = int(area.height);
    mesh->Triangles.resize(1);
    for (int row = 0; row <= rows; row++)
        for (int column = 0; column <= columns; column++) {
            Vector3 place(area.x + float(column), 0, area.y + float(row));
            place.y = land.HeightAt(place);
            mesh->Positions.push_back(place);
            // Light from the upper left, as the camera sees it: a half is flat land.
            float across = land.HeightAt(place + Vector3(0.5f, 0, 0)) - land.HeightAt(place - Vector3(0.5f, 0, 0));
            float along = land.HeightAt(place + Vector3(0, 0, 0.5f)) - land.HeightAt(place - Vector3(0, 0, 0.5f));
            // The differences span one unit, so they are slopes. Rising by 0.4 along x and 0.2
            // along z gives 0.5 - 0.2 + 0.07 = 0.37.
            float light = std::clamp(0.5f - across * 0.5f + along * 0.35f, 0.f, 1.f);
            // Lands that face each other never meet, so two of them share a colour: a half is neither.
            mesh->Colors.push_back({light, 0.5f + (ShareOf(land.Savannah, place) - ShareOf(land.Jungle, place)) / 2,
                                    0.5f + (ShareOf(land.Pines, place) - ShareOf(land.Rainforest, place)) / 2, 1});
            if (!row || !column) continue;
            // A cell is made at its last corner, once its four points exist. With 60 columns, row
            // 1 and column 1 give corner 62 and below 1, so the triangles are 0, 61, 62 and 0, 62,
            // 1.
            int corner = row * (columns + 1) + column, below = corner - columns - 1;
            for (int each : {below - 1, corner - 1, corner, below - 1, corner, below})
                mesh->Triangles[0].push_back(each);
        }
    for (auto& ledge : land.Ledges) BuildLedge(land, ledge);
}

void DrawnGround::BuildLedge(const GroundRecord& land, const GroundRecord::Ledge& ledge) {
    // Fills up for the land's vertices, which have no uvs, so that a vertex and its uv share an
    // index. For later ledges it changes nothing.
    mesh->Uvs.resize(mesh->Positions.size());
    mesh->Triangles.emplace_back();
    float along = 0;
    auto points = Smoothed(ledge.Line);
    for (std::size_t i = 0; i < points.size(); i++) {
        Vector3 foot(points[i].x, 0, points[i].y);
        foot.y = land.HeightAt(foot);
        if (i) along += engine::Length(Vector2(points[i].x - points[i - 1].x, points[i].y - points[i - 1].y));
        // The picture hangs from the upper edge, two units long and 0.85 high. Above and below, the bank fades out over a
        // hair's breadth, which keeps its edges smooth.
        float top = points[i].z;
        for (auto [height, alpha] : {std::pair(-0.03f, 0.f), {0.f, 1.f}, {top, 1.f}, {top + 0.03f, 0.f}}) {
            mesh->Positions.push_back(foot + Vector3(0, height, 0));
            // A bank 0.4 high has 1 - 0.4 / 0.85 = 0.53 at its foot. The limits keep clear of the
            // picture's border.
            mesh->Uvs.push_back({along / 2, std::clamp(1 - (top - height) / 0.85f, 0.02f, 0.98f)});
            mesh->Colors.push_back({1, 1, 1, alpha});
        }
        if (!i) continue;
        // Each point adds four vertices, from below the foot to above the top. Three strips join
        // them to those of the point before.
        int here = int(mesh->Positions.size()) - 4, before = here - 4;
        for (int row = 0; row < 3; row++)
            for (int corner : {before, before + 1, here + 1, before, here + 1, here})
                mesh->Triangles.back().push_back(corner + row);
    }
}
