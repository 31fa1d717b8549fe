#pragma once
#include "engine/base/global.h"
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// A source of chance. Random decides the game; Chance serves particles and other decoration, so that the same seed
// plays the same level on any display.
class RandomSource {
public:
    // Seeds itself from the clock.
    RandomSource();

    // The same seed gives the same draws. It also ends a script.
    void Seed(std::uint64_t seed);

    // Where the draws stand, as text for a log. Setting it gives the same draws again; false, and nothing changes: the
    // text is none of these.
    std::string State() const;
    bool SetState(std::string_view text);

    // Sets the next draws, as shares from 0 to 1. After them the seed goes on.
    void Script(std::vector<float> draws);

    // From `from` up to `to` - 1. An empty range answers `from`.
    int Range(int from, int to);

    // Both ends are included.
    float Range(float from, float to);

    float Share() { return Range(0.f, 1.f); }
    std::uint64_t Bits();

private:
    double Draw();

    std::uint64_t _state[4];
    std::vector<float> _script;
    std::size_t _next = 0;
};
inline constinit Global<RandomSource> Random, Chance;
}
