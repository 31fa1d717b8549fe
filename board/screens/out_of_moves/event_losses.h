#pragma once
#include "core/engine.h"

namespace engine {
class Image;
}

// What the running events would take from a player who leaves the level now.
struct EventLosses {
    // The first wish to leave only opens the panel, with an icon for each event that has something to lose. Answers
    // whether it did.
    bool Warn();

    void Describe(Fields& fields);

    Ref<SceneObject> EventLossPanel, SlowAndSteadyPrefail;

    // The model of all icons.
    Ref<engine::Image> EventLossIconClone;
};
