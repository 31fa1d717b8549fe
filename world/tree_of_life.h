#pragma once
#include "core/engine.h"

class EffectController;
class TreeOfLifeHealing;
namespace engine {
class Animator;
}

// The great tree shows how far the land has healed: its animator knows a look for each step, and each has an effect that
// goes on. It reads the player's progress when it is made, so it stands in a piece of the land that the StreamLoader
// brings.
class TreeOfLife : public Component {
public:
    // Under which its progress is stored.
    static constexpr auto Id = "TreeOfLife";

    // None: only the animator tells the steps apart.
    Ref<TreeOfLifeHealing> TreeHealing;

    // Stores how far it has come. It is seen with the next update.
    void UpdateProgress(int progress);
    void UpdateTree();

    void Describe(Fields& fields) override;
    void OnCreated() override;

private:
    int _treeProgression = 0;
    Ref<EffectController> _idleEffect;
    Ref<engine::Animator> _treeAnimator;
};
