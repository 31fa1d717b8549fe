#pragma once
#include "engine/render/renderer.h"

namespace engine {

// Triangles with texture coordinates and colours. All of it may change every frame: call Changed afterwards.
class Mesh : public Asset {
public:
    std::vector<Vector3> Positions;
    std::vector<Vector2> Uvs;
    std::vector<Color> Colors;
    std::vector<std::vector<int>> Triangles; // one list per sub-mesh
    void Changed();
    Bounds GetBounds() const;
    std::shared_ptr<Mesh> Copy() const;

private:
    mutable Bounds _bounds;
    mutable bool _boundsKnown = false;
};

// Draws a mesh, its own or a shared one. Solid meshes hide each other by depth; sub-meshes beyond the first take Materials.
class MeshView : public Renderer {
public:
    void Describe(Fields& fields) override;
    std::shared_ptr<Mesh> SharedMesh;
    Mesh& OwnMesh(); // copied on first use
    std::vector<std::shared_ptr<Material>> Materials;
    std::shared_ptr<Texture> Image;
    bool Solid = false;
    bool HidesByDepth() const override { return Solid; }
    Bounds WorldBounds() const override;
    void Paint(Painter& painter) override;

private:
    bool _own = false;
};

// A line through points, with width and colour along it.
class LineView : public Renderer {
public:
    void Describe(Fields& fields) override;
    std::vector<Vector3> Points;
    bool WorldSpace = true, Loop = false;
    Curve Width = Curve::Line(0, 0.1f, 1, 0.1f);
    Color EndTint;
    std::shared_ptr<Picture> Image;
    Bounds WorldBounds() const override;
    void Paint(Painter& painter) override;
};

// The trail that a moving object leaves.
class Trail : public Renderer {
public:
    void Describe(Fields& fields) override;
    float Time = 0.5f, MinDistance = 0.05f;
    bool Emitting = true;
    Curve Width = Curve::Line(0, 0.2f, 1, 0);
    Color EndTint{1, 1, 1, 0};
    std::shared_ptr<Picture> Image;
    void Clear();
    void OnLateUpdate() override;
    Bounds WorldBounds() const override;
    void Paint(Painter& painter) override;

private:
    struct Point {
        Vector3 place;
        double born;
    };
    std::vector<Point> _points;
};
}
