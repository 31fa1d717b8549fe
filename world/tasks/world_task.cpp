#include "world/tasks/world_task.h"
#include "story/task_state_manager.h"

void WorldTask::Describe(Fields& fields) { fields("TaskId", TaskId); }
void WorldTask::OnCreated() { TaskStateManager::SetTaskLoaded(this, true); }
void WorldTask::OnDestroyed() { TaskStateManager::SetTaskLoaded(this, false); }
std::vector<StreamLocator> WorldTask::GetLocators() const {
    auto locators = StreamObject::GetLocators();
    locators.push_back({TaskId, Pose()});
    return locators;
}
