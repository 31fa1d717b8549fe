// Cameras that draw what the fog's materials read, for worlds that need more than the FogMaskBlur gives, or less.
#include "core/constants/shader_values.h"
#include "core/util/display.h"
#include "engine/render/camera.h"
#include "engine/render/material.h"
#include "engine/render/screen.h"
#include "ui/camera_manager.h"
#include <cmath>

namespace {

// The map of the fog is just what the camera beside it sees.
class FogMaskCamera : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(Resolution); }
    void OnCreated() override {
        auto camera = Object().Find<engine::Camera>();
        if (!camera) return;
        camera->Target = _renderTexture = CGUtil::NewRenderTexture(Resolution, Resolution, true);
        engine::GlobalValues->SetTexture(GameConst::SG_TEX_FOG_MASK, _renderTexture);
        engine::GlobalValues->SetFloat(GameConst::SG_FLOAT_FOG_WORLD_SIZE, camera->Size);
    }
    void OnDestroyed() override { CGUtil::FreeRenderTexture(_renderTexture); }

    // The side of the picture, in pixels.
    int Resolution = 128;

private:
    std::shared_ptr<engine::RenderTexture> _renderTexture;
};
const Register<FogMaskCamera> maskCamera("FogMaskCamera");

// Goes where the world's camera goes, and gives the fog a picture of what is there.
class FogTextureCamera : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(MainCamera, ResolutionScaling); }
    void OnCreated() override {
        auto camera = Object().Find<engine::Camera>();
        if (!camera) return;
        auto size = [this](int side) { return int(std::lround(ResolutionScaling * float(side))); };
        _renderTexture = CGUtil::NewRenderTexture(size(engine::Screen->Width()), size(engine::Screen->Height()), true);
        camera->Target = _renderTexture;
        engine::GlobalValues->SetTexture(GameConst::SG_TEX_FOG, _renderTexture);
    }
    void OnUpdate() override {
        // The camera itself: it also tilts and shakes.
        if (auto camera = CameraManager->GetCamera(); camera && !MainCamera) MainCamera = &camera->Object();
        if (!MainCamera) return;
        Object().SetLocalPosition(MainCamera->Position());
        Object().SetLocalRotation(MainCamera->Rotation());
    }
    void OnDestroyed() override { CGUtil::FreeRenderTexture(_renderTexture); }

    // None: that of the world.
    Ref<SceneObject> MainCamera;

    // Of the screen.
    float ResolutionScaling = 0.5f;

private:
    std::shared_ptr<engine::RenderTexture> _renderTexture;
};
const Register<FogTextureCamera> textureCamera("FogTextureCamera");
}
