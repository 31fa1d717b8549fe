#pragma once
#include "engine/base/enum.h"
#include "engine/base/owner.h"
#include <string>
#include <string_view>
#include <vector>

class ChoiceTask;
class WorldTask;

// What has become of a place that the player can mend. For a place with several forms it is the chosen one.
ENGINE_ENUM(TaskState, INCOMPLETE, COMPLETE, CHOICE0, CHOICE1, CHOICE2)

// Which of the three forms that is, or -1.
constexpr int ChoiceOf(TaskState state) {
    int choice = int(state) - int(TaskState::CHOICE0);
    return choice >= 0 && choice < 3 ? choice : -1;
}

// The tasks of the world, by id: what has become of each, and which places are there to show it. A form that is only
// being tried out is a selection; it counts for everyone who asks, and is kept once it is saved.
namespace TaskStateManager {

// With the selection, and without.
TaskState GetState(std::string_view taskId);
TaskState GetWorldTaskState(std::string_view taskId);

void SetSelection(std::string_view taskId, TaskState state);

// These do nothing without a selection.
void SaveSelection(std::string_view taskId);
void ForgetSelection(std::string_view taskId);

void SetWorldTaskState(std::string_view taskId, TaskState state);

// Forms that cost something are paid for once.
void SetTaskChoicePurchased(std::string_view taskId, int index);
bool GetTaskChoicePurchased(std::string_view taskId, int index);

// Each place says when it comes and when it goes. Of two with one id the first counts.
void SetTaskLoaded(engine::Ref<WorldTask> task, bool isLoaded);

bool IsTaskLoaded(std::string_view taskId);
std::vector<engine::Ref<WorldTask>> GetLoadedTasks();
std::vector<engine::Ref<ChoiceTask>> GetLoadedChoiceTasks();
}
