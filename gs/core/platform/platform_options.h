#pragma once
#include <optional>
#include <string>

namespace gs::platform {

// The stores and operating systems that a game can name in its start-up descriptor, with their names there.
struct PlatformOptions {
    static constexpr const char* STORE_IOS = "ios";
    static constexpr const char* STORE_AMAZON = "amazon";
    static constexpr const char* STORE_SAMSUNG = "samsung";
    static constexpr const char* STORE_ANDROID = "android";
    static constexpr const char* STORE_EMULATOR = "emulator";
    static constexpr const char* STORE_FACEBOOK = "facebook";

    static constexpr const char* OS_ANDROID = "android";
    static constexpr const char* OS_IOS = "ios";
    static constexpr const char* OS_WEB = "web";

    enum class STORE { IOS, AMAZON, SAMSUNG, ANDROID, EMULATOR, FACEBOOK };
    enum class OS { ANDROID, IOS, WEB };

    // A number that stands for no store is an APIError.
    static std::string GetStore(STORE store);

    // Answers none if there is no such system.
    static std::optional<std::string> GetOS(OS system);
};
}
