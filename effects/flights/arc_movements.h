#pragma once
#include "engine/base/math.h"
#include "engine/base/scheduler.h"

namespace engine {
class SceneObject;
}

// Flights in an arc, from one point of the world to another. The object keeps its depth.
namespace ArcMovements {

// Up and over, rocking and squashed, in mid-flight larger by scaleAdd.
engine::Tween Kick(engine::Ref<engine::SceneObject> object, engine::Vector3 start, engine::Vector3 end, float scaleAdd,
                   float seconds);

// Out to the left.
engine::Tween Horizontal(engine::Ref<engine::SceneObject> object, engine::Vector3 start, engine::Vector3 end,
                         float seconds);
}
