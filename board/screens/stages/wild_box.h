#pragma once
#include "core/engine.h"

class EffectController;
namespace engine {
class ClipPlayer;
}

// The box that the player's animal opens after a level.
class WildBox : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;
    void StopEffects();
    Ref<engine::ClipPlayer> AnimationCtrl;

private:
    Ref<EffectController> _openBoxEffect;
};
