#pragma once
#include "core/engine.h"

namespace engine {
class UIRect;
}

// What stands behind a path without end: two copies of one picture, side by side. With each new board they slide to the
// left, and a copy that has gone comes back on the right.
class InfinityBackground : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;

    // One step further.
    void Shift();

    // At once.
    void Remove();

    Ref<engine::UIRect> BG1, BG2;

    // How far a step goes.
    float ShiftAmount = 0;

private:
    void SetCamera();
    void Place();

    // Of one copy.
    float width = 0;

    // How far it has slid since the first board, and how far it will.
    float _gone = 0, _goal = 0;
    Tween _slide;
};
