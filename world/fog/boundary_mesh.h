#pragma once
#include "core/engine.h"
#include "engine/render/mesh.h"
#include "world/tiles/world_data_util.h"

namespace engine {
class Spline;
}

// A line of light around a zone, flat over the land: along its spline, or else around the discs of its tiles, where it
// breathes slowly. It fades in, and away when it is closed.
class BoundaryMesh : public Component {
public:
    // The line follows the spline if there is one.
    void Init(const WorldTiles& tiles, int zoneID, const engine::Spline* spline);
    void OnUpdate() override { UpdateTileBoundaryMesh(); }

    void Close();
    int ZoneID() const { return _zoneID; }

    // The points that the line runs through at rest, counted around the centre.
    const std::vector<Vector3>& Points() const { return _points; }

private:
    void GenerateTileBoundaryPoints(const WorldTiles& tiles);
    Vector3 GetClosestPoint(const WorldTiles& tiles, Vector3 start, Vector3 end) const;
    void UpdateTileBoundaryMesh();
    void AddNoise();
    void Smooth();
    void Fade(float from, float to, Ease ease);

    std::vector<Vector3> _points, _pointsMod;
    Vector3 _center;
    bool _isClosing = false, _isSpline = false;
    int _zoneID = 0;
    Ref<engine::MeshView> _view;
};
