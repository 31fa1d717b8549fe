// The animal that speaks in a tutorial.
#include "animals/animal_base.h"
#include "app/config/animals/animal_config.h"
#include "app/config/quality_config.h"
#include "core/constants/layers.h"
#include "core/constants/menus.h"
#include "core/util/objects.h"
#include "effects/blob_shadow.h"
#include "engine/animation/animator.h"
#include "engine/physics/colliders.h"
#include "services/assets/asset_loader.h"
#include "services/live_events.h"
#include "services/service_manager.h"
#include "services/social/social_events_manager.h"
#include "story/tutorials/tutorial_manager.h"
#include "ui/menu_manager.h"

// The pelican comes with the first panel of its event, and leaves with the last.
static void PlayPelican(const Ref<SceneObject>& animal) {
    auto animator = animal->FindBelow<engine::Animator>();
    // Animals other than the pelican, and those without an animator, keep what they play.
    if (!animator || animal->Name().find("PfPelican") == std::string::npos) return;
    auto* event = ServiceManager::SocialEventsManager().CollectionEvent();
    bool isFirstStage = event && event->ActiveIndex() == 0;
    if (isFirstStage && MenuManager->GetMenu(GameConst::Menu_CollectionEventIntro_1)) return animator->Play("Entrance");
    animator->Play(MenuManager->GetMenu(GameConst::Menu_CollectionEventOutro_1) ? "Exit" : "Idle");
}

// Reuses the animal while the template name stays the same, and otherwise drops it and loads
// another. Answers 0 if the config doesn't know the animal.
std::uint32_t TutorialManager::SpawnFTUEAnimal(Ref<SceneObject> locator, std::string_view animalOverride) {
    auto* data = AnimalConfig::Find(animalOverride.empty() ? AnimalConfig::LION : animalOverride);
    if (!data) return 0;
    auto name = data->GetPrefabNameHiLo(QualityConfig::Current().UseLowModels);
    bool isThere = FTUEAnimal || _isAnimalComing;
    // Clearing the load id in there is what lets the code below start a new load.
    if (name != _animalTemplateName || !isThere) DespawnAnimal();
    // An animal that is still on its way goes to the latest place.
    _animalPlace = std::move(locator);
    if (FTUEAnimal) PlaceAnimal(*data);
    // The id outlives the load, so a second call for the same animal gets it back, whether the
    // animal has arrived or not.
    if (_loadingAnimalUID) return _loadingAnimalUID;
    _animalTemplateName = name;
    _isAnimalComing = true;
    _loadingAnimalUID = AssetLoader::Spawn<WorldAnimalLoader>(&Object(), name, [this, data](auto animal) {
        _isAnimalComing = false;
        FTUEAnimal = animal;
        PlaceAnimal(*data);
    });
    return _loadingAnimalUID;
}

void TutorialManager::PlaceAnimal(const AnimalData& data) {
    auto animal = FTUEAnimal;
    if (CGUtil::IsNullOrDestroyed(animal)) return;
    // The place may have gone while the animal was loading.
    if (!_animalPlace) return HideFTUEAnimal();
    CGUtil::SetLayerAll(animal, GameConst::UL_WORLD_FTUE);
    if (auto box = animal->Find<engine::BoxCollider>()) box->SetEnabled(false);
    animal->SetParent(_animalPlace);
    // Local values count from the parent, so the animal has to hang on its place first.
    CGUtil::ResetTransformLocal(animal);
    if (auto shadow = animal->FindBelow<BlobShadow>(Self::Include)) shadow->EnableBlobShadow(false);
    if (auto figure = animal->Find<AnimalBase>()) {
        figure->Init(&data);
        animal->SetLocalScale(data.DialogueScaleMultiplier);
    }
    PlayPelican(animal);
}

// Gives the load back, finished or not. With the name cleared too, the next spawn starts afresh.
void TutorialManager::DespawnAnimal() {
    if (_loadingAnimalUID) AssetLoader::Despawn(&Object(), std::exchange(_loadingAnimalUID, 0));
    FTUEAnimal = nullptr;
    _animalTemplateName.clear();
    _isAnimalComing = false;
}

// Moves the animal out of its panel, so that it outlives it, and shrinks it to nothing. FTUEAnimal
// stays set, so the next spawn of the same template places it again.
void TutorialManager::HideFTUEAnimal() {
    if (CGUtil::IsNullOrDestroyed(FTUEAnimal)) return;
    FTUEAnimal->SetParent(&Object());
    FTUEAnimal->SetLocalScale(0);
}

void TutorialManager::InstantiateFTUELightRig(Ref<SceneObject> parent) {
    // One rig is made at the first need and then moved from parent to parent.
    if (!_ftueWorldLightRig && FTUEWorldLightRig) _ftueWorldLightRig = engine::Instantiate(FTUEWorldLightRig);
    if (!_ftueWorldLightRig) return;
    _ftueWorldLightRig->SetParent(parent);
    CGUtil::ResetTransformLocal(_ftueWorldLightRig);
}
