/*
 * Paints meshes and joins several into one. MeshView::Paint gathers what all corners share in a
 * MeshLook. Large meshes on a DrawList are offered to StillMesh, which keeps triangles that stay
 * alike from one paint to the next; the rest, and what StillMesh turns down, goes through
 * PaintMesh, which moves the corners into the world each time. StillMesh learns of changed arrays
 * only by the mesh's version. Box and tree are worked out at the first ask and kept.
 */
#include "engine/render/mesh.h"
#include "engine/geometry/space.h"
#include "engine/geometry/triangle_tree.h"
#include "engine/render/camera.h"
#include "engine/render/draw_list.h"
#include <atomic>

namespace engine {

static const Register<Mesh> mesh("Mesh");
static const Register<MeshView> meshView("MeshView");

void Mesh::Describe(Fields& fields) { ENGINE_FIELDS(Positions, Uvs, Colors, Triangles); }

std::uint64_t Mesh::NextVersion() {
    // It never begins anew, so that nobody takes another mesh for the one he knew.
    static std::atomic<std::uint64_t> last = 0;
    // Numbers begin at 1, so the 0 of a new StillMesh matches none of them. The count is atomic,
    // so that two threads don't get the same number.
    return ++last;
}

Bounds Mesh::GetBounds() const {
    // The flag is set by the same step that tests it. While it stays set, new Positions don't
    // change the answer.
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

// The result has one sub-mesh with all triangles in the world. The first pass counts whole meshes,
// the second copies only the corners that the chosen sub-meshes use, so more room may be made for
// positions than is needed.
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
        // Begun anew for each part, as the same corner stands elsewhere under another toWorld.
        places.assign(mesh.Positions.size(), -1);
        // Each corner is copied once, when first met: 4, 5, 6, 4, 6, 7 become 0, 1, 2, 0, 2, 3 in
        // a result that was empty.
        for (int corner : *triangles) {
            auto from = std::size_t(corner);
            if (from < places.size() && places[from] < 0) {
                places[from] = int(merged->Positions.size());
                merged->Positions.push_back(part.toWorld.Point(mesh.Positions[from]));
                merged->Uvs.push_back(from < mesh.Uvs.size() ? mesh.Uvs[from] : Vector2());
                merged->Colors.push_back(from < mesh.Colors.size() ? mesh.Colors[from] : Color());
            }
            // A corner that doesn't exist becomes -1 rather than being left out, so that the
            // threes stay in step; ForTriangles then skips that triangle.
            merged->Triangles[0].push_back(from < places.size() ? places[from] : -1);
        }
    }
    return merged;
}

void MeshView::Describe(Fields& fields) {
    Renderer::Describe(fields);
    fields("Mesh", SharedMesh);
    ENGINE_FIELDS(Materials, Image, Solid);
}

Mesh& MeshView::OwnMesh() {
    // Also true when SharedMesh was set to another mesh since. That one is then copied, so that
    // its other users don't see the changes.
    if (!_own || SharedMesh != _own) {
        _own = SharedMesh ? SharedMesh->Copy() : std::make_shared<Mesh>();
        SharedMesh = _own;
    }
    // Called before the caller writes, so ask again for each round of changes instead of keeping
    // the reference.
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

// How a mesh stands in the world: `first` holds what all its corners have in common.
struct MeshLook {
    Matrix4 toWorld;
    Vertex first;
    Color tint;
    bool operator==(const MeshLook& other) const {
        // Position, u and v of `first` are not compared: MeshView::Paint gives them the same zeros
        // each time.
        return toWorld == other.toWorld && tint == other.tint && first.color == other.first.color &&
               std::ranges::equal(first.values, other.first.values);
    }
};

void MakeVertices(const Mesh& mesh, const MeshLook& look, std::vector<Vertex>& vertices) {
    vertices.clear();
    for (std::size_t i = 0; i < mesh.Positions.size(); i++) {
        // One vertex for each position, in the same order, so that the mesh's corner numbers fit
        // as they are. Without a colour of its own a vertex keeps that of look.first.
        Vertex& vertex = vertices.emplace_back(look.first);
        vertex.position = look.toWorld.Point(mesh.Positions[i]);
        if (i < mesh.Uvs.size()) {
            vertex.u = mesh.Uvs[i].x;
            vertex.v = mesh.Uvs[i].y;
        }
        if (i >= mesh.Colors.size()) continue;
        Color color = mesh.Colors[i], tint = look.tint;
        vertex.color = Packed({color.r * tint.r, color.g * tint.g, color.b * tint.b, color.a * tint.a});
    }
}

// Calls for each triangle whose corners exist.
template <class F> void ForTriangles(const std::vector<int>& corners, std::size_t positions, F call) {
    // One or two corners left over at the end are ignored. Negative corners become huge as
    // std::size_t and fail the test.
    for (std::size_t i = 0; i + 2 < corners.size(); i += 3)
        if (std::all_of(&corners[i], &corners[i] + 3, [&](int corner) { return std::size_t(corner) < positions; }))
            call(&corners[i]);
}

// `materialOf` answers the material of a sub-mesh.
template <class F>
void PaintMesh(Painter& painter, const Mesh& mesh, const MeshLook& look, const Texture* image, F materialOf) {
    auto& [vertices, part, indices] = *Workshop;
    MakeVertices(mesh, look, vertices);

    // The most corners that go into one call.
    constexpr std::size_t most = 65535;
    for (std::size_t sub = 0; sub < mesh.Triangles.size(); sub++) {
        const Material* material = materialOf(sub);
        // Up to 65535 vertices, every index fits 16 bits and the mesh's own numbers serve. Beyond
        // that, corners are copied into `part` and numbered anew.
        bool isSmall = vertices.size() <= most;
        part.clear();
        indices.clear();
        auto send = [&] {
            painter.Triangles(material, image, isSmall ? vertices : part, indices);
            part.clear();
            indices.clear();
        };
        ForTriangles(mesh.Triangles[sub], vertices.size(), [&](const int* corners) {
            for (int corner : {corners[0], corners[1], corners[2]}) {
                indices.push_back(std::uint16_t(isSmall ? std::size_t(corner) : part.size()));
                if (!isSmall) part.push_back(vertices[std::size_t(corner)]);
            }
            // 65535 is 3 times 21845, so a part is full exactly at the end of a triangle.
            if (part.size() == most) send();
        });
        if (!indices.empty()) send();
    }
}
}

// How a view's mesh was painted last, and what the chip keeps once it was painted alike twice.
struct StillMesh {
    std::uint64_t version = 0;
    MeshLook look;

    // One for each sub-mesh.
    std::vector<std::unique_ptr<StillTriangles>> parts;

    void Keep(const Mesh& mesh) {
        std::vector<Vertex> vertices;
        MakeVertices(mesh, look, vertices);
        // Where each corner stands in the present part, counted from 1.
        std::vector<std::uint32_t> places;
        for (auto& triangles : mesh.Triangles) {
            auto& part = *parts.emplace_back(std::make_unique<StillTriangles>());
            places.assign(vertices.size(), 0);
            ForTriangles(triangles, vertices.size(), [&](const int* corners) {
                for (int corner : {corners[0], corners[1], corners[2]}) {
                    auto& place = places[std::size_t(corner)];
                    // Zero means not copied yet. Corners 9, 4, 9 get places 1, 2, 1 and so indices
                    // 0, 1, 0.
                    if (!place) {
                        part.vertices.push_back(vertices[std::size_t(corner)]);
                        place = std::uint32_t(part.vertices.size());
                    }
                    part.indices.push_back(place - 1);
                }
            });
        }
    }

    // False when it must be painted in the usual way.
    template <class F>
    bool Paint(DrawList& list, const Mesh& mesh, const MeshLook& now, const Texture* image, F materialOf) {
        if (version != mesh.Version() || !(look == now)) {
            // A view that changes at every paint ends here each time and never pays for Keep.
            version = mesh.Version();
            look = now;
            parts.clear();
            return false;
        }
        if (parts.empty()) Keep(mesh);
        for (std::size_t sub = 0; sub < parts.size(); sub++)
            if (!list.Triangles(materialOf(sub), image, *parts[sub])) return false;
        return true;
    }
};

void MeshView::Paint(Painter& painter) {
    if (!SharedMesh || _tint.a <= 0) return;
    auto materialOf = [&](std::size_t sub) {
        // Sub-mesh 0 has the renderer's own material and sub-mesh 1 has Materials[0]; those beyond
        // the list fall back to the renderer's.
        return sub && sub <= Materials.size() ? Materials[sub - 1].get() : _material.get();
    };
    MeshLook look{Object().ToWorld(), Corner({}, 0, 0), _tint};
    // Small ones go with others into one draw call.
    constexpr std::size_t large = 250;
    auto* list = SharedMesh->Positions.size() >= large ? dynamic_cast<DrawList*>(&painter) : nullptr;
    if (list) {
        if (!_still) _still = std::make_shared<StillMesh>();
        if (_still->Paint(*list, *SharedMesh, look, Image.get(), materialOf)) return;
    }
    PaintMesh(painter, *SharedMesh, look, Image.get(), materialOf);
}

// `mesh` must be set. All sub-meshes share one material.
void LooseMesh::Paint(Painter& painter) const {
    PaintMesh(painter, *mesh, {toWorld, {}, {}}, nullptr, [&](std::size_t) { return material.get(); });
}
}
