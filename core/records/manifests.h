#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace engine {
class Fields;
}

// The records of "AssetManifest" and "BundleManifest": which bundle holds an asset, and where a bundle comes from.

struct InternalAssetInfo {
    // as code asks for it; that of a template ends in ".prefab"
    std::string AssetName;
    std::string BundleName;
    void Describe(engine::Fields& fields);
};

struct InternalAssetManifest {
    std::uint32_t buildVersion = 0;
    // of a newer bundle manifest than the one that ships
    std::string bundleManifestUrl;
    // bundles must be downloaded
    bool forcedLive = false;
    std::vector<InternalAssetInfo> assetList;
    void Describe(engine::Fields& fields);
};

struct InternalBundleInfo {
    std::string Name, Hash;
    // in bytes
    int Size = 0;
    int Priority = 0;
    std::string URL;
    std::uint32_t CRC = 0;
    // 32 hexadecimal digits
    std::string Version;
    void Describe(engine::Fields& fields);
    // ships with the app
    bool IsResident() const { return URL.empty(); }
};

struct InternalBundleManifest {
    std::uint32_t buildVersion = 0;
    std::vector<InternalBundleInfo> bundleList;
    void Describe(engine::Fields& fields);
};
