#pragma once

class AssetManager;

// Cleans the download cache, once a start.
class CacheManagement {
public:
    // A bundle lies in a folder of this name, in lower case: prefix of the platform, name, hash.
    static constexpr auto BUNDLE_SCHEME = "{0}{1}.{2}";

    // Deletes all versions of bundles that the manager doesn't list. False means that it must be tried again later.
    static bool CleanCacheManifest(const AssetManager& manager);
};
