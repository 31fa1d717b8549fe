#pragma once
#include "gs/data/value.h"
#include <string>
#include <vector>

// What the app and the companion say to each other: JSON, with its length before it. The companion calls by UDP, the app
// answers who it is, and on an order connects to the companion by TCP:
//     companion, by UDP     {signature:'companion', id:'companion'}
//     app, by UDP           {"id": "gs", "gameId", "version", "device", "deviceModel", "clientId"}
//     companion, by UDP     {signature:'companion', id:'connect', ip:'127.0.0.2', port:5000}
//     companion             {"id": "readConfiguration", "keyPaths": {"Board": {"CascadeSpeed": true}}}
//     app                   {"id": "configuration", "config": {"Board": {"CascadeSpeed": 1}}}

namespace gs::companion {

struct CompanionSetting {
    // Both sides hear each other on this one.
    static constexpr int OZM_COMPANION_PORT = 53474;
};

// The "id" of a message.
struct CompanionCommand {
    static constexpr const char* CONNECT = "connect";
    static constexpr const char* READ_CONFIGURATION = "readConfiguration";
    static constexpr const char* CONFIGURATION = "configuration";
    static constexpr const char* UPDATE_CONFIGURATION = "update";
    static constexpr const char* RESET_CONFIGURATION = "reset";
    static constexpr const char* READ_METRICS = "readMetrics";
    static constexpr const char* METRICS = "metrics";
    static constexpr const char* SHOW_STATS = "showStats";
    static constexpr const char* PING = "ping";
    static constexpr const char* PONG = "pong";
};

struct CompanionUtils {
    static constexpr const char* BROADCAST_SIGNATURE_KEY = "signature";
    static constexpr const char* ID_KEY = "id";
    static constexpr const char* CONFIG_KEY = "config";
    static constexpr const char* METRICS_KEY = "metrics";
    static constexpr const char* IP_KEY = "ip";
    static constexpr const char* PORT_KEY = "port";
    static constexpr const char* OVERLAY_KEY = "overlay";
    static constexpr const char* MODIFY_CONFIG_KEY = "modifyConfig";
    static constexpr const char* BROADCAST_SIGNATURE = "companion";
    static constexpr const char* COMPANION_MSG_ANNOUNCE = "companion";

    static bool FromCompanionApp(const data::Value& message);

    // Whether it asks who is there.
    static bool IsAnnounceMsg(const data::Value& message);

    // Copies what the paths name: {"a": true, "b": {"c": true}} takes all of "a", and of "b" only "c".
    static data::Dictionary GetConfigFromKeyPaths(const data::Dictionary& config, const data::Dictionary& keyPaths);
};

// Cuts what arrives into messages, wherever it was split.
class SocketDataReader {
public:
    static constexpr std::size_t PrefixSize = 4, LongestMessage = 16 << 20;

    // Answers the messages that these bytes complete. One that is too long is an APIError.
    std::vector<std::string> Take(const std::string& bytes);

    // The text as it is sent, and as it was.
    static std::string StringToBytesWithPrefix(const std::string& text);
    static std::string StripPrefix(const std::string& bytes);

private:
    std::string _arrived;
};
}
