#pragma once
#include "world/map_effect.h"

// Moves objects of the world when a task mends them: they grow, fall into place, fade, break away. A task finds all of
// these below its objects and plays them. Each kind stands in a file of its own beside this one.
class AnimBase : public Component {
public:
    // Whether the object itself moves, or each of its children, one after the other.
    ENGINE_INNER_ENUM(ObjectModeType, Single, Multiple)

    ENGINE_INNER_ENUM(EndEffectType, None, Custom, Sparkles)

    // Where an effect appears: in the middle of what is drawn, at the foot, or at an object of its own.
    ENGINE_INNER_ENUM(EffectPositionType, BoundsCenter, Pivot, Custom)

    // The moment of a task for which a movement is asked.
    ENGINE_INNER_ENUM(AnimTimingState, Before, Task, After)

    // A child whose name begins with "base" is what moves, one whose name ends with "shadow" stays on the ground. Without
    // a base the object itself moves. The poses are local ones, as they were at first.
    struct AnimObject {
        Ref<SceneObject> BaseObject;
        Vector3 BaseOriginalPosition, BaseOriginalScale;
        Ref<SceneObject> ShadowObject;
        Vector3 ShadowOriginalPosition, ShadowOriginalScale;
    };

    // Seconds, on top of the delay that the caller asks for.
    float Delay = 0;

    ObjectModeType ObjectMode = ObjectModeType::Single;

    // How much later each further child begins.
    float CascadeDelay = 0;

    // Shown when the movement is over.
    EndEffectType EndEffect = EndEffectType::None;
    EffectData CustomEndEffect;
    EffectPositionType EndEffectPosition = EffectPositionType::BoundsCenter;
    Ref<SceneObject> CustomEndEffectPosition;

    // The effect is for the object, but may be larger or smaller.
    Vector3 EndEffectSizeBias;

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnDestroyed() override;

    // Both begin after a delay and answer how long it takes from then on. These do nothing.
    virtual float PlayAnimation(float /*delay*/) { return 0; }
    virtual float PlayCustomAnimation(float /*delay*/, AnimTimingState /*animTiming*/) { return 0; }

    // A hop, or only a squash, when the player exchanges the object for another form.
    void PlayBounceAnimation(bool move);

    // The same for any object, as it is.
    static void Bounce(const Ref<SceneObject>& object, bool move);

    // Around all that is drawn. Where nothing is, an empty box at the origin.
    static engine::Bounds GetAllMeshBounds(const Ref<SceneObject>& object);

    // How large an effect has to be for what lies in the box. Drawn things have no depth: it counts as their width.
    static Vector3 GetEffectSize(const engine::Bounds& bounds) { return {bounds.size.x, bounds.size.y, bounds.size.x}; }

    static Vector3 GetEffectPosition(EffectPositionType type, Vector3 boundsCenter, Vector3 pivotCenter,
                                     const Ref<SceneObject>& customEffectPos);

protected:
    void CreateEndEffect(Vector3 position, Vector3 size);

    // How long all objects together take when one takes so long.
    float WholeLength(float duration) const {
        return duration + Delay + CascadeDelay * float(int(_objects.size()) - 1);
    }

    std::vector<AnimObject> _objects;

private:
    void AddObject(const Ref<SceneObject>& object);
};
