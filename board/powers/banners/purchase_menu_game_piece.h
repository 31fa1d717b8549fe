#pragma once
#include "core/engine.h"
#include "effects/effect_catalogue.h"

class BlockBreakEffectController;
namespace engine {
class Animator;
class Image;
}

// A piece of a small board that shows what a booster does. Its animator knows "Spawn", "Activate" and "Break", whose clips
// call the operations below.
class PurchaseMenuGamePieceController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;

    // The piece comes back, lights up, or breaks, each after a delay in seconds.
    void SpawnGamePiece(float delay) { PlayAfter(delay, "Spawn"); }
    void ActivateGamePiece(float delay) { PlayAfter(delay, "Activate"); }
    float BreakGamePiece(float delay);

    void PlayGamePieceAnimation(const std::string& animationName);
    void CreateImpactEffect();
    void EnableBreakEffect();
    void DisableBreakEffect();

    Ref<engine::Image> GamePiece;
    EffectData ImpactEffectData;
    Ref<BlockBreakEffectController> BreakEffect;

private:
    void PlayAfter(float delay, const char* animation);

    // None: the one beside it.
    Ref<engine::Animator> _animator;
};
