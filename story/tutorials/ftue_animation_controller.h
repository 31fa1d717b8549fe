#pragma once
#include "core/engine.h"
#include "core/events/event.h"

class FTUEAnimBoard;
namespace engine {
class RawImage;
}

// Shows the boards below it one after another, and begins anew after the last. Each stands still for a moment before and
// after it plays. It runs as long as its panel.
class FTUEAnimationController : public Component {
public:
    ENGINE_INNER_ENUM(AnimationState, IDLE, PLAYING, TRANSITION, FINISHING)
    static constexpr float MIN_RESET_TIME = 0.5f;

    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnDestroyed() override;

    // The pause in seconds.
    float ResetTime = 2;

    std::vector<Ref<FTUEAnimBoard>> AnimBoards;

    // The last board has been shown.
    OzmEvent<> AnimationComplete;

    void PlayAnimation(int board);

private:
    void Init();
    void StartAnimationWithDelay(float delay);
    void OnAnimTransition();

    // Whether there is such a board. The log tells what is wrong.
    bool HasBoard(int board) const;
    void resetAnimation(int board);

    Ref<engine::RawImage> _renderTexture;
    AnimationState _myAnimState = AnimationState::IDLE;
    int currentSet = 0;
};
