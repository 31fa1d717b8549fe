#pragma once
#include "core/engine.h"

class EffectController;
namespace engine {
class Material;
}

// Spots of murk over a spoilt place. They fade out together.
class ClearFogSpotController : public Component {
public:
    void Describe(Fields& fields) override;
    void AnimateFogClear();
    void ShowFixed();

    // What all spots wear while they fade. None: they go all at once, when the time is over.
    std::shared_ptr<engine::Material> FogMat;

    // What rises from them.
    Ref<EffectController> FogSpotEffect;

    // In seconds.
    float Delay = 0, FadeDuration = 1;
};
