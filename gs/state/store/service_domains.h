#pragma once

namespace gs::store {

// Where the game's backend has been at home: what was stored for one of them serves the other.
struct ServiceDomains {
    static constexpr const char* Former = "games.example.net";
    static constexpr const char* Current = "play.example.com";
};
}
