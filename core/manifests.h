#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace engine {
class Fields;
}

// The records of "AssetManifest" and "BundleManifest": which bundle holds an asset, and where a bundle comes from.

struct InternalAssetInfo {
    std::string AssetName; // as code asks for it; that of a template ends in ".prefab"
    std::string BundleName;
    void Describe(engine::Fields& fields);
};

struct InternalAssetManifest {
    std::uint32_t buildVersion = 0;
    std::string bundleManifestUrl; // of a newer bundle manifest than the one that ships
    bool forcedLive = false;       // bundles must be downloaded
    std::vector<InternalAssetInfo> assetList;
    void Describe(engine::Fields& fields);
};

struct InternalBundleInfo {
    std::string Name, Hash;
    int Size = 0; // in bytes
    int Priority = 0;
    std::string URL;
    std::uint32_t CRC = 0;
    std::string Version; // 32 hexadecimal digits
    void Describe(engine::Fields& fields);
    bool IsResident() const { return URL.empty(); } // ships with the app
};

struct InternalBundleManifest {
    std::uint32_t buildVersion = 0;
    std::vector<InternalBundleInfo> bundleList;
    void Describe(engine::Fields& fields);
};
