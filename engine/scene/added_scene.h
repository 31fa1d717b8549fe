#pragma once
#include "engine/base/routine.h"
#include "engine/scene/object.h"
#include <memory>
#include <source_location>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class AssetLoad;
class Template;

// A scene that comes beside the present one. It is read in the background, and its objects come at the end of a later
// frame; then the load is done. A change of the scene takes them along with all others, but not those still to come.
class AddedScene : public Pending {
public:
    const std::string& Name() const { return _name; }
    bool Done() const override { return _state != State::Loading; }
    bool Failed() const override { return _state == State::Failed; }
    std::string Error() const override;
    float Progress() const override;

    // Those of its topmost objects that are still there.
    std::vector<Ref<SceneObject>> Objects() const;

    // Destroys its objects, wherever they are by now, with all below them. Before they have come, it ends the load.
    void Unload();

private:
    friend struct SceneAdditions;
    enum class State { Loading, There, Failed };

    // Makes the objects once all is read.
    void Arrive();

    std::string _name;
    std::shared_ptr<AssetLoad> _load;
    std::vector<Ref<SceneObject>> _objects;
    State _state = State::Loading;
};

// Loads the scene at content/Scenes/NAME beside the present one. It comes even when nobody keeps the answer.
std::shared_ptr<AddedScene> AddScene(std::string_view name,
                                     std::source_location asker = std::source_location::current());
}
