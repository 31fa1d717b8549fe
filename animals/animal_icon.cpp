/*
 * Shows an animal's portrait in a picture of the interface, and takes that portrait when there is
 * none to share. Init either gets a finished one from AnimalIconManager or registers there and is
 * Loading. The manager then calls TriggerLoad on one icon, which goes on through Photograph,
 * Capture and OnAnimalCapture, and ends with Upload. Others of the same display code get the
 * result through ApplyAnimalRenderTexture. Unload leads back to Idle from any state and gives back
 * what that state held.
 */
#include "animals/animal_icon.h"
#include "animals/animal_base.h"
#include "animals/animal_dirty_controller.h"
#include "animals/animal_icon_camera.h"
#include "animals/animal_icon_manager.h"
#include "app/config/animals/animal_config.h"
#include "app/config/quality_config.h"
#include "app/player/player_state.h"
#include "board/model/game_resource_manager.h"
#include "core/constants/layers.h"
#include "core/events/global_event.h"
#include "core/util/display.h"
#include "core/util/objects.h"
#include "engine/render/camera.h"
#include "engine/ui/image.h"
#include "services/assets/asset_loader.h"

static const Register<AnimalIcon> registered("AnimalIcon");

void AnimalIcon::Describe(Fields& fields) {
    ENGINE_FIELDS(AnimalImage, AnimalRotation, IncludeOutfits, IncludeStatus, UseDialogLayer);
}

void AnimalIcon::OnCreated() {
    if (AnimalImage) Show(AnimalImage->Source);
    // The manager hears of a new outfit before its icons do.
    AnimalIconManager::instance();
    // Must follow the manager's own registration. Its handler drops the old portraits; the other
    // way round, Init would fetch the one in the old outfit again.
    GlobalEvent->UpdateOutfitEvent.Register(this, &AnimalIcon::HandleOutfitChange);
}
void AnimalIcon::OnDestroyed() {
    GlobalEvent->UpdateOutfitEvent.UnRegister(this, &AnimalIcon::HandleOutfitChange);
    Unload();
}

// ---------------------------------------------------------------------- What it shows

std::string AnimalIcon::CodeOf(const std::string& animal, bool isSilhouette) {
    return animal + (isSilhouette ? ".True" : ".False");
}
const AnimalData* AnimalIcon::Data() const { return AnimalConfig::Find(_data.CreatureData()); }

void AnimalIcon::Init(std::string animal, bool isSilhouette, bool isGreyedOut) {
    constexpr int displayVersion = 3;
    Init(PlayerData("local", PlayerState::MaxLevelCompleted(), std::move(animal), "", displayVersion), isSilhouette,
         isGreyedOut);
}

void AnimalIcon::Init(PlayerData data, bool isSilhouette, bool isGreyedOut) {
    // Must come before the new code is set, as Unload gives back the count or the place in the
    // queue under the old one.
    Unload();
    _data = std::move(data);
    _isSilhouette = isSilhouette;
    _displayCode = CodeOf(_data.CreatureData(), isSilhouette);
    // After Unload this is no portrait but the picture from before, so it can serve as the
    // fallback again.
    if (AnimalImage) _preLoadImage = AnimalImage->Source;
    auto* animal = Data();
    if (isGreyedOut && animal)
        TurnGrey(*animal);
    else
        TurnOffGrey();
    auto& icons = AnimalIconManager::instance();
    // With IncludeOutfits a finished portrait is passed over, but the icon may still wait in
    // Register for one that is being taken.
    if (auto portrait = icons.FetchTexture(_displayCode); portrait && !IncludeOutfits)
        return ApplyAnimalRenderTexture(portrait);
    // Set before Register, which may call TriggerLoad at once. Should that fail, it calls Unload,
    // which does nothing for an idle icon.
    _state = State::Loading;
    icons.Register(*this);
}

void AnimalIcon::HandleOutfitChange(int animal, int) {
    auto* changed = AnimalConfig::Find(animal);
    if (_displayCode.empty() || !changed || changed->Name != _data.CreatureData()) return;
    // The old outfit stays in the picture until the new one is there.
    auto before = AnimalImage ? AnimalImage->Source : nullptr;
    Init(changed->Name, false, false);
    if (IsAnimalLoading()) Show(before);
}

void AnimalIcon::Show(std::shared_ptr<engine::Texture> texture) {
    if (!AnimalImage) return;
    AnimalImage->Source = std::move(texture);
    // Without a texture it would be a plain area.
    AnimalImage->SetEnabled(AnimalImage->Source != nullptr);
}
// The count raised here is lowered by Unload, which does so for a Loaded icon.
void AnimalIcon::ApplyAnimalRenderTexture(std::shared_ptr<engine::RenderTexture> portrait) {
    Show(std::move(portrait));
    _state = State::Loaded;
    AnimalIconManager::instance().Increment(_displayCode);
}

// Brightness from -1 to 3 and contrast from 0 to 2 are brought into the range of 0 to 1: a
// brightness of 0 becomes 0.25, a contrast of 1 becomes 0.5. The picture keeps its alpha.
void AnimalIcon::TurnGrey(const Ref<engine::RawImage>& picture, const AnimalData& animal) {
    auto* resources = GameResourceManager::instance();
    if (!picture || !resources || !resources->UIGreyedOutMaterial) return;
    picture->SetSharedMaterial(resources->UIGreyedOutMaterial);
    // The material reads these from the colour.
    picture->SetTint({animal.IconDisabledSaturation, (animal.IconDisabledBrightness + 1) * 0.25f,
                      animal.IconDisabledContrast * 0.5f, picture->Alpha()});
}
void AnimalIcon::TurnOffGrey() {
    if (!AnimalImage) return;
    AnimalImage->SetSharedMaterial(nullptr);
    AnimalImage->SetTint({1, 1, 1, 1});
}

// A picture scaled about its middle loses as much below as above, so it is moved down by half of
// what it loses. At a height of 200 and a scale of 0.5 that is 50.
void AnimalIcon::SetScale(float scale) {
    auto rect = AnimalImage ? AnimalImage->Object().Find<engine::UIRect>() : nullptr;
    if (!rect) return;
    AnimalImage->Object().SetLocalScale(scale);
    AnimalImage->Object().SetLocalPosition({0, (1 - scale) * -0.5f * rect->Size().y, 0});
}

// ---------------------------------------------------------------------- The portrait

void AnimalIcon::Unload() {
    // The state is cleared first, so a second Unload on the way ends at once.
    auto before = std::exchange(_state, State::Idle);
    if (before == State::Idle) return;
    _renderAnimalTexture = nullptr;
    Show(_preLoadImage);
    ReturnCamera();
    if (auto id = std::exchange(_loadingUID, 0)) AssetLoader::Despawn(&Object(), id);
    auto& icons = AnimalIconManager::instance();
    // A loaded icon is counted as showing the portrait. A loading one is still in the manager's
    // queue or was to take the portrait, which then passes to another.
    if (before == State::Loaded)
        icons.Decrement(_displayCode);
    else
        icons.Remove(*this);
}

void AnimalIcon::TriggerLoad() {
    auto* animal = Data();
    auto model = animal ? animal->Get2DModelResName(_isSilhouette) : std::string();
    // Those who wait for it take over, and the next icon tries anew.
    if (!AnimalImage || model.empty() || !BorrowCamera()) return Unload();
    int side = QualityConfig::Current().HalfRenderTextures ? 128 : 256;
    _renderAnimalTexture = CGUtil::NewRenderTexture(side, side, true);
    _loadingUID = AssetLoader::Spawn<AssetLoader>(&Object(), model, [this](auto copy) { Photograph(copy); });
}

// It needs one only now. Were each icon to hold its own from the beginning, two animals could share a place.
bool AnimalIcon::BorrowCamera() {
    auto* resources = GameResourceManager::instance();
    _animalIconCamera = resources ? resources->CreateAnimalIconCamera() : nullptr;
    if (!_animalIconCamera) return false;
    // A camera that lacks one of its parts is given back at once, so the later steps can use both
    // without asking.
    if (!_animalIconCamera->Camera || !_animalIconCamera->CameraSingleFrame) {
        ReturnCamera();
        return false;
    }
    return true;
}
void AnimalIcon::ReturnCamera() {
    if (_animalIconCamera) engine::Destroy(&_animalIconCamera->Object());
    _animalIconCamera = nullptr;
}

void AnimalIcon::Photograph(Ref<SceneObject> animal) {
    // Unload also tells the manager, so an icon that waits for this portrait can try.
    if (!animal || !_animalIconCamera) return Unload();
    animal->SetParent(&_animalIconCamera->Object());
    CGUtil::SetLayerAll(animal, UseDialogLayer ? GameConst::UL_DIALOG_SCENE : GameConst::UL_UI_RENDER_TO_TEXTURE);
    animal->SetLocalPosition({});
    animal->SetLocalScale(10);
    animal->SetRotation(engine::FromAngles({5, float(AnimalRotation), 0}));
    auto figure = animal->Find<AnimalBase>();
    // A model without an AnimalBase has neither pose nor hat to prepare, and is taken as it is.
    if (!figure) return Capture(animal);
    if (IncludeStatus)
        figure->PlayAnim("FTUE_Collections_Neutral_01", 0);
    else if (auto animator = figure->Anim())
        animator->SetEnabled(false);
    // The picture is taken once it has its hat on.
    bool hasHat = AnimalBase::IsAccessoryEquipped(Data());
    // Registered before Init, so that a hat that is there at once is not missed.
    if (hasHat) figure->AccessoryLoadedEvent.Register(this, [this, animal] { Capture(animal); });
    figure->Init(Data());
    if (auto dirt = figure->DirtyController()) dirt->SetUIAnimal();
    if (!hasHat) Capture(animal);
}

void AnimalIcon::Capture(Ref<SceneObject> animal) {
    // An enabled camera already has its frame to draw. A further call, such as for another
    // accessory, must not register for the picture twice.
    if (!animal || !_animalIconCamera || _animalIconCamera->Camera->Enabled()) return;
    if (auto figure = animal->Find<AnimalBase>()) {
        if (_isSilhouette)
            figure->AssignSilhouetteMaterial();
        else
            figure->AssignOrthographicMaterials();
    }
    _animalIconCamera->AimAt(*animal);
    auto& camera = *_animalIconCamera->Camera;
    camera.Target = _renderAnimalTexture;
    camera.SetEnabled(true);
    _animalIconCamera->CameraSingleFrame->PostRenderEvent.Register(this, &AnimalIcon::OnAnimalCapture);
}

void AnimalIcon::OnAnimalCapture() {
    // The local pointer holds the texture from here on, until the image and the manager have it.
    auto portrait = std::exchange(_renderAnimalTexture, nullptr);
    AssetLoader::Despawn(&Object(), std::exchange(_loadingUID, 0));
    ReturnCamera();
    Show(portrait);
    _state = State::Loaded;
    // Upload also counts this icon as one that shows the portrait, so there is no Increment here.
    AnimalIconManager::instance().Upload(_displayCode, portrait);
}
