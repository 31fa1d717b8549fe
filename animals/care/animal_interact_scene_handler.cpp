/*
 * Lends the room's camera to the game while the room is enabled, and arranges the room once for
 * the kind of visit. The arranging waits for SceneRevealedEvent, whose step decides which parts
 * show and whether the room, the camera's locator or the animal's locator changes. The scene
 * loader reads the locators when it places animals and toys.
 */
#include "animals/care/animal_interact_scene_handler.h"
#include "core/util/objects.h"
#include "engine/render/screen.h"
#include "services/assets/asset_loader.h"
#include "ui/camera_manager.h"

static const Register<AnimalInteractSceneHandler> registered("AnimalInteractSceneHandler");

void AnimalInteractSceneHandler::Describe(Fields& fields) {
    ENGINE_FIELDS(SceneCam, CameraLocator, AnimalLocator, ToyLocator, WashingParts, PlayParts, RoomParts, AlbumParts,
                  AlbumScale, WashingScale);
}

void AnimalInteractSceneHandler::OnEnabled() {
    CameraManager->LendCamera(GameState::ANIMAL_INTERACT, SceneCam);
    AnimalInteractManager::Now->SceneRevealedEvent.Register(this, &AnimalInteractSceneHandler::OnSceneRevealed);
}
// The loader spawns toys under this same object, so DespawnAll reaches them here.
void AnimalInteractSceneHandler::OnDisabled() {
    engine::CancelTweens(&Object());
    CameraManager->TakeBackCamera(GameState::ANIMAL_INTERACT);
    AssetLoader::DespawnAll(&Object());
}
// The event belongs to the shared state and outlives the room, so the room has to sign off.
void AnimalInteractSceneHandler::OnDestroyed() {
    AnimalInteractManager::Now->SceneRevealedEvent.UnRegister(this, &AnimalInteractSceneHandler::OnSceneRevealed);
}

static void MoveBy(const Ref<SceneObject>& object, float height) {
    if (object) object->SetPosition(object->Position() + Vector3(0, height, 0));
}

// The animal stands behind a window of the album, which is as wide as a part of the screen. So a squarer screen shows
// more above and below, instead of less on both sides.
void AnimalInteractSceneHandler::ShowWholeBook() {
    if (!SceneCam) return;
    // The room's own angle is kept as the lower bound, taken once before any widening. With 30 as
    // the least, a computed 36 is used, while a computed 25 leaves 30.
    auto fit = [this, least = SceneCam->FieldOfView] {
        constexpr float across = 54;
        SceneCam->FieldOfView = std::max(least, CameraManager->MayaToKivoFOV(SceneCam->Aspect(), across));
    };
    fit();
    engine::Screen->SizeChanged.Register(this, fit);
}

// What the finger holds isn't in the room, but on the screen.
void AnimalInteractSceneHandler::EnlargeRoom() {
    for (auto& part : Object().Children()) {
        if (part->Layer() != Object().Layer()) continue;
        // Place and size grow by the same factor, so the parts keep their arrangement around this
        // object. With a factor of 1.5, a part at height 2 moves to 3. The factor works on present
        // values, so a second call would enlarge the room again.
        part->SetLocalPosition(part->LocalPosition() * WashingScale);
        part->SetLocalScale(part->LocalScale() * WashingScale);
    }
}

void AnimalInteractSceneHandler::OnSceneRevealed(AnimalInteractManager::InteractStateType type) {
    using enum AnimalInteractManager::InteractStateType;
    constexpr float sitting = -99.429f;
    for (auto& part : WashingParts) CGUtil::SetActive(part, type == Scrubbing);
    for (auto& part : PlayParts) CGUtil::SetActive(part, type != Scrubbing && type != Collections);
    for (auto& part : RoomParts) CGUtil::SetActive(part, type != Collections);
    for (auto& part : AlbumParts) CGUtil::SetActive(part, type == Collections);
    if (type == Scrubbing) {
        EnlargeRoom();
    } else if ((type == Feeding || type == DressUp) && CameraLocator) {
        // Passing the difference makes this an absolute height: from -100 the locator rises by
        // 0.571 to -99.429.
        MoveBy(CameraLocator, sitting - CameraLocator->Position().y);
    } else if (type == Collections && AnimalLocator) {
        // Only the locator moves here. The loader copies it when an animal is prepared, which in
        // the album happens after the player's choice.
        AnimalLocator->SetLocalPosition({1, -100, -12.37f});
        AnimalLocator->SetLocalAngles({0, -15, 0});
        AnimalLocator->SetLocalScale(AlbumScale);
        MoveBy(CameraLocator, -0.15f);
        ShowWholeBook();
    }
}
