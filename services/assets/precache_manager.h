#pragma once
#include "engine/base/global.h"
#include <functional>
#include <string>
#include <string_view>
#include <vector>

class IAssetManager;

// Downloads the bundles that the player will need soon, one at a time and those of early chapters first. The game turns
// it on, and says up to which chapter it may go. Then it is asked whenever that may have changed:
//     PrecacheManager::Settings->HasCachePriority = [](int chapter) { return chapter <= reached; };
//     if (auto* precaching = ServiceManager::AssetManager().PCManager()) precaching->CacheNext();
class PrecacheManager {
public:
    using HasCachePriorityCB = std::function<bool(int priority)>;
    struct Gate {
        bool EnablePrecaching = false;
        HasCachePriorityCB HasCachePriority;
    };
    static inline constinit engine::Global<Gate> Settings;

    // The first call counts. It lists what the configuration names and the device hasn't got.
    void Init(IAssetManager& manager);

    // Starts the next download, unless one runs. Answers whether one runs now.
    bool CacheNext();

    // Begins again with the first bundle.
    void Reset();

    bool IsQueued(std::string_view name, int startPosition) const;

    // Has a bundle come next. It works once for each.
    void RaisePriority(std::string_view name);

    int GetBundleQueueSize() const { return int(_bundleQueue.size()); }

    // How many of them may be downloaded now.
    int GetNumNonCachedBundles() const;

    // Of all that could be downloaded when this run began, from 0 to 1.
    float Progress() const;

    bool IsCaching() const { return _isCaching; }

    // The bundle that is being downloaded, or that comes next. Empty when there is none.
    std::string_view Head() const { return _bundleQueue.empty() ? std::string_view() : _bundleQueue.front().name; }

private:
    struct BundleEntry {
        std::string name;

        // Its chapter.
        int priority = 1;

        // The asset manager has it.
        bool wasRequested = false;
        bool wasRaised = false;
    };
    static bool MayCache(int priority);
    bool StartNext(std::string& report);
    void OnCached();

    IAssetManager* _assetManager = nullptr;
    std::vector<BundleEntry> _bundleQueue;
    bool _isCaching = false;

    // How many could be downloaded when this run began.
    int _numBundlesLeft = 0;
};
