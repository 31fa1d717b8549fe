#pragma once
#include "core/engine.h"

namespace engine {
class Material;
class Renderer;
}

// Lets all that is drawn below it shimmer in the colours of the rainbow for a moment. Its template's animation says when.
class RainbowChargeMaterialController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnEnabled() override;
    void OnDestroyed() override { DestroyInstancedMaterials(); }

    // Takes note of what is drawn. Once, and before the first shimmer.
    void Init();
    void PlayMaterialEffect() { AnimateMaterial(); }

    // Copied for each part. It knows "_RainbowMultiplier" and "_RimAmount".
    std::shared_ptr<engine::Material> EffectMaterial;

    // How strong the shimmer is over its time, from 0 to 1.
    engine::Curve RampCurve;

    // Shimmers as soon as it is enabled.
    bool DebugMode = false;

private:
    struct RainbowChargeMaterialData {
        Ref<engine::Renderer> part;
        std::shared_ptr<engine::Material> OriginalMaterial, InstancedMaterial;
    };
    void AnimateMaterial();
    void DestroyInstancedMaterials();
    std::vector<RainbowChargeMaterialData> _dataList;
};
