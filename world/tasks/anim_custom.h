#pragma once
#include "world/tasks/anim_base.h"

namespace engine {
class Animator;
}

// Plays states of an object's own animator, one for each moment of its task. What an animated task shows belongs here: all
// other movements also play when an unfinished task appears, and would show it mended.
class AnimCustom : public AnimBase {
public:
    Ref<engine::Animator> MainAnim;
    std::string BeforeAnim = "BeforeAnim", TaskStartAnim = "TaskStartAnim", TaskAnim = "TaskAnim",
                AfterAnim = "AfterAnim";

    void Describe(Fields& fields) override;
    void OnCreated() override;
    float PlayCustomAnimation(float delay, AnimTimingState animTiming) override;

private:
    void PlayState(const std::string& state);
};
