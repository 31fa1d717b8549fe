#pragma once
#include "board/powers/boosters/booster_rainbow_sequence.h"

// For a power that strikes several cells: the animal leaps onto the first one, hops on from cell to cell and leaves. Their
// pieces shine in the dark. No power begins it yet.
class RoarburstBoosterSequence : public BoosterRainbowSequence {
public:
    // Does nothing without jumps.
    void Init(const std::vector<Jump>& jumpDataList);
    void OnDestroyed() override;

    void main() override;
    void end() override;

protected:
    void start() override;
    void Land(const Leap& leap) override;

private:
    void jumpIntro();
    void Lift(const Ref<TileView>& tile);

    // Higher from landing to landing.
    void PlayCascadeSound();
    int _jumpCount = 0;

    // What covers several cells stands in front of the dark, too. With its place before that.
    std::vector<std::pair<engine::SpawnRef<BlockView>, Vector3>> _liftedObstacles;
};
