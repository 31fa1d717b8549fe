#include "world/tasks/mended_thing.h"
#include "world/scenery/ground.h"
#include "world/tasks/anim_base.h"

static const Register<MendedThing> registered("MendedThing");

void MendedThing::Describe(Fields& fields) { ENGINE_FIELDS(Radius, Duration, Hops); }

void MendedThing::OnEnabled() {
    // Before that it is hidden by the cloud in which it was mended.
    constexpr float seen = 0.25f;
    auto grow = [this, ground = engine::FindComponent<Ground>()](float radius) {
        if (ground) ground->Restore(Object().Position(), radius);
    };
    engine::Schedule->Value(this, 0.f, Radius, Duration, grow).With(Ease::OutQuad);
    if (Hops) After(seen, [this] { AnimBase::Bounce(&Object(), true); });
}

// What a story leaves is made at another place, and hidden until it is told.
void MendedThing::OnDisabled() { engine::CancelTweens(this); }
