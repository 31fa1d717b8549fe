#include "core/records/manifests.h"
#include "engine/base/registry.h"

void InternalAssetInfo::Describe(engine::Fields& fields) {
    fields("AssetName", AssetName);
    fields("BundleName", BundleName);
}
void InternalAssetManifest::Describe(engine::Fields& fields) {
    fields("buildVersion", buildVersion);
    fields("bundleManifestUrl", bundleManifestUrl);
    fields("forcedLive", forcedLive);
    fields("assetList", assetList);
}
void InternalBundleInfo::Describe(engine::Fields& fields) {
    fields("Name", Name);
    fields("Hash", Hash);
    fields("Size", Size);
    fields("Priority", Priority);
    fields("URL", URL);
    fields("CRC", CRC);
    fields("Version", Version);
}
void InternalBundleManifest::Describe(engine::Fields& fields) {
    fields("buildVersion", buildVersion);
    fields("bundleList", bundleList);
}
