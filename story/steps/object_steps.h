#pragma once
#include "core/engine.h"
#include "core/flow/fsm.h"

// Steps that put things into the world and take them out again. Things are known by ids, which the story gives them.

// The template is loaded from the moment in which the story is put together, so it is mostly there when its turn comes.
// Otherwise the step waits for some seconds.
class ActionSpawn : public FSMBase {
public:
    ~ActionSpawn() override;
    void OnEnter() override;
    void OnUpdate() override;

protected:
    // With a parent it hangs on that thing or animal; else it stands at the locator.
    ActionSpawn(std::string id, std::string prefabName, std::string locator, std::string parentName = {});

    // It belongs to the world from now on.
    virtual void Place() = 0;

    std::string _id, _prefabName;
    Ref<SceneObject> _go;

private:
    // Both answer false when it can't stand there.
    bool PutInPlace();
    bool GiveUp(std::string_view reason, const std::string& place);

    static constexpr double _timeOut = 5;
    std::string _locator, _parentName;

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
    ActionSpawnObject(std::string id, std::string prefabName, std::string locator, std::string parentName = {})
        : ActionSpawn(std::move(id), std::move(prefabName), std::move(locator), std::move(parentName)) {}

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

// An effect of content/Effects, until a story is complete. Nobody waits for its end.
class ActionSpawnEffect : public FSMBase {
public:
    ActionSpawnEffect(std::string name, std::string prefabName, std::string locator, std::string parentName = {})
        : _prefabName(std::move(prefabName)), _locator(std::move(locator)), _name(std::move(name)),
          _parentName(std::move(parentName)) {}
    void OnEnter() override;

private:
    void Spawn();
    std::string _prefabName, _locator, _name, _parentName;
};

// Each of these takes away one kind of thing. A story that wants to be rid of an id asks all three.
class ActionRemoveObject : public FSMBase {
protected:
    explicit ActionRemoveObject(std::string id) : _id(std::move(id)) {}
    std::string _id;
};
class ActionRemoveTempObject : public ActionRemoveObject {
public:
    explicit ActionRemoveTempObject(std::string id) : ActionRemoveObject(std::move(id)) {}
    void OnEnter() override;
};
class ActionRemovePersistedObject : public ActionRemoveObject {
public:
    explicit ActionRemovePersistedObject(std::string id) : ActionRemoveObject(std::move(id)) {}
    void OnEnter() override;
};
class ActionRemoveEffectObject : public ActionRemoveObject {
public:
    explicit ActionRemoveEffectObject(std::string id) : ActionRemoveObject(std::move(id)) {}
    void OnEnter() override;
};

// A thing of a story plays a state of its animator.
class ActionAnimateSpawnedObject : public FSMBase {
public:
    ActionAnimateSpawnedObject(std::string id, std::string animation)
        : _id(std::move(id)), _animation(std::move(animation)) {}
    void OnEnter() override;

private:
    std::string _id, _animation;
};
