#pragma once
#include "core/engine.h"

class ClearVineController;
namespace engine {
class Material;
class Renderer;
}

// How the wood of the great tree looks at each step of its healing: greyer or more colourful, and with the vines that are
// still on it. The tree's clips show how it gets from one step to the next. It stands before the TreeOfLife on its object.
class TreeOfLifeHealing : public Component {
public:
    struct TreeStateSetting {
        // 0 is grey. The name is that of the first trees, which counted the other way round.
        float TrunkDesaturationAmount = 1;
        void Describe(Fields& fields) { ENGINE_FIELDS(TrunkDesaturationAmount); }
    };

    void Describe(Fields& fields) override;
    void OnCreated() override;

    // As far as its healing has been shown.
    void UpdateTree();

    // These show the next step. The vines begin first.
    void ClearVine();
    void HealTrunk();

    // One for each step. The first step has the material's own.
    std::vector<TreeStateSetting> TreeStateSettings;

    std::shared_ptr<engine::Material> HealingMaterial;
    std::vector<Ref<engine::Renderer>> TrunkRenderers;

    // In seconds.
    float HealDelay = 0, HealDuration = 1;

    // The first ones go with the first step, the others with the second.
    std::vector<Ref<ClearVineController>> vines;

private:
    void SetHealingMaterial();
    bool IsStep(int progress) const { return progress > 0 && progress < int(TreeStateSettings.size()); }
    std::shared_ptr<engine::Material> _healingMaterial;
    int _progress = 0;
};
