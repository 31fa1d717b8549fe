/*
 * Steps that lock, zoom, move and await the world's camera; the work itself is handed to
 * CameraManager. A step that waits passes itself and a callback that ends it, while one that
 * doesn't wait starts the move and ends within OnEnter. The snapshot step settles its target when
 * it is built, not when it is entered.
 */
#include "world/steps/view_steps.h"
#include "app/config/world/world_config.h"
#include "app/game/current_level.h"
#include "ui/camera_manager.h"
#include "world/world_manager.h"

static const engine::Register<ActionCameraLock> cameraLock("ActionCameraLock");
static const engine::Register<ActionCameraMoveIn> cameraMoveIn("ActionCameraMoveIn");
static const engine::Register<ActionCameraZoom> cameraZoom("ActionCameraZoom");
static const engine::Register<ActionMoveCameraToSnapshot> moveCameraToSnapshot("ActionMoveCameraToSnapshot");
static const engine::Register<ActionWaitIdle> waitIdle("ActionWaitIdle");

void ActionCameraLock::OnEnter() {
    CameraManager->Lock(_camLock);
    ExitState();
}

void ActionCameraMoveIn::OnEnter() {
    // Arrived() is used only with a move that takes time. At a duration of 0 or less nothing would
    // call back, so the step ends itself below.
    if (_duration > 0) return CameraManager->MoveIn(_target.pos, _target.rot, _duration, this, Arrived());
    CameraManager->TeleportTo(_target.pos, _target.rot);
    CameraManager->UpdateToCamPosition();
    ExitState();
}

void ActionCameraZoom::OnEnter() {
    auto place = CameraManager->GetZoomPosition(_zoom);
    // The rotation depends on the height of the place, so the place has to be found first.
    auto rotation = CameraManager->GetCameraRotation(place.y);
    if (_waitToExit) return CameraManager->MoveTo(place, rotation, _duration, this, [this] { ExitState(); });
    CameraManager->MoveTo(place, rotation, _duration);
    ExitState();
}

ActionMoveCameraToSnapshot::ActionMoveCameraToSnapshot(float duration)
    : _trackPos(CameraManager->GetTrackPos()), _duration(duration) {
    auto world = GameManager->CurrentWorld;
    if (!GameManager->CurrentLevel || !world || !world->WorldData) return;
    // The target stays what GetTrackPos gave at construction unless a snapshot bears the level's
    // prefix as its name.
    auto& views = world->WorldData->LevelBackgroundSnapshots;
    auto view = std::ranges::find(views, GameManager->CurrentLevel->GetPrefix(), &LevelSnapshot::Name);
    if (view != views.end()) _trackPos = {view->Position, engine::FromAngles(view->Rotation)};
}
void ActionMoveCameraToSnapshot::OnEnter() {
    if (!GameManager->CurrentLevel) return ExitState();
    CameraManager->MoveTo(_trackPos.pos, _trackPos.rot, _duration, this, [this] { ExitState(); });
}

void ActionWaitIdle::OnUpdate() {
    // No callback is set up here, so the step asks on each update, and ends at the first one if no
    // tween is running.
    if (!CameraManager->IsTweening()) ExitState();
}
