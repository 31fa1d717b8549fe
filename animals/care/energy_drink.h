#pragma once
#include "core/engine.h"
#include "effects/effect_controller.h"

namespace engine {
class Collider;
}

// The can of a visit for a drink. It tilts under the finger and pours into the animal's mouth; when it is empty there is
// music. How much is left DrinkInteractionState knows.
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

    // The player holds it.
    bool TouchActive = false;

private:
    void StartTilt();
    void EndTilt();
    void StartPour();
    void EndPour();
    void OnDrinkFinished();
    void HideCan();
    void ShowLogo();
    void SplashAtMouth();

    // The drink is finished, and the can tilts no more.
    bool _locked = false;

    bool _pouring = false;
    Ref<EffectController> _mouthSplashEffect;
};
