#include "engine/input/picks.h"
#include "engine/render/renderer.h"

namespace engine {

static int DepthOf(const SceneObject& object) {
    int depth = 0;
    for (auto parent = object.Parent(); parent; parent = parent->Parent()) depth++;
    return depth;
}

bool StandsBefore(const SceneObject& a, const SceneObject& b) {
    const SceneObject* left = &a;
    const SceneObject* right = &b;
    int depthLeft = DepthOf(a), depthRight = DepthOf(b);
    // Go up to the same depth, then to two siblings.
    for (int i = depthRight; i < depthLeft; i++) left = left->Parent().Get();
    for (int i = depthLeft; i < depthRight; i++) right = right->Parent().Get();
    if (left == right) return depthLeft < depthRight;
    while (left->Parent() != right->Parent()) {
        left = left->Parent().Get();
        right = right->Parent().Get();
    }
    return left->SiblingIndex() < right->SiblingIndex();
}

namespace {

// Where something stands in the order of drawing, inside the group that holds it.
struct Place {
    int layer = 0;
    int order = 0;
    float distance = 0;
    const SceneObject* object = nullptr;

    bool IsBelow(const Place& other) const {
        if (layer != other.layer) return layer < other.layer;
        if (order != other.order) return order < other.order;
        if (distance != other.distance) return distance > other.distance;
        return StandsBefore(*object, *other.object);
    }
};

struct Hit {
    Ref<BoxCollider> collider;

    // Its own place comes after those of the groups around it.
    std::vector<Place> places;

    bool IsBelow(const Hit& other) const {
        std::size_t both = std::min(places.size(), other.places.size());
        // The first places that differ decide.
        std::size_t shared = 0;
        while (shared < both && places[shared].object == other.places[shared].object) shared++;
        if (shared < both) return places[shared].IsBelow(other.places[shared]);
        return StandsBefore(collider->Object(), other.collider->Object());
    }
};

// A collider stands where the topmost picture on or below its object is drawn. Without one it stands where the nearest
// picture above it is.
Place DrawnAt(SceneObject& object) {
    Place top{0, 0, object.Position().z, &object};
    auto renderers = object.FindAllBelow<Renderer>();
    if (renderers.empty())
        if (auto above = object.FindAbove<Renderer>()) renderers.push_back(above);
    for (std::size_t i = 0; i < renderers.size(); i++) {
        Renderer& renderer = *renderers[i];
        Place place{Layers->Sorting(renderer.SortingLayer()), renderer.SortingOrder(), renderer.Object().Position().z,
                    &renderer.Object()};
        if (i == 0 || top.IsBelow(place)) top = place;
    }
    top.object = &object;
    return top;
}

// Its own place, and before that those of the groups around it, the outermost first.
std::vector<Place> PlacesOf(SceneObject& object) {
    std::vector<Place> places{DrawnAt(object)};
    for (SceneObject* above = &object; above; above = above->Parent().Get()) {
        auto group = above->Find<SortingGroup>();
        if (!group || !group->Enabled()) continue;
        Place place{Layers->Sorting(group->SortingLayer), group->SortingOrder, above->Position().z, above};
        places.insert(places.begin(), place);
    }
    return places;
}

}

std::vector<Ref<BoxCollider>> CollidersAt(Vector2 worldPoint, LayerMask mask) {
    std::vector<Hit> hits;
    for (auto& collider : FindComponents<BoxCollider>())
        if (collider->Enabled() && (mask >> collider->Object().Layer() & 1) && collider->Contains(worldPoint))
            hits.push_back({collider, PlacesOf(collider->Object())});
    std::ranges::sort(hits, [](const Hit& a, const Hit& b) { return b.IsBelow(a); });
    std::vector<Ref<BoxCollider>> colliders;
    for (auto& hit : hits) colliders.push_back(hit.collider);
    return colliders;
}
}
