#pragma once
#include "core/engine.h"

// An egg that flies to where the level counts its goals, and hatches there. It sets out by itself when its object
// starts, unless somebody else is to choose the moment and the place:
//     egg->ProjectileDestination = nest;
//     egg->AnimateToDestination();
class GoldProjectile : public Component {
public:
    // From a place on the board to the goal. It goes once it has hatched.
    static void Launch(Vector3 place);

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnStart() override;

    void AnimateToDestination();

    // In the world.
    Vector3 ProjectileDestination;
    bool IsManuallyTriggering = false;

    // It grows or shrinks to 1 on its way.
    Vector3 InitialScale{1, 1, 1};

private:
    void OnEggLoaded(Ref<SceneObject> egg);
    void HatchEgg();

    // It belongs to the loader beside this component.
    Ref<SceneObject> _flyingEgg;
};
