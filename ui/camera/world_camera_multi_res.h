#pragma once
#include "core/engine.h"

namespace engine {
class Camera;
class Material;
class RenderTexture;
}

// Saves power: its camera draws into a smaller picture, which is then stretched over the screen.
class WorldCameraMultiRes : public Component {
public:
    Ref<engine::Camera> RenderCamera;

    // Shows the picture.
    std::shared_ptr<engine::Material> RenderMaterial;

    // How large the picture is, in shares of the screen's width and height.
    float Ratio = 0.8f;

    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnDestroyed() override;
    const std::shared_ptr<engine::RenderTexture>& Picture() const { return _renderTarget; }

private:
    void BeforeDraw(engine::Camera& camera);
    void AfterDraw(engine::Camera& camera);
    std::shared_ptr<engine::RenderTexture> _renderTarget;
};

// A camera for scenes that are worked on. In the game the world brings its own.
class MockWorldCamera : public Component {
public:
    void OnCreated() override;
};
