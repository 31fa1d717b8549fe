#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

// Loads templates by name from the bundles that hold them.
class IAssetManager {
public:
    virtual ~IAssetManager() = default;

    // Reads which bundles there are. The first call counts.
    virtual void Init() {}

    virtual bool IsBundleInManifest(std::string_view /*name*/) const { return false; }
    virtual bool IsBundleCached(std::string_view /*name*/) const { return true; }

    // In bytes.
    virtual std::int64_t GetBundleSize(std::string_view /*name*/) const { return 0; }

    // Brings a bundle onto the device, then calls with its name.
    virtual void CacheBundle(std::string_view name, bool /*preLoad*/, float /*delay*/,
                             const std::function<void(const std::string&)>& callback) {
        if (callback) callback(std::string(name));
    }

    // Holds all downloads back, and lets them go on.
    virtual void SetErrorState(bool /*silent*/) {}
    virtual void ClearErrorState() {}

    // The sum of what each running request has done, from 0 to 1.
    virtual float Progress() const { return 0; }
    virtual bool HasCriticalDownload() const { return false; }
    virtual bool IsBusy() const { return false; }

    // Brings the next bundle onto the device that the player will need.
    virtual void CacheNext() {}
};
