/*
 * As its object is enabled, a radius grows from zero to Radius, quickly first and then slower, and
 * the ground within it is restored.
 */
#include "world/tasks/brings_bloom.h"
#include "world/ground.h"

static const Register<BringsBloom> registered("BringsBloom");

void BringsBloom::Describe(Fields& fields) {
    fields("Radius", Radius);
    fields("Duration", Duration);
}

void BringsBloom::OnEnabled() {
    auto grow = [this, ground = engine::FindComponent<Ground>()](float radius) {
        if (ground) ground->Restore(Object().Position(), radius);
    };
    engine::Schedule->Value(this, 0.f, Radius, Duration, grow).With(Ease::OutQuad);
}
