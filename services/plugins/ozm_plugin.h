#pragma once
#include "engine/base/global.h"
#include <cstdint>
#include <string>

// Facts about the build that only the phone's side of the app knows.
class OzmPlugin {
public:
    // "0000" when nobody can tell.
    static std::string GetBuildVersion();

    // The memory in use, in bytes, cut to 32 bits.
    static std::uint32_t GetUsedMemory();

    // Android has nothing for these two: it asks for reviews in its store, and keeps its own log.
    static void RequestAppReview() {}
    static void Log(const std::string& /*text*/) {}

private:
    static inline constinit engine::Global<std::string> _version;
};
