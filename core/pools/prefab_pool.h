#pragma once
#include "core/pools/pool.h"
#include "engine/scene/template.h"
#include <unordered_map>

// Copies of one template.
class PrefabPool : public CorvanePool<engine::SceneObject, engine::Ref<engine::SceneObject>> {
public:
    using Object = engine::Ref<engine::SceneObject>;
    PrefabPool(int initialSize, bool allowGrow, std::shared_ptr<engine::Template> prefab);

    Object Allocate() override;
    // destroys all copies, also those in use
    void Clear() override;
    // forgets idle copies that were destroyed from outside
    void ClearNullEntries();
    // destroys one copy
    void Cull(Object object);
    // destroys the idle ones
    void Cull();

    // idle or in use
    int GetAllocatedCount() const { return int(_allocated.size()); }
    int GetPeakAllocatedCount() const { return _peakAllocatedCount; }

private:
    std::shared_ptr<engine::Template> _prefabObj;
    // by object id
    std::unordered_map<int, Object> _allocated;
    int _peakAllocatedCount = 0;
};

// Hands out copies of templates and takes them back for reuse. Copies hear "OnSpawned" and "OnDespawned", with all
// below them; a SpawnRef to one reads as none once it was taken back. Templates with the same name share a pool.
class PrefabPoolManager {
public:
    using Object = PrefabPool::Object;
    using Prefab = std::shared_ptr<engine::Template>;
    // A pool keeps one idle copy more than `cullSize`; with a negative size it keeps all.
    explicit PrefabPoolManager(int initialSize = 0, int cullSize = -1)
        : _initialSize(initialSize), _cullSize(cullSize) {}

    Object Spawn(const Prefab& prefab, engine::Vector3 position = {}, engine::Quaternion rotation = {});
    // the idle copy goes below the parent, if there is one
    void Despawn(Object instObj, Object parent = {});
    bool IsSpawned(const Object& object) const { return object && _IDToPrefab.contains(object->Id()); }
    // destroys all idle copies
    void Cull();
    // destroys all copies, also those in use
    void Clear();

    int GetTotalCount() const;
    int GetTotalPeakCount() const;

private:
    int _initialSize, _cullSize;
    std::unordered_map<std::string, PrefabPool> _prefabToPool;
    // the copies in use
    std::unordered_map<int, PrefabPool*> _IDToPrefab;
};
