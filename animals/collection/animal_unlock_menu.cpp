/*
 * Presents one animal in a menu of its own and enters it in the player's album. Init looks the
 * animal up, saves the unlock, fills in the texts and asks for the model, which ShowAnimal places
 * and grows once it has been spawned. Close saves the unlock once more and pops the menu behind a
 * transition. They share _animalData, which stays null for an unknown name, and then nothing is
 * saved or shown.
 */
#include "animals/collection/animal_unlock_menu.h"
#include "animals/animal_base.h"
#include "animals/collection/collection_cards.h"
#include "app/config/animals/animal_config.h"
#include "app/player/player_animals.h"
#include "app/player/player_state.h"
#include "app/player/state_key.h"
#include "core/constants/layers.h"
#include "core/constants/sfx_names.h"
#include "core/constants/state_keys.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "core/util/safe_call.h"
#include "engine/render/text/label.h"
#include "services/assets/asset_loader.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"
#include "ui/transition_manager.h"

static const Register<AnimalUnlockMenu> registered("AnimalUnlockMenu");

void AnimalUnlockMenu::Describe(Fields& fields) {
    ENGINE_FIELDS(AnimalName, BiomeGradient, SpawnPoint, AnimalScale);
    fields("Init", &AnimalUnlockMenu::Init);
    fields("Close", &AnimalUnlockMenu::Close);
}

void AnimalUnlockMenu::Init(const std::string& animalName) {
    _animalData = AnimalConfig::Find(animalName);
    if (!_animalData) return;
    auto& name = _animalData->Name;
    PlayerState::UnlockAnimalCollection(name);
    // With the first flag back at false the animal's card in the album counts as not yet turned
    // over, so it plays its reveal at the next visit.
    for (auto* key : {GameConst::PLAYER_ANIMALS_ANIMATED_IN_COLLECTION, GameConst::PLAYER_ANIMALS_NOTIFY_IN_COLLECTION})
        PlayerState::SetValue(StateKey(key, name), false);
    CGUtil::SetText(AnimalName, Localizer::Key(_animalData->NameLocalizerKey));
    ShowBiome(BiomeGradient, *_animalData);
    AssetLoader::SpawnAnimal<AssetLoader>(&Object(), name, false, [this](auto animal) { ShowAnimal(animal); });
}

void AnimalUnlockMenu::ShowAnimal(const Ref<AnimalBase>& animal) {
    if (!animal || !animal->Root()) return;
    Ref<SceneObject> object(animal->Object());
    CGUtil::SetLayerAll(object, GameConst::UL_UI);
    object->SetParent(SpawnPoint);
    animal->Init(_animalData);
    object->SetLocalPosition({});
    object->SetLocalAngles({0, 180, 0});
    // It stays invisible for the second of delay and then grows to AnimalScale, a little beyond it
    // and back.
    object->SetLocalScale(0);
    engine::Scale(object, AnimalScale, 0.5f).With(Ease::OutBack).Delay(1);
    SoundManager::PlaySFX(SFXNames::YOU_SAVED_ANIMAL, 1);
}

void AnimalUnlockMenu::Close() {
    constexpr float seconds = 0.5f;
    // exchange hands back the old value, so a second press during the transition finds true and
    // leaves. Otherwise the menu would be popped twice.
    if (std::exchange(_closing, true)) return;
    // The state of another device may have come meanwhile, and no story presents it again.
    if (_animalData) PlayerState::UnlockAnimalCollection(_animalData->Name);
    TransitionManager::Begin(TransitionType::LEAVES, seconds, [menu = Ref<SceneObject>(Object())] {
        MenuManager->PopMenu(menu);
        TransitionManager::End({}, seconds);
    });
}
