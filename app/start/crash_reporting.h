#pragma once
#include <string>
#include <string_view>

// Sends what has failed in the game to the logger "crash" of the game services, and writes the player's progress onto
// the device at once: the app may end right after it.
struct CrashReporting {
    // Listens for the rest of the run.
    static void Init();

    // The text of a record: without markup, and with the trace.
    static std::string exceptionLog(std::string_view logText, std::string_view stackTrace);
};
