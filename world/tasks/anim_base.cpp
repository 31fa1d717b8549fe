/*
 * Collects the scene objects that a movement acts on, with their local poses at creation, and
 * gives subclasses shared help for effects, bounces and cleaning up. OnCreated fills _objects, so
 * a subclass that overrides it has to call it if it plays object by object. Bounces run in a
 * helper component on the moved object itself, which holds the pose for one hop and removes itself
 * at the end.
 */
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

// Looks at direct children only, without regard to case. One child may fill both roles:
// "Base_Shadow" begins with "base" and ends with "shadow". Of several matches the last one wins,
// after a warning.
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
    // Some tweens are made on the base or the shadow instead of this component's object, such as a
    // spin or a growing shadow, so those are cancelled too.
    engine::CancelTweens(&Object());
    for (auto& object : _objects) {
        engine::CancelTweens(object.BaseObject);
        engine::CancelTweens(object.ShadowObject);
    }
}

void AnimBase::PlayBounceAnimation(bool move) {
    for (auto& object : _objects) {
        if (!object.BaseObject) continue;
        // The pose from creation is put back first, because a hop takes the pose it finds as the
        // one to return to.
        object.BaseObject->SetLocalPosition(object.BaseOriginalPosition);
        object.BaseObject->SetLocalScale(object.BaseOriginalScale);
        Bounce(object.BaseObject, move);
    }
}

namespace {

// One hop of its object, which then is as before. The next one may begin in the middle of it, and what the object hangs on
// may hop as well.
class Hop : public Component {
public:
    void Begin(bool move) {
        _place = Object().LocalPosition();
        _full = Object().LocalScale();
        auto config = ProceduralAnimConfig::instance();
        float seconds = config->ChoiceSwitchBounceTime;
        engine::Schedule
            ->Value(
                this, 0, 1, seconds,
                [this, config, move](float value) {
                    auto& curve = move ? config->ChoiceSwitchBounceCurve : config->ChoiceSwitchScaleCurve;
                    float squash = curve.At(value);
                    // A curve value of 0.2 on a scale of 1 gives 0.8 wide, 1.2 high and 0.8 deep;
                    // at 0 the object has its full scale.
                    Object().SetLocalScale({_full.x * (1 - squash), _full.y * (1 + squash), _full.z * (1 - squash)});
                })
            .Then(this, [this] { engine::Destroy(this); });
        if (!move) return;
        // Height is driven in world space, so the object rises straight up however its parent is
        // turned. x and z are read anew at each step, which lets a parent carry it sideways
        // meanwhile. At the end the local place is restored, wherever the parent is by then.
        float ground = Object().Position().y;
        auto rise = [this](float height) {
            auto place = Object().Position();
            Object().SetPosition({place.x, height, place.z});
        };
        engine::Schedule->Value(this, ground, ground + config->ChoiceSwitchBounceHeight, seconds / 3, rise)
            .With(Ease::OutSine)
            .PingPong(2)
            .Then(this, [this] { Object().SetLocalPosition(_place); });
    }
    void Break() {
        Object().SetLocalPosition(_place);
        Object().SetLocalScale(_full);
        engine::Destroy(this);
    }

private:
    Vector3 _place, _full;
};
const Register<Hop> hop("Hop");

}

// The running hop has to put its pose back before the new one reads it. Otherwise a hop begun
// while the height is at 1.2 would take 1.2 as full and leave the object too tall.
void AnimBase::Bounce(const Ref<SceneObject>& object, bool move) {
    if (auto last = object->Find<Hop>()) last->Break();
    object->Add<Hop>()->Begin(move);
}

engine::Bounds AnimBase::GetAllMeshBounds(const Ref<SceneObject>& object) { return CGUtil::GetDrawnBounds(object); }

// Custom without an object gives the origin, as does an unknown type.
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
