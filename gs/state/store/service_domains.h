#pragma once

namespace gs::store {

// The domains that the game's backend has had. What was stored for one of them serves the other.
struct ServiceDomains {
    static constexpr const char* Former = "games.example.net";
    static constexpr const char* Current = "play.example.com";
};
}
