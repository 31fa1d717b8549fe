#pragma once
#include "core/engine.h"

// When something happens in the course of a task: as it begins, as the mended thing appears, when it is done.
ENGINE_ENUM(WorldTaskTiming, OnComplete, OnTrigger, OnStart)

// An object of the world that comes or goes with a task, which need not be the one that it belongs to.
struct OnWorldTaskCompletedActions {
    ENGINE_INNER_ENUM(DependencyAction, SHOW, HIDE)
    std::string TaskId;
    DependencyAction Action = DependencyAction::SHOW;
    WorldTaskTiming Timing = WorldTaskTiming::OnComplete;

    // In seconds.
    float Delay = 0;

    Ref<SceneObject> TargetObj;

    void Describe(Fields& fields);
    void Execute() const;

    // Shows all targets as they are at rest. Of several actions on one, the last whose task is done decides.
    static void SetVisual(const std::vector<OnWorldTaskCompletedActions>& actions);
};
