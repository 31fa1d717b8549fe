#pragma once
#include "core/engine.h"
#include "engine/render/mesh.h"
#include <mutex>

struct DrawnGround;

// The shape of the land, as a record. All lengths are units, all places x and z of the world.
class GroundRecord : public engine::Record {
public:
    // Lines that a round brush draws: x, z, and half the width there.
    using Lines = std::vector<std::vector<Vector3>>;

    // A bank along a line, seen from its lower side: x, z and the height at each point. Its material holds the picture
    // that repeats along it.
    struct Ledge {
        std::vector<Vector3> Line;
        std::shared_ptr<engine::Material> Material;
        void Describe(Fields& fields);
    };

    engine::Rect Area{-30, -40, 60, 50};
    Lines Paths, Water;

    // The land that is in bloom from the start. All else is dry.
    Lines Restored;

    // The land of each side, which has colours of its own.
    Lines Savannah, Rainforest, Jungle, Pines;

    // Gentle slopes: x, z, the radius and the height in the middle.
    std::vector<engine::Vector4> Hills;

    std::vector<Ledge> Ledges;
    void Describe(Fields& fields) override;

    float HeightAt(Vector3 place) const;

    // Who asks first draws it, which takes a while. This can be asked on any thread.
    const DrawnGround& Drawn() const;

private:
    mutable std::once_flag _isDrawn;
    mutable std::shared_ptr<const DrawnGround> _drawn;
};

// What lies on the land and how high it is, as numbers. A copy can be asked on any thread.
struct GroundShapes {
    // What the colours of the texture hold: how many units a place lies inside, up to 1 to either side.
    enum Shape { Way, Stream, Bloom };

    std::shared_ptr<const GroundRecord> land;

    // Row by row, with a byte for each shape and one that is full.
    int width = 0, height = 0;
    std::vector<std::uint8_t> texels;

    float HeightAt(Vector3 place) const { return land ? land->HeightAt(place) : 0; }
    float DistanceInside(Vector3 place, Shape shape) const;

    // Adds strokes to what is there already.
    void Draw(const engine::Rect& area, Vector3 from, Vector3 to, Shape shape);
    void Draw(const engine::Rect& area, const GroundRecord::Lines& lines, Shape shape);
};

// A land as it is at first. All that show it share its mesh.
struct DrawnGround {
    explicit DrawnGround(const GroundRecord& land);
    GroundShapes shapes;
    std::shared_ptr<engine::Mesh> mesh = std::make_shared<engine::Mesh>();

private:
    void BuildMesh(const GroundRecord& land);
    void BuildLedge(const GroundRecord& land, const GroundRecord::Ledge& ledge);
};

// How far a place lies inside a stroke of a round brush between two points: x, z and the brush's radius there.
float InsideStroke(Vector2 place, Vector3 from, Vector3 to);

// The land that everything in the world stands on: one mesh with one material, and the ledges. The shader "Ground" draws
// paths, water and the border of the restored land from a texture of distances, so their edges are sharp from every
// height.
class Ground : public engine::MeshView {
public:
    std::shared_ptr<GroundRecord> Land;
    void Describe(Fields& fields) override;

    // How high the land is there.
    float HeightAt(Vector3 place) const { return _shapes.HeightAt(place); }

    // The land around a place that was mended comes into bloom. For a growing one call it again with larger radii.
    void Restore(Vector3 place, float radius);

    // Whether the land there is in bloom, and whether there is water, or some nearer than the margin, which is 1 at most.
    bool IsRestored(Vector3 place) const { return _shapes.DistanceInside(place, Shapes::Bloom) > 0; }
    bool IsWater(Vector3 place, float margin = 0) const {
        return _shapes.DistanceInside(place, Shapes::Stream) > -margin;
    }

    using Shapes = GroundShapes;
    const Shapes& PresentShapes() const { return _shapes; }

    void OnCreated() override;
    void OnLateUpdate() override;
    void Paint(engine::Painter& painter) override;

private:
    void ShowLightmap();
    void ShowShapes();
    Shapes _shapes;

    // Whether more is in bloom than the picture shows.
    bool _hasNewBloom = false;
};
