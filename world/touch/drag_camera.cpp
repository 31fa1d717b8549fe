/*
 * Moves the camera by keeping a place of the land under a point of the screen. OnUpdate picks that
 * place when a finger lands, or under the mouse when the wheel turns, then lets Zoom change the
 * distance, Bring shift the camera until the place is back under the point, and StayInArea pull it
 * inside the limits. The order matters, because each step works from the position that the one
 * before has set.
 */
#include "world/touch/drag_camera.h"
#include "engine/input/input.h"
#include "engine/physics/colliders.h"
#include "engine/ui/pointer.h"
#include "world/scenery/ground.h"

static const Register<DragCamera> registered("DragCamera");

// Where a ray comes down to a height.
static std::optional<Vector3> AtHeight(const engine::Ray& ray, float height) {
    // A level or rising ray never comes down, and a level one would divide by zero. From a height
    // of 10 with a direction of -0.5, the ground is 20 along the ray.
    if (ray.direction.y >= 0) return {};
    return ray.At((height - ray.origin.y) / ray.direction.y);
}

void DragCamera::Describe(Fields& fields) { ENGINE_FIELDS(Nearest, Farthest, Area); }

void DragCamera::OnStart() { _camera = Object().Find<engine::Camera>(); }

void DragCamera::OnUpdate() {
    if (!_camera) return;
    auto& touches = engine::Input->Touches();
    bool isDown = !touches.empty();
    Vector2 point = isDown ? touches[0].position : engine::Input->MousePosition();
    // The place is picked only when a finger lands or changes. Picking it anew in each frame would
    // always give the land already under the finger, and nothing would move.
    if (!isDown || touches[0].finger != _finger || touches[0].phase == engine::TouchPhase::Began) {
        _finger = isDown ? touches[0].finger : -1;
        bool isOnLand = isDown && !engine::Pointer->IsOverInterface(_finger);
        _held = isOnLand ? LandAt(point) : std::nullopt;
    }
    float steps = engine::Input->MouseWheel();
    auto place = _held;
    if (steps != 0 && !engine::Pointer->IsOverInterface()) {
        // This must be read before Zoom moves the camera, so that Bring can put the same place
        // back under the mouse. It stays local and is not held for later frames.
        if (!place) place = LandAt(point);
        Zoom(steps);
    }
    if (!place) return;
    Bring(*place, point);
    StayInArea();
}

std::optional<Vector3> DragCamera::LandAt(Vector2 point) const {
    engine::Ray ray = _camera->ScreenToRay(point);
    auto ground = engine::FindComponent<Ground>();
    auto collider = ground ? ground->Object().Find<engine::MeshCollider>() : nullptr;
    engine::RayHit hit;
    if (collider && collider->IsHit(ray, hit)) return ray.At(hit.distance);
    // Without a ground collider, or where the ray misses it, the land is taken as flat at height
    // 0.
    return AtHeight(ray, 0);
}

// Each step is a tenth of the way.
void DragCamera::Zoom(float steps) {
    Vector3 ahead = Object().Rotation() * Vector3(0, 0, 1);
    if (ahead.y >= 0) return;
    // The distance runs along the view down to height 0. At a height of 10 with ahead.y at -0.5 it
    // is 20; one step makes it 18, so the camera goes 2 forward.
    float distance = Object().Position().y / -ahead.y;
    float wanted = std::clamp(distance * std::pow(0.9f, steps), Nearest, Farthest);
    Object().SetPosition(Object().Position() + ahead * (distance - wanted));
}

void DragCamera::Bring(Vector3 place, Vector2 point) {
    // The ray is cut at the place's own height, so hills stay under the finger too, and the shift
    // leaves the camera's height unchanged.
    auto below = AtHeight(_camera->ScreenToRay(point), place.y);
    if (below) Object().SetPosition(Object().Position() + place - *below);
}

void DragCamera::StayInArea() {
    // The land at some heights of the screen, from 0 below to 1 above.
    auto depthAt = [&](float height) {
        auto place = AtHeight(_camera->ViewportToRay({0.5f, height}), 0);
        return place ? place->z : -engine::Endless;
    };
    // The fog takes the upper third of the screen at most.
    constexpr float fog = 0.7f;
    Vector3 position = Object().Position();
    position.z += std::max(Area.y - depthAt(fog), 0.f);
    // depthAt still measures from the unmoved camera, so the shift made just above is subtracted.
    // This limit comes second and therefore wins if both cannot be met.
    position.z += std::min(Area.y + Area.height - depthAt(0) - (position.z - Object().Position().z), 0.f);

    // It sees most of the width where the land is furthest away.
    float far = std::max(depthAt(1) + position.z - Object().Position().z, Area.y);
    Vector3 ahead = Object().Rotation() * Vector3(0, 0, 1);
    float half = _camera->HalfView(Dot(Vector3(0, -position.y, far - position.z), ahead)).x;
    // With a width of 58 and a half view of 20, the camera may stray 9 from the middle. If the
    // view is wider than the area, room is 0 and the camera stays centred.
    float room = std::max(Area.width / 2 - half, 0.f), middle = Area.x + Area.width / 2;
    position.x = std::clamp(position.x, middle - room, middle + room);
    Object().SetPosition(position);
}
