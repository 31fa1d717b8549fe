#pragma once
#include "core/engine.h"

namespace engine {
class Image;
}

// What the running events would take from a player who leaves the level now.
struct EventLosses {
    // Shows an icon for each event that has something to lose. The panel itself stays hidden until the player wants to
    // leave.
    void Fill();

    // The first wish to leave only opens the panel. Answers whether it did.
    bool Warn();

    void Describe(Fields& fields);

    Ref<SceneObject> EventLossPanel, SlowAndSteadyPrefail;

    // The model of all icons.
    Ref<engine::Image> EventLossIconClone;

private:
    bool _eventsActive = false;
};
