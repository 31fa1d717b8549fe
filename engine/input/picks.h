#pragma once
#include "engine/physics/colliders.h"

namespace engine {

// All box colliders at a point of the board, the one drawn on top first. What a ray hits stands in colliders.h.
std::vector<Ref<BoxCollider>> CollidersAt(Vector2 worldPoint, LayerMask mask = AllLayers);

// Whether one object stands before another in the tree, and so is drawn before it when nothing else decides. Parents
// stand before their children.
bool StandsBefore(const SceneObject& a, const SceneObject& b);
}
