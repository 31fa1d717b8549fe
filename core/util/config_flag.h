#pragma once
#include "engine/base/enum.h"

// A switch that follows the configuration until it is forced on or off.
struct ConfigFlag {
    ENGINE_INNER_ENUM(State, Config, True, False)
    State state = State::Config;

    bool UseConfig() const { return state == State::Config; }
    void SetUseConfig(bool use) {
        if (use) state = State::Config;
    }
    void ToBool(bool on) { state = on ? State::True : State::False; }

    // False while it follows the configuration.
    bool AsBool() const { return state == State::True; }
};
