/*
 * Drops objects into place with an animator clip and times sound, dust and shadow to match.
 * Creation builds what the clip needs: an animator on each base and a root for its parts, then the
 * controller, the clip name and the landing time. Playing hides each base at once, and three
 * timers show it, land it and end the movement.
 */
#include "world/tasks/anim_fall.h"
#include "app/config/world/procedural_anim_config.h"
#include "core/constants/sfx_names.h"
#include "core/log/log.h"
#include "core/util/display.h"
#include "core/util/lists.h"
#include "core/util/objects.h"
#include "engine/animation/animator.h"
#include "services/sound_manager.h"

static const Register<AnimMechanim> mechanim("AnimMechanim");
static const Register<AnimFall> fall("AnimFall");

void AnimMechanim::OnCreated() {
    AnimBase::OnCreated();
    for (auto& object : _objects) {
        auto base = object.BaseObject;
        if (!base) continue;
        if (base->Find<engine::Animator>()) {
            Log::Error(this,
                       "Cannot add an animator to " + base->Name() + " of " + Object().Name() + ": it already has one");
            continue;
        }
        base->Add<engine::Animator>();
        auto parts = CGUtil::GetAllChildrenRecursive(base);
        // The parts leave the base before its rotation is cleared, so the reset does not act on
        // them as its children. They then go directly below the new root, whatever they hung on
        // before.
        for (auto& part : parts) part->SetParent(base->Parent());
        base->SetLocalRotation({});
        auto root = base->AddChild("ANIMROOT");
        CGUtil::ResetTransformLocal(root);
        for (auto& part : parts) part->SetParent(root);
    }
}

void AnimMechanim::AssignAnimatorController(const std::shared_ptr<engine::Controller>& controller) {
    for (auto& object : _objects) {
        auto animator = object.BaseObject ? object.BaseObject->Find<engine::Animator>() : nullptr;
        if (animator) animator->SetController(controller);
    }
}

void AnimFall::Describe(Fields& fields) {
    AnimMechanim::Describe(fields);
    ENGINE_FIELDS(FallEffect, CustomEffect, FallEffectSizeBias, FallType, AnimDuration);
}

void AnimFall::OnCreated() {
    AnimMechanim::OnCreated();
    // The animators have to exist by now, because an object without one is passed over.
    if (auto controller = ProceduralAnimConfig::instance()->AnimFallController) AssignAnimatorController(controller);
    // Stands in the order of FallTypeEnum, which is the index. The number is the part of
    // AnimDuration after which the object lands: 0.6 of 0.7 seconds is 0.42.
    const std::pair<const char*, float> falls[] = {
        {"AnimFall_Heavy", 0.6f}, {"AnimFall_Medium", 0.6166667f}, {"AnimFall_Light", 0.3f}};
    if (!CGUtil::CheckIndex(falls, int(FallType))) {
        Log::Warning(this, "Invalid Fall Anim Type");
        // Land uses this value as an index too, so it has to be in range from here on.
        FallType = FallTypeEnum::LIGHT;
    }
    std::tie(_animationName, _landingEffectDelayFraction) = falls[int(FallType)];
}

float AnimFall::PlayAnimation(float delay) {
    float begin = Delay + delay;
    for (auto& object : _objects) {
        if (object.BaseObject) PlayFall(object, begin);
        if (auto shadow = object.ShadowObject) {
            shadow->SetActive(true);
            // The shadow starts from nothing and reaches its stored scale just as the fall ends.
            shadow->SetLocalScale(0);
            engine::Scale(shadow, object.ShadowOriginalScale, AnimDuration).Delay(begin);
        }
        begin += CascadeDelay;
    }
    return WholeLength(AnimDuration);
}

void AnimFall::PlayFall(const AnimObject& object, float delay) {
    auto base = object.BaseObject;
    // Measured before the base is hidden and the clip moves it, so the end effect belongs to the
    // place where it rests. With delay 1, HEAVY and AnimDuration 0.7 the timers run at 1, 1.42 and
    // 1.7.
    auto bounds = GetAllMeshBounds(base);
    Vector3 center = bounds.center, size = GetEffectSize(bounds);
    base->SetActive(false);
    After(delay, [this, base] { Drop(base); });
    After(delay + AnimDuration * _landingEffectDelayFraction, [this, base, size] { Land(base, size); });
    After(delay + AnimDuration, [this, base, center, size] {
        if (base)
            CreateEndEffect(GetEffectPosition(EndEffectPosition, center, base->Position(), CustomEndEffectPosition),
                            size);
    });
}

void AnimFall::Drop(const Ref<SceneObject>& base) {
    if (!base) return;
    base->SetActive(true);
    CGUtil::PlayAnimScaled(base->Find<engine::Animator>(), _animationName, AnimDuration);
}
void AnimFall::Land(const Ref<SceneObject>& base, Vector3 size) {
    if (!base) return;
    const char* const sounds[] = {SFXNames::FALL_HEAVY, SFXNames::FALL_MEDIUM, SFXNames::FALL_LIGHT};
    // The sound plays even where FallEffect is None.
    SoundManager::PlaySFX(sounds[int(FallType)]);
    CreateEffect(base->Position(), size);
}

Ref<EffectController> AnimFall::CreateEffect(Vector3 position, Vector3 size) {
    auto create = [&](const EffectData& effect) {
        return CreateMapEffect(effect, position, size + FallEffectSizeBias);
    };
    switch (FallEffect) {
    case FallEffectType::None: return {};
    case FallEffectType::Custom: return create(CustomEffect);
    case FallEffectType::DustRing: return create(EffectCatalogue::Get(EffectId::TaskAnimDustRingEffect));
    case FallEffectType::Dust: return create(EffectCatalogue::Get(EffectId::TaskAnimDustEffect));
    }
    Log::Warning(this, "AnimFall Effect type not found");
    return {};
}
