/*
 * Finds a task's place by id among the loaded components and switches it on or off, after a delay
 * if one was set.
 */
#include "story/task_finder.h"
#include "engine/base/log.h"
#include "world/world_task.h"

static const Register<TaskFinder> registered("TaskFinder");

void TaskFinder::Describe(Fields& fields) {
    fields("SetShowDelay", &TaskFinder::SetShowDelay);
    fields("SetHideDelay", &TaskFinder::SetHideDelay);
    fields("ShowTaskObject", &TaskFinder::ShowTaskObject);
    fields("HideTaskObject", &TaskFinder::HideTaskObject);
}

Ref<SceneObject> TaskFinder::GetTaskObject(std::string_view taskId) {
    // Hidden places must be searched too, or one that was switched off could never be shown again.
    for (auto& task : engine::FindComponents<WorldTask>(Hidden::Include))
        if (task->TaskId == taskId) return task->Object();
    engine::Log->Info("Couldn't find task: " + std::string(taskId));
    return {};
}
void TaskFinder::SetTaskActive(std::string_view taskId, bool active) {
    if (auto object = GetTaskObject(taskId)) object->SetActive(active);
}

// It happens even when this object is gone by then.
void TaskFinder::SwitchIn(float& delay, std::string taskId, bool active) {
    // Taking the delay sets it back to 0: after SetShowDelay(2), the first call waits 2 seconds
    // and the next one none. Negative delays count as 0.
    float seconds = std::max(std::exchange(delay, 0.f), 0.f);
    engine::After(Nobody, seconds, [=] { SetTaskActive(taskId, active); });
}
