#pragma once
#include "core/engine.h"
#include "core/flow/fsm.h"

// Steps that put things into the world. The template is loaded from the moment in which the story is put together, so it
// is mostly there when its turn comes. Otherwise the step waits for some seconds.
class ActionSpawn : public FSMBase {
public:
    ~ActionSpawn() override;
    void OnEnter() override;
    void OnUpdate() override;

protected:
    ActionSpawn(std::string id, std::string prefabName, std::string locator);

    // The copy stands at its locator and is shown.
    virtual void Place() = 0;

    std::string _id, _prefabName;
    Ref<SceneObject> _go;

private:
    void GiveUp(std::string_view reason);
    static constexpr double _timeOut = 5;
    std::string _locator;

    // The load, until the copy belongs to the world.
    std::uint32_t _uid = 0;
    Ref<SceneObject> _loader;

    double _startTime = 0;

    // There is no such template.
    bool _isMissing = false;
};

// Until a story is complete.
class ActionSpawnObject : public ActionSpawn {
public:
    ActionSpawnObject(std::string id, std::string prefabName, std::string locator)
        : ActionSpawn(std::move(id), std::move(prefabName), std::move(locator)) {}

protected:
    void Place() override;
};

// For good. It takes the place of the one with the same id.
class ActionSpawnPersistedObject : public ActionSpawn {
public:
    ActionSpawnPersistedObject(std::string id, std::string prefabName, std::string locator)
        : ActionSpawn(std::move(id), std::move(prefabName), std::move(locator)) {}

protected:
    void Place() override;
};

// The fog over a chapter's land lifts.
class ActionClearFog : public FSMBase {
public:
    explicit ActionClearFog(int chapter) : _chapter(chapter) {}
    void OnEnter() override;

private:
    int _chapter;
};
