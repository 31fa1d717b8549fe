#pragma once
#include "core/engine.h"
#include "effects/effect_controller.h"

namespace engine {
class Collider;
}

// The can of a visit for a drink. It tilts under the finger and pours into a glass, from which the animal drinks through a
// straw; when it is empty there is music. How much is left DrinkInteractionState knows.
class EnergyDrink : public Component {
public:
    void Describe(Fields& fields) override;
    void OnEnabled() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnDestroyed() override;

    // What can be touched, the jet, and what shows at the end.
    Ref<engine::Collider> CanObject;
    Ref<SceneObject> LiquidLaminar, ShatterSmashLogo, Boombox;
    Ref<EffectController> PourEffect;

    // The glass fills from the lower end of what is in it. The straw is a unit long, and stands in it.
    Ref<SceneObject> Glass, Filling, Straw;

    // The player holds it.
    bool TouchActive = false;

private:
    void StartTilt();
    void EndTilt();
    void StartPour();
    void EndPour();
    void OnDrinkFinished();
    void HideCan();
    void ShowGlass();
    void ShowLogo();
    Ref<SceneObject> Mouth();
    void SplashAtMouth();

    // The drink is finished, and the can tilts no more.
    bool _locked = false;

    bool _pouring = false;
    Ref<SceneObject> _mouth;
    Ref<EffectController> _mouthSplashEffect;
};
