#include "story/tutorials/demonstration/ftue_renderer.h"
#include "core/util/display.h"
#include "engine/render/camera.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "services/device_manager.h"

static const Register<FTUERenderer> registered("FTUERenderer");

void FTUERenderer::Describe(Fields& fields) {
    fields("RenderCamera", _renderCamera);
    fields("Image", _image);
}

// The camera sees as much as the picture would hold of the panel, so a cell has the size that the panel's units say.
void FTUERenderer::OnStart() {
    constexpr float halfHeight = 120, onTallScreens = 0.85f;
    if (!_renderCamera || !_image) return;
    _renderTexture = CGUtil::NewRenderTexture(RT_WIDTH, RT_HEIGHT, true);
    auto canvas = _image->Object().FindAbove<engine::Canvas>();
    if (!canvas || !canvas->Object().Find<engine::UIRect>()) return;
    _image->Source = _renderTexture;
    _renderCamera->Target = _renderTexture;
    _renderCamera->Size = canvas->Object().LocalScale().y * halfHeight;
    if (DeviceManager::IsTallScreenRatio()) _renderCamera->Size *= onTallScreens;
}

void FTUERenderer::OnDestroyed() {
    if (_renderCamera) _renderCamera->Target = nullptr;
    if (_image) _image->Source = nullptr;
    CGUtil::FreeRenderTexture(_renderTexture);
}
