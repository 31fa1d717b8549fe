/*
 * Measures distances to boxes, wraps indexes, builds a ribbon mesh from points and finds where
 * rays meet spheres and triangles. The functions share no state. RayVsMesh computes where the line
 * crosses a triangle's plane and leaves it to PointInsideTriangle to decide whether that point
 * lies between the corners.
 */
#include "core/util/geometry.h"
#include "engine/render/mesh.h"

namespace CGUtil {

using engine::Dot, engine::Vector2, engine::Vector3;

float DistFromBox(float x, float y, float width, float height, Vector2 center) {
    // With a width of 10 around 0, x = 8 gives 8 - 5 = 3, while x = 2 gives -3, which is raised to
    // 0.
    float dx = std::max(std::abs(x - center.x) - width / 2, 0.f);
    float dy = std::max(std::abs(y - center.y) - height / 2, 0.f);
    return engine::Length(Vector2{dx, dy});
}

int ClampLoop(bool loop, int range, int value) {
    // A list without entries has the range -1.
    if (range < 0) return 0;
    if (!loop) return std::clamp(value, 0, range);
    auto count = std::int64_t(range) + 1;
    // A remainder keeps the sign of the value, so count is added once more: for range 4 and value
    // -1 it is (-1 + 5) % 5 = 4.
    return int((value % count + count) % count);
}

std::shared_ptr<engine::Mesh> GenerateLineMesh(std::span<const Vector3> points, float width, float vscale,
                                               bool closed) {
    int count = int(points.size());
    if (count < 4) return nullptr;
    auto mesh = std::make_shared<engine::Mesh>();
    for (int i = 0; i < count; i++) {
        // At the ends of an open line the point stands in for its missing neighbour, so the
        // direction there comes from a single segment.
        int before = closed ? (i + count - 1) % count : std::max(i - 1, 0);
        int after = closed ? (i + 1) % count : std::min(i + 1, count - 1);
        Vector3 along = engine::Normalized(points[std::size_t(after)] - points[std::size_t(before)]);
        Vector3 side = Vector3(along.z, 0, -along.x) * width;
        mesh->Positions.push_back(points[std::size_t(i)] + side);
        mesh->Positions.push_back(points[std::size_t(i)] - side);
        float v = float(i) / float(count) * vscale;
        mesh->Uvs.push_back({0, v});
        mesh->Uvs.push_back({1, v});
    }
    auto& triangles = mesh->Triangles.emplace_back();
    for (int i = 0; i < (closed ? count : count - 1); i++) {
        // Point i owns the vertices 2i and 2i + 1, one on each side. Two triangles join them to
        // the next pair, and in a closed line the last pair joins pair 0.
        int k = 2 * i, next = 2 * ((i + 1) % count);
        triangles.insert(triangles.end(), {k, k + 1, next, k + 1, next + 1, next});
    }
    return mesh;
}

bool RayIntersectCircle(Vector3 start, Vector3 direction, Vector3 center, float radius, Vector3 (&points)[2]) {
    Vector3 closest = start + direction * Dot(direction, center - start);
    Vector3 off = closest - center;
    // Half the chord, squared: radius 5 with the line passing at distance 3 gives 25 - 9 = 16, so
    // the hits lie 4 to either side of `closest`. A line that just touches counts as a miss and
    // leaves `points` alone.
    float square = radius * radius - Dot(off, off);
    if (!(square > 0)) return false;
    float half = std::sqrt(square);
    points[0] = closest + direction * half;
    points[1] = closest - direction * half;
    return true;
}

bool RayVsMesh(const std::shared_ptr<engine::Mesh>& mesh, Vector3 origin, Vector3 direction, Vector3& hit) {
    hit = {};
    if (!mesh) return false;
    for (auto& corners : mesh->Triangles)
        for (std::size_t i = 0; i + 2 < corners.size(); i += 3) {
            auto corner = [&](std::size_t which) { return mesh->Positions[std::size_t(corners[i + which])]; };
            Vector3 a = corner(0), b = corner(1), c = corner(2);
            Vector3 normal = engine::Normalized(engine::Cross(b - a, c - a));
            float towards = Dot(direction, normal);
            // Skips triangles seen from behind or edge-on, which also keeps the divisor below from
            // being 0.
            if (!(towards < 0)) continue;
            // Height over the plane divided by the speed of approach: 6 above it with towards =
            // -0.5 means 12 along the ray. `hit` is overwritten for each triangle tried, so it
            // only means something when the result is true.
            hit = origin + direction * (Dot(origin - a, normal) / -towards);
            if (PointInsideTriangle(hit, a, b, c)) return true;
        }
    return false;
}

bool PointInsideTriangle(Vector3 p, Vector3 a, Vector3 b, Vector3 c) {
    Vector3 s = c - a, t = b - a, w = p - a;
    float ss = Dot(s, s), st = Dot(s, t), sw = Dot(s, w), tt = Dot(t, t), tw = Dot(t, w);
    float inverse = 1 / (ss * tt - st * st);
    // Here p = a + u * (c - a) + v * (b - a), so both shares must be at least 0 and their sum
    // below 1. The edge from b to c is therefore outside.
    float u = (tt * sw - st * tw) * inverse;
    float v = (ss * tw - st * sw) * inverse;
    return u >= 0 && v >= 0 && u + v < 1;
}
}
