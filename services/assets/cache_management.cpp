/*
 * Compares the download cache with the manager's bundles, first dropping other versions of those
 * it holds, then deleting whatever in the cache folders has no listed name.
 */
#include "services/assets/cache_management.h"
#include "core/log/log.h"
#include "engine/base/text.h"
#include "engine/bundles/download_cache.h"
#include "engine/platform/files.h"
#include "services/assets/asset_manager.h"
#include <set>

bool CacheManagement::CleanCacheManifest(const AssetManager& manager) {
    auto& cache = *engine::Downloads;
    if (!cache.Ready()) {
        Log::Warning(nullptr, "Caching is not ready for use yet, defer this.");
        return false;
    }
    std::set<std::string> kept;
    for (auto& [name, bundle] : manager.Bundles()) {
        // Prefix "ios_", name "animals" and hash "3F" give "ios_animals.3f".
        kept.insert(
            engine::ToLower(gs::data::Format(BUNDLE_SCHEME, AssetManager::GetPlatformPrefix(), name, bundle.Hash)));
        auto version = manager.GetBundleVersion(name);
        // Other versions go only once the listed one is there, so until then this step leaves an
        // older one alone.
        if (cache.Holds(bundle.URL, version)) cache.ClearOtherVersions(bundle.URL, version);
    }
    for (auto& folder : cache.Folders())
        for (std::string name : engine::Files->List(folder)) {
            if (name.ends_with('/')) name.pop_back();
            // Of a link to a folder elsewhere, only the link goes.
            if (!kept.contains(name)) engine::Files->Delete(folder + "/" + name);
        }
    return true;
}
