/*
 * Reads the list of bundles from JSON on first use and keeps it for later lookups by name.
 */
#include "app/config/bundle_config.h"
#include "core/log/log.h"
#include "core/util/json.h"
#include "engine/base/global.h"
#include "engine/base/registry.h"

void BundleConfigEntry::Describe(engine::Fields& fields) { ENGINE_FIELDS(bundleName, version, resident, chapter); }
void BundleConfig::Describe(engine::Fields& fields) { ENGINE_FIELDS(bundles); }
void BundleOTA::Describe(engine::Fields& fields) { ENGINE_FIELDS(Name, GameVersion, URL, CRC, Hash, AssetList); }

const BundleConfig& BundleConfig::config() {
    static constinit engine::Global<std::optional<BundleConfig>> cached;
    if (*cached) return **cached;
    // An empty config is cached before reading, so after a missing or malformed text later calls
    // return no bundles instead of reading again.
    cached->emplace();
    try {
        // Replaces the empty config only if something was read.
        if (auto read = CGUtil::FromJson<BundleConfig>("BundleConfig")) *cached = std::move(read);
    } catch (const std::exception& error) {
        Log::Error("BundleConfig", "Malformed json file. {0}", error.what());
    }
    return **cached;
}

const BundleConfigEntry* BundleConfig::Get(std::string_view name) {
    auto& all = config().bundles;
    // The first entry of that exact name counts.
    auto found = std::ranges::find(all, name, &BundleConfigEntry::bundleName);
    return found == all.end() ? nullptr : &*found;
}
