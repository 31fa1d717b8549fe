/*
 * Shows a popup with the HUD out of the way and, where the screen wants it, a lion on it. OnStart
 * announces the opening, hides the resources and the HUD and asks for the animal, which arrives
 * through a callback. ClosePressed brings the HUD back and closes the menu; the closing event is
 * sent when the object is destroyed.
 */
#include "progression/game_loop_popup.h"
#include "animals/animal_base.h"
#include "animals/animal_dirty_controller.h"
#include "app/config/animals/animal_config.h"
#include "app/game/game_manager.h"
#include "core/constants/sfx_names.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "engine/animation/clip_player.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "services/assets/asset_loader.h"
#include "services/sound_manager.h"
#include "ui/menu_base.h"
#include "ui/resources_hud.h"

static const Register<GameLoopPopup> registered("GameLoopPopup");

void GameLoopPopup::Describe(Fields& fields) {
    ENGINE_FIELDS(Text1, Text2, Text3, Image1, Image2, AnimalLocator, UseAnimal);
    fields("ClosePressed", &GameLoopPopup::ClosePressed);
}

void GameLoopPopup::OnStart() {
    GlobalEvent->GameLoopPopupOpen.Invoke();
    SoundManager::PlaySFX(SFXNames::GAME_LOOP_APPEAR, 0.2f, &Object());
    ResourcesHUD::ShowAll(false);
    GameManager->SetHUDState(HUDState::NONE);
    if (UseAnimal && AnimalLocator) BringAnimal();
}
void GameLoopPopup::OnDestroyed() { GlobalEvent->GameLoopPopupClosed.Invoke(); }

void GameLoopPopup::ClosePressed() {
    ResourcesHUD::ShowAll(true);
    GameManager->SetHUDState(HUDState::ALL);
    Object().Find<MenuBase>()->Close();
}

void GameLoopPopup::BringAnimal() {
    auto config = AnimalConfig::instance();
    auto name = config ? config->GetAnimalPrefabName(AnimalConfig::LION, false) : "";
    AssetLoader::Spawn<AssetLoader>(&Object(), name, [this](Ref<SceneObject> animal) {
        // The callback can be given no animal, so that is tested before use, as is the place where
        // it will stand.
        if (!animal || !AnimalLocator) return;
        animal->SetParent(AnimalLocator);
        // Has to follow SetParent, since local values count from the new parent.
        CGUtil::ResetTransformLocal(animal);
        // With the hat that it wears.
        if (auto figure = animal->Find<AnimalBase>()) figure->Init(AnimalConfig::Find(AnimalConfig::LION));
        if (auto dirt = animal->Find<AnimalDirtyController>()) dirt->SetUIAnimal();
        // Comes after Init, so that whatever Init has put below the animal gets the layer too.
        CGUtil::SetLayerAll(animal, "UI");
        if (auto player = animal->FindBelow<engine::ClipPlayer>()) player->Play("W_Idle_Happy_01");
    });
}
