#pragma once
#include "gs/data/errors.h"

namespace gs::data {

class Value;

// Whether at most so many containers lie inside each other.
bool IsWithin(const Value& value, int levels);

// Counts how deep a function has called itself for the contents of a container. Put one at the top of every such
// function: a tree that contains itself then ends in a DataError instead of a crash.
class Descent {
public:
    Descent() {
        if (_depth == MaxDepth) throw DataError("Too many containers inside each other");
        ++_depth;
    }
    ~Descent() { --_depth; }
    Descent(const Descent&) = delete;

private:
    // Trees that come from outside reach half of this depth at most. The whole of it must fit on the stack of a thread
    // with one megabyte.
    static constexpr int MaxDepth = 1024;

    static inline constinit thread_local int _depth = 0;
};
}
