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
// the last child of a parent that was built aside too; null: the root of a new tree
SceneObject* Object(std::string name, SceneObject* parent);
// null when the type is no component or can't be made
Component* Part(SceneObject& object, const Type& type);

// Joins the scene below the parent, or at its top, local values kept. Then come all created hooks, then all enable
// hooks, parents first. False, and the tree is gone: shutting down, or the parent is gone or is being destroyed.
bool Enter(SceneObject& root, Ref<SceneObject> parent);
// at a place in the world
bool Enter(SceneObject& root, Ref<SceneObject> parent, Vector3 position, Quaternion rotation);
// several at once, as a scene does: all created hooks first
bool Enter(const std::vector<SceneObject*>& roots);

// frees a tree that never entered
void Discard(SceneObject& root);
}
