/*
 * Shows a small pop-up in one of two forms: InitLocked lists how far the player has come with an
 * achievement, and InitFavorite offers to make an animal the favourite. Both go on to PopIn, which
 * unfolds the canvas and closes it after a while, and to PositionInScreenBounds, which shifts the
 * panel back onto the screen. FavPressed relies on the name that InitFavorite has kept. Dismiss
 * pops the menu, whether time runs out or a press calls it.
 */
#include "animals/collection/safari_detail_controller.h"
#include "app/config/animals/animal_config.h"
#include "app/player/player_animals.h"
#include "core/constants/sfx_names.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/camera.h"
#include "engine/render/screen.h"
#include "engine/render/text/label.h"
#include "engine/ui/canvas.h"
#include "engine/ui/controls.h"
#include "engine/ui/image.h"
#include "services/achievement_service.h"
#include "services/device_manager.h"
#include "services/service_manager.h"
#include "services/sound_manager.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "ui/text_fixer.h"

static const Register<SafariDetailController> registered("SafariDetailController");

void SafariDetailController::Describe(Fields& fields) {
    ENGINE_FIELDS(MainPanel, BottomArrow, CanvasObject, FavButton, FavLabel, Checkbox, ProgressObjects, CheckMarks,
                  ProgressDescriptions, ProgressTexts, ProgressBars);
    fields("InitLocked", &SafariDetailController::InitLocked);
    fields("InitFavorite", &SafariDetailController::InitFavorite);
    fields("FavPressed", &SafariDetailController::FavPressed);
    fields("Dismiss", &SafariDetailController::Dismiss);
}

void SafariDetailController::OnStart() {
    if (auto device = DeviceManager::instance())
        device->DeviceOrientationChangedEvent.Register(this, &SafariDetailController::OnOrientationChange);
}
void SafariDetailController::OnDestroyed() {
    // This also ends the waiting tween whose last step would call Dismiss.
    StopFading();
    if (auto device = DeviceManager::instance())
        device->DeviceOrientationChangedEvent.UnRegister(this, &SafariDetailController::OnOrientationChange);
}
void SafariDetailController::StopFading() {
    if (CanvasObject) engine::CancelTweens(&CanvasObject->Object());
}

void SafariDetailController::InitLocked(const std::string& achievementId) {
    SoundManager::PlaySFX(SFXNames::POPUP_OPEN);
    auto progress = ServiceManager::Achievement().GetProgress(achievementId);
    // The shorter list sets the limit, so a requirement without a text field is left out.
    for (std::size_t i = 0; i < std::min(progress.size(), ProgressDescriptions.size()); i++)
        CGUtil::SetText(ProgressDescriptions[i], progress[i].Requirement.Label);
    CGUtil::SetActive(FavButton, false);
    CGUtil::SetActive(FavLabel, false);
    CGUtil::SetActive(Checkbox, true);
    LoadProgress(progress);
    PopIn(_durationShown);
    PositionInScreenBounds();
}

void SafariDetailController::InitFavorite(const std::string& animalName) {
    _animalName = animalName;
    SoundManager::PlaySFX(SFXNames::POPUP_OPEN);
    auto config = AnimalConfig::instance();
    if (FavLabel && config)
        FixedText(FavLabel, Localizer::Key("animal_favorite", {Localizer::Key(config->GetLocKey(animalName))}));
    CGUtil::SetActive(FavLabel, true);
    CGUtil::SetActive(FavButton, true);
    for (auto& row : ProgressObjects) CGUtil::SetActive(row, false);
    CGUtil::SetActive(Checkbox, false);
    // Stays open twice as long as the locked form, unless FavPressed ends it sooner.
    PopIn(2 * _durationShown);
    PositionInScreenBounds();
}

void SafariDetailController::LoadProgress(const std::vector<AchievementProgress>& progress) {
    // The shortest of the five lists sets the number of rows, so that no index goes past an end.
    // With three requirements but two bars, two rows are filled.
    std::size_t rows = std::min(
        {progress.size(), ProgressObjects.size(), ProgressTexts.size(), ProgressBars.size(), CheckMarks.size()});
    for (std::size_t i = 0; i < rows; i++) {
        int done = progress[i].Progress, target = progress[i].Requirement.Target;
        // Whole numbers would make 3 of 4 a zero, where the casts give 0.75. A target of 0 leaves
        // the bar as it is rather than divide by it.
        if (target > 0 && ProgressBars[i]) ProgressBars[i]->FillAmount = float(done) / float(target);
        CGUtil::SetText(ProgressTexts[i], std::to_string(done) + "/" + std::to_string(target));
        CGUtil::SetActive(ProgressObjects[i], true);
        CGUtil::SetActive(CheckMarks[i], done >= target);
    }
}

void SafariDetailController::PopIn(float seconds) {
    constexpr float growing = 0.5f, shrinking = 0.2f;
    if (!CanvasObject) return;
    // It may still be open for another animal.
    StopFading();
    CanvasObject->Viewer = CameraManager->GetUICamera();
    auto* canvas = &CanvasObject->Object();
    // Only the height starts at 0, so the canvas unfolds at its full width. At the end it shrinks
    // on all axes.
    canvas->SetLocalScale({1, 0, 1});
    engine::ScaleY(canvas, 1, growing).With(Ease::OutBack);
    // The delay includes the growing: with 2 seconds shown, shrinking begins after 2.5 and Dismiss
    // comes after 2.7. A new PopIn cancels this before it starts its own.
    engine::Scale(canvas, 0, shrinking).Delay(growing + seconds).With(Ease::InBack).Then(this, [this] { Dismiss(); });
}

void SafariDetailController::PositionInScreenBounds() {
    constexpr float perPixel = 4, farthestArrow = 200;
    auto camera = CameraManager->GetCamera();
    float x = camera ? camera->WorldToScreen(Object().Position()).x : 0;
    // How far the panel would stick out on the right and on the left, in pixels. With a _panelSize
    // of 100 on a screen of 1000, x = 960 gives 60 beyond: the panel moves by -240 and the arrow
    // by 240, cut to 200. With x = 30 the panel moves by 280 and the arrow stays in the middle.
    float beyond = x + _panelSize - float(engine::Screen->Width()), before = _panelSize - x;
    float panel = 0, arrow = 0;
    if (beyond > 0) {
        panel = -perPixel * beyond;
        arrow = std::min(perPixel * beyond, farthestArrow);
    } else if (before >= 0) {
        panel = perPixel * before;
    }
    // Both offsets are written even when they are 0, which takes back the shift of an earlier
    // call.
    for (auto& [part, offset] : {std::pair(MainPanel, panel), {BottomArrow, arrow}})
        if (part) part->SetPosition({offset, part->Position().y});
}

void SafariDetailController::FavPressed() {
    // The name is empty until InitFavorite has been given one, and then there is nothing to save.
    if (_animalName.empty()) return;
    SoundManager::PlaySFX(SFXNames::FAVORITE_ANIMAL);
    PlayerState::SetFavoriteAnimal(_animalName);
    Dismiss();
}
void SafariDetailController::Dismiss() { MenuManager->PopMenu(&Object()); }
