#pragma once
#include "core/log/log.h"

// Checks that only report: a false condition is an error in the log, and the game goes on.
struct Assert {
    template <class... Args> static void That(bool condition, std::string_view format, const Args&... args) {
        if (!condition) Log::Error("Assert", format, args...);
    }
};
