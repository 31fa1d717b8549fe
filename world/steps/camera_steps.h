#pragma once
#include "ui/steps/common_steps.h"

// Steps that move the camera over the world. With `wait` they end when it has arrived, else at once. A story that is
// skipped leaves it where its moves would have led.
class ActionCameraMove : public ActionSkippable {
public:
    void OnSkipped(bool didEnter) override;

protected:
    explicit ActionCameraMove(bool wait) : _wait(wait) {}

    // Call it before the move, with what ends the step.
    engine::Callback<void()> Arrived();

    // Call it after the move.
    void GoOn();

private:
    bool _wait;
};

// The camera looks at a point from a zoom level between 0 and 1, or takes the pose of a locator.
class ActionMoveCameraTo : public ActionCameraMove {
public:
    ActionMoveCameraTo(engine::Vector3 pos, float duration, bool wait, float zoom)
        : ActionCameraMove(wait), _pos(pos), _duration(duration), _zoom(zoom) {}
    ActionMoveCameraTo(std::string locatorName, float duration, bool wait)
        : ActionCameraMove(wait), _duration(duration), _locatorName(std::move(locatorName)) {}
    void OnEnter() override;

private:
    engine::Vector3 _pos;
    float _duration, _zoom = 0;
    std::string _locatorName;
};

// The camera looks at a locator.
class ActionMoveToObject : public ActionCameraMove {
public:
    ActionMoveToObject(std::string locName, float zoom, float duration, bool waitToExit)
        : ActionCameraMove(waitToExit), _locName(std::move(locName)), _zoom(zoom), _duration(duration) {}
    void OnEnter() override;

private:
    std::string _locName;
    float _zoom, _duration;
};

// Back from the poses of locators and tasks. What the story was about stays in sight.
class ActionMoveCameraOut : public ActionCameraMove {
public:
    ActionMoveCameraOut(float duration, bool wait) : ActionCameraMove(wait), _duration(duration) {}
    void OnEnter() override;

private:
    float _duration;
};
