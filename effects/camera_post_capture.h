#pragma once
#include "core/engine.h"
#include <functional>

namespace engine {
class Camera;
class Material;
class RenderTexture;
}

// Photographs one frame of its camera when it is asked to: small, and smaller and blurred. Menus lay that behind them.
//     capture->Refresh([this] { _backdrop->Source = capture->BlurTexture; });
class CameraPostCapture : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnDestroyed() override;

    // The callback comes once, after the next frame. A second request takes its place.
    void Refresh(std::function<void()> callback);

    std::shared_ptr<engine::RenderTexture> MainTexture, BlurTexture;

    // Draws a picture four times, each time a little aside. Without it there is no capture.
    std::shared_ptr<engine::Material> BlurMaterialRef;

protected:
    virtual void BeforeDraw();
    virtual void AfterDraw();
    Ref<engine::Camera> _camera;

private:
    void Blur(const engine::RenderTexture& source, const engine::RenderTexture& dest, int iteration);
    std::function<void()> _refreshCallback;
    std::shared_ptr<engine::RenderTexture> _frameBuffer, _usualTarget;
    std::shared_ptr<engine::Material> _blurMaterial;
    bool _captureActive = false;
};
