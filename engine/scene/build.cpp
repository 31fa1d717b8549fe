/*
 * Builds trees aside through World and brings them into the scene. All forms of Enter end in the
 * static one, which takes one or more roots.
 */
#include "engine/scene/build.h"
#include "engine/scene/world.h"

namespace engine::build {

SceneObject* Object(std::string name, SceneObject* parent) { return World::Build(std::move(name), parent); }
Component* Part(SceneObject& object, const Type& type) { return World::Build(object, type); }
void Discard(SceneObject& root) { World::Discard(root); }

static bool Enter(SceneObject* const* roots, std::size_t count, const Ref<SceneObject>& parent, const Vector3* position,
                  Quaternion rotation) {
    // It is all or nothing: on refusal every root is freed, so the caller must not touch them
    // afterwards.
    if (!World::MayEnter(parent)) {
        for (std::size_t i = 0; i < count; i++) Discard(*roots[i]);
        return false;
    }
    for (std::size_t i = 0; i < count; i++) {
        if (parent) roots[i]->InheritLayer(parent->Layer());
        Scene->Link(*roots[i], parent.Get());
        Scene->Enter(*roots[i]);
        // Comes after linking, since a place in the world depends on the parent.
        if (position) {
            roots[i]->SetPosition(*position);
            roots[i]->SetRotation(rotation);
        }
    }
    // Waits for the loop to end, so that every root is linked and placed before the first is
    // switched on.
    Scene->SwitchOn(roots, count);
    return true;
}
bool Enter(SceneObject& root, Ref<SceneObject> parent) {
    SceneObject* roots = &root;
    return Enter(&roots, 1, parent, nullptr, {});
}
bool Enter(SceneObject& root, Ref<SceneObject> parent, Vector3 position, Quaternion rotation) {
    SceneObject* roots = &root;
    return Enter(&roots, 1, parent, &position, rotation);
}
bool Enter(const std::vector<SceneObject*>& roots) { return Enter(roots.data(), roots.size(), {}, nullptr, {}); }
}
