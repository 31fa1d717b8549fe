#pragma once
#include "gs/data/value.h"
#include <string>

namespace gs {

// The events that the game raises to tell the SDK about itself (Client::FireGameEvent), by name.
struct GSEvent {
    static constexpr const char* MAP_READY = "mapReady";
    static constexpr const char* PLAY_SCREEN = "playScreen";

    // The device has a network again, or another one. What has failed is tried once more at once, however long it would
    // have waited.
    static constexpr const char* NETWORK_AVAILABLE = "gsNetworkAvailable";

    static constexpr const char* FIXUP = "gsFixup";
    static constexpr const char* CONFIG_CHANGE = "OnConfigChange";
    static constexpr const char* RECOVERED = "OnStateRecovered";
    static constexpr const char* STORAGE_LOW = "gsStorageLow";
    static constexpr const char* STORAGE_FAILURE = "gsStorageFailure";
    static constexpr const char* STORAGE_AVAILABLE = "gsStorageAvailable";
    static constexpr const char* STORAGE_INITIALIZED = "gsStorageInitialized";

    // One of the names above.
    std::string Type;
};

// The events that the server raises on its own account.
struct GSServerEvent {
    static constexpr const char* CLAN_CONNECT = "OZM_CLAN_CONNECT";
    static constexpr const char* CLAN_CHANGE = "OZM_CLAN_CHANGE";
    static constexpr const char* CLAN_DISCONNECT = "OZM_CLAN_DISCONNECT";
    static constexpr const char* CLAN_USER_CHANGE = "OZM_CLAN_USER_CHANGE";
    static constexpr const char* FB_TRANS_COMPLETE = "OZM_FB_TRANS_COMPLETE";

    // One of the names above.
    std::string Type;

    data::Dictionary Data;
};
}
