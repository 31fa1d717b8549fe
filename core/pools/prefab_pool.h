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

    // Destroys all copies, also those in use.
    void Clear() override;

    // Forgets idle copies that were destroyed from outside.
    void ClearNullEntries();

    // Destroys one copy.
    void Cull(Object object);

    // Destroys the idle copies.
    void Cull();

    // All copies, idle or in use.
    int GetAllocatedCount() const { return int(_allocated.size()); }

    int GetPeakAllocatedCount() const { return _peakAllocatedCount; }

private:
    std::shared_ptr<engine::Template> _prefabObj;

    // All copies by object id.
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

    // The idle copy goes below the parent, if there is one.
    void Despawn(Object instObj, Object parent = {});

    bool IsSpawned(const Object& object) const { return object && _IDToPrefab.contains(object->Id()); }

    // Destroys all idle copies.
    void Cull();

    // Destroys all copies, also those in use.
    void Clear();

    int GetTotalCount() const;
    int GetTotalPeakCount() const;

private:
    int _initialSize, _cullSize;
    std::unordered_map<std::string, PrefabPool> _prefabToPool;

    // The copies in use, by object id.
    std::unordered_map<int, PrefabPool*> _IDToPrefab;
};
