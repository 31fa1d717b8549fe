#pragma once
#include "core/engine.h"
#include "effects/effect_catalogue.h"

class ClearFogSpotController;
class ClearVineController;
class EffectController;
class PoofEffectLocator;
namespace engine {
class ClipPlayer;
class Material;
class MeshView;
}

// A pond that the player restores: its water clears, vines and murk go, broken things are mended, and frogs come to live
// there. The clip of its healing calls one step after the other.
class ClearPondController : public Component {
public:
    struct WaterBody {
        Ref<engine::MeshView> Mesh;

        // None: the water's own material has a value for it.
        std::shared_ptr<engine::Material> CleanMaterial;

        void Describe(Fields& fields);
    };

    // A thing before and after.
    struct ModelSwapPair {
        Ref<SceneObject> Broken, Fixed;
        std::vector<Ref<PoofEffectLocator>> PoofEffectLocators;

        // It shrinks a little, and the mended one grows out of it.
        bool ScaleModelWhenSwap = false;

        void Describe(Fields& fields);
    };

    void Describe(Fields& fields) override;
    void OnEnabled() override;
    void OnDestroyed() override;

    // At once, as it was and as it will be.
    void ShowBroken();
    void ShowFixed();

    // ------------------------------------------------------------------ The healing, and its steps
    void AnimatePondFix();
    void PlayMainHealingEffect();
    void ClearVine();
    void StopDirtyPondEffect();
    void StartCleanPondEffect();
    void ClearFogSpot();

    // The next thing that is still broken.
    void SwapModel();
    void SwapAllModels();

    std::vector<WaterBody> WaterBodies;

    // Its first clip is the healing.
    Ref<engine::ClipPlayer> ClearingAnimation;

    // None: the middle of the pond.
    Ref<SceneObject> HealEffectLocator;
    EffectData HealingEffectData;

    Ref<EffectController> DirtyPondEffect, FixedPondEffect;
    Ref<ClearVineController> Vines;
    Ref<ClearFogSpotController> Spots;
    std::vector<ModelSwapPair> SwapPairs;

    // Where frogs sit.
    std::vector<Ref<SceneObject>> FrogLocators;

    // The part of the land in which two more hop about.
    std::string WanderTileName;

    // Heals as soon as it is seen.
    bool Debug = false;

private:
    void swapWaterMaterials();
    void SwapModelTween(const ModelSwapPair& pair);
    void ToggleAllBrokenFixedModel(bool fix);
    void SpawnFrogs();
    void SpawnHoppingFrogs();
    void SendHoppingFrogsAway();

    std::vector<Ref<SceneObject>> _hoppingFrogs;

    // The next one of the pairs.
    std::size_t _model = 0;

    // The sitting frogs come once.
    bool _loadFrog = true;
};
