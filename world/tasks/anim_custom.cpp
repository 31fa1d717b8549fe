/*
 * Plays one named animator state for each moment of a task. On creation the state of the task
 * above decides whether the look before or after it is shown; a later call for the task itself
 * plays its start state and then the main one.
 */
#include "world/tasks/anim_custom.h"
#include "core/util/display.h"
#include "engine/animation/animator.h"
#include "world/task_state_manager.h"
#include "world/world_task.h"

static const Register<AnimCustom> registered("AnimCustom");

void AnimCustom::Describe(Fields& fields) {
    AnimBase::Describe(fields);
    ENGINE_FIELDS(MainAnim, BeforeAnim, TaskStartAnim, TaskAnim, AfterAnim);
}

void AnimCustom::OnCreated() {
    ObjectMode = ObjectModeType::Single;
    if (auto task = Object().FindAbove<WorldTask>()) {
        auto state = TaskStateManager::GetState(task->TaskId);
        if (state == TaskState::COMPLETE)
            PlayCustomAnimation(0, AnimTimingState::After);
        else if (state == TaskState::INCOMPLETE)
            PlayCustomAnimation(0, AnimTimingState::Before);
        else
            Log::Debug(this, "Invalid Task State");
    }
    AnimBase::OnCreated();
}

float AnimCustom::PlayCustomAnimation(float delay, AnimTimingState animTiming) {
    if (!MainAnim) return 0;
    bool isTask = animTiming == AnimTimingState::Task;
    if (isTask) PlayState(TaskStartAnim);
    // The order has to match AnimTimingState, whose value is the index. The timer keeps a pointer
    // to the member, so the name is read when it runs.
    const std::string* const states[] = {&BeforeAnim, &TaskAnim, &AfterAnim};
    const std::string* state = states[int(animTiming)];
    // With Delay 0.5, delay 1 and a TaskAnim of 2 seconds, TaskStartAnim plays at once, TaskAnim
    // at 1.5, and 2.5 is returned.
    float lead = isTask ? Delay : 0;
    After(lead + delay, [this, state] { PlayState(*state); });
    return lead + CGUtil::GetAnimDuration(MainAnim, *state);
}

void AnimCustom::PlayState(const std::string& state) {
    if (MainAnim && MainAnim->HasState(state)) MainAnim->Play(state);
}
