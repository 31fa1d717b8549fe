#pragma once
#include "board/powers/boosters/hopping_sequence.h"

// The animal gathers strength, leaps onto a cell and hops on from there. Each landing shakes the ground; where the companion
// or its rival stands, ice bursts. No booster begins it yet.
class AnimalBoosterSequence : public HoppingSequence {
public:
    void Init(const Ref<TileView>& sourceTile, const std::vector<Jump>& jumpDataList);
    void OnDestroyed() override;

    void anticipateJump() override;
    void jumpTo() override;
    void followThrough() override;
    void main() override;
    void end() override;

protected:
    void start() override;
    void Land(const Leap& leap) override;

private:
    // They answer how long they take.
    float PlayJumping();
    float PlayOffscreenJump(float delay);

    Effect _chargeEffect;
};
