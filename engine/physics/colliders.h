#pragma once
#include "engine/geometry/space.h"
#include "engine/render/layers.h"
#include "engine/scene/component.h"
#include <limits>
#include <optional>

namespace engine {

class Collider;
class Mesh;

struct RayHit {
    Ref<Collider> collider;
    float distance = std::numeric_limits<float>::infinity();
    Vector3 point;

    // The texture coordinate there, on a mesh that has some.
    Vector2 uv;
};

// What rays hit: a shape around its object, unseen. It can be switched off.
class Collider : public Component {
public:
    virtual Bounds WorldBounds() const = 0;

    // Whether a ray comes upon it from outside, nearer than the hit so far. Then the distance and uv are the new ones.
    virtual bool IsHit(const Ray& ray, RayHit& hit) const = 0;
};

// A rectangle in its object's plane, or a box if it has a depth.
class BoxCollider : public Collider {
public:
    void Describe(Fields& fields) override;
    Bounds WorldBounds() const override;
    bool IsHit(const Ray& ray, RayHit& hit) const override;

    // Whether a point of the board lies in the rectangle.
    bool Contains(Vector2 worldPoint) const;

    Vector3 Offset;
    Vector3 Size{1, 1, 0};
};

// Stays round: the largest scale of its object counts.
class SphereCollider : public Collider {
public:
    void Describe(Fields& fields) override;
    Bounds WorldBounds() const override;
    bool IsHit(const Ray& ray, RayHit& hit) const override;

    Vector3 Offset;
    float Radius = 0.5f;

private:
    float WorldRadius() const;
};

// Is hit from both sides.
class MeshCollider : public Collider {
public:
    void Describe(Fields& fields) override;
    Bounds WorldBounds() const override;
    bool IsHit(const Ray& ray, RayHit& hit) const override;

    // None means the one that its object shows.
    std::shared_ptr<Mesh> Shape;

private:
    const Mesh* Now() const;
};

constexpr float Endless = std::numeric_limits<float>::infinity();

// The nearest thing that a ray hits.
std::optional<RayHit> FirstHit(const Ray& ray, float length = Endless, LayerMask mask = AllLayers);

// All that it hits, the nearest first, written into a list that the caller keeps.
void ListHits(const Ray& ray, std::vector<RayHit>& hits, float length = Endless, LayerMask mask = AllLayers);
}
