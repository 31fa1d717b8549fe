/*
 * Holds the camera's pose as plain data, together with the pose to return to, the lock, the
 * followed object and the zoom level. The moves here take no time: each goes through Arrive, which
 * sets the pose and calls back before it returns.
 */
#include "world/camera_manager.h"
#include "board/level/board_util.h"
#include "board/powers/cameras/camera_shake.h"
#include "core/util/safe_call.h"
#include "services/input_controller.h"

using engine::Quaternion, engine::Vector3;

// ---- Moves

void CameraService::Arrive(Vector3 position, Quaternion rotation, Owner owner, Callback call) {
    TeleportTo(position, rotation);
    // The pose is set by now, so the callback can read it or begin another move. It is dropped if
    // its owner is gone.
    if (call && owner.Alive()) call();
}
void CameraService::MoveTo(Vector3 position, Quaternion rotation, float, Owner owner, Callback call) {
    Arrive(position, rotation, owner, std::move(call));
}
void CameraService::MoveIn(Vector3 position, Quaternion rotation, float, Owner owner, Callback call, Ease) {
    // Only the first step into a close view saves the pose. A second MoveIn keeps it, so one
    // MoveOut leads all the way back.
    if (_onTrack) _trackPos = _camPosition;
    _onTrack = false;
    Arrive(position, rotation, owner, std::move(call));
}
void CameraService::MoveOut(float, Owner owner, Callback call, Ease) {
    // Set before Arrive, so that the callback already finds the camera on track.
    _onTrack = true;
    Arrive(_trackPos.pos, _trackPos.rot, owner, std::move(call));
}
void CameraService::MoveInOut(Vector3 position, Quaternion rotation, float moveSeconds, float) {
    MoveIn(position, rotation, moveSeconds);
    MoveOut(moveSeconds);
}
void CameraService::CancelMove() {}
void CameraService::FinishMove() {}

// ---- Control

void CameraService::Lock(bool locked) {
    InputController::ClearPastInput();
    _moveLocked = locked;
}
void CameraService::Follow(engine::Ref<engine::SceneObject> object, bool) { _followObject = object; }
void CameraService::SetZoomLevel(float level) { _zoomLevel = std::clamp(level, 0.f, 1.f); }
void CameraService::ToggleZoomLevel() { _zoomLevel = std::fmod(_zoomLevel + 1, 2.f); }

// ---- Pose

void CameraService::TeleportTo(Vector3 position, Quaternion rotation) { _camPosition = {position, rotation}; }
void CameraService::TeleportTo(Vector3 position) { _camPosition.pos = position; }
Vector3 CameraService::GetAimedCameraPosition(Vector3 aim, float height) const {
    // Equally far up and back, which gives a view of 45 degrees.
    return aim + Vector3(0, height, height);
}

// ---- View

float CameraService::MayaToKivoFOV(float aspect, float horizontal) {
    if (std::abs(aspect - 1) <= std::numeric_limits<float>::epsilon()) return horizontal;
    constexpr float toRadians = engine::Pi / 180;
    // With 90 degrees and an aspect of 2: tan 45 is 1, halved 0.5, whose arctangent doubled is
    // about 53.1.
    return 2 * std::atan(std::tan(horizontal * toRadians / 2) / aspect) / toRadians;
}
engine::Ref<engine::Camera> CameraService::GetUICamera() const { return BoardUtil::UICamera(); }
engine::Ref<CameraShake> CameraService::GetCameraShake() const { return {}; }
