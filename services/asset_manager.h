#pragma once
#include "engine/base/owner.h"
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace engine {
class Template;
}

// What a load brings: the template, the id under which it is held, and the name that was asked for. Without a template
// there is none of that name.
using AssetLoadedCallback =
    std::function<void(const std::shared_ptr<engine::Template>& asset, std::uint32_t id, const std::string& name)>;

// Loads templates by name, such as "pfLion.prefab", from the bundles that hold them.
//     _lion = ServiceManager::AssetManager().Load("pfLion.prefab", this, [this](auto& lion, auto, auto&) { ... });
//     ...
//     ServiceManager::AssetManager().Unload(_lion);
// Who wants a copy in the scene asks an AssetLoader (services/assets/asset_loader.h).
class IAssetManager {
public:
    virtual ~IAssetManager() = default;

    // The first call counts.
    virtual void Init() {}

    // Answers at most once, and only while the owner lives: inside the call when the template is there already or
    // doesn't exist, else in a later frame. The id holds the template until it is unloaded. It is never 0.
    virtual std::uint32_t Load(std::string_view name, engine::OwnerRef /*owner*/, AssetLoadedCallback callback) {
        if (callback) callback({}, 0, std::string(name));
        return 0;
    }

    // Ends a load that hasn't answered yet.
    virtual void CancelTask(std::uint32_t /*id*/) {}

    // Lets go of a template. Ids that hold nothing are ignored.
    virtual void UnRef(std::uint32_t /*id*/) {}

    void Unload(std::uint32_t id) {
        CancelTask(id);
        UnRef(id);
    }

    // None, with a warning, when its bundle isn't loaded.
    virtual std::shared_ptr<engine::Template> LoadAssetSync(std::string_view /*name*/) { return {}; }

    // Whether the template can be loaded without a download.
    virtual bool HasBundleForAsset(std::string_view /*name*/) const { return false; }

    virtual bool IsBundleInManifest(std::string_view /*name*/) const { return false; }
    virtual bool IsBundleCached(std::string_view /*name*/) const { return true; }

    // In bytes.
    virtual std::int64_t GetBundleSize(std::string_view /*name*/) const { return 0; }

    // Brings a bundle onto the device, then calls with its name.
    virtual void CacheBundle(std::string_view name, bool /*preLoad*/, float /*delay*/,
                             const std::function<void(const std::string&)>& callback) {
        if (callback) callback(std::string(name));
    }

    // Has a known bundle come from another place, and says which templates it holds.
    virtual void AppendBundle(std::string_view /*name*/, std::string_view /*url*/, std::uint32_t /*crc*/,
                              std::string_view /*hash*/, const std::vector<std::string>& /*assets*/) {}

    // Holds all downloads back, and lets them go on.
    virtual void SetErrorState(bool /*silent*/) {}
    virtual void ClearErrorState() {}

    // The sum of what each running download has done, from 0 to 1.
    virtual float Progress() const { return 0; }
    virtual bool HasCriticalDownload() const { return false; }

    // Whether anything is still being loaded.
    virtual bool IsBusy() const { return false; }

    // Brings the next bundle onto the device that the player will need.
    virtual void CacheNext() {}
};
