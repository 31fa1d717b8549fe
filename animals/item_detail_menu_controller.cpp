/*
 * Shows one item or one outfit in a menu with two sets of panels. InitItem only swaps a picture
 * and texts in, while InitOutfit also spawns a model, and ShowModel then has a camera draw it into
 * a texture that HatImage displays. The model therefore appears after the texts, once its callback
 * has run. The stage with camera and model leaves the menu's hierarchy in OnCreated, so the menu
 * has to destroy it itself. The texture lives until another model replaces it, the closing fade
 * ends or the menu is destroyed.
 */
#include "animals/item_detail_menu_controller.h"
#include "app/config/animals/outfit_config.h"
#include "app/config/quality_config.h"
#include "board/model/game_resource_manager.h"
#include "core/constants/layers.h"
#include "core/text/localizer.h"
#include "core/util/display.h"
#include "core/util/objects.h"
#include "engine/animation/animator.h"
#include "engine/render/camera.h"
#include "engine/render/particles.h"
#include "engine/render/screen.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "services/assets/asset_loader.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "ui/text_fixer.h"
#include "ui/tutorials.h"

static const Register<ItemDetailMenuController> registered("ItemDetailMenuController");

void ItemDetailMenuController::Describe(Fields& fields) {
    ENGINE_FIELDS(MainAnim, MainCanvas, Hat3DParent, HatImage, RTCam, Item2DParent, Item2DIcon, ItemPanel, ItemTitle,
                  ItemDescription, CosmeticPanel, CosmeticTitle, CosmeticDescription);
    fields("ClosePressed", &ItemDetailMenuController::ClosePressed);
}

// A canvas draws all that is below it, so the outfit stands outside.
void ItemDetailMenuController::OnCreated() {
    if (!Hat3DParent) return;
    _stage = Hat3DParent->Parent();
    // Only the local values are kept, so the stage may land elsewhere in the world; MoveIntoView
    // reads the camera's position afresh for that reason.
    _stage->SetParent({}, engine::Keep::LocalValues);
}
void ItemDetailMenuController::OnStart() {
    if (MainCanvas) MainCanvas->Viewer = CameraManager->GetUICamera();
}
void ItemDetailMenuController::OnDestroyed() {
    FreeTexture();
    // The stage is no longer below this object and would outlive the menu otherwise.
    if (_stage) engine::Destroy(_stage);
}

void ItemDetailMenuController::InitItem(const std::string& title, const std::string& desc,
                                        std::shared_ptr<engine::Picture> itemSprite) {
    CGUtil::SetActive(CosmeticPanel, false);
    if (Item2DIcon) Item2DIcon->SetPicture(std::move(itemSprite));
    CGUtil::SetActive(Hat3DParent, false);
    CGUtil::SetActive(HatImage, false);
    CGUtil::SetActive(Item2DParent, true);
    FixedText(ItemTitle, title);
    FixedText(ItemDescription, desc);
    CGUtil::SetActive(ItemPanel, true);
}

// ---------------------------------------------------------------------- Outfits

void ItemDetailMenuController::InitOutfit(const OutfitData* outfitData, bool unlocked) {
    if (!outfitData) return;
    ScaleCamSize();
    // The camera rests until ShowModel has given it a target and something to draw.
    if (RTCam) RTCam->SetEnabled(false);
    CGUtil::SetActive(ItemPanel, false);
    CGUtil::SetActive(Hat3DParent, true);
    CGUtil::SetActive(HatImage, false);
    CGUtil::SetActive(Item2DParent, false);
    FixedText(CosmeticTitle, Localizer::Key(outfitData->NameLocalizerKey));
    FixedText(CosmeticDescription, Localizer::Key(outfitData->DescriptionLocalizerKey));
    Load3DItem(*outfitData, unlocked);
    CGUtil::SetActive(CosmeticPanel, true);
}

void ItemDetailMenuController::ScaleCamSize() {
    if (!RTCam) return;
    // Size is half the height of the view. A screen of 1080 by 1920 gives 0.5625 * 3 = 1.6875, a
    // view 3.375 units high.
    RTCam->Size = float(engine::Screen->Width()) / float(engine::Screen->Height()) * 3;
    RTCam->Near = -1;
    RTCam->Far = 8;
}

void ItemDetailMenuController::Load3DItem(const OutfitData& outfit, bool unlocked) {
    // The colour is taken now and copied into the callback, which then needs nothing from the
    // outfit's record when the model arrives.
    Color locked = outfit.UIDesaturationData.GetDesaturationColor();
    AssetLoader::Spawn<AssetLoader>(&Object(), outfit.PrefabName, [this, unlocked, locked](Ref<SceneObject> model) {
        // ShowModel and MoveIntoView use these four without further checks.
        if (model && HatImage && RTCam && Hat3DParent) ShowModel(model, unlocked, locked);
    });
}

// Each stands where an animal wears it, and some bring the whole animal.
void ItemDetailMenuController::MoveIntoView(const Ref<SceneObject>& model) {
    // The longest side may fill 72 percent of the view, and small models are not enlarged. With a
    // Size of 1.6875 that is 3.375 * 0.72 = 2.43 units: a model 4.86 long shrinks to 0.5, one 2
    // long keeps its scale of 1.
    constexpr float share = 0.72f;
    engine::Bounds drawn = CGUtil::GetDrawnBounds(model);
    float longest = std::max(drawn.size.x, drawn.size.y);
    // Nothing drawn means no size to divide by, so the model stays where it is.
    if (longest <= 0) return;
    float scale = std::min(1.f, RTCam->Size * 2 * share / longest);
    // The drawn middle is often not the model's origin. Its distance from the origin shrinks with
    // the model, and taking it off the camera's position brings the middle, not the origin, before
    // the camera. Depth stays as it was.
    Vector3 middle = (drawn.center - model->Position()) * scale, view = RTCam->Object().Position();
    model->SetLocalScale(scale);
    model->SetPosition({view.x - middle.x, view.y - middle.y, model->Position().z});
}

void ItemDetailMenuController::ShowModel(const Ref<SceneObject>& model, bool unlocked, Color locked) {
    int side = QualityConfig::Current().HalfRenderTextures ? 256 : 512;
    // Goes first, as the old texture can't be reached any more once the field holds the new one.
    FreeTexture();
    _renderAnimalTexture = CGUtil::NewRenderTexture(side, side, true);
    HatImage->Source = _renderAnimalTexture;
    HatImage->Object().SetActive(true);
    RTCam->Target = _renderAnimalTexture;
    RTCam->SetEnabled(true);
    RTCam->Object().SetLocalRotation(engine::FromAngles({15, 0, 0}));
    model->SetParent(Hat3DParent);
    // MoveIntoView measures the model and then replaces its scale, so parent and neutral transform
    // must be set before it.
    CGUtil::ResetTransformLocal(model);
    MoveIntoView(model);
    CGUtil::SetLayerAll(model, GameConst::UL_UI_RENDER_TO_TEXTURE);
    if (unlocked) return;
    for (auto& particles : model->FindAllBelow<engine::Emitter>()) particles->Object().SetActive(false);
    if (auto resources = GameResourceManager::instance()) HatImage->SetSharedMaterial(resources->UIGreyedOutMaterial);
    // Only the hue comes from the outfit; the image keeps its own opacity.
    locked.a = HatImage->Tint().a;
    HatImage->SetTint(locked);
}

// Does nothing without a texture, so closing and destroying may both call it. The camera stops and
// the image lets go before the texture is freed, so that neither uses it afterwards.
void ItemDetailMenuController::FreeTexture() {
    if (!_renderAnimalTexture) return;
    if (RTCam) RTCam->SetEnabled(false);
    if (HatImage) HatImage->Source = nullptr;
    CGUtil::FreeRenderTexture(_renderAnimalTexture);
}

void ItemDetailMenuController::ClosePressed() {
    constexpr float fading = 0.25f;
    if (Tutorials::IsPlayingTutorial()) return;
    if (MainAnim) MainAnim->Play("Outro");
    // The texture has to last through the outro, or the outfit would vanish before the menu does.
    engine::After(&Object(), fading, [this] { FreeTexture(); });
    MenuManager->PopMenu(&Object(), fading);
}
