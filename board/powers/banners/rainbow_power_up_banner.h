#pragma once
#include "board/powers/banners/power_up_banner.h"

// One place on the animal's way: the leap that leaves it, how large the animal is there, the piece that lies there if any,
// and how wide the band of the leap to it becomes.
struct RainbowPowerupBannerJumpData {
    float jumpDuration = 0, jumpHeight = 0;
    Ref<SceneObject> startLocator;
    float startScale = 1;
    Ref<PurchaseMenuGamePieceController> gamePiece;
    float trailWidth = 0;
    void Describe(Fields& fields);
};

// The animal hops from piece to piece of one colour. When it has left, they break one after the other.
class RainbowPowerUpBannerController : public JumpingPowerUpBanner {
public:
    void Describe(Fields& fields) override;

    // The way. The animal begins in its first place.
    std::vector<RainbowPowerupBannerJumpData> JumpDataList;

    // How the animal stands on its way to either side.
    Vector3 LeftRotation, RightRotation;

protected:
    float PlaySequence() override;
    EffectId TrailEffect() const override { return EffectId::BoosterRainbowPurchaseTrailEffect; }

private:
    // Each answers how long it takes.
    float PlayJumping();
    float BreakGamePieces(float delay) const;
    void SpawnGamePieces() const;
};
