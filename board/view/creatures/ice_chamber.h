#pragma once
#include "core/engine.h"

namespace engine {
class Sprite;
}

// The block of ice around a frozen rival. It melts by a stage with each move, and goes after the last one.
class IceChamber : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;

    // How many moves the rival stays frozen.
    void SetMovesLeft(int frozenMoves);

    // The first one is whole. Each can have an effect.
    std::vector<Ref<SceneObject>> Phases, PhasesEffect;

private:
    void ShowPhase();
    void Show(std::size_t phase, bool isShown);
    int _index = 0;

    // Without it no stage changes.
    Ref<engine::Sprite> _sr;
};
