/*
 * Takes a reward through three stages: StartAnimation swells it and sets it hovering, Fly carries
 * the object along a bowed line, and EndAnimation shows the impact and has it destroyed. The hover
 * moves IconOffset and the flight moves the object, so the two don't write the same position.
 */
#include "effects/flights/icon_fly.h"
#include "engine/render/particles.h"
#include "engine/render/picture.h"
#include "engine/scene/tweens.h"
#include <cmath>

static const Register<IconFly> registered("IconFly");

void IconFly::Describe(Fields& fields) {
    ENGINE_FIELDS(Destination, ScaleDuration, StartScaleAmount, EndScaleAmount, HoverDuration, FlyDuration, HoverAmount,
                  HoverSpeed, Arc, ArcAmount, CustomArc, IconOffset, Icon, ImpactEffect, LaunchEffect);
}

void IconFly::StartAnimation() {
    engine::CancelTweens(&Object());
    engine::CancelTweens(IconOffset);
    if (LaunchEffect) LaunchEffect->Play();
    engine::Scale(&Object(), StartScaleAmount, ScaleDuration).With(Ease::OutBack);
    if (IconOffset)
        engine::MoveLocalY(IconOffset, HoverAmount / 2, ScaleDuration).Then(IconOffset, [this] {
            // With a HoverAmount of 0.25 it swings between 0.125 and -0.125.
            engine::MoveLocalY(IconOffset, -HoverAmount / 2, HoverSpeed).PingPong(-1);
        });
    After(ScaleDuration + HoverDuration, [this] { Fly(); });
}

float IconFly::BowAt(float share) const {
    // The half sine is 0 at both ends and full in the middle. A custom curve must also be 0 at
    // both ends, or the flight jumps off its line there.
    return ArcAmount * (Arc == ArcType::Custom ? CustomArc.At(share) : std::sin(share * engine::Pi));
}

void IconFly::Fly() {
    Vector3 from = Object().Position();
    // For a way along x this is (0, -1, 0), the right-hand side, so the bow is subtracted to go
    // left.
    Vector3 side = Cross(Normalized(Destination - from), Vector3(0, 0, 1));
    engine::Schedule
        ->Value(this, 0.f, 1.f, FlyDuration,
                [=, this](float share) { Object().SetPosition(Lerp(from, Destination, share) - side * BowAt(share)); })
        .With(Ease::InQuad)
        .Then(this, [this] { EndAnimation(); });
    engine::Scale(&Object(), EndScaleAmount, FlyDuration).With(Ease::InQuad);
}

void IconFly::EndAnimation() {
    constexpr float untilItIsGone = 1;
    if (ImpactEffect) {
        ImpactEffect->Object().SetPosition(Destination);
        ImpactEffect->Play();
    }
    if (Icon) Icon->SetEnabled(false);
    engine::DestroyAfter(&Object(), untilItIsGone);
}

void IconFly::SetIcon(std::shared_ptr<engine::Picture> sprite) {
    if (Icon && sprite) Icon->SetImage(std::move(sprite));
}
