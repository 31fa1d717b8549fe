#pragma once
#include "engine/base/handlers.h"
#include "gs/core/di/service.h"
#include <cstdint>
#include <exception>
#include <memory>
#include <string>

namespace gs::cache {

// An asset that is in the cache.
class CacheAsset {
public:
    virtual ~CacheAsset() = default;

    // Deletes it from the cache.
    virtual void Del() = 0;

    // The milliseconds until it expires. Negative if it has expired.
    virtual std::int64_t TTL() const = 0;

    virtual const std::string& Data() const = 0;
};

struct CacheEventArgs {
    std::string Key;

    // Null unless the event brings one.
    std::shared_ptr<CacheAsset> Asset = {};

    // The reason of a failure, or none.
    std::exception_ptr Error = {};
};

// Keeps what was downloaded, such as pictures, on the device for some time. Each operation is answered by one event, now
// or in a later frame.
//     cache.AssetFound.Register(this, [this](const CacheEventArgs& found) { Show(found.Asset->Data()); });
//     cache.GetAsset("https://example.org/lion.png");
class CacheManager {
public:
    virtual ~CacheManager() = default;

    engine::Handlers<const CacheEventArgs&> AssetCacheSuccess, AssetCacheFailure;
    engine::Handlers<const CacheEventArgs&> AssetDeleteSuccess, AssetDeleteFailure;
    engine::Handlers<const CacheEventArgs&> AssetFound, AssetMissing;

    virtual bool HasAsset(const std::string& key) = 0;

    // Answers AssetFound or AssetMissing.
    virtual void GetAsset(const std::string& key) = 0;

    virtual void DeleteAsset(const std::string& key) = 0;

    // Stores an asset. If there is no room for it, it is not stored, but the assets that were used longest ago make room
    // for the next one.
    virtual void Cache(const std::string& key, std::string bytes) = 0;

    // The size of all assets in bytes.
    virtual std::int64_t CurrentUsage() const = 0;

    virtual int Count() const = 0;
};
inline const di::Register<CacheManager> cacheManagerInterface("gs.cache.CacheManager");
}
