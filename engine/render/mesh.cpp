#include "engine/render/mesh.h"
#include "engine/geometry/space.h"
#include "engine/geometry/triangle_tree.h"
#include "engine/render/camera.h"

namespace engine {

static const Register<Mesh> mesh("Mesh");
static const Register<MeshView> meshView("MeshView");

void Mesh::Describe(Fields& fields) {
    fields("Positions", Positions);
    fields("Uvs", Uvs);
    fields("Colors", Colors);
    fields("Triangles", Triangles);
}

Bounds Mesh::GetBounds() const {
    if (std::exchange(_boundsKnown, true)) return _bounds;
    Vector3 low = Positions.empty() ? Vector3() : Positions[0], high = low;
    for (Vector3 place : Positions) {
        low = {std::min(low.x, place.x), std::min(low.y, place.y), std::min(low.z, place.z)};
        high = {std::max(high.x, place.x), std::max(high.y, place.y), std::max(high.z, place.z)};
    }
    _bounds = {(low + high) / 2, high - low};
    return _bounds;
}

const TriangleTree& Mesh::Tree() const {
    if (!_tree) _tree = std::make_shared<TriangleTree>(Positions, Triangles);
    return *_tree;
}

// The triangles of a part, or null.
static const std::vector<int>* TrianglesOf(const MeshPart& part) {
    bool isThere = part.mesh && part.subMesh >= 0 && std::size_t(part.subMesh) < part.mesh->Triangles.size();
    return isThere ? &part.mesh->Triangles[std::size_t(part.subMesh)] : nullptr;
}

std::shared_ptr<Mesh> Merge(std::span<const MeshPart> parts) {
    auto merged = std::make_shared<Mesh>();
    merged->Triangles.resize(1);
    // Room is made at once: growing would take twenty times as long as the work itself.
    std::size_t positions = 0, corners = 0;
    for (auto& part : parts) {
        auto* triangles = TrianglesOf(part);
        positions += triangles ? part.mesh->Positions.size() : 0;
        corners += triangles ? triangles->size() : 0;
    }
    merged->Positions.reserve(positions);
    merged->Uvs.reserve(positions);
    merged->Colors.reserve(positions);
    merged->Triangles[0].reserve(corners);

    // Where the corners of the present part stand in the merged mesh; -1 for those that its sub-mesh doesn't use.
    std::vector<int> places;
    for (auto& part : parts) {
        auto* triangles = TrianglesOf(part);
        if (!triangles) continue;
        const Mesh& mesh = *part.mesh;
        places.assign(mesh.Positions.size(), -1);
        for (int corner : *triangles) {
            auto from = std::size_t(corner);
            if (from < places.size() && places[from] < 0) {
                places[from] = int(merged->Positions.size());
                merged->Positions.push_back(part.toWorld.Point(mesh.Positions[from]));
                merged->Uvs.push_back(from < mesh.Uvs.size() ? mesh.Uvs[from] : Vector2());
                merged->Colors.push_back(from < mesh.Colors.size() ? mesh.Colors[from] : Color());
            }
            merged->Triangles[0].push_back(from < places.size() ? places[from] : -1);
        }
    }
    return merged;
}

void MeshView::Describe(Fields& fields) {
    Renderer::Describe(fields);
    fields("Mesh", SharedMesh);
    fields("Materials", Materials);
    fields("Image", Image);
    fields("Solid", Solid);
}

Mesh& MeshView::OwnMesh() {
    if (!_own || SharedMesh != _own) {
        _own = SharedMesh ? SharedMesh->Copy() : std::make_shared<Mesh>();
        SharedMesh = _own;
    }
    _own->Changed();
    return *_own;
}

Bounds MeshView::WorldBounds() const {
    if (!SharedMesh) return {Object().Position(), {}};
    return Moved(Object().ToWorld(), SharedMesh->GetBounds());
}

namespace {
// Kept, so that painting allocates nothing.
struct MeshWorkshop {
    std::vector<Vertex> vertices, part;
    std::vector<std::uint16_t> indices;
};
constinit Global<MeshWorkshop> Workshop;

// The first corner holds what all have in common. `materialOf` answers the material of a sub-mesh.
template <class F> void PaintMesh(Painter& painter, const Mesh& mesh, const Matrix4& toWorld, const Vertex& first,
                                  Color tint, const Texture* image, F materialOf) {
    auto& [vertices, part, indices] = *Workshop;
    vertices.clear();
    for (std::size_t i = 0; i < mesh.Positions.size(); i++) {
        Vertex& vertex = vertices.emplace_back(first);
        vertex.position = toWorld.Point(mesh.Positions[i]);
        if (i < mesh.Uvs.size()) {
            vertex.u = mesh.Uvs[i].x;
            vertex.v = mesh.Uvs[i].y;
        }
        if (i >= mesh.Colors.size()) continue;
        Color color = mesh.Colors[i];
        vertex.color = Packed({color.r * tint.r, color.g * tint.g, color.b * tint.b, color.a * tint.a});
    }

    // The most corners that go into one call.
    constexpr std::size_t most = 65535;
    for (std::size_t sub = 0; sub < mesh.Triangles.size(); sub++) {
        const auto& corners = mesh.Triangles[sub];
        const Material* material = materialOf(sub);
        bool isSmall = vertices.size() <= most;
        part.clear();
        indices.clear();
        auto send = [&] {
            painter.Triangles(material, image, isSmall ? vertices : part, indices);
            part.clear();
            indices.clear();
        };
        for (std::size_t i = 0; i + 2 < corners.size(); i += 3) {
            if (std::any_of(&corners[i], &corners[i] + 3,
                            [&](int corner) { return std::size_t(corner) >= vertices.size(); }))
                continue;
            for (int corner : {corners[i], corners[i + 1], corners[i + 2]}) {
                indices.push_back(std::uint16_t(isSmall ? std::size_t(corner) : part.size()));
                if (!isSmall) part.push_back(vertices[std::size_t(corner)]);
            }
            if (part.size() == most) send();
        }
        if (!indices.empty()) send();
    }
}
}

void MeshView::Paint(Painter& painter) {
    if (!SharedMesh || _tint.a <= 0) return;
    PaintMesh(painter, *SharedMesh, Object().ToWorld(), Corner({}, 0, 0), _tint, Image.get(), [&](std::size_t sub) {
        return sub && sub <= Materials.size() ? Materials[sub - 1].get() : _material.get();
    });
}

void LooseMesh::Paint(Painter& painter) const {
    PaintMesh(painter, *mesh, toWorld, {}, {}, nullptr, [&](std::size_t) { return material.get(); });
}
}
