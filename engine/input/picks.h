#pragma once
#include "engine/render/layers.h"
#include "engine/scene/component.h"

namespace engine {

// A rectangle that picks hit, in its object's plane.
class BoxCollider : public Component {
public:
    void Describe(Fields& fields) override;
    bool Contains(Vector2 worldPoint) const;

    Vector2 Offset;
    Vector2 Size{1, 1};
};

// All colliders at a point of the world, the one drawn on top first.
std::vector<Ref<BoxCollider>> CollidersAt(Vector2 worldPoint, LayerMask mask = AllLayers);

// Whether one object stands before another in the tree, and so is drawn before it when nothing else decides. Parents
// stand before their children.
bool StandsBefore(const SceneObject& a, const SceneObject& b);
}
