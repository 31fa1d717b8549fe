#pragma once
#include <string_view>

// Whether the app may go on as it is.

struct ForceUpdate {
    // Queues a menu that the player can't leave when the configuration wants a newer app.
    static void CheckForceUpdate();

    // 1: the first version is newer, -1: it is older. Of equal ones the longer is the newer: 1.2 is older than 1.2.0.
    static int CompareVersion(std::string_view version1, std::string_view version2);
};

struct PolicyHelper {
    // Queues the privacy policy for players who have to accept it and haven't yet.
    static void CheckPolicyAcceptance();

    // Whether the device's region is one of those in the configuration.
    static bool ProtectedLocale();
};
