/*
 * Finds where rays meet boxes, spheres and meshes. FirstHit and ListHits go through the colliders
 * that ForHittable lets pass and ask each one's IsHit. The distance in the RayHit is both input
 * and output: it is the limit that a new hit must stay below, and then the distance found. The
 * shapes fill in only distance and uv, while the two functions add the collider and the point.
 */
#include "engine/physics/colliders.h"
#include "engine/geometry/triangle_tree.h"
#include "engine/render/mesh.h"
#include "engine/scene/world.h"

namespace engine {

static const Register<BoxCollider> boxCollider("BoxCollider");
static const Register<SphereCollider> sphereCollider("SphereCollider");
static const Register<MeshCollider> meshCollider("MeshCollider");

static Vector3 Absolute(Vector3 v) { return {std::abs(v.x), std::abs(v.y), std::abs(v.z)}; }

// ---- Box

void BoxCollider::Describe(Fields& fields) { ENGINE_FIELDS(Offset, Size); }

Bounds BoxCollider::WorldBounds() const { return Moved(Object().ToWorld(), {Offset, Absolute(Size)}); }

bool BoxCollider::IsHit(const Ray& ray, RayHit& hit) const {
    Vector3 half = Absolute(Scaled(Size, Object().WorldScale())) / 2;
    // One side may be 0. With two there is nothing left to hit.
    if ((half.x == 0) + (half.y == 0) + (half.z == 0) > 1) return false;
    // The ray is only moved and turned, not scaled, so its distances stay those of the world. The
    // scale is already in `half`.
    Quaternion back = Inverse(Object().Rotation());
    Ray inside{back * (ray.origin - Object().ToWorld(Offset)), back * ray.direction};
    float distance = DistanceTo(inside, -half, half);
    if (distance < 0 || distance >= hit.distance) return false;
    hit.distance = distance;
    hit.uv = {};
    return true;
}

bool BoxCollider::Contains(Vector2 worldPoint) const {
    Vector3 scale = Object().WorldScale();
    // A scale of 0 can't be undone, so there would be no local point.
    if (scale.x == 0 || scale.y == 0) return false;
    // The point gets the object's own depth, and the local z is then ignored. With an Offset.x of
    // 1 and a Size.x of 2, local x from 0 to 2 lies inside, edges included.
    Vector3 point = Object().ToLocal({worldPoint.x, worldPoint.y, Object().Position().z}) - Offset;
    return std::abs(point.x) <= std::abs(Size.x) / 2 && std::abs(point.y) <= std::abs(Size.y) / 2;
}

// ---- Sphere

void SphereCollider::Describe(Fields& fields) { ENGINE_FIELDS(Offset, Radius); }

float SphereCollider::WorldRadius() const {
    Vector3 scale = Absolute(Object().WorldScale());
    return std::abs(Radius) * std::max({scale.x, scale.y, scale.z});
}

Bounds SphereCollider::WorldBounds() const {
    // Bounds take the whole size, not half of it.
    float size = 2 * WorldRadius();
    return {Object().ToWorld(Offset), {size, size, size}};
}

bool SphereCollider::IsHit(const Ray& ray, RayHit& hit) const {
    float radius = WorldRadius();
    Vector3 way = Object().ToWorld(Offset) - ray.origin;
    // The ray passes the middle after `along`, and from there the surface is `back` behind.
    float along = Dot(way, ray.direction);
    // This needs a direction of length 1. With a radius of 1, a middle 5 ahead and the ray passing
    // 0.6 beside it, `back` is 0.8 and the hit lies at 4.2.
    float beside = Length(way - ray.direction * along);
    if (radius == 0 || beside > radius) return false;
    float back = std::sqrt(radius * radius - beside * beside);
    // If `along` is less than `back`, the ray begins inside the sphere or has it behind, and
    // neither is a hit.
    if (along < back || along - back >= hit.distance) return false;
    hit.distance = along - back;
    hit.uv = {};
    return true;
}

// ---- Mesh

void MeshCollider::Describe(Fields& fields) { fields("Mesh", Shape); }

const Mesh* MeshCollider::Now() const {
    if (Shape) return Shape.get();
    auto view = Object().Find<MeshView>();
    return view ? view->SharedMesh.get() : nullptr;
}

Bounds MeshCollider::WorldBounds() const {
    const Mesh* mesh = Now();
    return Moved(Object().ToWorld(), mesh ? mesh->GetBounds() : Bounds());
}

bool MeshCollider::IsHit(const Ray& ray, RayHit& hit) const {
    const Mesh* mesh = Now();
    Vector3 scale = Object().WorldScale();
    // With a scale of 0 on any axis the matrix below has no inverse.
    if (!mesh || scale.x == 0 || scale.y == 0 || scale.z == 0) return false;
    // The direction isn't made 1 long again, so distances stay those of the world.
    Matrix4 toLocal = Inverse(Object().ToWorld());
    // The search starts with the distance so far as its limit. At scale 2 both the way and the
    // direction are halved inside the mesh, so the limit needs no conversion.
    TriangleTree::Hit found{hit.distance, {}, {}};
    if (!mesh->Tree().Find({toLocal.Point(ray.origin), toLocal.Direction(ray.direction)}, found)) return false;
    hit.distance = found.distance;
    hit.uv = {};
    // Blends the corners' coordinates by their shares: u of 0, 1 and 1 with shares 0.5, 0.25 and
    // 0.25 gives 0.5. A corner without a coordinate adds nothing.
    for (std::size_t i = 0; i < 3; i++)
        if (std::size_t(found.corners[i]) < mesh->Uvs.size())
            hit.uv += mesh->Uvs[std::size_t(found.corners[i])] * found.shares[i];
    return true;
}

// ---- Rays

// Calls for each collider that is there for a layer mask.
template <class F> static void ForHittable(LayerMask mask, F call) {
    ForAll<Collider>([&](Collider& collider) {
        // Bit n of the mask stands for layer n: a mask of 8 lets only layer 3 pass.
        if (collider.ActiveAndEnabled() && !collider.Doomed() && (mask >> collider.Object().Layer() & 1))
            call(collider);
    });
}

std::optional<RayHit> FirstHit(const Ray& ray, float length, LayerMask mask) {
    RayHit hit;
    // The length is the first limit, so something exactly that far away is no longer hit.
    hit.distance = length;
    ForHittable(mask, [&](Collider& collider) {
        // One hit goes through all colliders, and each success lowers the limit for the rest. So
        // the last to succeed is the nearest, and IsHit must leave the hit alone when it answers
        // false.
        if (collider.IsHit(ray, hit)) hit.collider = &collider;
    });
    if (!hit.collider) return {};
    hit.point = ray.At(hit.distance);
    return hit;
}

void ListHits(const Ray& ray, std::vector<RayHit>& hits, float length, LayerMask mask) {
    hits.clear();
    ForHittable(mask, [&](Collider& collider) {
        // Each collider gets a fresh hit with the full length, so that a near one doesn't hide
        // those behind it.
        RayHit hit{&collider, length, {}, {}};
        if (!collider.IsHit(ray, hit)) return;
        hit.point = ray.At(hit.distance);
        // At the same distance the earlier object comes first.
        auto behind = std::ranges::find_if(hits, [&](const RayHit& other) {
            return std::pair(other.distance, other.collider->Object().Id()) >
                   std::pair(hit.distance, collider.Object().Id());
        });
        // The list stays sorted after each insertion: a hit at 3 goes between those at 2 and 5.
        hits.insert(behind, hit);
    });
}
}
