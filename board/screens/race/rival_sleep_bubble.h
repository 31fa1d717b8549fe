#pragma once
#include "core/engine.h"

namespace engine {
class Animator;
class Label;
}

// The bubble over a sleeping rival: how many moves are left until he walks on.
class RivalSleepBubble : public Component {
public:
    ENGINE_INNER_ENUM(RivalBubbleState, Shown, Freeze, ReadyToPop, Popped)

    void Describe(Fields& fields) override;
    void OnCreated() override;

    // Shows nothing by itself.
    void SetSwap(int count, bool isFrozen);

    // Only a popped one can be shown, and none without moves.
    void ShowBubble(Vector3 position);

    void UpdateBubbleText();
    void PulseBubble();
    void FreezeBubble();

    // Without force it pops only with one move left.
    void PopBubble(bool force);

    RivalBubbleState State() const { return _state; }

    Ref<SceneObject> BubbleRoot;
    Ref<engine::Label> SwapCount;

private:
    void Play(const char* animation);
    void WriteCount();
    Ref<engine::Animator> _animator;
    int _swapLeft = 0;
    bool _isFrozen = false;
    RivalBubbleState _state = RivalBubbleState::Popped;
};
