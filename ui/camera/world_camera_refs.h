#pragma once
#include "core/engine.h"
#include "engine/render/camera.h"
#include "ui/camera/tilt_camera.h"
#include "ui/camera/world_camera_bounds.h"

// Names the parts of the template Prefabs/WorldCamera. Only the first two are needed.
class WorldCameraRefs : public Component {
public:
    // What moves over the world, and the camera on or below it.
    Ref<SceneObject> WorldCameraObject;
    Ref<engine::Camera> WorldCamera;

    // It stands still.
    Ref<SceneObject> UICameraObject;
    Ref<engine::Camera> UICamera;

    // Flies freely, for tools.
    Ref<SceneObject> ControllableCamera;

    Ref<SceneObject> PreviousPosLocator;

    // By chapter.
    std::vector<Ref<WorldCameraBounds>> WorldBounds;

    Ref<class TiltCamera> TiltCamera;

    void Describe(Fields& fields) override;
};
