#pragma once
#include "app/player/player_world.h"
#include "core/engine.h"
#include "world/world_base.h"

class PersistedObject;

// The things that stories have placed in the world: some for good, which the player's state remembers, and some that go
// when their story is told.
class WorldObjects : public WorldBase {
public:
    ~WorldObjects() override { Shutdown(); }
    void Init(WorldManager& manager) override;
    void Shutdown();

    // Keeps a thing for good. One that a story has just made is handed over with the id of its load, and stored where it
    // stands; without one it is loaded from where its record says.
    Ref<PersistedObject> AddObject(const PersistedObjectModel& model, const Ref<SceneObject>& inst = {},
                                   std::uint32_t UID = 0);

    // The newest one. A part of the name is enough.
    Ref<SceneObject> Get(std::string_view name) const;

    // Only finds what is loaded.
    Ref<SceneObject> GetById(std::string_view id) const;

    void DeleteObjectByID(std::string_view id);

    // Things and effects that belong to a story, and go when one is complete. Of several with one id the first counts. To
    // remove one is only to forget it.
    void AddTempObject(std::string_view id, const Ref<SceneObject>& object) { _tempObjects.emplace_back(id, object); }
    void RemoveTempObject(std::string_view id) { Forget(_tempObjects, id); }
    Ref<SceneObject> GetTempObject(std::string_view id) const { return Find(_tempObjects, id); }
    void AddEffectObject(std::string_view id, const Ref<SceneObject>& object) {
        _effectObjects.emplace_back(id, object);
    }
    void RemoveEffectObject(std::string_view id) { Forget(_effectObjects, id); }
    Ref<SceneObject> GetEffectObject(std::string_view id) const { return Find(_effectObjects, id); }

private:
    using ById = std::vector<std::pair<std::string, Ref<SceneObject>>>;
    void OnStoryCompleted(const std::string&) { EndStory(); }
    void EndStory();
    static void Forget(ById& objects, std::string_view id);
    static Ref<SceneObject> Find(const ById& objects, std::string_view id);

    // The roots of all things that stay, in the order in which they came.
    std::vector<Ref<PersistedObject>> _persisted;

    ById _tempObjects, _effectObjects;
};
