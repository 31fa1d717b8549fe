/*
 * Asks the platform for the build version until there is one and keeps it for later calls, while
 * the memory figure is read afresh each time.
 */
#include "services/plugins/ozm_plugin.h"
#include "engine/platform/device.h"
#include "engine/platform/services.h"

std::string OzmPlugin::GetBuildVersion() {
    if (_version->empty()) {
        auto answer = engine::Services->Classes->CallStatic("com.Ozm.OzmPlugin.OzmPlugin", "_GetBuildVersion", {});
        if (auto* version = std::get_if<std::string>(&answer)) *_version = *version;
    }
    // The fallback is kept too, so a failed request isn't repeated.
    if (_version->empty()) *_version = "0000";
    return *_version;
}
std::uint32_t OzmPlugin::GetUsedMemory() { return std::uint32_t(engine::Device->MemoryInUse()); }
