/*
 * Shows or hides objects as tasks progress: Execute applies one action after its delay, while
 * SetVisual works out the resting look of all targets from the stored states.
 */
#include "world/tasks/task_actions.h"
#include "engine/base/registry.h"
#include "world/task_state_manager.h"

void OnWorldTaskCompletedActions::Describe(Fields& fields) { ENGINE_FIELDS(TaskId, Action, Timing, Delay, TargetObj); }

void OnWorldTaskCompletedActions::Execute() const {
    if (!TargetObj) return;
    // The reference is checked again in the callback, as the target may be gone when the delay is
    // over.
    engine::After(TargetObj, std::max(0.f, Delay), [target = TargetObj, shows = Action == DependencyAction::SHOW] {
        if (target) target->SetActive(shows);
    });
}

void OnWorldTaskCompletedActions::SetVisual(const std::vector<OnWorldTaskCompletedActions>& actions) {
    std::vector<std::pair<Ref<SceneObject>, bool>> looks;
    for (auto& action : actions) {
        if (!action.TargetObj) continue;
        bool shows = action.Action == DependencyAction::SHOW;
        bool isDone = TaskStateManager::GetState(action.TaskId) != TaskState::INCOMPLETE;
        auto known = std::ranges::find_if(looks, [&](auto& look) { return look.first == action.TargetObj; });
        // The first action on a target sets its look even when its task is not done: SHOW then
        // means hidden, HIDE means shown. Later ones count only when done.
        if (known == looks.end())
            looks.emplace_back(action.TargetObj, isDone == shows);
        else if (isDone)
            known->second = shows;
    }
    for (auto& [target, shown] : looks) target->SetActive(shown);
}
