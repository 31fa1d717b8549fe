/*
 * Shoots two heads from the middle along their local y, trails behind them, and stops each on
 * arrival. PlayLineEffect uses Shoot twice with opposite signs. While enabled, it also listens for
 * the skip event, which ends the whole effect at once.
 */
#include "effects/line_effect_controller.h"
#include "core/events/global_event.h"
#include "engine/render/line.h"
#include "engine/render/particles.h"

static const Register<LineEffectController> registered("LineEffectController");

void LineEffectController::Describe(Fields& fields) {
    EffectController::Describe(fields);
    ENGINE_FIELDS(UpHead, DownHead);
}

void LineEffectController::OnEnabled() { GlobalEvent->SkipCascadeEvent.Register(this, &LineEffectController::End); }
// Must stay paired with the registration above, or the event would still reach an effect that is
// switched off.
void LineEffectController::OnDisabled() { GlobalEvent->SkipCascadeEvent.UnRegister(this, &LineEffectController::End); }

void LineEffectController::End() {
    if (auto pooled = Object().Find<EffectPoolObject>())
        pooled->DespawnEffect();
    else
        engine::Destroy(&Object());
}

void LineEffectController::PlayLineEffect(float upDist, float downDist, float thickness) {
    Shoot(UpHead, upDist, thickness, 1);
    Shoot(DownHead, downDist, thickness, -1);
}

static void LeaveBeam(const Ref<SceneObject>& head, bool leaves) {
    for (auto& beam : head->FindAllBelow<engine::Trail>()) beam->Emitting = leaves;
}

void LineEffectController::Shoot(const Ref<SceneObject>& head, float distance, float thickness, float side) {
    if (!head) return;
    // In cells a second.
    constexpr float speed = 40;
    bool reachesOut = distance >= 10;
    // A distance of 4 with a thickness of 1 takes 3 / 40 = 0.075 seconds and covers 3 cells. From
    // 10 on, it is a fixed 0.5 seconds, thus 20 cells.
    float seconds = reachesOut ? 0.5f : (distance - thickness) / speed;
    head->SetLocalPosition({});
    if (seconds <= 0) return engine::StopEffect(head, true);
    engine::PlayEffect(head);
    // The last flight of this head left its trails switched off.
    LeaveBeam(head, true);
    // It starts a frame later, so that its beam begins in the middle.
    engine::MoveLocalY(head, side * speed * seconds, seconds).Delay(0.02f).Then(head, [head] {
        engine::StopEffect(head);
        LeaveBeam(head, false);
    });
}
