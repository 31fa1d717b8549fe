#pragma once
#include "effects/effect_controller.h"

// Two rainbows circle each other and become one, until the board bursts. It begins anew at each use.
class DoubleRainbowMergeEffectController : public EffectController {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void PlayEffect() override;

    // Said by the pool.
    void OnSpawned();

    // What circles, and below each the picture that rocks and swells.
    Ref<SceneObject> rainbow1, rainbow2, rainbowModel1, rainbowModel2;

    // How strong each movement is over the whole time, from 0 to 1.
    engine::Curve RotationAmpCurve, TranslationAmpCurve, ScaleCurve, TranslationFrequencyCurve;

    // The circles are so much wider than half a cell; degrees to either side; times its own size.
    float TranslationAmp = 0.6f, RotationAmp = 20, ScaleAmount = 2;

    // Rounds and swings over the whole time.
    float TranslationFrequency = 2, RotationFrequency = 2;

private:
    struct Half {
        Ref<SceneObject> rainbow, model;
        Vector3 position, angles;
    };
    bool IsWhole() const;
    void InitEffect();
    void ResetEffect();
    void EffectUpdate(float value);
    void EndEffect();

    // As the template has them: the first circles to the right of its place, the second to the left.
    Half _first, _second;
    Tween _motion;
};
