#pragma once
#include "core/engine.h"

namespace engine {
class Camera;
}

// Fits a flat camera of the interface or of a board to the shape of the screen: a nearly square one shows more height, so
// that there is room beside the board. All cameras of a level show the same part of the world.
class UICameraController : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(Size); }
    void OnCreated() override;

    // Half the height that an ordinary screen shows.
    float Size = 5;

private:
    void Fit();
    Ref<engine::Camera> _camera;
};

// The camera over a board. What covers the land beside small boards makes way for large ones.
class BoardCameraController : public UICameraController {
public:
    Ref<SceneObject> LeftMask, RightMask, UpMask, DownMask;
    void Describe(Fields& fields) override;
    void HideMasks();
};
