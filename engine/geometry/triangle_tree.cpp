/*
 * Finds the nearest triangle on a ray without testing them all. The constructor copies the usable
 * triangles and divides them into boxes, reordering them so that each box covers one unbroken
 * range. A search goes down from the first box, nearer half first, and shares one hit among all
 * its calls. Its distance only shrinks, so each find rules out more boxes.
 */
#include "engine/geometry/triangle_tree.h"

namespace engine {

TriangleTree::TriangleTree(std::span<const Vector3> positions, std::span<const std::vector<int>> triangles) {
    // A negative number becomes a huge one in the cast, so one comparison refuses both ends.
    auto isThere = [&](int corner) { return std::size_t(corner) < positions.size(); };
    for (auto& corners : triangles)
        for (std::size_t i = 0; i + 2 < corners.size(); i += 3) {
            std::array<int, 3> three{corners[i], corners[i + 1], corners[i + 2]};
            if (!std::ranges::all_of(three, isThere)) continue;
            Vector3 start = positions[std::size_t(three[0])];
            _triangles.push_back(
                {start, positions[std::size_t(three[1])] - start, positions[std::size_t(three[2])] - start, three});
        }
    if (!_triangles.empty()) Divide(0, int(_triangles.size()));
}

// Adds the box of some triangles and, unless they are few, those of their two halves.
void TriangleTree::Divide(int first, int end) {
    Vector3 low = _triangles[std::size_t(first)].start, high = low;
    for (int i = first; i < end; i++) {
        const Triangle& triangle = _triangles[std::size_t(i)];
        for (Vector3 corner : {triangle.start, triangle.start + triangle.one, triangle.start + triangle.other}) {
            low = {std::min(low.x, corner.x), std::min(low.y, corner.y), std::min(low.z, corner.z)};
            high = {std::max(high.x, corner.x), std::max(high.y, corner.y), std::max(high.z, corner.z)};
        }
    }
    std::size_t own = _boxes.size();
    _boxes.push_back({low, high, first, end - first, 0});
    constexpr int few = 4;
    if (end - first <= few) return;

    // Along its longest side.
    Vector3 size = high - low;
    float Vector3::*axis = size.x >= size.y ? &Vector3::x : &Vector3::y;
    if (size.z > size.*axis) axis = &Vector3::z;
    int middle = (first + end) / 2;
    // Only the middle has to be in its place: the smaller ones come before it, the others after.
    // Splitting by number and not by position keeps the halves equal to within one, even if all
    // middles coincide.
    std::ranges::nth_element(_triangles.begin() + first, _triangles.begin() + middle, _triangles.begin() + end, {},
                             [&](const Triangle& triangle) { return triangle.Middle().*axis; });
    Divide(first, middle);
    // Reached by index, as the call before may have moved the boxes in memory. A count of 0 marks
    // a divided box. With 10 triangles the first half fills boxes 1 to 3, so `second` becomes 4.
    _boxes[own].count = 0;
    _boxes[own].second = int(_boxes.size());
    Divide(middle, end);
}

bool TriangleTree::Find(const Ray& ray, Hit& hit) const {
    float farthest = hit.distance;
    if (!_boxes.empty() && DistanceTo(ray, _boxes[0].low, _boxes[0].high) < farthest) Look(_boxes[0], ray, hit);
    return hit.distance < farthest;
}

void TriangleTree::Look(const Box& box, const Ray& ray, Hit& hit) const {
    for (int i = 0; i < box.count; i++) Look(_triangles[std::size_t(box.first + i)], ray, hit);
    if (box.count) return;
    const Box* near = &box + 1;
    const Box* far = &_boxes[std::size_t(box.second)];
    float toNear = DistanceTo(ray, near->low, near->high), toFar = DistanceTo(ray, far->low, far->high);
    if (toFar < toNear) {
        std::swap(near, far);
        std::swap(toNear, toFar);
    }
    // What was found in the nearer half often spares the other.
    if (toNear < hit.distance) Look(*near, ray, hit);
    // Asked only now, since the nearer half may have shortened the distance. A missed box is
    // infinitely far and fails this test too.
    if (toFar < hit.distance) Look(*far, ray, hit);
}

// The Möller-Trumbore test: solves for the distance and the shares of two corners at once; the
// first corner gets what remains up to 1.
void TriangleTree::Look(const Triangle& triangle, const Ray& ray, Hit& hit) {
    Vector3 across = Cross(ray.direction, triangle.other);
    float slant = Dot(triangle.one, across);
    // The ray runs parallel to the triangle, or the triangle has no area. Either sign is accepted,
    // which is why both sides can be hit.
    if (slant == 0) return;
    Vector3 way = ray.origin - triangle.start;
    Vector3 turned = Cross(way, triangle.one);
    float one = Dot(way, across) / slant, other = Dot(ray.direction, turned) / slant;
    // No ray slips through between two neighbours.
    constexpr float rim = 1e-5f;
    // Written as a negation so that NaN is refused as well.
    if (!(one >= -rim && other >= -rim && one + other <= 1 + rim)) return;
    float distance = Dot(triangle.other, turned) / slant;
    if (distance >= 0 && distance < hit.distance) hit = {distance, triangle.corners, {1 - one - other, one, other}};
}
}
