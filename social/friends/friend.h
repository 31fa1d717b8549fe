#pragma once
#include "gs/data/value.h"
#include <string>

// How far a friend is, in a form that can be stored. -1 and an empty id stand for what isn't known.
struct Friend {
    std::string Id;
    int CreatureId = -1, Score = -1, Level = -1;

    // Only what is known.
    gs::data::Dictionary ToObject() const;
    static Friend FromObject(const gs::data::Value& object);
    std::string ToString() const;
};
