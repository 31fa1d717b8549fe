/*
 * Draws a closed line around a zone and rebuilds its mesh on every update. Init fixes the resting
 * points, from the spline or by casting rays at the tiles. For tiles, each update bends a copy of
 * those points with noise and smooths it, while a spline is drawn as it is. Fade handles both the
 * appearing and the end, and destroys the object after the latter.
 */
#include "world/fog/boundary_mesh.h"
#include "core/constants/layers.h"
#include "core/util/geometry.h"
#include "engine/geometry/spline.h"
#include "engine/render/layers.h"

static const Register<BoundaryMesh> registered("BoundaryMesh");

constexpr int PointCount = 100;

void BoundaryMesh::Init(const WorldTiles& tiles, int zoneID, const engine::Spline* spline) {
    _zoneID = zoneID;
    _isSpline = spline;
    // The spline is read from 0 to 0.99. Its end is left out, as it would repeat the first point
    // of a closed line.
    if (_isSpline)
        for (int i = 0; i < PointCount; i++) _points.push_back(spline->At(float(i) / PointCount));
    else
        GenerateTileBoundaryPoints(tiles);
    Object().SetLayer(engine::Layers->Object(GameConst::UL_WORLD));
    // Over the land, and growing around the middle of the world.
    Object().SetPosition({0, 1, 0});
    // The view must be there before Fade, which sets its alpha at once.
    _view = Object().Add<engine::MeshView>();
    _view->SetSortingLayer(GameConst::SPRITE_LAYER_FOREGROUND);
    _view->SetSharedMaterial(engine::Resources->Load<engine::Material>("Materials/ZoneLine"));
    Fade(0, 1, Ease::OutBack);
}

void BoundaryMesh::Fade(float from, float to, Ease ease) {
    // Only the last tenth of the size is animated: half a share gives 0.95.
    auto size = [](float share) { return 0.9f + 0.1f * share; };
    engine::Schedule->Value(this, size(from), size(to), 0.25f, [this](float scale) { Object().SetLocalScale(scale); })
        .With(ease);
    _view->SetAlpha(from);
    auto fade = engine::Schedule->Value(this, from, to, 0.25f, [this](float alpha) { _view->SetAlpha(alpha); });
    if (to == 0) fade.Then(this, [this] { engine::Destroy(&Object()); });
}

void BoundaryMesh::Close() {
    // A second call is ignored, so the fade out does not start over.
    if (!std::exchange(_isClosing, true)) Fade(1, 0, Ease::InBack);
}

// ---------------------------------------------------------------------- Around the tiles

void BoundaryMesh::GenerateTileBoundaryPoints(const WorldTiles& tiles) {
    // The mean of all tile positions. Both _center and _points are added to and not reset, so this
    // is for one call per object.
    for (auto& tile : tiles) _center = _center + tile->position() / float(tiles.size());
    for (int i = 0; i < PointCount; i++) {
        // Each ray starts 200 away from the centre and looks inwards, 3.6 degrees after the last.
        // Point 25 starts at 90 degrees, which is 200 along x. The tiles have to lie within that
        // distance.
        Vector3 away = engine::AngleAxis(360.f / PointCount * float(i), {0, 1, 0}) * Vector3(0, 0, 200);
        _points.push_back(GetClosestPoint(tiles, _center + away, _center));
    }
}

// The first edge on the way. Where no tile is met, the line goes through the centre.
Vector3 BoundaryMesh::GetClosestPoint(const WorldTiles& tiles, Vector3 start, Vector3 end) const {
    Vector3 nearest = _center, hits[2];
    float least = std::numeric_limits<float>::max();
    for (auto& tile : tiles) {
        Vector3 way = engine::Normalized(end - start);
        if (!CGUtil::RayIntersectCircle(start, way, tile->position(), tile->size / 2, hits)) continue;
        // A circle is met on its near and its far side, so both are compared. For a tile 10 from
        // the centre on the ray, with size 4, the distances from the start are 188 and 192, and
        // 188 wins.
        for (auto& hit : hits) {
            float distance = engine::Distance(hit, start);
            if (distance >= least) continue;
            least = distance;
            nearest = hit;
        }
    }
    return nearest;
}

void BoundaryMesh::AddNoise() {
    constexpr float Spread = 5, Strength = 0.1f;
    _pointsMod.resize(_points.size());
    auto time = float(engine::Time->GameTime()) * 0.125f;
    for (std::size_t i = 0; i < _points.size(); i++) {
        // Neighbours are 0.05 apart in the noise with 100 points, so they move alike.
        float noise = engine::Noise(float(i) * Spread / float(_points.size()), time);
        // Worked out from the resting points, so the changes don't add up over time. Noise of 0
        // gives a factor of 0.95, 0.5 gives 1 and 1 gives 1.05.
        _pointsMod[i] = _center + (_points[i] - _center) * (noise * Strength + 1 - Strength / 2);
    }
}

// Two rounds, in which each point takes on much of the distance of the one before.
void BoundaryMesh::Smooth() {
    int count = int(_pointsMod.size());
    for (int i = 0; i < 2 * count; i++) {
        // The index wraps, so the first point takes the last one as the one before.
        auto &before = _pointsMod[std::size_t((i + count - 1) % count)], &point = _pointsMod[std::size_t(i % count)];
        // The weight stays at 0.95 in the first round and sinks towards 0 in the second, for
        // example 0.475 at i = 150 of 100 points. This lets the smoothing run out gently instead
        // of leaving a step where it stops.
        float weight = i > count ? 0.95f * (1 - float(i - count) / float(count)) : 0.95f;
        // Only the distance from the centre changes, not the direction. With 20 for the point, 10
        // for the one before and a weight of 0.95, it becomes 10.5.
        float radius = engine::Lerp(Distance(point, _center), Distance(before, _center), weight);
        point = _center + engine::Normalized(point - _center) * radius;
    }
}

void BoundaryMesh::UpdateTileBoundaryMesh() {
    if (!_view) return;
    if (!_isSpline) {
        AddNoise();
        Smooth();
    }
    auto& material = _view->SharedMaterial();
    // 2.5 serves where the material has no width of its own.
    float width = material && material->Has("_Width") ? material->Float("_Width") : 2.5f;
    _view->SharedMesh = CGUtil::GenerateLineMesh(_isSpline ? _points : _pointsMod, width, 1, true);
}
