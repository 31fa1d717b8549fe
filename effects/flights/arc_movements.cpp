/*
 * Each flight is one tween from 0 to 1 that works out the place from its share alone; only z is
 * read back from the object. A wave that is at rest at both ends bends the path.
 */
#include "effects/flights/arc_movements.h"
#include "engine/scene/object.h"
#include <cmath>
#include <numbers>

using engine::Ref, engine::SceneObject, engine::Tween, engine::Vector3;

// Wave(0.5) is 1 and Wave(1) is 0, so Wave(t / 2) climbs from 0 to 1.
static float Wave(float halfTurns) { return std::sin(std::numbers::pi_v<float> * halfTurns); }

Tween ArcMovements::Kick(Ref<SceneObject> object, Vector3 start, Vector3 end, float scaleAdd, float seconds) {
    if (!object) return {};
    return engine::Schedule->Value(object, 0.f, 1.f, seconds, [=, moved = object.Get()](float t) {
        // From (0, 0) to (4, 2), halfway: x is 2.83, y is 1 + 3 = 4.
        moved->SetPosition({start.x + Wave(t / 2) * (end.x - start.x), start.y + t * (end.y - start.y) + 3 * Wave(t),
                            moved->Position().z});
        float size = 1 + scaleAdd * Wave(t), squash = 0.7f * (1 - t) * Wave(4 * t);
        moved->SetLocalScale({size - squash, size + squash, 1});
        moved->SetAngles({0, 0, 30 * Wave(2 * t)});
    });
}

Tween ArcMovements::Horizontal(Ref<SceneObject> object, Vector3 start, Vector3 end, float seconds) {
    if (!object) return {};
    return engine::Schedule->Value(object, 0.f, 1.f, seconds, [=, moved = object.Get()](float t) {
        moved->SetPosition({start.x + t * (end.x - start.x) - 5 * Wave(t), start.y + Wave(t / 2) * (end.y - start.y),
                            moved->Position().z});
    });
}
