#pragma once
#include "engine/scene/component.h"
#include <string>

// How whole trees come into a scene: built aside, with all values set, then entered at once. Templates, copies and
// scenes are made this way.
//     SceneObject* root = build::Object("Menu", nullptr);
//     build::Part(*root, *Type::Find("Button"));
//     build::Enter(*root, parent);

namespace engine::build {

// A tree built aside is whole (names, poses, children, components can be set, read and searched) but in no scene: no
// search from outside finds it, and none of its hooks runs. Templates keep such trees for as long as they live.

// Makes an object as the last child of a parent that was built aside too, or as the root of a new tree when that is
// null.
SceneObject* Object(std::string name, SceneObject* parent);

// Adds a component. Null when the type is no component or can't be made.
Component* Part(SceneObject& object, const Type& type);

// Lets a tree join the scene below the parent, or at its top, with its local values. Then come all created hooks, then
// all enable hooks, parents first. False, and the tree is gone: shutting down, or the parent is gone or is being
// destroyed.
bool Enter(SceneObject& root, Ref<SceneObject> parent);

// The same at a place in the world.
bool Enter(SceneObject& root, Ref<SceneObject> parent, Vector3 position, Quaternion rotation);

// Several trees at once, as a scene has them: all created hooks come before the first enable hook.
bool Enter(const std::vector<SceneObject*>& roots);

// Frees a tree that never entered.
void Discard(SceneObject& root);
}
