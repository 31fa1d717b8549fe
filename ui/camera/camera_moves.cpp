/*
 * Carries the world's camera to another place over time and tells a waiting caller when it is
 * there. The timed moves all go through MoveTween, which keeps one move at a time with its owner,
 * callback and destination. A move ends in MoveComplete, whether its tween ran out, CancelMove
 * stopped it halfway or FinishMove took it to its destination. MoveIn leaves the track and keeps
 * the place in _trackPos, to which MoveOut returns.
 */
#include "engine/scene/tweens.h"
#include "ui/camera/tilt_camera.h"
#include "ui/camera_manager.h"
#include <algorithm>

using engine::Ease, engine::OwnerRef, engine::Quaternion, engine::Vector3;

void CameraService::MoveTween(Vector3 position, Quaternion rotation, float seconds, OwnerRef owner, Callback call,
                              Ease ease) {
    if (_tiltCamera) _tiltCamera->MoveToCenter(seconds);
    // Nobody who waits for a camera waits for ever.
    if (!_cameraObject) {
        if (call && owner.Alive()) call();
        return;
    }
    // The callback of a move may begin another, whose own callback would be lost.
    while (_tweening) CancelMove();
    // Whoever was followed would draw the camera away again.
    if (!_followTutorial) _followObject = nullptr;
    // Stored after the loop, since cancelling the old move runs and empties _moveCompleteCB, which
    // must still be the old callback then.
    _moveOwner = owner;
    _moveCompleteCB = std::move(call);
    _tweenDest = {position, rotation};
    _tweening = true;
    // The position arrives last, and with it the move.
    engine::Turn(_cameraObject, engine::ToAngles(rotation), seconds).With(ease);
    engine::Move(_cameraObject, position, seconds).With(ease).Then(this, [this] { MoveComplete(); });
}

void CameraService::MoveComplete() {
    if (!_tweening || !_cameraObject) return;
    TeleportTo(_cameraObject->Position(), _cameraObject->Rotation());
    // The move counts as over, and its callback is taken out, before the call, so the callback can
    // begin a new move at once.
    _tweening = false;
    Callback call = std::exchange(_moveCompleteCB, {});
    if (call && _moveOwner.Alive()) call();
}

void CameraService::CancelMove() {
    if (!_tweening) return;
    // The camera stays where the tween had brought it, and the callback is still called.
    engine::CancelTweens(_cameraObject);
    MoveComplete();
}

void CameraService::FinishMove() {
    if (!_tweening) return;
    engine::CancelTweens(_cameraObject);
    // MoveComplete reads the place back from the camera object, so the destination has to be set
    // first.
    TeleportTo(_tweenDest.pos, _tweenDest.rot);
    UpdateToCamPosition();
    MoveComplete();
}

void CameraService::MoveTo(Vector3 position, Quaternion rotation, float seconds, OwnerRef owner, Callback call) {
    MoveTween(position, rotation, seconds, owner, std::move(call), Ease::InOutCubic);
}

void CameraService::MoveAbove(Vector3 aim, float zoomLevel, float seconds, OwnerRef owner, Callback call) {
    Vector3 place = GetAimedCameraPosition(aim, GetZoomPosition(zoomLevel).y);
    MoveTo(place, GetCameraRotation(place.y), seconds, owner, std::move(call));
}

void CameraService::MoveIn(Vector3 position, Quaternion rotation, float seconds, OwnerRef owner, Callback call,
                           Ease ease) {
    // Going from one close view to the next keeps the first saved place, so MoveOut leads back to
    // where the track was left.
    if (_onTrack) _trackPos = _camPosition;
    _onTrack = false;
    MoveTween(position, rotation, seconds, owner, std::move(call), ease);
}

void CameraService::MoveOut(float seconds, OwnerRef owner, Callback call, Ease ease) {
    if (!_onTrack) {
        _onTrack = true;
        return MoveTween(_trackPos.pos, _trackPos.rot, seconds, owner, std::move(call), ease);
    }
    // Already on the track, so the camera jumps to the overview at once, and seconds and ease play
    // no part.
    _zoomLevel = 1;
    TeleportTo(GetZoomPosition(1));
    UpdateCameraPosition();
    if (call && owner.Alive()) call();
}

void CameraService::MoveUp(float seconds, OwnerRef owner, Callback call) {
    Vector3 here = GetFixedPosition(), ahead = GetFixedRotation() * Vector3(0, 0, 1);
    // High enough to see it whole between the buttons.
    float least = GetZoomPosition(0.4f).y, height = std::max(_onTrack ? here.y : _trackPos.pos.y, least);
    if (ahead.y < 0 && (!_onTrack || here.y < least)) {
        _onTrack = false;
        // The view's line is followed down to height zero: from height 20 with ahead.y at -0.5
        // that is 40 units along. MoveOut then goes to a place above that point.
        _trackPos = {GetAimedCameraPosition(here + ahead * (here.y / -ahead.y), height), GetCameraRotation(height)};
    }
    if (!_onTrack) return MoveOut(seconds, owner, std::move(call));
    if (call && owner.Alive()) call();
}

void CameraService::MoveInOut(Vector3 position, Quaternion rotation, float moveSeconds, float holdSeconds) {
    // Ends a running move now, so that its callback has run before MoveIn looks at _onTrack.
    CancelMove();
    MoveIn(position, rotation, moveSeconds, this, [this, moveSeconds, holdSeconds] {
        engine::After(_cameraRoot, holdSeconds, [this, moveSeconds] { MoveOut(moveSeconds); });
    });
}
