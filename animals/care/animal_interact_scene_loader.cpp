/*
 * Loads the room first, then the animal and the toys together, and the foam after the animal,
 * since it hangs on its head. Events tell when the animal and all toys are there, and RevealScene
 * then opens the screen once everything is drawn. When ReloadAnimalEvent asks for another figure,
 * the hat is loaded first, and then a figure already in the scene is shown again or a new one is
 * spawned. _wantedAnimal decides which arrival may be seen, so loads can finish in any order. What
 * is built is shared through Now and cleared when the loader is destroyed.
 */
#include "animals/care/animal_interact_scene_loader.h"
#include "animals/care/animal_fetch_ball_cursor.h"
#include "animals/care/animal_scrubbing_bubble.h"
#include "animals/care/interact_animal_animations.h"
#include "animals/care/interact_animal_particles.h"
#include "animals/care/interact_cursor.h"
#include "animals/care/interaction_state.h"
#include "animals/care/toy_animations.h"
#include "animals/care/washing_tools.h"
#include "app/config/animals/animal_config.h"
#include "app/game/game_manager.h"
#include "app/player/player_animals.h"
#include "board/powers/animals/animal_hi_res.h"
#include "core/constants/layers.h"
#include "core/constants/resource_names.h"
#include "core/log/log.h"
#include "core/util/objects.h"
#include "core/util/safe_call.h"
#include "core/util/text.h"
#include "engine/render/draw_ahead.h"
#include "engine/render/material.h"
#include "services/asset_manager.h"
#include "services/assets/asset_loader.h"
#include "services/service_manager.h"
#include "ui/steps/transition_steps.h"

using namespace AnimalInteractManager;

static const Register<AnimalInteractSceneLoader> registered("AnimalInteractSceneLoader");

void AnimalInteractSceneLoader::Describe(Fields& fields) { ENGINE_FIELDS(SkyMaterial); }

void AnimalInteractSceneLoader::OnStart() {
    Now->ReloadAnimalEvent.Register(this, &AnimalInteractSceneLoader::RespawnAnimal);
}

// ---------------------------------------------------------------------- The room

void AnimalInteractSceneLoader::InitScene(const std::string& animalName, OpenType type) {
    _animalToShow = animalName;
    _interactionType = type;
    // Filled in before the spawn, because a room that is loaded already can arrive within the
    // call.
    _envData = {"AnimalInteractScene_Basic", "Models", "AnimalInteractScene_Basic.prefab"};
    _envData.ModelUID = AssetLoader::Spawn<SafariLoader>(
        StageRoot(), _envData.PrefabName,
        CGUtil::SafeAction(this, [this](const Ref<SceneObject>& room) { OnEnvironmentLoaded(room); }));
}

void AnimalInteractSceneLoader::OnEnvironmentLoaded(const Ref<SceneObject>& environment) {
    if (!environment) {
        Log::Warning(this, "Dialog Scene " + _envData.PrefabName + " failed to load.");
        return LoadFailedEvent.Invoke();
    }
    _envData.Model = environment;
    // The whole room gets one layer, because EnlargeRoom passes over children whose layer differs
    // from the room's.
    CGUtil::SetLayerAll(environment, GameConst::UL_ANIMALINTERACT);
    environment->SetPosition({});
    _sceneHandler = environment->Find<AnimalInteractSceneHandler>();
    LoadSceneObjects();
}

// Both toy lists must be complete before anything is loaded, since CountToy compares with their
// total size. Kinds of visit without a case have no toys, and ToysLoadedEvent comes at once.
void AnimalInteractSceneLoader::LoadSceneObjects() {
    using enum OpenType;
    switch (_interactionType) {
    case Washing:
        _toysToLoad = {ToyType::BasicCursor, ToyType::RinseCloud, ToyType::Sponge};
        _toysToLoadAfterAnimal = {ToyType::ScrubBubble};
        break;
    case Bubbles: _toysToLoad = {ToyType::Bubbles}; break;
    case Ball: _toysToLoad = {ToyType::BallCursor, ToyType::BallToy}; break;
    case Skateboard: _toysToLoad = {ToyType::Skateboard}; break;
    case Drink: _toysToLoad = {ToyType::Drink}; break;
    default: break;
    }
    // A copy, so that changes to the sky during the visit don't reach the material that the menu
    // holds.
    if (SkyMaterial) engine::Sky->Look = SkyMaterial->Copy();
    // In the album nobody is there before the player has chosen.
    if (_interactionType == Collections)
        AnimalLoadedEvent.Invoke();
    else
        LoadSceneAnimal(_animalToShow);
    if (_toysToLoad.empty()) return ToysLoadedEvent.Invoke();
    LoadToys(_toysToLoad);
}

// ---------------------------------------------------------------------- The animal

static std::string WithoutExtension(const std::string& templateName) {
    return CGUtil::ReplaceAll(templateName, GameConst::ENV_SUFFIX_EXT, "");
}

// As it is dressed now.
static std::string TemplateOfMainAnimal() {
    auto* animal = Now->MainAnimalData;
    // Falls back to the lion when no animal is set or the configuration doesn't know its name. The
    // result is empty if the lion is missing too.
    if (!animal || !AnimalConfig::Find(animal->Name)) animal = AnimalConfig::Find(AnimalConfig::LION);
    return animal ? animal->GetPrefabName(PrefabType::HiRes) : "";
}

void AnimalInteractSceneLoader::LoadSceneAnimal(std::string animalName) {
    if (animalName.empty()) animalName = PlayerState::GetFavoriteAnimal();
    // An animal that is set already wins over the name passed in. ClearRefs empties the field, so
    // the next visit starts from its own name.
    if (!Now->MainAnimalData) Now->MainAnimalData = AnimalConfig::Find(animalName);
    if (auto before = std::exchange(_animal, nullptr)) AssetLoader::Despawn(&Object(), before);
    // Both components belong to the animal that was just despawned, so they are none until the
    // next one is set.
    Now->InteractView = nullptr;
    Now->InteractParticles = nullptr;
    SpawnSceneAnimal(TemplateOfMainAnimal());
}

void AnimalInteractSceneLoader::SpawnSceneAnimal(const std::string& templateName) {
    std::string name = WithoutExtension(templateName);
    // Noted even when the animal is already on its way, because its arrival compares with this
    // name. If A is chosen and then B before A has come, A is kept hidden and B is shown.
    _wantedAnimal = name;
    if (std::ranges::find(_pendingAnimals, name) != _pendingAnimals.end()) return;
    _pendingAnimals.push_back(name);
    // Counted after its own name was added, so 1 means that no other animal is pending or loaded.
    // The first one ends with AnimalLoadedEvent and brings the foam, later ones end with
    // AnimalReloadedEvent.
    bool isFirst = _pendingAnimals.size() == 1;
    auto arrived = [=, this](const Ref<AnimalBase>& animal) {
        if (animal) {
            animal->Object().SetName(name);
            _loadedAnimals.push_back(animal);
            if (name == _wantedAnimal)
                SetCurrentAnimal(animal);
            else
                animal->Object().SetActive(false);
        } else {
            // It can be asked for once more.
            std::erase(_pendingAnimals, name);
        }
        if (!isFirst) return Now->AnimalReloadedEvent.Invoke();
        AnimalLoadedEvent.Invoke();
        LoadToys(_toysToLoadAfterAnimal);
    };
    // Comes after the name was added to _pendingAnimals: a failure can be reported within this
    // call, and has to find the name to erase it.
    AssetLoader::SpawnAnimalWithSkin<AssetLoader>(&Object(), templateName, arrived);
}

void AnimalInteractSceneLoader::RespawnAnimal(const std::string& prefabName) {
    _wantedAnimal = WithoutExtension(prefabName);
    // Who only changes clothes stays until the new ones are there.
    for (auto& animal : _loadedAnimals)
        if (animal && animal->Data() != Now->MainAnimalData) animal->Object().SetActive(false);
    // Nobody shall wait for the end of what it plays: it is gone before.
    Now->InteractView = nullptr;
    auto& assets = ServiceManager::AssetManager();
    assets.Unload(_hat);
    _hat = 0;
    // Hat and template are taken from MainAnimalData, not from the name in the event, so whoever
    // sends the event must have set the new animal before.
    auto hat = AnimalBase::AccessoryOf(Now->MainAnimalData);
    if (hat.empty()) return ShowWantedAnimal();
    // The callback ignores what it is given, so the animal is shown whatever the load has brought.
    _hat = assets.Load(hat, this, [this](auto&, auto, auto&) { ShowWantedAnimal(); });
}

void AnimalInteractSceneLoader::ShowWantedAnimal() {
    auto isWanted = [this](auto& animal) { return animal && animal->Object().Name() == _wantedAnimal; };
    auto known = std::ranges::find_if(_loadedAnimals, isWanted);
    // A figure still on its way isn't in the list yet. SpawnSceneAnimal then asks for nothing new,
    // and its arrival shows it.
    if (known == _loadedAnimals.end()) return SpawnSceneAnimal(TemplateOfMainAnimal());
    auto wanted = *known;
    SetCurrentAnimal(wanted);
    // A figure kept from before can still wear what it wore when it was last shown.
    wanted->UpdateOutfit();
    Now->AnimalReloadedEvent.Invoke();
}

void AnimalInteractSceneLoader::SetCurrentAnimal(const Ref<AnimalBase>& animal) {
    for (auto& each : _loadedAnimals)
        if (each) each->Object().SetActive(each == animal);
    // Goes before the outfit is updated in ShowWantedAnimal, so the figure has the present data by
    // then.
    if (Now->MainAnimalData) animal->Init(Now->MainAnimalData);
    Now->AnimalObject = animal;
    _animal = animal->Object();
    // One that came when another was wanted already has still to be prepared.
    if (!_animal->FindBelow<InteractAnimalAnimations>(Self::Include, Hidden::Include)) {
        // The view component marks an animal as prepared. One that is chosen again skips all this
        // and keeps its place, parent and layer.
        if (auto root = animal->Root()) {
            root->Add<InteractAnimalAnimations>();
            root->Add<InteractAnimalParticles>();
            root->Add<FollowingEyes>();
        }
        CGUtil::SetLayerAll(_animal, GameConst::UL_ANIMALINTERACT);
        // The parent comes first, because the local scale set below is relative to it.
        _animal->SetParent(_envData.Model);
        if (auto locator = _sceneHandler ? _sceneHandler->AnimalLocator : nullptr) {
            _animal->SetPosition(locator->Position());
            _animal->SetRotation(locator->Rotation());
            _animal->SetLocalScale(locator->LocalScale());
        }
    }
    Now->InteractView = _animal->FindBelow<InteractAnimalAnimations>(Self::Include, Hidden::Include);
    Now->InteractParticles = _animal->FindBelow<InteractAnimalParticles>(Self::Include, Hidden::Include);
    // Each figure has an animator of its own, so one that is exchanged during the DressUp step has
    // to be given the flag itself.
    auto* state = dynamic_cast<AnimalInteractInteractionState*>(GameManager->AnimalInteractFSM->GetState().get());
    if (state && state->State == InteractStateType::DressUp && animal->Anim())
        animal->Anim()->SetBool(InteractAnimalAnimations::PARAM_DRESSUP, true);
    auto* hiRes = dynamic_cast<AnimalHiRes*>(animal.Get());
    if (!hiRes || hiRes->InteractionCollider.empty())
        Log::Error(this, _animal->Name() + " is missing interaction collider");
}

// ---------------------------------------------------------------------- Toys

void AnimalInteractSceneLoader::LoadToys(const std::vector<ToyType>& toys) {
    // Walks a copy, so nothing that listeners set off when a toy arrives at once can change the
    // list under the loop.
    for (auto type : std::vector(toys)) {
        if (type == ToyType::ScrubBubble) {
            LoadScrubbingBubbles();
            continue;
        }
        // Without a handler there is nowhere to put the toy, but it is still counted, or
        // ToysLoadedEvent would never come.
        if (!_sceneHandler) {
            CountToy();
            continue;
        }
        auto arrived = CGUtil::SafeAction(this, [this, type](const Ref<SceneObject>& toy) {
            if (toy) PlaceToy(type, toy);
            CountToy();
        });
        AssetLoader::Spawn<AssetLoader>(&_sceneHandler->Object(), AnimalInteractUtil::GetToyPrefabName(type), arrived);
    }
}

// Searches the toy itself and hidden objects too. The place becomes none if the toy lacks the
// component.
template <class T> static void Take(Ref<T>& place, const Ref<SceneObject>& toy, bool isShown) {
    place = toy->FindBelow<T>(Self::Include, Hidden::Include);
    if (!isShown) toy->SetActive(false);
}

void AnimalInteractSceneLoader::PlaceToy(ToyType type, const Ref<SceneObject>& toy) {
    using enum ToyType;
    // What follows the finger isn't put at the toys' locator. It also gets a layer other than the
    // room's, so EnlargeRoom leaves it alone.
    bool isInHand = type == BallCursor || type == Sponge || type == RinseCloud || type == BasicCursor;
    CGUtil::SetLayerAll(toy, type == BasicCursor ? GameConst::UL_UI
                             : isInHand          ? GameConst::UL_ANIMAL_UI
                                                 : GameConst::UL_ANIMALINTERACT);
    if (auto locator = _sceneHandler->ToyLocator; locator && !isInHand) {
        toy->SetPosition(locator->Position());
        toy->SetRotation(locator->Rotation());
        toy->SetLocalScale(locator->LocalScale());
    }
    // Toys that a step has to bring out start hidden, while the two cursors stay active. The drink
    // has no field in Now, so it takes the default branch: it is placed and stays visible.
    switch (type) {
    case Bubbles: return Take(Now->BubbleAnim, toy, false);
    case Skateboard: return Take(Now->SkateboardAnim, toy, false);
    case BallToy: return Take(Now->BallAnim, toy, false);
    case BallCursor: return Take(Now->FetchBallCursor, toy, true);
    case Sponge: Now->WashingSponge = toy; return toy->SetActive(false);
    // Two references to one toy: the object, by which it is destroyed, and the component that does
    // the rinsing.
    case RinseCloud: Now->RinseCloudObject = toy; return Take(Now->RinseCloud, toy, false);
    case BasicCursor: Now->BasicCursor = toy; return toy->SetPosition(InteractCursor::PARKED);
    default: return Log::Debug(this, "Toy {0} does not need load handling.", engine::NameOf(type));
    }
}

// All of it is made now, since a wash can need a bubble in each frame. The template is hidden, so that none plays yet.
void AnimalInteractSceneLoader::LoadScrubbingBubbles() {
    // An animal without a head gets no template, so the loop below makes no foam, but the step
    // still counts as loaded.
    auto head = CGUtil::FindChildRecursive(_animal, "head");
    if (head)
        Now->ScrubbingBubblesPrefab = engine::Resources->Load<Template>(
            "Prefabs/Care/" + AnimalInteractUtil::GetToyPrefabName(ToyType::ScrubBubble));
    for (int i = 0; i < BUBBLES_TO_SPAWN && Now->ScrubbingBubblesPrefab; i++) {
        auto bubble = engine::Instantiate(Now->ScrubbingBubblesPrefab, head);
        CGUtil::SetLayerAll(bubble, GameConst::UL_ANIMALINTERACT);
        Now->InactiveBubbles.push_back(bubble->Find<AnimalScrubbingBubble>());
    }
    CountToy();
}

// Fails and successes count alike. A wash waits for 3 toys and the foam, so the event comes at the
// fourth call; for the ball it comes at the second. Testing for equality makes it fire once, even
// if more is counted later.
void AnimalInteractSceneLoader::CountToy() {
    if (++_toysLoaded == _toysToLoad.size() + _toysToLoadAfterAnimal.size()) ToysLoadedEvent.Invoke();
}

// ---------------------------------------------------------------------- The leaves open

void AnimalInteractSceneLoader::RevealScene() { Start(&AnimalInteractSceneLoader::RevealWhenDrawn); }

// What is loaded already arrives at once, while the leaves still close or the step before this menu still runs. They
// would open on half an animal.
Routine AnimalInteractSceneLoader::RevealWhenDrawn() {
    auto& assets = ServiceManager::AssetManager();
    std::vector<std::shared_ptr<engine::Asset>> shown = {assets.LoadAssetSync(_envData.PrefabName)};
    // The extension was cut off when the name was noted, and is put back to find the template. In
    // the album there is no animal yet, so only the room is drawn ahead.
    if (_animal) shown.push_back(assets.LoadAssetSync(_wantedAnimal + GameConst::ENV_SUFFIX_EXT));
    if (Now->ScrubbingBubblesPrefab) shown.push_back(Now->ScrubbingBubblesPrefab);
    auto drawn = engine::DrawAhead(shown);
    // One frame passes even if everything is drawn already, so the outro is never pushed within
    // the call that asked for the reveal.
    co_await engine::NextFrame();
    co_await engine::For(drawn);
    // The player has left already.
    if (GameManager->AnimalInteractFSM->IsEmpty()) co_return;
    GameManager->ActionFSM->PushState(std::make_shared<ActionTransitionOutro>());
}

// ---------------------------------------------------------------------- It goes

void AnimalInteractSceneLoader::OnDisabled() {
    // Reaches the animals, which were spawned under this object. The room stands under the stage
    // root and goes in OnDestroyed.
    engine::CancelTweens(&Object());
    AssetLoader::DespawnAll(&Object());
}

void AnimalInteractSceneLoader::OnDestroyed() {
    Now->ReloadAnimalEvent.UnRegister(this, &AnimalInteractSceneLoader::RespawnAnimal);
    if (_envData.ModelUID) AssetLoader::Despawn(StageRoot(), _envData.ModelUID);
    ServiceManager::AssetManager().Unload(_hat);
    // Foam was instantiated directly and not through AssetLoader, so no despawning above covers
    // it. This also forgets the chosen animal.
    Now->ClearRefs();
}
