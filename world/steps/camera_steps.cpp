/*
 * Turns story commands into camera moves. A command passes its arguments to the matching step,
 * whose OnEnter starts the move with Arrived as its callback and then calls GoOn. A step that
 * waits ends on arrival, and one that doesn't ends at once while the camera is still on its way.
 */
#include "world/steps/camera_steps.h"
#include "engine/base/registry.h"
#include "ui/camera_manager.h"
#include "ui/steps/story_command.h"
#include "world/stream_loader.h"

static const engine::Register<ActionMoveCameraTo> moveCameraTo("ActionMoveCameraTo");
static const engine::Register<ActionMoveToObject> moveToObject("ActionMoveToObject");
static const engine::Register<ActionMoveCameraOut> moveCameraOut("ActionMoveCameraOut");

// Arguments count from 1. The zoom comes fourth in the script but second for the step.
static const StoryCommand moveToLoc(
    "move_to_loc", "Move camera to point at a locator",
    {"Locator,GameObject", "Duration,Float", "Wait To Exit,Bool", "Zoom Distance,Float"},
    [](const StoryLine& line) { Tell<ActionMoveToObject>(line.Text(1), line.Float(4), line.Float(2), line.Bool(3)); });
static const StoryCommand moveIn("move_camera_in", "Move camera to locator's custom position and rotation",
                                 {"Locator,GameObject", "Duration,Float", "Wait To Exit,Bool"},
                                 [](const StoryLine& line) {
                                     Tell<ActionMoveCameraTo>(line.Text(1), line.Float(2), line.Bool(3));
                                 });
static const StoryCommand moveOut("move_camera_out", "Move camera back out after moving it in",
                                  {"Duration,Float", "Wait To Exit,Bool"}, [](const StoryLine& line) {
                                      Tell<ActionMoveCameraOut>(line.Float(1), line.Bool(2));
                                  });

// A step skipped before it began starts its move first, so that FinishMove has one to finish and
// the camera ends where the story goes on.
void ActionCameraMove::OnSkipped(bool didEnter) {
    if (!didEnter) OnEnter();
    CameraManager->FinishMove();
    ExitState();
}
engine::Callback<void()> ActionCameraMove::Arrived() {
    // Empty for a step that doesn't wait, since GoOn ends that one.
    if (!_wait) return {};
    return [this] { ExitState(); };
}
void ActionCameraMove::GoOn() {
    if (!_wait) ExitState();
}

void ActionMoveCameraTo::OnEnter() {
    if (_locatorName.empty()) {
        CameraManager->Follow({});
        CameraManager->MoveAbove(_pos, _zoom, _duration, this, Arrived());
        return GoOn();
    }
    // A missing locator ends the step at once, so the story isn't held up by a move that never
    // comes.
    if (!StreamLoader::HasLocator(_locatorName, true)) return ExitState();
    auto pose = StreamLoader::GetLocator(_locatorName, true);
    CameraManager->MoveIn(pose.pos, pose.rot, _duration, this, Arrived());
    GoOn();
}

void ActionMoveToObject::OnEnter() {
    if (!StreamLoader::HasLocator(_locName, true)) {
        Log::Warning(this, "move_to_loc: locator not found: " + _locName);
        return ExitState();
    }
    // Uses the locator's place alone. Its rotation counts only for ActionMoveCameraTo.
    CameraManager->MoveAbove(StreamLoader::GetLocator(_locName, true).pos, _zoom, _duration, this, Arrived());
    GoOn();
}

void ActionMoveCameraOut::OnEnter() {
    CameraManager->MoveUp(_duration, this, Arrived());
    GoOn();
}
