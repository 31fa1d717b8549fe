#pragma once
#include "core/util/pose.h"
#include "world/steps/camera_steps.h"

// What flows, tasks and tutorials do with the world's camera. Moves of stories are in world/steps/camera_steps.h.

class ActionCameraLock : public FSMBase {
public:
    explicit ActionCameraLock(bool camLock) : _camLock(camLock) {}
    void OnEnter() override;

private:
    bool _camLock;
};

// Into a close view, at once without a duration.
class ActionCameraMoveIn : public ActionCameraMove {
public:
    ActionCameraMoveIn(engine::Vector3 targetPos, engine::Quaternion targetRot, float duration)
        : ActionCameraMove(true), _target{targetPos, targetRot}, _duration(duration) {}
    void OnEnter() override;

private:
    PRTransform _target;
    float _duration;
};

// 0 is the lowest height, 1 the overview.
class ActionCameraZoom : public FSMBase {
public:
    ActionCameraZoom(float zoom, float duration, bool waitToExit)
        : _zoom(zoom), _duration(duration), _waitToExit(waitToExit) {}
    void OnEnter() override;

private:
    float _zoom, _duration;
    bool _waitToExit;
};

// To the view that lies behind the present level.
class ActionMoveCameraToSnapshot : public FSMBase {
public:
    explicit ActionMoveCameraToSnapshot(float duration);
    void OnEnter() override;

private:
    PRTransform _trackPos;
    float _duration;
};

// Waits until the camera rests.
class ActionWaitIdle : public FSMBase {
public:
    void OnUpdate() override;
};
