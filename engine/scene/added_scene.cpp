#include "engine/scene/added_scene.h"
#include "engine/scene/frame.h"
#include "engine/scene/template.h"

namespace engine {

// The scenes that are on their way.
struct SceneAdditions {
    std::vector<std::shared_ptr<AddedScene>> loading;

    std::shared_ptr<AddedScene> Begin(std::string_view name, std::source_location asker) {
        auto scene = std::make_shared<AddedScene>();
        scene->_name = name;
        scene->_load = Resources->LoadAsync<Template>("Scenes/" + scene->_name, scene.get(), {}, asker);
        loading.push_back(scene);
        return scene;
    }

    // The hooks of new objects may ask for further scenes.
    void Step() {
        for (auto& scene : std::vector(loading))
            if (!scene->Done()) scene->Arrive();
        std::erase_if(loading, [](auto& scene) { return scene->Done(); });
    }
};
static Global<SceneAdditions> additions;

static const FrameStep arrival(Phase::SceneChange, 110, [] { additions->Step(); });

std::shared_ptr<AddedScene> AddScene(std::string_view name, std::source_location asker) {
    return additions->Begin(name, asker);
}

std::string AddedScene::Error() const { return _load ? _load->Error() : std::string(); }

float AddedScene::Progress() const {
    // Making the objects is the last tenth.
    return Done() ? 1 : _load->Progress() * 0.9f;
}

void AddedScene::Arrive() {
    if (!_load->Done()) return;
    if (auto scene = _load->ResultAs<Template>()) _objects = InstantiateScene(scene);
    bool isWanted = _state == State::Loading;
    // One of the hooks may have unloaded it.
    if (!isWanted) return Unload();
    _state = _load->Failed() ? State::Failed : State::There;
    // Who keeps this handle shall not keep the file as well.
    if (_state == State::There) _load = nullptr;
}

std::vector<Ref<SceneObject>> AddedScene::Objects() const {
    std::vector<Ref<SceneObject>> there;
    std::ranges::copy_if(_objects, std::back_inserter(there), [](auto& object) { return bool(object); });
    return there;
}

void AddedScene::Unload() {
    if (_state == State::Loading) {
        _load->Cancel();
        _state = State::Failed;
    }
    for (auto& object : std::exchange(_objects, {})) Destroy(object);
}
}
