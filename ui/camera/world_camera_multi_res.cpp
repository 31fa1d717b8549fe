/*
 * Lets a camera draw into a texture whose size is a share of the screen's, then hands that texture
 * to a draw pass. The texture is the camera's target just for the time of a draw: it is set before
 * and taken away after. MockWorldCamera merely switches off the camera beside it.
 */
#include "ui/camera/world_camera_multi_res.h"
#include "core/util/display.h"
#include "engine/render/camera.h"
#include "engine/render/material.h"
#include "engine/render/screen.h"

static const Register<WorldCameraMultiRes> multiRes("WorldCameraMultiRes");
static const Register<MockWorldCamera> mock("MockWorldCamera");

void WorldCameraMultiRes::Describe(Fields& fields) { ENGINE_FIELDS(RenderCamera, RenderMaterial, Ratio); }

void WorldCameraMultiRes::OnCreated() {
    if (!RenderCamera) return;
    // A Ratio of 0.5 on 1920 by 1080 gives 960 by 540. The limits keep a side from falling to zero
    // or growing beyond 2048.
    auto side = [this](int pixels) { return std::clamp(int(Ratio * float(pixels)), 2, 2048); };
    _renderTarget = CGUtil::NewRenderTexture(side(engine::Screen->Width()), side(engine::Screen->Height()), true);
    if (RenderMaterial) RenderMaterial->SetTexture("_MainTex", _renderTarget);
    RenderCamera->BeforeDraw.Register(this, &WorldCameraMultiRes::BeforeDraw);
    RenderCamera->AfterDraw.Register(this, &WorldCameraMultiRes::AfterDraw);
}
void WorldCameraMultiRes::OnDestroyed() { CGUtil::FreeRenderTexture(_renderTarget); }

void WorldCameraMultiRes::BeforeDraw(engine::Camera& camera) { camera.Target = _renderTarget; }
void WorldCameraMultiRes::AfterDraw(engine::Camera& camera) {
    camera.Target = nullptr;
    if (_renderTarget) engine::DrawPass(*_renderTarget, nullptr);
}

void MockWorldCamera::OnCreated() {
    if (auto camera = Object().Find<engine::Camera>()) camera->SetEnabled(false);
}
