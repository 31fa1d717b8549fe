/*
 * Turns one drawn frame of a camera into two smaller textures on request. Refresh merely raises a
 * flag; the next BeforeDraw sends the camera to a temporary target, and AfterDraw puts the usual
 * target back, fills both textures, blurs one and calls back. The last pass draws the frame to the
 * usual target, so the capture costs no visible frame.
 */
#include "effects/camera_post_capture.h"
#include "core/util/display.h"
#include "engine/platform/device.h"
#include "engine/render/camera.h"
#include "engine/render/material.h"
#include "engine/render/screen.h"
#include "engine/render/texture.h"

static const Register<CameraPostCapture> registered("CameraPostCapture");

void CameraPostCapture::Describe(Fields& fields) { ENGINE_FIELDS(BlurMaterialRef); }

void CameraPostCapture::OnCreated() {
    constexpr int downSample = 4;
    int width = engine::Screen->Width(), height = engine::Screen->Height();
    if (BlurMaterialRef) {
        MainTexture = CGUtil::NewRenderTexture(width / 2, height / 2, false);
        BlurTexture = CGUtil::NewRenderTexture(width / downSample, height / downSample, false);
        _blurMaterial = BlurMaterialRef->Copy();
    }
    _camera = Object().Find<engine::Camera>();
    if (!_camera) return;
    _camera->BeforeDraw.Register(this, [this](engine::Camera&) { BeforeDraw(); });
    _camera->AfterDraw.Register(this, [this](engine::Camera&) { AfterDraw(); });
}

void CameraPostCapture::OnDestroyed() {
    // The temporary frame is held only between the two hooks. If the component goes in that span,
    // the camera must get its own target back.
    if (_frameBuffer && _camera) _camera->Target = _usualTarget;
    CGUtil::FreeRenderTexture(MainTexture);
    CGUtil::FreeRenderTexture(BlurTexture);
}

void CameraPostCapture::Refresh(std::function<void()> callback) {
    _refreshCallback = std::move(callback);
    _captureActive = true;
}

void CameraPostCapture::BeforeDraw() {
    if (!_captureActive || !_camera || !_blurMaterial) return;
    _usualTarget = _camera->Target;
    int width = engine::Screen->Width() * 75 / 100, height = engine::Screen->Height() * 75 / 100;
    // Three quarters of the screen: 1920 x 1080 is drawn at 1440 x 810.
    _camera->Target = _frameBuffer = engine::RenderTexture::Temporary(width, height, true);
}

void CameraPostCapture::AfterDraw() {
    constexpr int iterations = 4;
    if (!std::exchange(_captureActive, false) || !_frameBuffer) return;
    // The usual target returns first, because the last pass below draws to it.
    _camera->Target = std::exchange(_usualTarget, nullptr);
    auto frame = std::exchange(_frameBuffer, nullptr);
    engine::DrawPass(*frame, MainTexture.get());
    engine::DrawPass(*frame, BlurTexture.get());
    auto between = engine::RenderTexture::Temporary(BlurTexture->Width(), BlurTexture->Height());
    // Two trips there and back make four blurs, and the result ends in BlurTexture.
    for (int i = 0; i < iterations / 2; i++) {
        Blur(*BlurTexture, *between, i);
        Blur(*between, *BlurTexture, i + 1);
    }
    engine::DrawPass(*frame, _camera->Target.get());
    // The callback is taken out before it runs, so it may call Refresh again without losing the
    // new request.
    if (auto callback = std::exchange(_refreshCallback, nullptr)) callback();
}

void CameraPostCapture::Blur(const engine::RenderTexture& source, const engine::RenderTexture& dest, int iteration) {
    // Desktops show sharp pictures.
    float step = engine::Device->IsMobile ? 0.5f : 0;
    // On mobiles the four spreads are 0.5, 1, 1 and 1.5; on desktops all are 0.5.
    _blurMaterial->SetFloat("_Spread", step * float(iteration) + 0.5f);
    engine::DrawPass(source, &dest, _blurMaterial.get());
}
