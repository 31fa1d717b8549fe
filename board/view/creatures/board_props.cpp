/*
 * Three independent helpers for the scenery, set up through their described fields. The barrel
 * shows one of its tiers, and the randomizer picks a picture once, when it is created. The spawner
 * loads an animal for each place when enabled, hides it and announces it; TriggerToDestinations
 * later hands out destinations and delays. The spawner moves no animal to its destination itself:
 * that is up to whoever hears AnimalTriggered.
 */
#include "board/view/creatures/board_props.h"
#include "app/config/animals/animal_config.h"
#include "core/log/log.h"
#include "core/util/objects.h"
#include "engine/render/renderer.h"
#include "services/assets/asset_loader.h"

static const Register<WaffleBarrel> waffleBarrel("WaffleBarrel");
static const Register<AnimalLocationSpawner> animalLocationSpawner("AnimalLocationSpawner");
static const Register<SpriteRandomizer> spriteRandomizer("SpriteRandomizer");

// ---------------------------------------------------------------------- The barrel

void WaffleBarrel::Describe(Fields& fields) {
    fields("WaffleTiers", _waffleTiers);
    fields("SetTier", &WaffleBarrel::SetTier);
    fields("HideAllTiers", &WaffleBarrel::HideAllTiers);
}

void WaffleBarrel::SetTier(int tier) {
    // With no tiers the upper bound below would be -1, under the lower one, which std::clamp
    // doesn't allow.
    if (_waffleTiers.empty()) return;
    // With 3 tiers, 5 shows the last one (index 2) and -1 the first.
    tier = std::clamp(tier, 0, int(_waffleTiers.size()) - 1);
    for (int i = 0; i < int(_waffleTiers.size()); i++) CGUtil::SetActive(_waffleTiers[std::size_t(i)], i == tier);
}

void WaffleBarrel::HideAllTiers() {
    for (auto& tier : _waffleTiers) CGUtil::SetActive(tier, false);
}

// ---------------------------------------------------------------------- Animals

void AnimalLocationSpawner::Describe(Fields& fields) {
    fields("Spawns", _spawns);
    fields("Destinations", _destinations);
    fields("AnimalPrefabName", _animalPrefabName);
    fields("CascadeDelay", _cascadeDelay);
    fields("TriggerToDestinations", &AnimalLocationSpawner::TriggerToDestinations);
}

void AnimalLocationSpawner::OnEnabled() {
    auto name = AnimalConfig::instance()->GetAnimalPrefabName(_animalPrefabName, false);
    for (std::size_t i = 0; i < _spawns.size(); i++)
        AssetLoader::Spawn<BoardAnimalLoader>(&Object(), name,
                                              [this](Ref<SceneObject> animal) { OnAnimalLoaded(animal); });
}

void AnimalLocationSpawner::OnDisabled() {
    // Pending tweens go first, then the loaded animals, then the list, so that the next OnEnabled
    // fills it from index 0 again.
    engine::CancelTweens(&Object());
    if (Object().Find<AssetLoader>()) AssetLoader::DespawnAll(&Object());
    _animals.clear();
}

void AnimalLocationSpawner::OnAnimalLoaded(const Ref<SceneObject>& animal) {
    if (!animal) return;
    // Places are given in the order of arrival. The index is read before the animal is added, so
    // the first one gets place 0. A failed load takes no place, and the next animal moves up.
    std::size_t index = _animals.size();
    _animals.push_back(animal);
    if (index < _spawns.size() && _spawns[index]) animal->SetPosition(_spawns[index]->Position());
    animal->SetActive(false);
    AnimalLoaded.Invoke(animal);
}

void AnimalLocationSpawner::TriggerToDestinations() {
    // A copy, so that a listener which disables this spawner, and so clears _animals, doesn't
    // disturb the loop.
    auto animals = _animals;
    for (std::size_t i = 0; i < animals.size(); i++)
        AnimalTriggered.Invoke(animals[i], NextDestination(), float(i) * _cascadeDelay);
}

Ref<SceneObject> AnimalLocationSpawner::NextDestination() {
    if (_destinations.empty()) return {};
    auto destination = _destinations[std::size_t(_currentDestinationIndex)];
    // Starts over after the last one: with 2 destinations, 3 animals get 0, 1 and 0. The index
    // outlasts the call, so the next round goes on with 1.
    _currentDestinationIndex = (_currentDestinationIndex + 1) % int(_destinations.size());
    return destination;
}

// ---------------------------------------------------------------------- Sprites

void SpriteRandomizer::Describe(Fields& fields) {
    fields("Renderer", _renderer);
    fields("Sprites", _sprites);
}

void SpriteRandomizer::OnCreated() {
    // An empty list has no index to draw, so the choice below needs at least one picture.
    if (!_renderer || _sprites.empty())
        return Log::Error(this, "Sprite randomizer was set up wrong in the editor, it needs a renderer and 1 or more "
                                "textures to choose from.");
    _renderer->SetImage(_sprites[std::size_t(engine::Chance->Range(0, int(_sprites.size())))]);
}
