#include "engine/render/mesh.h"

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
    Bounds bounds = SharedMesh->GetBounds();
    const Matrix4& toWorld = Object().ToWorld();
    const float* m = toWorld.m;
    auto extent = [&](int axis) {
        return std::abs(m[axis]) * bounds.size.x + std::abs(m[4 + axis]) * bounds.size.y +
               std::abs(m[8 + axis]) * bounds.size.z;
    };
    return {toWorld.Point(bounds.center), {extent(0), extent(1), extent(2)}};
}

namespace {
// Kept, so that painting allocates nothing.
struct MeshWorkshop {
    std::vector<Vertex> vertices, part;
    std::vector<std::uint16_t> indices;
};
constinit Global<MeshWorkshop> Workshop;
}

void MeshView::Paint(Painter& painter) {
    if (!SharedMesh || _tint.a <= 0) return;
    const Mesh& mesh = *SharedMesh;
    const Matrix4& toWorld = Object().ToWorld();
    auto& [vertices, part, indices] = *Workshop;
    vertices.clear();
    for (std::size_t i = 0; i < mesh.Positions.size(); i++) {
        Vector2 uv = i < mesh.Uvs.size() ? mesh.Uvs[i] : Vector2();
        Vertex& vertex = vertices.emplace_back(Corner(toWorld.Point(mesh.Positions[i]), uv.x, uv.y));
        if (i >= mesh.Colors.size()) continue;
        Color color = mesh.Colors[i];
        vertex.color = Packed({color.r * _tint.r, color.g * _tint.g, color.b * _tint.b, color.a * _tint.a});
    }

    // The most corners that go into one call.
    constexpr std::size_t most = 65535;
    for (std::size_t sub = 0; sub < mesh.Triangles.size(); sub++) {
        const auto& corners = mesh.Triangles[sub];
        const Material* material = sub && sub <= Materials.size() ? Materials[sub - 1].get() : _material.get();
        bool isSmall = vertices.size() <= most;
        part.clear();
        indices.clear();
        auto send = [&] {
            painter.Triangles(material, Image.get(), isSmall ? vertices : part, indices);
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
