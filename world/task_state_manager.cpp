/*
 * Holds two lists, the forms being tried out and the places now in the world, and keeps lasting
 * states and purchases in PlayerState under keys made from the task id. GetState prefers a
 * selection to the stored state; SaveSelection moves it into the store, and ForgetSelection drops
 * it. Places report themselves through SetTaskLoaded, which also announces choice tasks through
 * GlobalEvent.
 */
#include "world/task_state_manager.h"
#include "app/player/player_state.h"
#include "app/player/state_key.h"
#include "core/constants/state_keys.h"
#include "core/events/global_event.h"
#include "world/choice_task.h"

namespace TaskStateManager {

struct TaskData {
    std::string TaskId;
    TaskState State;
};

struct Tasks {
    std::vector<TaskData> selected;
    std::vector<engine::Ref<WorldTask>> loaded;
    auto Selection(std::string_view id) { return std::ranges::find(selected, id, &TaskData::TaskId); }
    // A Ref can be empty once its task is gone, so it is tested before its id is read.
    // IsTaskLoaded is therefore false for such an entry.
    auto Loaded(std::string_view id) {
        return std::ranges::find_if(loaded, [&](auto& task) { return task && task->TaskId == id; });
    }
};
static constinit engine::Global<Tasks> tasks;

TaskState GetState(std::string_view taskId) {
    auto selection = tasks->Selection(taskId);
    return selection == tasks->selected.end() ? GetWorldTaskState(taskId) : selection->State;
}
void SetSelection(std::string_view taskId, TaskState state) {
    if (taskId.empty()) return;
    auto selection = tasks->Selection(taskId);
    if (selection == tasks->selected.end())
        tasks->selected.push_back({std::string(taskId), state});
    else
        selection->State = state;
}
void SaveSelection(std::string_view taskId) {
    auto selection = tasks->Selection(taskId);
    if (selection == tasks->selected.end()) return;
    // The copy is needed because erasing ends the entry that the iterator points to. When the
    // state is written the selection is already gone, so GetState reads the store from then on.
    TaskData saved = *selection;
    tasks->selected.erase(selection);
    SetWorldTaskState(saved.TaskId, saved.State);
}
void ForgetSelection(std::string_view taskId) {
    std::erase_if(tasks->selected, [&](auto& each) { return each.TaskId == taskId; });
}

TaskState GetWorldTaskState(std::string_view taskId) {
    if (taskId.empty()) return TaskState::INCOMPLETE;
    return TaskState(PlayerState::GetInt(StateKey(GameConst::WORLD_TASK, taskId)));
}
void SetWorldTaskState(std::string_view taskId, TaskState state) {
    // The state is stored as its number, CHOICE1 as 3, so reordering the values of TaskState would
    // change the meaning of saved progress.
    if (!taskId.empty()) PlayerState::SetValue(StateKey(GameConst::WORLD_TASK, taskId), int(state));
}
void SetTaskChoicePurchased(std::string_view taskId, int index) {
    if (!taskId.empty()) PlayerState::SetValue(StateKey(GameConst::CHOICE_PURCHASED, taskId, index), true);
}
bool GetTaskChoicePurchased(std::string_view taskId, int index) {
    return !taskId.empty() && PlayerState::GetBool(StateKey(GameConst::CHOICE_PURCHASED, taskId, index));
}

// Null for an empty reference as well as for a task without choices, so callers need only one
// test.
static engine::Ref<ChoiceTask> AsChoice(engine::Ref<WorldTask> task) { return dynamic_cast<ChoiceTask*>(task.Get()); }

void SetTaskLoaded(engine::Ref<WorldTask> task, bool isLoaded) {
    if (!task || task->TaskId.empty()) return;
    std::string id = task->TaskId;
    auto choice = AsChoice(task);
    auto loaded = tasks->Loaded(id);
    bool isKnown = loaded != tasks->loaded.end();
    if (isLoaded) {
        // A second place with the same id isn't listed, and no event is sent for it.
        if (isKnown) return;
        tasks->loaded.push_back(task);
        if (choice) GlobalEvent->ChoiceTaskLoaded.Invoke(choice);
    } else {
        // Only the listed task takes itself off the list. Another with the same id leaves the
        // first one's entry in place.
        if (isKnown && *loaded == task) tasks->loaded.erase(loaded);
        if (choice) GlobalEvent->ChoiceTaskUnloaded.Invoke(id);
    }
}

bool IsTaskLoaded(std::string_view taskId) { return tasks->Loaded(taskId) != tasks->loaded.end(); }
std::vector<engine::Ref<WorldTask>> GetLoadedTasks() {
    // Entries whose task is gone are cleared out first, so the returned copy holds no empty
    // references.
    std::erase_if(tasks->loaded, [](auto& task) { return !task; });
    return tasks->loaded;
}
std::vector<engine::Ref<ChoiceTask>> GetLoadedChoiceTasks() {
    std::vector<engine::Ref<ChoiceTask>> choices;
    for (auto& task : tasks->loaded)
        if (auto choice = AsChoice(task)) choices.push_back(choice);
    return choices;
}
}
