#pragma once
#include "core/engine.h"

// Stands for things of the world that lie in bundles. Copies of them are below its object while the camera looks at land
// nearby, and go when it has moved away.
class WorldObjectLoader : public Component {
public:
    // What is copied, by the names that the asset manager knows.
    std::vector<std::string> SpawnList;

    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnUpdate() override { CheckDistance(); }
    void OnDestroyed() override;

    // What the frame does: loads or unloads, by where the camera looks.
    void CheckDistance();

    // Takes over a copy that somebody has loaded, with the id of the load.
    void Attach(const Ref<SceneObject>& copy, const std::string& templateName, std::uint32_t UID);

protected:
    // Comes after each load, with none when there is no such template, and before all copies go.
    virtual void OnLoad(const Ref<SceneObject>& /*copy*/, const std::string& /*templateName*/) {}
    virtual void OnUnload() {}

private:
    void LoadObjects();
    void UnloadObjects();
    void OnLoaded(const std::shared_ptr<Template>& asset, const std::string& name);
    void Adopt(const Ref<SceneObject>& copy);

    // Both lie some way apart, or things at the border would come and go.
    static constexpr float LoadDistance = 50, UnloadDistance = 65;

    std::vector<std::uint32_t> _spawnedUID;
    std::vector<Ref<SceneObject>> _spawnedObjects;
    bool _isLoaded = false;

    // Requests that haven't answered yet.
    int _loadCount = 0;
};
