/*
 * Makes scene objects from templates loaded by path, and finds a template by its name below a
 * folder. An empty path returns an empty reference before any resource is asked for.
 */
#include "core/util/spawn.h"

namespace CGUtil {

engine::Ref<engine::SceneObject> SpawnFromPrefab(const std::string& path, engine::Vector3 position,
                                                 engine::Quaternion rotation, Asker asker) {
    if (path.empty()) return {};
    auto object = engine::Instantiate(engine::Resources->Load<engine::Template>(path, asker), position, rotation);
    if (object) object->SetName(path);
    return object;
}
engine::Ref<engine::SceneObject> SpawnFromPrefab(const std::string& path, engine::Ref<engine::SceneObject> parent,
                                                 Asker asker) {
    if (path.empty()) return {};
    return engine::Instantiate(engine::Resources->Load<engine::Template>(path, asker), parent, path);
}

Prefab FindResourceRecursive(std::string_view folder, std::string_view resourceName) {
    std::string ending = "/" + std::string(resourceName);
    std::string file = ending + ".template";
    // For "Coin" below "fx", "fx/a/Coin.template" matches and is looked up as "fx/a/Coin". The
    // slash in the ending keeps "BigCoin" out, and the length check leaves out "fx/Coin.template",
    // which lies directly in the folder.
    for (auto& path : engine::Resources->Paths(folder))
        if (path.ends_with(file) && path.size() > folder.size() + file.size())
            return engine::Resources->Peek<engine::Template>(path.substr(0, path.size() - file.size()) + ending);
    return nullptr;
}
}
