#pragma once
#include "board/level/files/weights.h"
#include "board/powers/boosters/hopping_sequence.h"
#include "board/view/block_view.h"
#include "engine/scene/spawn.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"

// Hops from one part of the board to the next while all but the chosen colour lies in the dark, and charges the pieces
// around each landing. When the animal has left, they burst one after the other.
class BoosterRainbowSequence : public HoppingSequence {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnDestroyed() override;
    void Init(const Ref<TileView>& sourceTile, const std::vector<Jump>& jumpDataList);

    // Darkens the board.
    Ref<engine::Canvas> BoosterCanvas;
    Ref<engine::Image> BlackOverlayImage;

    void followThrough() override;
    void main() override;
    void end() override;

protected:
    void start() override;
    void Land(const Leap& leap) override;

    // The pieces of a cell shine above the dark until the show ends.
    void SetTileSortingLayer(const Ref<TileView>& tile);

    void FadeBlackOverlay(float from, float to, float delay);

    // These answer how long they take.
    float PlayJumping();
    float PlayOffscreenJump(float delay);

    // Of the dark, when all of it is there.
    float _blackOverlayAlpha = 0;

private:
    void ResetBlockSortingLayers();
    float PlayGamePieceBreakEffects(float delay);

    void ActivateChargeEffects(const Jump& jump, float delay);

    std::vector<Effect> _chargeEffects;

    // Those that shine above the dark.
    std::vector<engine::SpawnRef<BlockView>> _affectedBlocks;

    int _jumpCounter = 1;
};

// On a rainbow: the animal stays and jumps up and down while the booster swells, until the whole board bursts.
class BoosterDoubleRainbowSequence : public BoosterSequence {
public:
    void Init(const Ref<TileView>& targetTile);
    void followThrough() override;
    void celebrate() override;
    void main() override;
    void jumpAway() override;
    void end() override;

protected:
    void start() override;

private:
    void jumpAnimal(float height, float duration, float degrees);

    // The size at which the booster rests. It grows with each jump.
    Vector3 spriteScale{1, 1, 1};
};
