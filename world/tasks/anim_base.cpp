#include "world/tasks/anim_base.h"
#include "app/config/world/procedural_anim_config.h"
#include "core/log/log.h"
#include "core/util/display.h"
#include "engine/base/text.h"

void AnimBase::Describe(Fields& fields) {
    ENGINE_FIELDS(Delay, ObjectMode, CascadeDelay, EndEffect, CustomEndEffect, EndEffectPosition,
                  CustomEndEffectPosition, EndEffectSizeBias);
}

void AnimBase::OnCreated() {
    switch (ObjectMode) {
    case ObjectModeType::Single: return AddObject(&Object());
    case ObjectModeType::Multiple:
        for (auto& child : Object().Children()) AddObject(child);
        return;
    }
    Log::Warning(this, "Unknown ObjectModeType " + std::to_string(int(ObjectMode)));
}

void AnimBase::AddObject(const Ref<SceneObject>& object) {
    AnimObject found;
    for (auto& child : object->Children()) {
        std::string name = engine::ToLower(child->Name());
        if (name.starts_with("base")) {
            if (found.BaseObject) Log::Warning(this, "More than one base object found on " + object->Name());
            found.BaseObject = child;
        }
        if (name.ends_with("shadow")) {
            if (found.ShadowObject) Log::Warning(this, "More than one shadow object found on " + object->Name());
            found.ShadowObject = child;
        }
    }
    if (!found.BaseObject) found.BaseObject = object;
    found.BaseOriginalPosition = found.BaseObject->LocalPosition();
    found.BaseOriginalScale = found.BaseObject->LocalScale();
    if (found.ShadowObject) {
        found.ShadowOriginalPosition = found.ShadowObject->LocalPosition();
        found.ShadowOriginalScale = found.ShadowObject->LocalScale();
    }
    _objects.push_back(found);
}

void AnimBase::OnDestroyed() {
    engine::CancelTweens(&Object());
    for (auto& object : _objects) {
        engine::CancelTweens(object.BaseObject);
        engine::CancelTweens(object.ShadowObject);
    }
}

void AnimBase::PlayBounceAnimation(bool move) {
    for (auto& object : _objects) {
        if (!object.BaseObject) continue;
        object.BaseObject->SetLocalPosition(object.BaseOriginalPosition);
        Bounce(object.BaseObject, object.BaseOriginalScale, move);
    }
}

void AnimBase::Bounce(const Ref<SceneObject>& object, Vector3 full, bool move) {
    auto config = ProceduralAnimConfig::instance();
    float seconds = config->ChoiceSwitchBounceTime;
    object->SetLocalScale(full);
    engine::Schedule->Value(object, 0, 1, seconds, [object, full, config, move](float value) {
        float squash = (move ? config->ChoiceSwitchBounceCurve : config->ChoiceSwitchScaleCurve).At(value);
        object->SetLocalScale({full.x * (1 - squash), full.y * (1 + squash), full.z * (1 - squash)});
    });
    if (!move) return;
    float top = object->Position().y + config->ChoiceSwitchBounceHeight;
    engine::MoveY(object, top, seconds / 3).With(Ease::OutSine).PingPong(2);
}

engine::Bounds AnimBase::GetAllMeshBounds(const Ref<SceneObject>& object) { return CGUtil::GetDrawnBounds(object); }

Vector3 AnimBase::GetEffectPosition(EffectPositionType type, Vector3 boundsCenter, Vector3 pivotCenter,
                                    const Ref<SceneObject>& customEffectPos) {
    switch (type) {
    case EffectPositionType::BoundsCenter: return boundsCenter;
    case EffectPositionType::Pivot: return pivotCenter;
    case EffectPositionType::Custom: return customEffectPos ? customEffectPos->Position() : Vector3();
    }
    Log::Warning("AnimBase", "Invalid effect position type");
    return {};
}

void AnimBase::CreateEndEffect(Vector3 position, Vector3 size) {
    if (EndEffect == EndEffectType::None) return;
    bool isCustom = EndEffect == EndEffectType::Custom;
    CreateMapEffect(isCustom ? CustomEndEffect : EffectCatalogue::Get(EffectId::TaskAnimEndSparklesEffect), position,
                    size + EndEffectSizeBias);
}
