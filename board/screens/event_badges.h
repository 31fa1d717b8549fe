#pragma once
#include "core/engine.h"

namespace engine {
class UIRect;
}

// The badge of an event that counts won medals.
class MedalBadge {
public:
    virtual ~MedalBadge() = default;

    // Where a medal lands, and what is seen then.
    virtual Vector3 MedalPlace() const = 0;
    virtual void AnimateMeter() = 0;
};

// The badges of live events on the screens around a level. They hang from the upper edge, one below the other. A badge
// shows itself while its event runs.
struct EventBadges {
    // What slides, the object right above the badges, and how they come to rest.
    Ref<engine::UIRect> EventBadgeRT;
    Ref<SceneObject> EventBadgeHolder;
    engine::Curve EventBadgeAnimCurve;
    void Describe(Fields& fields);

    // Without a badge nothing moves. `below` is how far under the edge the first one begins.
    void SlideIn(float delay, float below);
    // Badges still to come are shown first: they would come later and stay.
    void SlideOut();

private:
    Tween _coming;
};
