/*
 * Keeps a record for each animal in the world and brings its model in through the asset manager. A
 * request passes through Begin, which sets the number of expected answers, then Load, whose answer
 * runs OnLoaded and Settle before CountLoaded. Records must be in _liveAnimals before Load is
 * called, since Load releases whatever it doesn't find there at its end. Visibility is counted
 * separately, so an animal that arrives while others are hidden takes on the right state.
 */
#include "world/animals/world_animals.h"
#include "animals/animal_base.h"
#include "app/config/animals/animal_config.h"
#include "app/config/animals/animal_state.h"
#include "app/game/game_manager.h"
#include "app/player/player_animals.h"
#include "app/store/inventory_cosmetics.h"
#include "core/constants/layers.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "effects/standing_picture.h"
#include "engine/scene/frame.h"
#include "services/asset_manager.h"
#include "services/service_manager.h"
#include "world/stream_loader.h"
#include "world/world_animal_animations.h"
#include "world/world_animal_hiding.h"
#include "world/world_manager.h"
#include <ranges>

void WorldAnimals::Init(WorldManager& manager) {
    WorldBase::Init(manager);
    InventoryManager::ValidateOutfits();
    GlobalEvent->ReloadWorldAnimalEvent.Register(this, &WorldAnimals::ReloadAnimal);
    SpawnAnimals();
}

void WorldAnimals::Shutdown() {
    // Answers that still come in now carry an old number, so CountLoaded ignores them.
    _request++;
    GlobalEvent->ReloadWorldAnimalEvent.UnRegister(this, &WorldAnimals::ReloadAnimal);
    // The list is emptied before the first release, so whatever looks at it meanwhile finds no
    // half-destroyed animal. A second call, as from the destructor, finds nothing to release.
    for (auto& animal : std::exchange(_liveAnimals, {})) Release(*animal);
}

void WorldAnimals::Release(MapAnimal& animal) {
    engine::Destroy(animal.model);
    // The asset manager is left alone while the engine shuts down. The fields are reset in either
    // case, so the record can be loaded again, as ChangeRes does.
    if (!engine::ShuttingDown()) ServiceManager::AssetManager().Unload(animal.loadUID);
    animal.model = nullptr;
    animal.loadUID = 0;
}

// ---------------------------------------------------------------------- Spawning

void WorldAnimals::Begin(int count) {
    _request++;
    _numAnimalToLoad = count;
    _numAnimalsLoaded = 0;
    // With nothing to load no answer would ever reach CountLoaded, so those who wait are told
    // here.
    if (count == 0) GlobalEvent->WorldAnimalsLoadedEvent.Invoke();
}

// Nobody stands in front of another, as long as there is room.
PRTransform WorldAnimals::Home() const {
    constexpr int HomeTile = 6, tries = 20;
    constexpr float apart = 2;
    PRTransform home;
    auto isTaken = [&](const MapAnimalPtr& other) {
        // One that is still loading holds the place it is meant for.
        Vector3 place = other->model ? other->model->Position() : other->origin.pos;
        return Distance(place, home.pos) < apart;
    };
    // After 20 crowded tries the last position is kept, so the search always ends.
    for (int i = 0; i < tries; i++) {
        home.pos = Manager->GetRandomPositionInTile(HomeTile);
        if (std::ranges::none_of(_liveAnimals, isTaken)) break;
    }
    return home;
}

void WorldAnimals::SpawnAnimals() {
    if (AnimalState::GetAnimalInventory().empty()) PlayerState::UnlockAnimal(AnimalConfig::LION);
    // Asked anew, because the unlocking above may have filled it.
    auto inventory = AnimalState::GetAnimalInventory();
    if (inventory.empty()) return;
    // Collected first, because Begin needs the full number before the first answer. With three
    // missing, the event comes at the third answer and not after each.
    std::vector<MapAnimalPtr> missing;
    for (auto* data : inventory)
        if (!GetMapAnimal(data->Name)) missing.push_back(std::make_shared<MapAnimal>(MapAnimal{.data = data}));
    Begin(int(missing.size()));
    // A load may answer at once, so the record is in its place before.
    for (auto& animal : missing) {
        _liveAnimals.push_back(animal);
        Load(animal, Home(), false);
    }
}

void WorldAnimals::SpawnAnimal(const AnimalData* data, Vector3 pos, engine::Quaternion rot, bool reload) {
    if (!data) return Log::Warning("WorldAnimals", "SpawnAnimal called with NULL data.");
    auto known = GetMapAnimal(data->Name);
    if (known) {
        // Begin isn't called here, so a request that is still running keeps its count.
        if (known->model && !reload) return GlobalEvent->WorldAnimalsLoadedEvent.Invoke();
        // Reached for a reload, and also for an animal whose model hasn't come yet: the old record
        // goes and a new one takes its place.
        Release(*known);
        std::erase(_liveAnimals, known);
    }
    // This replaces an earlier request. Models of that one still appear when they arrive, but they
    // no longer count towards the event.
    Begin(1);
    auto animal = std::make_shared<MapAnimal>(MapAnimal{.data = data, .isNew = !known});
    _liveAnimals.push_back(animal);
    // With a zero position the given rotation is ignored too.
    Load(animal, pos == Vector3() ? Home() : PRTransform{pos, rot}, false);
}

void WorldAnimals::ReloadAnimal(const AnimalData* data) {
    if (!data) return;
    auto known = GetMapAnimal(data->Name);
    // New clothes don't call anybody who is still to be earned.
    if (!known && !PlayerState::IsAnimalUnlocked(data->Name)) return GlobalEvent->WorldAnimalsLoadedEvent.Invoke();
    // Whoever stands there changes on the spot.
    PRTransform place;
    // For an unlocked animal that isn't on the map the place stays zero, which SpawnAnimal takes
    // as a wish for a home.
    if (known) place = known->model ? PRTransform{known->model->Position(), known->model->Rotation()} : known->origin;
    SpawnAnimal(data, place.pos, place.rot, true);
}

void WorldAnimals::DespawnAnimal(std::string_view animalName) {
    // This copy of the pointer keeps the record alive after it is erased from the list, so that it
    // can still be released.
    auto animal = GetMapAnimal(animalName);
    if (!animal || !animal->model) return;
    std::erase(_liveAnimals, animal);
    Release(*animal);
}

void WorldAnimals::ChangeRes(bool hiRes) {
    _usingHiRes = hiRes;
    // A list of its own, because the loop below changes _liveAnimals. Animals without a model, or
    // without a prefab name for the wanted resolution, stay as they are.
    std::vector<MapAnimalPtr> changing;
    for (auto& animal : _liveAnimals) {
        auto& data = *animal->data;
        if (animal->model && !(hiRes ? data.HiResWorldPrefabName : data.LoResPrefabName).empty())
            changing.push_back(animal);
    }
    Begin(int(changing.size()));
    for (auto& animal : std::views::reverse(changing)) {
        // Read before Release, which destroys the model that knows it.
        PRTransform place{animal->model->Position(), animal->model->Rotation()};
        std::erase(_liveAnimals, animal);
        Release(*animal);
        _liveAnimals.push_back(animal);
        Load(animal, place, hiRes);
    }
}

// ---------------------------------------------------------------------- Loading

void WorldAnimals::Load(const MapAnimalPtr& animal, const PRTransform& origin, bool hiRes) {
    // Stored before the load, because OnLoaded reads it and may run inside the call.
    animal->origin = origin;
    auto& data = *animal->data;
    auto name = data.GetPrefabName(hiRes ? PrefabType::HiResWorld : PrefabType::LoRes);
    // An outfit that nobody has made for the world is not worn there.
    if (!ServiceManager::AssetManager().HasBundleForAsset(name))
        name = hiRes ? data.HiResWorldPrefabName : data.LoResPrefabName;
    // The id counts as soon as the call returns, while the answer may come inside it.
    animal->loadUID =
        ServiceManager::AssetManager().Load(name, this, [this, animal, request = _request](auto& asset, auto, auto&) {
            if (asset) OnLoaded(*animal, asset);
            // A failed load counts as well, otherwise one absent asset would hold back the event
            // for all. The number is the one from the time of the call: if request 5 has been
            // followed by 6, a late answer to 5 changes nothing.
            CountLoaded(request);
        });
    // Whoever heard of the answer may have sent it away.
    if (std::ranges::find(_liveAnimals, animal) == _liveAnimals.end()) Release(*animal);
}

void WorldAnimals::CountLoaded(int request) {
    if (request == _request && ++_numAnimalsLoaded == _numAnimalToLoad) GlobalEvent->WorldAnimalsLoadedEvent.Invoke();
}

void WorldAnimals::OnLoaded(MapAnimal& animal, const std::shared_ptr<Template>& asset) {
    animal.model = engine::Instantiate(asset, animal.origin.pos, animal.origin.rot);
    // CountLoaded still follows, so the request comes to its end without this model.
    if (!animal.model) return;
    CGUtil::SetLayerAll(animal.model, GameConst::UL_WORLD_CHARACTER);
    StandInFog(*animal.model);
    if (auto figure = animal.model->Find<AnimalBase>()) {
        figure->Init(animal.data);
        auto walker = animal.model->Add<WorldAnimalAnimations>();
        walker->Init();
        // The flag is cleared at its first use, so a later load of the same record doesn't fade in
        // again.
        bool isHidden = IsHidden(animal.data->Name), isNew = std::exchange(animal.isNew, false);
        // Fading to 0 in no time sets the start for a new animal, which then rises to 1 in 0.4
        // seconds. A hidden one stays at 0 until Show brings it back.
        if (isHidden || isNew) walker->FadeTo(0, 0);
        if (!isHidden && isNew) walker->FadeTo(1, 0.4f);
    }
    // Comes last, since Settle looks for the walker that was added above.
    Settle(animal);
}

// To its own place, or into its zone.
void WorldAnimals::Settle(const MapAnimal& animal) const {
    auto& name = animal.data->Name;
    auto walker = animal.model->Find<WorldAnimalAnimations>();
    auto place = PlayerState::GetAnimalWorldPos(name);
    // A position of zero means that the animal has no place of its own. Without a zone either, it
    // stays at its origin.
    if (place.pos != Vector3()) {
        animal.model->SetPosition(place.pos);
        animal.model->SetRotation(place.rot);
        if (walker)
            walker->StayAtLocation(PlayerState::GetAnimalParent(name), PlayerState::GetAnimalWorldAnimIdle(name), true,
                                   false);
    } else if (auto zone = PlayerState::GetAnimalWorldZone(name); walker && !zone.empty()) {
        float radius = PlayerState::GetAnimalWorldZoneRadius(name);
        // Who is there already stays where it is.
        bool isThere = StreamLoader::HasLocator(zone, true) &&
                       Distance(animal.model->Position(), StreamLoader::GetLocator(zone, true).pos) <= radius;
        // The last argument is false only when the locator exists and the animal is within the
        // radius: at a distance of 3 with a radius of 5 it is false, at 6 it is true.
        walker->WanderOnZone(zone, radius, !isThere);
    }
}

void WorldAnimals::SetAnimalParent() {
    for (auto& animal : _liveAnimals) {
        auto parent = animal->model ? PlayerState::GetAnimalParent(animal->data->Name) : nullptr;
        if (!parent) continue;
        animal->model->SetParent(parent);
        // Must follow SetParent, because the local pose is relative to the parent.
        CGUtil::ResetTransformLocal(animal->model);
    }
}

// ---------------------------------------------------------------------- Finding

MapAnimalPtr WorldAnimals::GetMapAnimal(std::string_view animalName) const {
    // Searched from the end, so the record added last wins.
    for (auto& animal : std::views::reverse(_liveAnimals))
        if (animal->data->Name == animalName) return animal;
    return nullptr;
}
Ref<WorldAnimalAnimations> WorldAnimals::GetWorldAnimal(std::string_view animalName) const {
    auto animal = GetMapAnimal(animalName);
    if (animal && animal->model) return animal->model->Find<WorldAnimalAnimations>();
    Log::Warning("WorldAnimals", "Cannot find animal: " + std::string(animalName));
    return {};
}
std::vector<Ref<WorldAnimalAnimations>> WorldAnimals::GetWorldAnimals() const {
    std::vector<Ref<WorldAnimalAnimations>> walkers;
    for (auto& animal : _liveAnimals)
        if (auto walker = animal->model ? animal->model->Find<WorldAnimalAnimations>() : nullptr)
            walkers.push_back(walker);
    return walkers;
}

MapAnimalPtr WorldAnimals::GetNextAnimal() {
    if (_liveAnimals.empty()) return nullptr;
    // Checked before use, as the list may have shrunk since the last call. Three animals give 0,
    // 1, 2 and then 0 again.
    if (_nextAnimalIndex >= _liveAnimals.size()) _nextAnimalIndex = 0;
    return _liveAnimals[_nextAnimalIndex++];
}

// ---------------------------------------------------------------------- Out of sight

bool WorldAnimals::IsHidden(const std::string& animalName) const {
    // Each party that hides adds one, and each sparing takes one back for that name. With two
    // parties, an animal spared by one is hidden (2 > 1), and one spared by both is seen (2 > 2
    // fails).
    return _hidingCount > std::ranges::count(_spared, animalName);
}

void WorldAnimals::Show(bool show, const std::vector<std::string>& spared) {
    constexpr float seconds = 0.25f;
    std::vector<bool> were;
    // The state before the change, so that below only those whose visibility really changes are
    // faded.
    for (auto& animal : _liveAnimals) were.push_back(IsHidden(animal->data->Name));
    _hidingCount += show ? -1 : 1;
    for (auto& name : spared) {
        if (!show)
            _spared.push_back(name);
        else if (auto known = std::ranges::find(_spared, name); known != _spared.end())
            _spared.erase(known);
    }
    for (std::size_t i = 0; i < _liveAnimals.size(); i++) {
        bool isHidden = IsHidden(_liveAnimals[i]->data->Name);
        auto walker = _liveAnimals[i]->model ? _liveAnimals[i]->model->Find<WorldAnimalAnimations>() : nullptr;
        if (walker && isHidden != were[i]) walker->FadeTo(isHidden ? 0 : 1, seconds);
    }
}

void WorldAnimalHiding::Hide(bool hide, std::vector<std::string> spared) {
    // A repeated call has no effect, so one object never counts twice in the world's _hidingCount.
    if (hide == bool(_world)) return;
    if (hide) {
        // Remembered so that the same world gets its animals back, even if another has become
        // current. Without a world it stays null, and a later call can hide again.
        _world = GameManager->CurrentWorld;
        _spared = std::move(spared);
    }
    if (_world) _world->Animals.Show(!hide, _spared);
    if (!hide) _world = nullptr;
}

void WorldAnimalHiding::HideForTalk(const std::vector<std::string>& cast) {
    std::vector<std::string> spared;
    auto world = GameManager->CurrentWorld;
    for (auto& animal : world ? world->Animals.GetAnimals() : std::vector<MapAnimalPtr>()) {
        auto& name = animal->data->Name;
        bool hasPlace = PlayerState::GetAnimalWorldPos(name).pos != Vector3();
        // Only animals with a place of their own that aren't in the cast are spared. Members of
        // the cast and those without a place go from sight.
        if (hasPlace && std::ranges::find(cast, name) == cast.end()) spared.push_back(name);
    }
    // If this object hides already, the new list is dropped and the first one stays in force.
    Hide(true, std::move(spared));
}
