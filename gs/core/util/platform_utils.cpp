/*
 * Describes the platform from the host's capabilities if they are set, and otherwise with Android
 * values and the device's model.
 */
#include "gs/core/util/platform_utils.h"
#include "engine/platform/device.h"

namespace gs::util {

std::string PlatformUtils::GetPlatform() { return *gsCapabilities ? (*gsCapabilities)->Platform() : PLATFORM_ANDROID; }

// Comes from the device even when capabilities are set.
std::string PlatformUtils::GetAppVersion() { return engine::Device->AppVersion; }

data::Dictionary PlatformUtils::GetDeviceInfo() {
    if (*gsCapabilities) return (*gsCapabilities)->DeviceInfo();
    return data::Data::Obj("osVersion", DEVICE_INFO_OS_VERSION_ANDROID, "deviceModel", engine::Device->Model);
}
}
