#pragma once
#include "engine/base/global.h"
#include "gs/core/util/gs_capabilities.h"
#include <optional>

namespace gs::util {

// Describes the platform in the words that the server knows.
struct PlatformUtils {
    static constexpr const char* PLATFORM_ANDROID = "android";
    static constexpr const char* PLATFORM_IOS = "ios";
    static constexpr const char* PLATFORM_WEB = "web";
    static constexpr const char* PLATFORM_DESKTOP = "desktop";
    static constexpr const char* DEVICE_INFO_OS_VERSION_ANDROID = "Android";
    static constexpr const char* DEVICE_INFO_OS_VERSION_IOS = "iPhone";

    static std::string GetPlatform();
    static bool IsMobile() { return GetPlatform() != PLATFORM_WEB; }
    static std::string GetAppVersion();

    // Answers the keys "osVersion" and "deviceModel".
    static data::Dictionary GetDeviceInfo();

    // If this is set, its values replace those of the device.
    inline static constinit engine::Global<std::optional<GSCapabilities>> gsCapabilities;
};
}
