/*
 * Grows objects from nothing or shrinks them away, with an optional spin, a shadow that follows, a
 * sound and effects. Starting scales and rotations are written as soon as a play begins, and
 * tweens and timers take over after the delay of each object. The choice of an effect by its type
 * is shared with the fading movement.
 */
#include "world/tasks/anim_scale.h"
#include "core/constants/sfx_names.h"
#include "core/util/lists.h"
#include "effects/standing_picture.h"
#include "services/sound_manager.h"

static const Register<AnimScale> registered("AnimScale");

void AnimScale::Describe(Fields& fields) {
    AnimBase::Describe(fields);
    ENGINE_FIELDS(Duration, ScaleMode, scaleCurve, SquashAndStretch, Spin, SpinAxis, SpinAmount, ScaleEffect,
                  CustomEffect, EffectPosition, CustomEffectPosition, ScaleEffectDelay, ScaleEffectSizeBias);
}

// Returns a reference, so the empty effect is static, and the custom one has to live as long as
// the result is used.
const EffectData& AppearEffect(AppearEffectType type, const EffectData& custom) {
    using Type = AppearEffectType;
    static const EffectData none;
    switch (type) {
    case Type::None: return none;
    case Type::Custom: return custom;
    case Type::Stars: return EffectCatalogue::Get(EffectId::TaskAnimScaleStarsEffect);
    case Type::LeavesGreen: return EffectCatalogue::Get(EffectId::TaskAnimScaleLeavesEffect);
    case Type::LeavesBlue: return EffectCatalogue::Get(EffectId::TaskAnimScaleBlueLeavesEffect);
    case Type::Poof: return EffectCatalogue::Get(EffectId::TaskAnimPoofEffect);
    case Type::Confetti: return EffectCatalogue::Get(EffectId::TaskAnimConfettiEffect);
    case Type::Dust: return EffectCatalogue::Get(EffectId::TaskAnimDustEffect);
    case Type::Dots: return EffectCatalogue::Get(EffectId::TaskAnimMagicDotsEffect);
    }
    Log::Warning("AnimScale", "AnimScale Effect type not found");
    return none;
}

// OutBack goes a little past the full size and settles; InBack swells a little before it shrinks.
Ease AnimScale::Easing() const {
    if (scaleCurve == ScaleCurveType::Linear) return Ease::Linear;
    return ScaleMode == ScaleModeType::In ? Ease::OutBack : Ease::InBack;
}

float AnimScale::PlayAnimation(float delay) {
    float begin = Delay + delay;
    for (auto& object : _objects) {
        if (object.BaseObject) {
            PlayScale(object, begin);
            if (Spin) PlaySpin(object.BaseObject, begin);
        }
        if (auto shadow = object.ShadowObject) {
            Vector3 full = object.ShadowOriginalScale;
            bool grows = ScaleMode == ScaleModeType::In;
            // Set now and not when the tween begins, so that a growing shadow is not seen at full
            // size during the delay.
            shadow->SetLocalScale(grows ? Vector3() : full);
            engine::Scale(shadow, grows ? full : Vector3(), Duration).Delay(begin).With(Easing());
        }
        begin += CascadeDelay;
    }
    return WholeLength(Duration);
}

void AnimScale::PlayScale(const AnimObject& object, float delay) {
    auto base = object.BaseObject;
    // Not its present scale: a task plays this again before the first time is over.
    Vector3 full = object.BaseOriginalScale;
    // Full size is needed for measuring: at scale 0 the box would shrink to nothing and the
    // effects with it. Only afterwards is a growing object set to 0.
    base->SetLocalScale(full);
    auto bounds = GetAllMeshBounds(base);
    Vector3 center = bounds.center, size = GetEffectSize(bounds);
    After(delay + ScaleEffectDelay, [this, base, center, size] {
        if (base) CreateEffect(GetEffectPosition(EffectPosition, center, base->Position(), CustomEffectPosition), size);
    });

    bool grows = ScaleMode == ScaleModeType::In;
    if (grows) base->SetLocalScale(0);
    Vector3 end = grows ? full : Vector3();
    // A growing object reaches its height early: with Duration 0.5 and SquashAndStretch 0.1, y is
    // done after 0.4 while x and z go on. A SquashAndStretch above Duration is ignored, which
    // keeps the time from falling below 0.
    float upright = grows && SquashAndStretch <= Duration ? Duration - SquashAndStretch : Duration;
    engine::ScaleX(base, end.x, Duration).Delay(delay).With(Easing());
    engine::ScaleY(base, end.y, upright).Delay(delay).With(Easing());
    // Depth takes the full Duration, so its end marks the end of the whole scaling even where the
    // height is done early.
    engine::ScaleZ(base, end.z, Duration).Delay(delay).With(Easing()).Then(this, [this, base, center, size, grows] {
        if (!base) return;
        CreateEndEffect(GetEffectPosition(EndEffectPosition, center, base->Position(), CustomEndEffectPosition), size);
        if (!grows) base->SetActive(false);
    });
}

void AnimScale::PlaySpin(const Ref<SceneObject>& base, float delay) {
    const Vector3 axes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    if (!CGUtil::CheckIndex(axes, int(SpinAxis))) return Log::Warning(this, "Spin axis not found");
    Vector3 axis = axes[int(SpinAxis)];
    // Standing pictures always face the camera, so the picture turns in itself.
    auto turn = [base, axis](float degrees) {
        auto rotation = engine::AngleAxis(degrees, axis);
        auto pictures = base->FindAllBelow<StandingPicture>(Self::Include, Hidden::Include);
        for (auto& picture : pictures) picture->Turn = rotation;
        if (pictures.empty()) base->SetLocalRotation(rotation);
    };
    // A spin ends at rotation 0, so it begins turned back by the whole amount and already stands
    // so during the delay.
    turn(-SpinAmount);
    // Growing slows down into place, shrinking gathers speed.
    Ease ease = ScaleMode == ScaleModeType::In ? Ease::OutQuad : Ease::InQuad;
    engine::Schedule->Value(base, -SpinAmount, 0, Duration, turn).Delay(delay).With(ease);
}

Ref<EffectController> AnimScale::CreateEffect(Vector3 position, Vector3 size) {
    using Type = ScaleEffectType;
    bool isSoft = ScaleEffect == Type::None || ScaleEffect == Type::LeavesGreen || ScaleEffect == Type::LeavesBlue ||
                  ScaleEffect == Type::Dust;
    // Comes before the check for None, so an object without an effect is still heard. Each object
    // that scales plays its own sound.
    SoundManager::PlaySFX(isSoft ? SFXNames::APPEAR_SCALE : SFXNames::APPEAR_POOF);
    if (ScaleEffect == Type::None) return {};
    return CreateMapEffect(AppearEffect(ScaleEffect, CustomEffect), position, size + ScaleEffectSizeBias);
}
