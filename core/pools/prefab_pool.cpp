/*
 * Lends out copies of templates and takes them back. A pool knows its copies by id, idle or in
 * use, while the manager finds a pool by the template's name and remembers which pool a copy in
 * use came from. Spawn places a copy and switches it on before its hooks run; Despawn runs the
 * hooks first, then switches it off and returns it. Both check the copy again afterwards, since a
 * hook may destroy it or give it back.
 */
#include "core/pools/prefab_pool.h"
#include "core/log/log.h"

namespace {
bool IsThere(const PrefabPool::Object& object) { return object && !object->Doomed(); }
}

PrefabPool::PrefabPool(int initialSize, bool allowGrow, std::shared_ptr<engine::Template> prefab)
    : CorvanePool(initialSize, allowGrow), _prefabObj(std::move(prefab)) {}

PrefabPool::Object PrefabPool::Allocate() {
    Object copy = engine::Instantiate(_prefabObj);
    if (copy) _allocated[copy->Id()] = copy;
    // Counted after the new copy is entered, so the peak includes it. Clear does not reset the
    // peak.
    _peakAllocatedCount = std::max(_peakAllocatedCount, GetAllocatedCount());
    return copy;
}

void PrefabPool::Clear() {
    for (auto& [id, copy] : _allocated) engine::Destroy(copy);
    _allocated.clear();
    CorvanePool::Clear();
}

void PrefabPool::ClearNullEntries() {
    std::erase_if(_available, [](auto& copy) { return !IsThere(copy); });
}

void PrefabPool::Cull(Object object) {
    if (!object) return;
    _allocated.erase(object->Id());
    engine::Destroy(object);
}

void PrefabPool::Cull() {
    // The idle list is emptied before the first copy is destroyed, so Get can't hand out one that
    // is on its way out.
    for (auto& copy : std::exchange(_available, {})) Cull(copy);
}

PrefabPoolManager::Object PrefabPoolManager::Spawn(const Prefab& prefab, engine::Vector3 position,
                                                   engine::Quaternion rotation) {
    if (!prefab) return {};
    // The address of this pool is kept for Despawn. It stays valid because an unordered_map does
    // not move its values and no pool is ever removed.
    PrefabPool& pool = _prefabToPool.try_emplace(prefab->Name(), _initialSize, true, prefab).first->second;
    Object copy = pool.Get();
    if (!IsThere(copy)) {
        Log::Error("PrefabPoolManager", "PrefabPoolManager: Found null entry in " + prefab->Name() + " pool.");
        pool.ClearNullEntries();
        copy = pool.Get();
    }
    if (!IsThere(copy)) return {};
    _IDToPrefab[copy->Id()] = &pool;
    copy->RaiseSpawnNumber();
    copy->SetPosition(position);
    copy->SetRotation(rotation);
    copy->SetActive(true);
    copy->SendBelow("OnSpawned");
    // A hook may have given it back at once.
    return IsSpawned(copy) ? copy : Object();
}

void PrefabPoolManager::Despawn(Object instObj, Object parent) {
    if (!IsThere(instObj)) return;
    auto spawned = _IDToPrefab.find(instObj->Id());
    if (spawned == _IDToPrefab.end()) {
        Log::Error("PrefabPoolManager", "PrefabPoolManager: prefab not found for object " + instObj->Name());
        return;
    }
    PrefabPool& pool = *spawned->second;
    // This comes first of all: a hook may despawn the copy again, and no copy may be idle twice.
    _IDToPrefab.erase(spawned);
    instObj->SendBelow("OnDespawned");
    if (instObj) instObj->SetActive(false);
    if (!IsThere(instObj)) return;
    instObj->RaiseSpawnNumber();
    // Count does not include this copy yet. With a cull size of 2, copies are kept while 0, 1 or 2
    // are idle, which makes 3 at most; the next one is destroyed.
    if (_cullSize >= 0 && pool.Count() > _cullSize) return pool.Cull(instObj);
    if (parent) instObj->SetParent(parent);
    pool.Free(instObj);
}

void PrefabPoolManager::Cull() {
    for (auto& [name, pool] : _prefabToPool) pool.Cull();
}

void PrefabPoolManager::Clear() {
    for (auto& [name, pool] : _prefabToPool) pool.Clear();
    _IDToPrefab.clear();
}

int PrefabPoolManager::GetTotalCount() const {
    int total = 0;
    for (auto& [name, pool] : _prefabToPool) total += pool.GetAllocatedCount();
    return total;
}
int PrefabPoolManager::GetTotalPeakCount() const {
    int total = 0;
    for (auto& [name, pool] : _prefabToPool) total += pool.GetPeakAllocatedCount();
    return total;
}
