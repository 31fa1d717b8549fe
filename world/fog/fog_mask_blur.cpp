/*
 * Keeps the blurred picture of the fog and the values about it that shaders share. Requests only
 * set flags; the picture itself is drawn in OnLateUpdate, through Capture. There the camera draws
 * into a temporary texture, its AfterDraw handler adds the fog meshes of the current world, and
 * the result is copied into _blurTexture and blurred. OnCreated must have found the camera and
 * made the texture and the material before anything can be captured.
 */
#include "world/fog/fog_mask_blur.h"
#include "app/game/game_manager.h"
#include "core/constants/shader_values.h"
#include "core/util/display.h"
#include "engine/render/screen.h"
#include "world/fog_manager.h"
#include "world/world_manager.h"

static const Register<FogMaskBlur> registered("FogMaskBlur");

void FogTextureData::Describe(Fields& fields) {
    ENGINE_FIELDS(Texture, UTiling, VTiling, UOffset, VOffset, UScroll, VScroll);
}
void FogMaskBlur::Describe(Fields& fields) {
    ENGINE_FIELDS(Resolution, BlurDownSample, BlurIterations, BlurSpread, BlurMaterialRef, FogMinHeight, FogMaxHeight,
                  FogTexture1, FogTexture2, TintColor, TransitionColor);
}

void FogMaskBlur::OnCreated() {
    _camera = Object().Find<engine::Camera>();
    if (!_camera || !BlurMaterialRef || BlurDownSample < 1) return;
    // Switched off, so that it draws just when Capture calls DrawOnce.
    _camera->SetEnabled(false);
    _camera->AfterDraw.Register(this, [this](engine::Camera& camera) { DrawFog(camera); });
    // The division is one of integers: 512 by 2 gives a side of 256.
    _blurTexture = CGUtil::NewRenderTexture(Resolution / BlurDownSample, Resolution / BlurDownSample, false);
    // A copy, since Blur writes _Spread into it before each pass and the referenced material must
    // keep its own value.
    _blurMaterial = BlurMaterialRef->Copy();
    engine::GlobalValues->SetTexture(GameConst::SG_TEX_FOG_MASK, _blurTexture);
    SetShaderSettings();
    RenderSingleFrame();
}
void FogMaskBlur::OnDestroyed() { CGUtil::FreeRenderTexture(_blurTexture); }

void FogMaskBlur::SetSize(float size) {
    if (!_camera) return;
    _camera->Size = size;
    SetShaderSettings();
}

void FogMaskBlur::SetShaderSettings() const {
    auto& values = *engine::GlobalValues;
    float range = FogMaxHeight - FogMinHeight;
    // The inverse height range spares shaders a division: 1 to 10 gives 1/9. Equal heights give 0
    // instead of a division by zero.
    values.SetVector(GameConst::SG_VECT_FOG_SETTINGS, {FogMinHeight, range != 0 ? 1 / range : 0, _camera->Size, 0});
    auto tiling = [](const FogTextureData& fog) {
        return engine::Vector4(fog.UTiling / 100, fog.VTiling / 100, fog.UOffset * 100, fog.VOffset * 100);
    };
    values.SetTexture(GameConst::SG_TEX_FOG_1, FogTexture1.Texture);
    values.SetTexture(GameConst::SG_TEX_FOG_2, FogTexture2.Texture);
    values.SetVector(GameConst::SG_VECT_FOG_TEXTURE_1_TILING, tiling(FogTexture1));
    values.SetVector(GameConst::SG_VECT_FOG_TEXTURE_2_TILING, tiling(FogTexture2));
    values.SetVector(GameConst::SG_VECT_FOG_SCROLL_SETTINGS,
                     {FogTexture1.UScroll, FogTexture1.VScroll, FogTexture2.UScroll, FogTexture2.VScroll});
    values.SetColor(GameConst::SG_COL_DESATURAIOTN, TintColor);
    values.SetColor(GameConst::SG_COL_TRANSITION, TransitionColor);
    FogManager::SetFogBias(1);
}

void FogMaskBlur::OnLateUpdate() {
    if (!_captureActive) return;
    // Reset before the capture: a single request is used up here, while a running duration keeps
    // the flag set for the next frame.
    _captureActive = _captureForDuration;
    if (_blurTexture) Capture();
}

void FogMaskBlur::RenderDuration(float duration) {
    _captureActive = _captureForDuration = true;
    After(duration, [this] { _captureActive = _captureForDuration = false; });
}

void FogMaskBlur::Capture() {
    using engine::RenderTexture;
    auto frame = RenderTexture::Temporary(Resolution, Resolution);
    _camera->Target = frame;
    _camera->DrawOnce();
    // The camera must not keep the temporary texture as its target after this frame.
    _camera->Target = nullptr;
    engine::DrawPass(*frame, _blurTexture.get());
    auto step = RenderTexture::Temporary(_blurTexture->Width(), _blurTexture->Height());
    // Passes go in pairs, there and back, so the result ends in _blurTexture, which the shaders
    // hold. An odd count loses its last pass. With 4 iterations and a BlurSpread of 1 the spreads
    // are 0.5, 1.5, 1.5 and 2.5.
    for (int i = 0; i < BlurIterations / 2; i++) {
        Blur(*_blurTexture, *step, i);
        Blur(*step, *_blurTexture, i + 1);
    }
}

void FogMaskBlur::DrawFog(engine::Camera& camera) {
    if (auto world = GameManager->CurrentWorld) world->Render.DrawFogMesh(camera);
}

void FogMaskBlur::Blur(const engine::RenderTexture& source, const engine::RenderTexture& dest, int iteration) {
    _blurMaterial->SetFloat("_Spread", BlurSpread * float(iteration) + 0.5f);
    engine::DrawPass(source, &dest, _blurMaterial.get());
}
