#pragma once
#include "core/events/event.h"
#include "engine/base/owner.h"
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {
class Bundle;
class Template;
}
class PrecacheManager;

// What a load brings: the template, the id under which it is held, and the name that was asked for. Without a template
// there is none of that name.
using AssetLoadedCallback =
    std::function<void(const std::shared_ptr<engine::Template>& asset, std::uint32_t id, const std::string& name)>;

// Loads templates by name, such as "pfLion.prefab", from the bundles that hold them.
//     _lion = ServiceManager::AssetManager().Load("pfLion.prefab", this, [this](auto& lion, auto, auto&) { ... });
//     ...
//     ServiceManager::AssetManager().Unload(_lion);
// Who wants a copy in the scene asks an AssetLoader (services/assets/asset_loader.h). Bundles ship with the app, lie in
// the cache of the device or are downloaded, one after the other.
class IAssetManager {
public:
    virtual ~IAssetManager() = default;
    using BundleCallback = std::function<void(const std::string& bundle)>;

    // The first call counts.
    virtual void Init() {}

    // ---- Templates

    // Answers at most once, and only while the owner lives: inside the call when the template is there already or
    // doesn't exist, else in a later frame. The id holds the template until it is unloaded. It is never 0.
    virtual std::uint32_t Load(std::string_view name, engine::OwnerRef /*owner*/, AssetLoadedCallback callback) {
        if (callback) callback({}, 0, std::string(name));
        return 0;
    }

    // Ends a load that hasn't answered yet.
    virtual void CancelTask(std::uint32_t /*id*/) {}

    // Holds a template that is loaded by one more id, and lets go of it. Ids that hold nothing are ignored.
    virtual void Ref(std::uint32_t /*id*/, std::string_view /*name*/) {}
    virtual void UnRef(std::uint32_t /*id*/) {}

    void Unload(std::uint32_t id) {
        CancelTask(id);
        UnRef(id);
    }

    // None, with a warning, when its bundle isn't loaded.
    virtual std::shared_ptr<engine::Template> LoadAssetSync(std::string_view /*name*/) { return {}; }

    // Whether the template can be loaded without a download.
    virtual bool HasBundleForAsset(std::string_view /*name*/) const { return false; }

    // Empty when no bundle has it.
    virtual std::string GetBundleNameForAsset(std::string_view /*name*/) const { return {}; }

    // ---- Bundles

    // Brings a bundle onto the device, then calls with its name. With preLoad it also stays in memory for the rest of
    // the run. The delay is in seconds.
    virtual void CacheBundle(std::string_view name, bool /*preLoad*/, float /*delay*/, engine::OwnerRef /*owner*/,
                             BundleCallback callback) {
        if (callback) callback(std::string(name));
    }

    // One that ships with the app, at once. Registered, it stays loaded. None for any other.
    virtual std::shared_ptr<engine::Bundle> LoadBundleSync(std::string_view /*name*/, bool /*registerIt*/) {
        return {};
    }

    // Has a known bundle come from another place, and says which further templates it holds.
    virtual void AppendBundle(std::string_view /*name*/, std::string_view /*url*/, std::uint32_t /*crc*/,
                              std::string_view /*hash*/, const std::vector<std::string>& /*assets*/) {}

    // Deletes downloads that no bundle needs any more, once a run. Called when all bundles are known.
    virtual void ClearCache() {}

    // A loaded bundle stays while its count is above 0.
    virtual void UpdateBundleRefCount(std::string_view /*name*/, int /*delta*/) {}

    virtual bool IsBundleInManifest(std::string_view /*name*/) const { return false; }

    // Whether it can be loaded without a download.
    virtual bool IsBundleCached(std::string_view /*name*/) const { return true; }

    // None while it isn't loaded.
    virtual std::shared_ptr<engine::Bundle> GetBundle(std::string_view /*name*/) const { return {}; }
    virtual bool HasLoadedBundle(std::string_view /*name*/) const { return false; }

    // What the manifest says. The size is in bytes, the version has 32 hexadecimal digits.
    virtual std::int64_t GetBundleSize(std::string_view /*name*/) const { return 0; }
    virtual std::string GetBundleURL(std::string_view /*name*/) const { return {}; }
    virtual std::uint32_t GetBundleCRC(std::string_view /*name*/) const { return 0; }
    virtual std::string GetBundleVersion(std::string_view /*name*/) const { return {}; }
    virtual int GetBundlePriority(std::string_view /*name*/) const { return 0; }

    // Downloads what the player will need soon. None where nothing is downloaded.
    virtual PrecacheManager* PCManager() { return nullptr; }

    // ---- For screens that wait

    // The first work has begun, the last has ended, and a load has failed: then all others wait until the error state is
    // cleared.
    OzmEvent<> BusyEvent, IdleEvent, ErrorEvent;

    // Whether a template is being loaded that somebody waits for. In strict mode downloads count as well.
    virtual bool IsBusy() const { return false; }
    virtual bool StrictBusyMode() const { return false; }
    virtual void SetStrictBusyMode(bool /*strict*/) {}

    virtual bool HasActiveDownload() const { return false; }
    virtual bool HasCriticalDownload() const { return false; }

    // The sum of what each running load has done, from 0 to 1.
    virtual float Progress() const { return 0; }

    // Whether nothing is loaded, and nothing under way.
    virtual bool IsUnloaded() const { return true; }

    // Holds all work back, and lets it go on. Unless it is silent, ErrorEvent tells of it.
    virtual bool InErrorState() const { return false; }
    virtual void SetErrorState(bool /*silent*/) {}
    virtual void ClearErrorState() {}

    // Ends all work and lets go of all bundles.
    virtual void UnloadAll() {}

    // Whether bundles that nobody holds go. Devices with much memory keep them.
    virtual void SetShouldUnloadBundles(bool /*should*/) {}

    // ---- For developers

    // The names of what is loaded, one a line.
    virtual std::string GetLoadedBundles() const { return {}; }
    virtual std::string GetLoadedAssets() const { return {}; }
    virtual int GetTotalAssetCount() const { return 0; }
    virtual int GetLoadedAssetCount() const { return 0; }
};
