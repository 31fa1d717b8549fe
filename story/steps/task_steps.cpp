/*
 * Two steps that bring a task's place to its mended look. ActionPlayTaskVisual polls until the
 * place is loaded and the camera rests, sends PlayTaskVisualEvent and ends when
 * TaskCameraViewComplete answers with its id. ActionCompleteTask sets the state and the new look
 * directly, without waiting.
 */
#include "story/steps/task_steps.h"
#include "app/game/game_manager.h"
#include "core/events/global_event.h"
#include "engine/base/clock.h"
#include "ui/camera_manager.h"
#include "ui/steps/story_command.h"
#include "ui/world_buttons.h"
#include "world/steps/camera_steps.h"
#include "world/task_state_manager.h"
#include "world/world_task.h"

static const engine::Register<ActionPlayTaskVisual> playTaskVisual("ActionPlayTaskVisual");
static const engine::Register<ActionCompleteTask> completeTask("ActionCompleteTask");

static const StoryCommand playTask("play_task", "Play visuals for task", {"Task Id,TaskId"},
                                   [](const StoryLine& line) { Tell<ActionPlayTaskVisual>(line.Text(1), true); });
static const StoryCommand complete("complete_task", "Complete task", {"Task Id,TaskId"},
                                   [](const StoryLine& line) { Tell<ActionCompleteTask>(line.Text(1)); });

void ActionPlayTaskVisual::OnEnter() {
    // Registered before the first OnUpdate, because that may already call Play and the answer must
    // not be missed.
    GlobalEvent->TaskCameraViewComplete.Register(this, &ActionPlayTaskVisual::OnViewComplete);
    _startTime = engine::Time->GameTime();
    OnUpdate();
}

void ActionPlayTaskVisual::OnUpdate() {
    bool isLoaded = TaskStateManager::IsTaskLoaded(_taskId);
    // _found means that the visuals were asked for and the answer is still to come.
    if (_found) {
        if (isLoaded) return;
        // It took its last step along, so nobody would ever answer.
        _found = false;
        // The search gets its full time again, counted from the loss of the place.
        _startTime = engine::Time->GameTime();
    }
    if (isLoaded && !CameraManager->IsTweening()) return Play();
    // A camera that keeps moving uses up this time as well, even when the place is loaded.
    if (engine::Time->GameTime() - _startTime >= _timeOut) GiveUp();
}

void ActionPlayTaskVisual::Play() {
    _found = true;
    // The game was closed before the end of this story. What follows still belongs to the place, and a close view shows
    // that already.
    if (TaskStateManager::GetState(_taskId) != TaskState::INCOMPLETE) {
        // Stays 0 when the camera is off its track or the cutscene was skipped, so the delay
        // pushed below then costs no time.
        float seconds = 0;
        for (auto& place : TaskStateManager::GetLoadedTasks())
            if (place->TaskId == _taskId && CameraManager->OnTrack() && !GameManager->CutsceneDidSkip)
                seconds = place->ShowAgain();
        _myFSM->PushNext(std::make_shared<ActionDelay>(seconds));
        return ExitState();
    }
    GlobalEvent->PlayTaskVisualEvent.Invoke(_taskId);
    if (auto hud = WorldButtons::instance()) hud->ShowNewTask();
}

void ActionPlayTaskVisual::GiveUp() {
    if (_moveIfTaskNotLoaded) {
        Log::Warning(this, "Cannot find taskId: " + _taskId + ". Will try moving camera to loc.");
        // The second try leaves moveIfTaskNotLoaded at false, so if it fails too it logs an error
        // and ends instead of circling. Both steps are pushed before this one exits, so they run
        // ahead of the rest of the story.
        _myFSM->Chain(std::make_shared<ActionMoveToObject>(_taskId, 0.75f, 0.2f, false));
        _myFSM->Chain(std::make_shared<ActionPlayTaskVisual>(_taskId));
        _myFSM->PushChainNext();
    } else {
        Log::Error(this, "Error could not find taskId: " + _taskId);
    }
    ExitState();
}

void ActionPlayTaskVisual::OnViewComplete(const std::string& taskId) {
    // The event is shared by all tasks, so answers for other ids are ignored.
    if (taskId == _taskId) ExitState();
}
void ActionPlayTaskVisual::OnExit() {
    GlobalEvent->TaskCameraViewComplete.UnRegister(this, &ActionPlayTaskVisual::OnViewComplete);
}

void ActionCompleteTask::OnEnter() {
    TaskStateManager::SetWorldTaskState(_taskId, TaskState::COMPLETE);
    // Nobody watches how it is mended, so the place is as it will be found.
    for (auto& place : TaskStateManager::GetLoadedTasks())
        if (place->TaskId == _taskId) place->ShowNewLook();
    ExitState();
}
