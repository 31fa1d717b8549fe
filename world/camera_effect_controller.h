#pragma once
#include "core/engine.h"
#include "engine/render/camera.h"

// Switches the world's camera off while something else covers the screen, so that the world isn't drawn for nothing.
class CameraEffectController : public Component {
public:
    void OnCreated() override;
    void OnDestroyed() override;

private:
    void OnEffectChanged();
    Ref<engine::Camera> _camera;
};
