#pragma once
#include "board/powers/banners/power_up_banner.h"

// The animal runs across a row and then down a column. Their cells light up before it and break behind it.
class CrossPowerUpBannerController : public PowerUpBannerController {
public:
    using Pieces = std::vector<Ref<PurchaseMenuGamePieceController>>;
    void Describe(Fields& fields) override;
    void OnDestroyed() override;

    // Where each run begins, with the turn of the animal there, and where it ends.
    Ref<SceneObject> HorizontalStartLocator, HorizontalEndLocator, VerticalStartLocator, VerticalEndLocator;

    // In the order in which they break.
    Pieces HorizontalPieces, VerticalPieces;

    // How long a run takes, and after how much of it the first piece lights up.
    float HorizontalMoveDuration = 1.2f, HorizontalActivateDelay = 0.2f;
    float VerticalMoveDuration = 1.8f, VerticalActivateDelay = 0.6f;

protected:
    float PlaySequence() override;

private:
    void SetUpLightEffect();
    void StopTileEffects();
    static void ActivateGamePieces(const Pieces& pieces, float delay);
    static float BreakGamePieces(const Pieces& pieces, float delay);
    float Run(const Ref<SceneObject>& from, const Ref<SceneObject>& to, float duration, float delay, bool runDown);
    void moveAnimal(Vector3 start, engine::Quaternion startRot, Vector3 end, float moveDuration, bool runDown);
    void SpawnGamePieces();

    // The way that lights up, cell by cell, and what lies around it meanwhile.
    std::vector<Ref<EffectController>> _tileEffects;
    Ref<SceneObject> _tileHighlightEffects;

    // The dust that the animal raises.
    Ref<EffectController> _trailEffect;
};
