#include "gs/state/cache/local_cache_manager.h"
#include "engine/base/log.h"
#include "engine/net/url.h"
#include "gs/config/configurationv2/configuration_v2.h"
#include "gs/core/system/system_services.h"
#include "gs/data/data.h"
#include "gs/state/file/file_system.h"
#include <algorithm>
#include <cmath>

namespace gs::cache {

using data::Data;

namespace {

const di::Register<LocalCacheManager, configurationv2::ConfigurationV2, persist::DeviceOnlyPersistence,
                   system::SystemServices, file::FileSystem>
    registered("gs.cache.LocalCacheManager");

std::exception_ptr Failure(const char* why) { return std::make_exception_ptr(Error(why)); }

std::int64_t NumberIn(const data::Dictionary& entry, const char* name) { return Data::Opt<std::int64_t>(entry, name); }

class LocalCacheAsset : public CacheAsset {
public:
    LocalCacheAsset(std::string key, std::string bytes, data::Dictionary meta, LocalCacheManager& manager)
        : _key(std::move(key)), _bytes(std::move(bytes)), _meta(std::move(meta)), _manager(manager) {}
    void Del() override { _manager->DeleteAsset(_key); }
    std::int64_t TTL() const override { return NumberIn(_meta, "expireAt") - _manager->Now(); }
    const std::string& Data() const override { return _bytes; }

private:
    const std::string _key, _bytes;
    const data::Dictionary _meta;
    const engine::Ref<LocalCacheManager> _manager;
};
}

void LocalCacheManager::Init() {
    engine::Guard("the cache's settings in the configuration", [this] { checkIfEnabled(); });
    _config.ConfigChanged.Register(this, [this](const configuration::ConfigChangedArgs&) { checkIfEnabled(); });
    for (auto* event : {&_fileSys.FileWriteSuccess, &_fileSys.FileWriteFailure})
        event->Register(this, &LocalCacheManager::OnWritten);
    for (auto* event : {&_fileSys.FileReadSuccess, &_fileSys.FileReadFailure})
        event->Register(this, &LocalCacheManager::OnRead);
    _handle = _persistence.Register(*this);
}

// How much there may be.

void LocalCacheManager::checkIfEnabled() {
    auto settings = Data::Opt<data::Dictionary>(_config.GsRoot(), "cache", data::Dictionary::New());
    _enabled = Data::Opt<bool>(settings, "enabled");
    _timeout = Data::Opt<std::int64_t>(settings, "timeout", DEFAULT_TIMEOUT);
    _maxUsage = Data::Opt<std::int64_t>(settings, "maxUsage");
    calculateWaterMarks();
}

void LocalCacheManager::calculateWaterMarks() {
    if (!_fileSys.Enabled()) return;
    if (!_enabled) {
        std::vector<std::string> all;
        for (auto& write : _currentWrites) all.push_back(write.key);
        all.insert(all.end(), _currentDeletes.begin(), _currentDeletes.end());
        for (auto [key, entry] : _meta) all.emplace_back(key);
        if (!Delete(all)) return;
    }
    double left = double(_fileSys.SpaceAvailable() + _currentUsage);
    _highWaterMark = std::min(_maxUsage, std::int64_t(std::nearbyint(left * 0.9)));
    _lowWaterMark = std::int64_t(std::nearbyint(double(_highWaterMark) * 0.8));
}

void LocalCacheManager::clearSpace(std::int64_t needed) {
    // For what can never fit it would be in vain.
    std::int64_t room = needed < _highWaterMark ? _highWaterMark - needed - 1 : _lowWaterMark;
    std::vector<Deletion> deletions;
    for (auto& key : FindOldest(std::min(room, _lowWaterMark))) {
        deletions.push_back(Remove(key));
        // If nothing can be deleted, the others need not go either.
        if (deletions.back().error) break;
    }
    Finish(deletions);
}

std::vector<std::string> LocalCacheManager::FindOldest(std::int64_t most) const {
    struct Used {
        std::int64_t at, size;
        std::string_view key;
    };
    std::vector<Used> oldest;
    for (auto [key, entry] : _meta)
        oldest.push_back({NumberIn(entry.AsDictionary(), "readAt"), NumberIn(entry.AsDictionary(), "size"), key});
    // Of those used at the same moment the newest goes first.
    std::ranges::reverse(oldest);
    std::ranges::stable_sort(oldest, {}, &Used::at);
    std::vector<std::string> keys;
    std::int64_t usage = _currentUsage;
    for (auto& each : oldest) {
        if (usage <= most) break;
        usage -= each.size;
        keys.emplace_back(each.key);
    }
    return keys;
}

// Deleting.

void LocalCacheManager::DeleteAsset(const std::string& key) {
    if (!_enabled) return AssetDeleteFailure.Invoke({.Key = key, .Error = Failure("Cache is disabled")});
    Delete({key});
}

bool LocalCacheManager::Delete(const std::vector<std::string>& keys) {
    std::vector<Deletion> deletions;
    for (auto& key : keys) deletions.push_back(Remove(key));
    return Finish(deletions);
}

LocalCacheManager::Deletion LocalCacheManager::Remove(const std::string& key) {
    if (!_fileSys.Enabled()) return {key, Failure("FileSystem is disabled")};
    Forget(key);
    std::string path = PathOf(key);
    std::exception_ptr error = _fileSys.Exists(path) ? DeleteFile(path) : nullptr;
    std::erase(_currentDeletes, key);
    if (error) _currentDeletes.push_back(key);
    return {key, error};
}

std::exception_ptr LocalCacheManager::DeleteFile(const std::string& path) {
    std::exception_ptr error;
    // The answer comes within the call.
    auto failed = _fileSys.FileDeleteFailure.Register(this, [&](const file::FileEventArgs& args) {
        if (args.Path == path) error = args.Error;
    });
    _fileSys.Delete(path);
    _fileSys.FileDeleteFailure.UnRegister(failed);
    return error;
}

bool LocalCacheManager::Finish(const std::vector<Deletion>& deletions) {
    if (deletions.empty()) return true;
    Save();
    engine::Ref<LocalCacheManager> self(this);
    for (auto& [key, error] : deletions) {
        (error ? AssetDeleteFailure : AssetDeleteSuccess).Invoke({.Key = key, .Error = error});
        if (!self) return false;
    }
    return true;
}

void LocalCacheManager::Forget(const std::string& key) {
    if (const data::Value* entry = _meta.Find(key)) _currentUsage -= NumberIn(entry->AsDictionary(), "size");
    _meta.Remove(key);
    _assets.erase(key);
}

// Reading.

data::Dictionary LocalCacheManager::Fresh(const std::string& key) const {
    const data::Value* entry = _meta.Find(key);
    return entry && NumberIn(entry->AsDictionary(), "expireAt") >= Now() ? entry->AsDictionary() : nullptr;
}

bool LocalCacheManager::HasAsset(const std::string& key) {
    return _fileSys.Enabled() && _enabled && Fresh(key) && _fileSys.Exists(PathOf(key));
}

void LocalCacheManager::GetAsset(const std::string& key) {
    if (!_enabled) return AssetMissing.Invoke({.Key = key, .Error = Failure("Cache is disabled")});
    if (!_fileSys.Enabled()) return AssetMissing.Invoke({.Key = key, .Error = Failure("FileSystem is disabled")});
    auto entry = Fresh(key);
    if (!entry) return AssetMissing.Invoke({.Key = key});
    if (auto loaded = _assets.find(key); loaded != _assets.end()) return Serve(key, loaded->second);
    if (_fileSys.Exists(PathOf(key))) {
        _currentReads.push_back(key);
        return _fileSys.Read(PathOf(key));
    }
    Forget(key);
    AssetMissing.Invoke({.Key = key});
}

void LocalCacheManager::OnRead(const file::FileEventArgs& args) {
    auto found = std::ranges::find(_currentReads, args.Path, PathOf);
    if (found == _currentReads.end()) return;
    std::string key = *found;
    _currentReads.erase(found);
    if (args.Error && !Delete({key})) return;
    // It may have been deleted while it was read.
    if (_meta.Has(key))
        Serve(key, Load(key, args.Buffer));
    else
        AssetMissing.Invoke({.Key = key, .Error = args.Error});
}

std::shared_ptr<CacheAsset> LocalCacheManager::Load(const std::string& key, const std::string& bytes) {
    return _assets[key] = std::make_shared<LocalCacheAsset>(key, bytes, _meta.Find(key)->AsDictionary(), *this);
}

void LocalCacheManager::Serve(const std::string& key, std::shared_ptr<CacheAsset> asset) {
    _meta.Find(key)->AsDictionary().Set("readAt", Now());
    Save();
    AssetFound.Invoke({.Key = key, .Asset = std::move(asset)});
}

// Writing.

void LocalCacheManager::Cache(const std::string& key, std::string bytes) {
    if (!_enabled) return AssetCacheFailure.Invoke({.Key = key, .Error = Failure("Cache is disabled")});
    if (!_fileSys.Enabled()) return AssetCacheFailure.Invoke({.Key = key, .Error = Failure("FileSystem is disabled")});
    std::int64_t needed = std::ssize(bytes);
    for (auto& write : _currentWrites) needed += write.size;
    if (_currentUsage + needed >= _highWaterMark) {
        engine::Ref<LocalCacheManager> self(this);
        AssetCacheFailure.Invoke({.Key = key, .Error = Failure("FileSystem does not have enough space")});
        if (self) clearSpace(needed);
        return;
    }
    _currentWrites.push_back({key, std::ssize(bytes)});
    Save();
    _fileSys.Write(PathOf(key), std::move(bytes));
}

void LocalCacheManager::OnWritten(const file::FileEventArgs& args) {
    auto found = std::ranges::find(_currentWrites, args.Path, [](auto& write) { return PathOf(write.key); });
    if (found == _currentWrites.end()) return;
    std::string key = found->key;
    _currentWrites.erase(found);
    if (args.Error) {
        if (Delete({key})) AssetCacheFailure.Invoke({.Key = key, .Error = args.Error});
        return;
    }
    if (!_fileSys.Exists(args.Path))
        return AssetCacheFailure.Invoke({.Key = key, .Error = Failure("The asset was deleted meanwhile")});
    Forget(key);
    std::int64_t now = Now();
    // The longest time that can be written means for ever.
    std::int64_t expireAt = now + std::min(_timeout, INT64_MAX - now);
    _meta.Set(key, Data::Obj("expireAt", expireAt, "readAt", now, "size", args.Size));
    _currentUsage += args.Size;
    auto asset = Load(key, args.Buffer);
    Save();
    AssetCacheSuccess.Invoke({.Key = key, .Asset = std::move(asset)});
}

// The tilde stands in the names of files that are still being written.
std::string LocalCacheManager::PathOf(const std::string& key) { return "assets/" + engine::PercentEncoded(key, "-._"); }

std::int64_t LocalCacheManager::Now() const { return _sys.EpochMilliseconds(); }

// The record on the device.

data::Dictionary LocalCacheManager::persist(const std::string&) {
    data::List writes = data::List::New(), deletes = data::List::New();
    for (auto& write : _currentWrites) writes.Add(write.key);
    for (auto& key : _currentDeletes) deletes.Add(key);
    return Data::Obj("meta", _meta, "cw", writes, "cd", deletes);
}

void LocalCacheManager::recover(const std::string&, std::uint32_t storedVersion, const data::Dictionary& blob) {
    if (storedVersion == 0) return;
    std::vector<std::string> unwanted;
    for (const char* unfinished : {"cw", "cd"})
        for (const data::Value& key : Data::Get<data::List>(blob, unfinished))
            unwanted.push_back(key.As<std::string>());
    for (auto [key, value] : Data::Get<data::Dictionary>(blob, "meta")) {
        auto entry = value.AsDictionary();
        if (!entry) continue;
        _meta.Set(key, entry);
        _currentUsage += NumberIn(entry, "size");
        if (NumberIn(entry, "expireAt") <= Now()) unwanted.emplace_back(key);
    }
    if (Delete(unwanted)) calculateWaterMarks();
}
}
