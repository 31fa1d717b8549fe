#pragma once
#include "engine/base/global.h"
#include "gs/core/util/gs_capabilities.h"
#include <optional>

namespace gs::util {

// The platform as the server knows it.
struct PlatformUtils {
    static constexpr const char *PLATFORM_ANDROID = "android", *PLATFORM_IOS = "ios", *PLATFORM_WEB = "web",
                                *PLATFORM_DESKTOP = "desktop";
    static constexpr const char *DEVICE_INFO_OS_VERSION_ANDROID = "Android", *DEVICE_INFO_OS_VERSION_IOS = "iPhone";

    static std::string GetPlatform();
    static bool IsMobile() { return GetPlatform() != PLATFORM_WEB; }
    static std::string GetAppVersion();
    // "osVersion" and "deviceModel"
    static data::Dictionary GetDeviceInfo();

    // set: what it says counts
    inline static constinit engine::Global<std::optional<GSCapabilities>> gsCapabilities;
};
}
