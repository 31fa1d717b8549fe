#pragma once
#include "core/flow/fsm.h"

// A place of the world is mended before the player's eyes. The step waits until the place is loaded and the camera rests,
// for some seconds at most, and then until all has been seen. Should the place go in the middle, it looks for it again.
class ActionPlayTaskVisual : public FSMBase {
public:
    // A place that isn't there is looked for by the camera, once.
    explicit ActionPlayTaskVisual(std::string taskId, bool moveIfTaskNotLoaded = false)
        : _taskId(std::move(taskId)), _moveIfTaskNotLoaded(moveIfTaskNotLoaded) {}
    void OnEnter() override;
    void OnUpdate() override;
    void OnExit() override;

private:
    void OnViewComplete(const std::string& taskId);
    void Play();
    void GiveUp();

    static constexpr double _timeOut = 5;
    std::string _taskId;
    bool _moveIfTaskNotLoaded, _found = false;
    double _startTime = 0;
};

class ActionCompleteTask : public FSMBase {
public:
    explicit ActionCompleteTask(std::string taskId) : _taskId(std::move(taskId)) {}
    void OnEnter() override;

private:
    std::string _taskId;
};
