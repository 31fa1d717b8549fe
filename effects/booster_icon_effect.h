#pragma once
#include "effects/effect_controller.h"
#include "effects/particle_guides.h"

// Icons of an item that fly one after the other, to wherever the attractor beside their emitter leads them.
//     icons->SetIconMaterialSprite(picture);
//     icons->SetBursts(3, 0.2f);
//     icons->PlayEffect();
class BoosterIconEffectController : public EffectController {
public:
    void Describe(Fields& fields) override;
    void SetIconMaterialSprite(std::shared_ptr<engine::Picture> picture);
    void SetBursts(int count, float interval);
    Ref<engine::Emitter> iconEmitterRenderer;
};
