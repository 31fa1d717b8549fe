/*
 * Renders a small stage through its own camera into a texture that the RawImage on this object
 * shows. Enabling runs initScene, which needs both picture and camera and calls displayScene last,
 * when the texture, size and position of the camera are settled. Disabling takes the texture from
 * both, and the next enabling makes a new one.
 */
#include "story/dialog_scene.h"
#include "app/config/quality_config.h"
#include "core/constants/object_names.h"
#include "core/util/objects.h"
#include "engine/render/screen.h"
#include "engine/render/texture.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"

void BaseDialogSceneController::Describe(Fields& fields) {
    fields("SceneCam", SceneCam);
    fields("OrthoCamSize", OrthoCamSize);
    fields("CamPos", CamPos);
}

void BaseDialogSceneController::OnDisabled() {
    if (SceneCam) SceneCam->Target = nullptr;
    if (auto picture = Object().Find<engine::RawImage>()) picture->Source = nullptr;
}

void BaseDialogSceneController::initScene() {
    auto picture = Object().Find<engine::RawImage>();
    if (!picture || !SceneCam) return;
    SceneCam->Object().SetActive(true);
    SceneCam->PointerMask = 0;
    initRenderTexture(*picture);
    scaleCamSize();
    SceneCam->Object().SetLocalPosition(CamPos);
    displayScene();
}

void BaseDialogSceneController::initRenderTexture(engine::RawImage& picture) {
    auto rect = picture.Object().Find<engine::UIRect>();
    Vector2 size = rect ? rect->Size() : Vector2();
    // Without a width the division below would fail, so an empty rect gets no texture.
    if (size.x <= 0 || size.y <= 0) return;
    int width = QualityConfig::Current().HalfRenderTextures ? 512 : 1024;
    // Keeps the shape of the picture: 400 by 300 gives 1024 by 768, or 512 by 384 when halved.
    auto texture = engine::RenderTexture::Make(width, int(size.y / size.x * float(width)));
    picture.Source = texture;
    SceneCam->Target = texture;
}

void BaseDialogSceneController::scaleCamSize() {
    float size = DialogCameraSize(Object(), OrthoCamSize);
    // The flag is tested last, so a try without a canvas doesn't use up the only scaling.
    if (SceneCam && size > 0 && !std::exchange(_camScaled, true)) SceneCam->Size = size;
}

Ref<SceneObject> StageRoot() { return CGUtil::FindOrCreateObject(GameConst::UO_GAMEROOT); }

float DialogCameraSize(const SceneObject& object, float orthoCamSize) {
    constexpr float designWidth = 1136;
    if (!object.FindAbove<engine::Canvas>()) return 0;
    // On a screen of 2000 by 1000 with orthoCamSize 5 this is 1136 / 0.5 / 5 = 454.4.
    return designWidth / (float(engine::Screen->Height()) / float(engine::Screen->Width())) / orthoCamSize;
}
