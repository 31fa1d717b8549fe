#pragma once
#include "core/engine.h"

namespace engine {
class UIRect;
}

// The badges of live events on the screens around a level. They hang from the upper edge, one below the other. A badge
// shows itself while its event runs.
struct EventBadges {
    // The strip that slides, and the object right above the badges.
    Ref<engine::UIRect> Strip;
    Ref<SceneObject> Holder;

    engine::Curve Ease;
    void Describe(Fields& fields);

    // Without a badge nothing moves. `below` is how far under the edge the last one ends.
    void SlideIn(float delay, float below) const;
    void SlideOut() const;
};
