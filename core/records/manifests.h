#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace engine {
class Fields;
}

// The records of "AssetManifest" and "BundleManifest": which bundle holds an asset, and where a bundle comes from.

struct InternalAssetInfo {
    // The name by which code asks for it. That of a template ends in ".prefab".
    std::string AssetName;

    std::string BundleName;
    void Describe(engine::Fields& fields);
};

struct InternalAssetManifest {
    std::uint32_t buildVersion = 0;

    // Where a bundle manifest lies that is newer than the one that ships.
    std::string bundleManifestUrl;

    // Bundles must be downloaded.
    bool forcedLive = false;

    std::vector<InternalAssetInfo> assetList;
    void Describe(engine::Fields& fields);
};

struct InternalBundleInfo {
    std::string Name, Hash;

    // In bytes.
    int Size = 0;

    // False once the server has named another address for it.
    bool IsSizeKnown = true;

    int Priority = 0;
    std::string URL;
    std::uint32_t CRC = 0;

    // 32 hexadecimal digits.
    std::string Version;

    void Describe(engine::Fields& fields);

    // Whether it ships with the app.
    bool IsResident() const { return URL.empty(); }
};

struct InternalBundleManifest {
    std::uint32_t buildVersion = 0;
    std::vector<InternalBundleInfo> bundleList;
    void Describe(engine::Fields& fields);
};
