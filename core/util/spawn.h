#pragma once
#include "engine/scene/component.h"
#include "engine/scene/template.h"
#include <string>
#include <string_view>

// New objects from templates, which are named by their path below content/. What isn't there, or isn't a template,
// makes none.

namespace CGUtil {

using Asker = engine::ResourceStore::Asker;
using Prefab = std::shared_ptr<engine::Template>;

// Gives the component T of the new object. Nothing is made from a template without one.
template <class T> engine::Ref<T> Spawn(const Prefab& prefab) {
    if (!prefab || !prefab->Root().Find<T>()) return {};
    return engine::Instantiate(prefab)->template Find<T>();
}

template <class T> engine::Ref<T> Spawn(std::string_view path, Asker asker = Asker::current()) {
    return Spawn<T>(engine::Resources->Load<engine::Template>(path, asker));
}

// The new object is named like the path.
engine::Ref<engine::SceneObject> SpawnFromPrefab(const std::string& path, engine::Vector3 position,
                                                 engine::Quaternion rotation, Asker asker = Asker::current());
engine::Ref<engine::SceneObject> SpawnFromPrefab(const std::string& path, engine::Ref<engine::SceneObject> parent,
                                                 Asker asker = Asker::current());

// The first template called `resourceName` in any folder below `folder`, by path.
Prefab FindResourceRecursive(std::string_view folder, std::string_view resourceName);
}
