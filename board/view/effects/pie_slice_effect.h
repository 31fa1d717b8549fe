#pragma once
#include "effects/effect_controller.h"

// A slice of a pie that bursts, in its colour and as narrow as it is.
class ColorPieSliceEffectController : public EffectController {
public:
    void Describe(Fields& fields) override;
    void TintColor(Color newColor);

    // Factors of the size of its pieces.
    void SetStartSize(float x, float y, float z);

    std::vector<Ref<engine::Emitter>> systems;
};
