/*
 * Yields repeatable pseudo-random draws from four 64-bit words of state. Both ranges go through
 * Draw, which uses up scripted shares first and then turns to Bits; a direct call to Bits passes
 * the script by. Seed and a successful SetState replace all four words and drop the script.
 */
#include "engine/base/random.h"
#include <algorithm>
#include <bit>
#include <charconv>
#include <chrono>
#include <cinttypes>
#include <cstdio>

namespace engine {

RandomSource::RandomSource() {
    // The address is mixed in so that two sources made within one clock tick still differ.
    Seed(std::uint64_t(std::chrono::system_clock::now().time_since_epoch().count()) ^
         std::uint64_t(reinterpret_cast<std::uintptr_t>(this)));
}

void RandomSource::Seed(std::uint64_t seed) {
    // This spreads seeds that are close to each other.
    for (auto& part : _state) {
        seed += 0x9e3779b97f4a7c15;
        std::uint64_t mixed = (seed ^ (seed >> 30)) * 0xbf58476d1ce4e5b9;
        mixed = (mixed ^ (mixed >> 27)) * 0x94d049bb133111eb;
        part = mixed ^ (mixed >> 31);
    }
    Script({});
}

std::string RandomSource::State() const {
    // Four words of sixteen hexadecimal digits.
    char text[4 * 16 + 1];
    // Leading zeros stay, since SetState cuts the text at every 16 characters.
    std::snprintf(text, sizeof text, "%016" PRIx64 "%016" PRIx64 "%016" PRIx64 "%016" PRIx64, _state[0], _state[1],
                  _state[2], _state[3]);
    return text;
}

bool RandomSource::SetState(std::string_view text) {
    // Parsed aside, so that a bad text leaves the present state alone.
    std::uint64_t state[4];
    if (text.size() != 4 * 16) return false;
    for (int i = 0; i < 4; i++) {
        const char *from = text.data() + i * 16, *to = from + 16;
        if (std::from_chars(from, to, state[i], 16).ptr != to) return false;
    }
    // From there no draw would ever change.
    if (!(state[0] | state[1] | state[2] | state[3])) return false;
    std::copy_n(state, 4, _state);
    Script({});
    return true;
}

void RandomSource::Script(std::vector<float> draws) {
    _script = std::move(draws);
    _next = 0;
}

std::uint64_t RandomSource::Bits() {
    std::uint64_t drawn = std::rotl(_state[1] * 5, 7) * 9;
    // Taken before _state[1] changes below; the order of these steps decides the sequence.
    std::uint64_t moved = _state[1] << 17;
    _state[2] ^= _state[0];
    _state[3] ^= _state[1];
    _state[1] ^= _state[2];
    _state[0] ^= _state[3];
    _state[2] ^= moved;
    _state[3] = std::rotl(_state[3], 45);
    return drawn;
}

// From 0 to 1, both included.
double RandomSource::Draw() {
    if (_next < _script.size()) {
        double scripted = _script[_next];
        _next++;
        return std::clamp(scripted, 0., 1.);
    }
    // 53 bits fit a double exactly, and dividing by the largest such number lets 1 itself come up.
    return double(Bits() >> 11) / double((1ull << 53) - 1);
}

int RandomSource::Range(int from, int to) {
    std::int64_t count = std::int64_t(to) - from;
    if (count <= 0) return from;
    // A draw of 1 would land on `to`: for 0 to 6, 0.5 gives 3, but 1 gives 6, which is cut to 5.
    return int(from + std::min(std::int64_t(Draw() * double(count)), count - 1));
}

float RandomSource::Range(float from, float to) { return float(from + (double(to) - from) * Draw()); }
}
