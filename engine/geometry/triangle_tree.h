#pragma once
#include "engine/geometry/space.h"
#include <array>
#include <span>
#include <vector>

namespace engine {

// Triangles in boxes within boxes, so that a ray looks at few of them. It keeps copies and stays as it was made.
class TriangleTree {
public:
    struct Hit {
        // How far along the ray. What lies further away than the value before the search is not found.
        float distance = 0;

        // The numbers of the triangle's corners, and how much each of them counts at the place that was hit.
        std::array<int, 3> corners{};
        std::array<float, 3> shares{};
    };

    // Each list holds three corners for each triangle. Those that name a missing position are left out.
    TriangleTree(std::span<const Vector3> positions, std::span<const std::vector<int>> triangles);

    // Finds the nearest triangle, from either side. Answers false, and leaves the hit alone, when there is none.
    bool Find(const Ray& ray, Hit& hit) const;

private:
    struct Triangle {
        Vector3 start, one, other;
        std::array<int, 3> corners;
        Vector3 Middle() const { return start + (one + other) / 3; }
    };

    // Its first half comes right after it, the second at `second`. A box that isn't divided has `count` triangles.
    struct Box {
        Vector3 low, high;
        int first = 0, count = 0, second = 0;
    };

    void Divide(int first, int end);
    void Look(const Box& box, const Ray& ray, Hit& hit) const;
    static void Look(const Triangle& triangle, const Ray& ray, Hit& hit);

    std::vector<Triangle> _triangles;
    std::vector<Box> _boxes;
};
}
