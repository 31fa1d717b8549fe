#include "gs/core/platform/platform_options.h"
#include "gs/data/data.h"
#include "gs/data/format.h"

namespace gs::platform {

std::string PlatformOptions::GetStore(STORE store) {
    constexpr const char* names[] = {STORE_IOS,     STORE_AMAZON,   STORE_SAMSUNG,
                                     STORE_ANDROID, STORE_EMULATOR, STORE_FACEBOOK};
    auto index = std::size_t(store);
    if (index >= std::size(names)) throw APIError(data::Format("The store {0} doesn't exist", int(store)));
    return names[index];
}

std::optional<std::string> PlatformOptions::GetOS(OS system) {
    constexpr const char* names[] = {OS_ANDROID, OS_IOS, OS_WEB};
    auto index = std::size_t(system);
    return index < std::size(names) ? std::optional<std::string>(names[index]) : std::nullopt;
}
}
