#pragma once
#include "gs/data/errors.h"

namespace gs::data {

// Stands in every function that calls itself for what a container holds: a tree that contains itself is then a
// DataError and not the end of the game.
class Descent {
public:
    Descent() {
        if (_depth == MaxDepth) throw DataError("Too many containers inside each other");
        ++_depth;
    }
    ~Descent() { --_depth; }
    Descent(const Descent&) = delete;

private:
    // trees from outside have half of it at most
    static constexpr int MaxDepth = 2000;
    static inline constinit thread_local int _depth = 0;
};
}
