/*
 * Keeps the camera's height limits and the polygon of land it may look at, and ends steps that
 * would cross an edge. The heights come from the world's data and the corners from the child
 * objects, both read once on creation. BoundaryTest depends on the order of the corners, as that
 * tells which side is inside.
 */
#include "ui/camera/world_camera_bounds.h"
#include "app/config/world/world_config.h"
#include "app/config/world/world_data.h"
#include "app/game/game_manager.h"

static const Register<WorldCameraBounds> registered("WorldCameraBounds");

void WorldCameraBounds::OnCreated() {
    if (auto data = GameManager->WorldEntry().DataRef) {
        minHeight = data->MinHeight;
        maxHeight = data->MaxHeight;
    }
    SetUpBoundary();
}

void WorldCameraBounds::SetUpBoundary() {
    for (auto& node : Object().Children()) _polygon.push_back({node->Position().x, node->Position().z});
    if (_polygon.empty()) return;
    auto [left, right] = std::ranges::minmax(_polygon, {}, &Vector2::x);
    auto [low, high] = std::ranges::minmax(_polygon, {}, &Vector2::y);
    _width = right.x - left.x;
    _height = high.y - low.y;
    _center = Vector2(left.x + right.x, low.y + high.y) * 0.5f;
}

// Where two segments cross. Parallel ones never do.
static std::optional<Vector2> GetIntersectionPoint(Vector2 start1, Vector2 end1, Vector2 start2, Vector2 end2) {
    Vector2 way1 = end1 - start1, way2 = end2 - start2, between = start2 - start1;
    float spread = way1.x * way2.y - way1.y * way2.x;
    if (spread == 0) return {};
    // Cross products give how far along each segment the crossing lies. From (0, 0) to (4, 0)
    // against (1, -1) to (1, 3), spread is 16 and both shares are 4 / 16 = 0.25, so they meet at
    // (1, 0).
    float share1 = (between.x * way2.y - between.y * way2.x) / spread;
    float share2 = (between.x * way1.y - between.y * way1.x) / spread;
    if (share1 < 0 || share1 > 1 || share2 < 0 || share2 > 1) return {};
    return start1 + way1 * share1;
}

std::optional<Vector2> WorldCameraBounds::BoundaryTest(Vector2 end, Vector2 begin, int& hits) const {
    // Who stands on an edge is still inside, and who slides along one stays off it.
    constexpr float pullBack = 0.01f, push = 0.1f;
    // The cosine of the angle to the middle.
    constexpr float homeward = 0.75f;

    hits = 0;
    begin = begin - Normalized(end - begin) * pullBack;
    std::size_t count = _polygon.size();
    auto corner = [&](std::size_t index) { return _polygon[index % count]; };
    for (std::size_t i = 0; i < count; i++) {
        // Adding count keeps the unsigned index from wrapping below zero at the first corner.
        std::size_t before = i + count - 1;
        Vector2 from = corner(i), to = corner(before);
        if (!GetIntersectionPoint(begin, end, from, to)) continue;
        // Who was taken outside comes back in.
        if (Dot(Normalized(end - begin), Normalized(_center - end)) > homeward) return {};
        hits = 1;
        // The edge is walked against the clockwise order, so inside lies to its left: along (1, 0)
        // gives inward (0, 0.1).
        Vector2 along = Normalized(to - from), inward = Vector2(-along.y, along.x) * push;
        // The end is dropped onto the edge's line: for an edge from (0, 0) along x, the end (3,
        // -2) becomes (3, 0.1).
        Vector2 target = from + along * Dot(end - from, along) + inward;
        // If the slide crosses one of the two neighbouring edges, it has reached a corner and ends
        // there.
        auto stop = GetIntersectionPoint(begin, target, corner(before + count - 1), to);
        if (!stop) stop = GetIntersectionPoint(begin, target, from, corner(i + 1));
        if (!stop) return target;
        hits = 2;
        return *stop + inward;
    }
    return {};
}
