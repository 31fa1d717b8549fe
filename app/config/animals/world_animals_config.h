#pragma once
#include "engine/base/math.h"

namespace engine {
class Fields;
}

// How animals walk about in the world.
struct WorldAnimalsConfig {
    // In units a second, on their way to a place. When they only stroll, each has a pace of its own.
    float WalkSpeed = 5, RunSpeed = 9;

    // The shortest and the longest rest, in seconds.
    engine::Vector2 IdleTimeRange{1, 3};

    // How much room one takes.
    float AnimalRadius = 0.6f;

    void Describe(engine::Fields& fields);
};
