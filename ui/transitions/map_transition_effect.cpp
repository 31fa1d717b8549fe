/*
 * Starts its tweens on creation, all over Duration: two stretch the group in height and depth, one
 * turns the object inside, and destruction cancels them.
 */
#include "ui/transitions/map_transition_effect.h"

static const Register<MapTransitionEffect> registered("MapTransitionEffect");

void MapTransitionEffect::Describe(Fields& fields) {
    ENGINE_FIELDS(ScrollGroup, Scroll, Duration, ScaleStart, ScaleEnd, RotationRevolutions);
}

void MapTransitionEffect::OnCreated() {
    if (!ScrollGroup || !Scroll) return;
    ScrollGroup->SetLocalScale({1, ScaleStart, ScaleStart});
    engine::ScaleY(ScrollGroup, ScaleEnd, Duration).With(Ease::InQuad);
    engine::ScaleZ(ScrollGroup, ScaleEnd, Duration).With(Ease::InQuad);
    // With the defaults the angle runs from 0 to -360 * 3 = -1080 degrees, three turns in 1.5
    // seconds.
    engine::Schedule->Value(Scroll, 0.f, -360 * RotationRevolutions, Duration, [scroll = Scroll](float angle) {
        scroll->SetLocalAngles({angle, 0, 0});
    });
}

void MapTransitionEffect::OnDestroyed() {
    for (auto& moving : {ScrollGroup, Scroll})
        if (moving) engine::CancelTweens(moving);
}
