/*
 * Plays two movements of a task by scheduling them ahead: one shakes objects and then hides them,
 * the other switches effects on or off. PlayAnimation only sets up timers and tweens and returns
 * at once, so the callbacks test their refs again when they run.
 */
#include "world/tasks/anim_break.h"
#include "effects/effect_controller.h"

static const Register<AnimBreak> breaks("AnimBreak");
static const Register<AnimEffect> effect("AnimEffect");

void AnimBreak::Describe(Fields& fields) {
    AnimBase::Describe(fields);
    ENGINE_FIELDS(Duration, ShakeAmount, BreakEffect, CustomEffect, BreakEffectPosition, BreakEffectSizeBias);
}

// Draws points in a cube of side 2 and throws away those outside the unit sphere, about half of
// them, so that no direction reaches further than another.
static Vector3 PointInSphere() {
    Vector3 point;
    do {
        point = {engine::Chance->Range(-1.f, 1.f), engine::Chance->Range(-1.f, 1.f), engine::Chance->Range(-1.f, 1.f)};
    } while (Length(point) > 1);
    return point;
}

float AnimBreak::PlayAnimation(float delay) {
    float begin = Delay + delay;
    for (auto& object : _objects) {
        if (object.BaseObject) PlayBreak(object.BaseObject, begin);
        After(begin + Duration, [shadow = object.ShadowObject] {
            if (shadow) shadow->SetActive(true);
        });
        begin += CascadeDelay;
    }
    // Three objects with Duration 0.5, Delay 0 and CascadeDelay 0.2 take 0.9 seconds.
    return WholeLength(Duration);
}

void AnimBreak::PlayBreak(const Ref<SceneObject>& base, float delay) {
    auto bounds = GetAllMeshBounds(base);
    After(delay + Duration, [this, base, bounds] {
        if (base)
            CreateEffect(GetEffectPosition(BreakEffectPosition, bounds.center, base->Position(), {}), bounds.size.x);
    });
    base->SetActive(true);
    // Each step shakes from this place, not from the last shaken one, so the object does not
    // wander off. It is put back here once hidden, ready to be shown again.
    Vector3 home = base->LocalPosition();
    auto shake = [this, base, home](float) {
        if (base) base->SetLocalPosition(home + PointInSphere() * ShakeAmount);
    };
    engine::Schedule->Value(this, 0, 1, Duration, shake).Delay(delay).Then(this, [base, home] {
        if (!base) return;
        base->SetActive(false);
        base->SetLocalPosition(home);
    });
}

Ref<EffectController> AnimBreak::CreateEffect(Vector3 position, float size) {
    if (BreakEffect == BreakEffectType::None) return {};
    bool isCustom = BreakEffect == BreakEffectType::Custom;
    return CreateMapEffect(isCustom ? CustomEffect : EffectCatalogue::Get(EffectId::TaskAnimRockBreakEffect), position,
                           Vector3(1, 1, 1) * (size + BreakEffectSizeBias));
}

void AnimEffect::Describe(Fields& fields) {
    AnimBase::Describe(fields);
    ENGINE_FIELDS(Effects, Duration, AnimMode);
}

float AnimEffect::PlayAnimation(float delay) {
    bool starts = AnimMode == EffectAnimMode::Start;
    // Effects that are to start are stopped at once, so that they begin only after the delay.
    // Duration switches nothing; it only lengthens the time returned.
    if (starts) executeEffect(false);
    After(Delay + delay, [this, starts] { executeEffect(starts); });
    return Delay + Duration;
}
void AnimEffect::executeEffect(bool start) {
    for (auto& effect : Effects) {
        if (!effect) continue;
        if (start)
            effect->PlayEffect();
        else
            effect->StopEffect();
    }
}
