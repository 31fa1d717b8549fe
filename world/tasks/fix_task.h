#pragma once
#include "world/world_task.h"

// A broken thing is replaced by the mended one.
class FixTask : public WorldTask {
public:
    ENGINE_INNER_ENUM(StartingCameraType, Before, After)
    Ref<SceneObject> BeforeObject, AfterObject;

    // Between the two.
    float BeforeAnimationEndDelay = 0;

    // What the camera looks at first.
    StartingCameraType StartWithCamera = StartingCameraType::After;
    TaskCameraSettings BeforeCameraSettings, AfterCameraSettings;

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void PlayTaskVisual(std::string taskId) override;
    void SetTaskVisual() override;
    float ShowAgain() override;

private:
    float CameraZoomInBefore(float delay) { return CameraStep(BeforeCameraSettings, BeforeObject, delay); }
    float CameraZoomInAfter(float delay) { return CameraStep(AfterCameraSettings, AfterObject, delay); }
};

// One thing is mended by its own animation.
class AnimTask : public WorldTask {
public:
    Ref<SceneObject> AnimObject;
    TaskCameraSettings CameraSettings;

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void PlayTaskVisual(std::string taskId) override;
    void SetTaskVisual() override;
    float ShowAgain() override { return CameraZoomIn(0); }

private:
    float CameraZoomIn(float delay) { return CameraStep(CameraSettings, AnimObject, delay); }
};
