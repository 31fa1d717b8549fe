#pragma once
#include "engine/base/scheduler.h"
#include "engine/scene/object.h"

// Tweens that move scene objects. Each belongs to the object that it moves.

namespace engine {

// To a place in the world, or to a local one.
Tween Move(Ref<SceneObject> object, Vector3 to, float seconds);
Tween MoveX(Ref<SceneObject> object, float to, float seconds);
Tween MoveY(Ref<SceneObject> object, float to, float seconds);
Tween MoveLocal(Ref<SceneObject> object, Vector3 to, float seconds);
Tween MoveLocalX(Ref<SceneObject> object, float to, float seconds);
Tween MoveLocalY(Ref<SceneObject> object, float to, float seconds);
Tween MoveLocalZ(Ref<SceneObject> object, float to, float seconds);

Tween Scale(Ref<SceneObject> object, Vector3 to, float seconds);
Tween Scale(Ref<SceneObject> object, float to, float seconds);
Tween ScaleX(Ref<SceneObject> object, float to, float seconds);
Tween ScaleY(Ref<SceneObject> object, float to, float seconds);
Tween ScaleZ(Ref<SceneObject> object, float to, float seconds);

// To angles in the world or local ones. Each axis turns the shorter way.
Tween Turn(Ref<SceneObject> object, Vector3 degrees, float seconds);
Tween TurnLocal(Ref<SceneObject> object, Vector3 degrees, float seconds);

// To one angle about z, the shorter way.
Tween TurnZ(Ref<SceneObject> object, float degrees, float seconds);
Tween TurnLocalZ(Ref<SceneObject> object, float degrees, float seconds);

// By an amount about an axis: 720 turns twice.
Tween TurnAround(Ref<SceneObject> object, Vector3 axis, float degrees, float seconds);
Tween TurnAroundLocal(Ref<SceneObject> object, Vector3 axis, float degrees, float seconds);
}
