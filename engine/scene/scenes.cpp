/*
 * Swaps the present scene for another in two steps. LoadScene only loads the template and leaves
 * it in the shared Change, where a later call overwrites it. The step in the SceneChange phase
 * takes it from there, moves persistent objects to the top, takes out the other roots and builds
 * the new trees.
 */
#include "engine/scene/scenes.h"
#include "engine/scene/frame.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"

namespace engine {

namespace {
struct SceneChange {
    int number = 0;
    std::string present;
    std::string nextName;
    std::shared_ptr<Template> next;
};
Global<SceneChange> Change;

// The topmost persistent objects that would go with a tree.
void FindPersistent(const std::vector<Ref<SceneObject>>& objects, std::vector<Ref<SceneObject>>& found) {
    // It doesn't look below a persistent object, since what is there moves along with it.
    for (auto& object : objects) {
        if (object->Persistent())
            found.push_back(object);
        else
            FindPersistent(object->Children(), found);
    }
}

const FrameStep change(Phase::SceneChange, 100, [] {
    if (!Change->next) return;
    auto scene = std::exchange(Change->next, nullptr);
    // It is taken now, since the hooks of the old objects may ask for another scene.
    auto name = std::exchange(Change->nextName, {});
    std::vector<Ref<SceneObject>> staying;
    FindPersistent(RootObjects(), staying);
    for (auto& object : staying)
        if (object) object->SetParent({});
    Scene->TakeRoots([](const SceneObject& root) { return !root.Persistent(); });
    Scene->Bury();
    // Name and number change before the new trees are made, so the hooks of the new objects
    // already read the new ones.
    Change->present = std::move(name);
    Change->number++;
    InstantiateScene(scene);
});
}

bool LoadScene(std::string_view name, std::source_location asker) {
    auto scene = ShuttingDown() ? nullptr : Resources->Load<Template>("Scenes/" + std::string(name), asker);
    if (!scene) return false;
    Change->next = std::move(scene);
    Change->nextName = name;
    return true;
}
const std::string& SceneName() { return Change->present; }
int SceneNumber() { return Change->number; }
}
