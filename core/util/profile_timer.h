#pragma once
#include <string>

// Stopwatches with names. The log tells how long each has run.
struct ProfileTimer {
    // One that runs already begins anew.
    static void StartTimer(const std::string& name);
    static void StopTimer(const std::string& name);
};
