#pragma once
#include "engine/render/renderer.h"

namespace engine {

class TriangleTree;

// Triangles with texture coordinates and colours. All of it may change every frame: call Changed afterwards, unless
// MeshView::OwnMesh gave it for that. As a file it is a record: {"Mesh": {"Positions": [[0, 0], [1, 0], [0, 1]],
// "Triangles": [[0, 1, 2]]}}.
class Mesh : public Record {
public:
    void Describe(Fields& fields) override;
    std::vector<Vector3> Positions;

    // The v coordinate grows upwards. Missing ones are 0.
    std::vector<Vector2> Uvs;

    // Missing ones are white.
    std::vector<Color> Colors;

    // One list for each sub-mesh, with three corners for each triangle.
    std::vector<std::vector<int>> Triangles;

    void Changed() {
        _boundsKnown = false;
        _tree = nullptr;
        _version = NextVersion();
    }

    // A number that no other content has had in this run.
    std::uint64_t Version() const { return _version; }

    Bounds GetBounds() const;

    // All its triangles, for rays. It is made when somebody asks for it after a change.
    const TriangleTree& Tree() const;
    std::shared_ptr<Mesh> Copy() const { return std::make_shared<Mesh>(*this); }

private:
    static std::uint64_t NextVersion();
    std::uint64_t _version = NextVersion();
    mutable Bounds _bounds;
    mutable bool _boundsKnown = false;
    mutable std::shared_ptr<const TriangleTree> _tree;
};

// A sub-mesh at a place in the world.
struct MeshPart {
    std::shared_ptr<const Mesh> mesh;
    int subMesh = 0;
    Matrix4 toWorld;
};

// Makes one mesh of many, in world coordinates and with a single sub-mesh, so that they cost one draw call. It shares
// nothing with its parts.
std::shared_ptr<Mesh> Merge(std::span<const MeshPart> parts);

// Draws a mesh, its own or a shared one. Solid meshes hide each other by depth. A large one that stays as it is, where it is,
// is kept on the graphics chip.
class MeshView : public Renderer {
public:
    void Describe(Fields& fields) override;
    std::shared_ptr<Mesh> SharedMesh;

    // The mesh of this view alone, free to be changed. The shared one is copied on first use.
    Mesh& OwnMesh();

    // The materials of the sub-meshes after the first.
    std::vector<std::shared_ptr<Material>> Materials;

    std::shared_ptr<Texture> Image;
    bool Solid = false;
    bool HidesByDepth() const override { return Solid; }
    Bounds WorldBounds() const override;
    void Paint(Painter& painter) override;

private:
    std::shared_ptr<Mesh> _own;
    std::shared_ptr<struct StillMesh> _still;
};
}
