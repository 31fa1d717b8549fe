/*
 * Lists the fields that make up the records of the two manifests.
 */
#include "core/records/manifests.h"
#include "engine/base/registry.h"

void InternalAssetInfo::Describe(engine::Fields& fields) { ENGINE_FIELDS(AssetName, BundleName); }
void InternalAssetManifest::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(buildVersion, bundleManifestUrl, forcedLive, assetList);
}
// IsSizeKnown is not among the fields, so it keeps its initial true until code changes it.
void InternalBundleInfo::Describe(engine::Fields& fields) {
    ENGINE_FIELDS(Name, Hash, Size, Priority, URL, CRC, Version);
}
void InternalBundleManifest::Describe(engine::Fields& fields) { ENGINE_FIELDS(buildVersion, bundleList); }
