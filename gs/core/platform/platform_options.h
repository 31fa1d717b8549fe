#pragma once
#include <optional>
#include <string>

namespace gs::platform {

// The stores and operating systems that a game can name in its start-up descriptor, and their texts there.
struct PlatformOptions {
    static constexpr const char *STORE_IOS = "ios", *STORE_AMAZON = "amazon", *STORE_SAMSUNG = "samsung",
                                *STORE_ANDROID = "android", *STORE_EMULATOR = "emulator", *STORE_FACEBOOK = "facebook";
    static constexpr const char *OS_ANDROID = "android", *OS_IOS = "ios", *OS_WEB = "web";
    enum class STORE { IOS, AMAZON, SAMSUNG, ANDROID, EMULATOR, FACEBOOK };
    enum class OS { ANDROID, IOS, WEB };

    // an APIError: there is no such store
    static std::string GetStore(STORE store);
    // none: there is no such system
    static std::optional<std::string> GetOS(OS system);
};
}
