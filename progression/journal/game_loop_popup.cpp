#include "app/config/animals/animal_config.h"
#include "app/game/game_manager.h"
#include "core/constants/sfx_names.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "engine/animation/clip_player.h"
#include "services/assets/asset_loader.h"
#include "services/sound_manager.h"
#include "ui/resources_hud.h"

namespace {

// Shows in four pictures how levels, leaves and the vale belong together. The lion may stand beside them.
class GameLoopPopup : public Component {
public:
    void Describe(Fields& fields) override {
        fields("AnimalLocator", AnimalLocator);
        fields("UseAnimal", UseAnimal);
        fields("ClosePressed", &GameLoopPopup::ClosePressed);
    }
    void OnStart() override {
        GlobalEvent->GameLoopPopupOpen.Invoke();
        SoundManager::PlaySFX(SFXNames::GAME_LOOP_APPEAR, 0.2f, &Object());
        ResourcesHUD::ShowAll(false);
        GameManager->SetHUDState(HUDState::NONE);
        if (UseAnimal && AnimalLocator) BringAnimal();
    }
    void OnDestroyed() override { GlobalEvent->GameLoopPopupClosed.Invoke(); }

    void ClosePressed() {
        ResourcesHUD::ShowAll(true);
        GameManager->SetHUDState(HUDState::ALL);
        Object().Send("Close");
    }

    Ref<SceneObject> AnimalLocator;
    bool UseAnimal = false;

private:
    void BringAnimal() {
        auto config = AnimalConfig::instance();
        auto name = config ? config->GetAnimalPrefabName(AnimalConfig::LION, false) : "";
        AssetLoader::Spawn<AssetLoader>(&Object(), name, [this](Ref<SceneObject> animal) {
            if (!animal || !AnimalLocator) return;
            animal->SetParent(AnimalLocator);
            CGUtil::ResetTransformLocal(animal);
            CGUtil::SetLayerAll(animal, "UI");
            if (auto player = animal->FindBelow<engine::ClipPlayer>()) player->Play("W_Idle_Happy_01");
        });
    }
};
const Register<GameLoopPopup> registered("GameLoopPopup");
}
