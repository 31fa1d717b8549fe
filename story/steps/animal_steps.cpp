/*
 * Turns script commands about animals into steps, and carries these out on the current world and
 * the player's state. Directions to a single animal share WorldAnimalAction::OnEnter, which finds
 * the animal, calls Direct or DoWithout, and ends the step at once. Spawning, changing the
 * resolution and changing an outfit take time: these steps register ExitState for
 * WorldAnimalsLoadedEvent before they start the work, and take it back in OnExit.
 */
#include "story/steps/animal_steps.h"
#include "app/config/animals/animal_config.h"
#include "app/player/player_animals.h"
#include "app/store/inventory_cosmetics.h"
#include "core/events/global_event.h"
#include "engine/base/text.h"
#include "ui/steps/story_command.h"
#include "ui/world_buttons.h"
#include "world/stream_loader.h"
#include "world/world_animal_animations.h"
#include "world/world_manager.h"

static const Register<ActionAnimalUnlock> animalUnlock("ActionAnimalUnlock");
static const Register<ActionRemoveAnimal> removeAnimal("ActionRemoveAnimal");
static const Register<ActionPositionWorldAnimal> positionWorldAnimal("ActionPositionWorldAnimal");
static const Register<ActionWalkAnimalToPosition> walkAnimalToPosition("ActionWalkAnimalToPosition");
static const Register<ActionMoveAnimalToZone> moveAnimalToZone("ActionMoveAnimalToZone");
static const Register<ActionAnimateAnimal> animateAnimal("ActionAnimateAnimal");
static const Register<ActionChangeAnimalRes> changeAnimalRes("ActionChangeAnimalRes");
static const Register<ActionSetOutfit> setOutfit("ActionSetOutfit");
static const Register<ActionFollowAnimal> followAnimal("ActionFollowAnimal");

// ---------------------------------------------------------------------- What scripts say

namespace {
const StoryCommand spawn("spawn_animal", "Spawn an animal in the world",
                         {"Animal,Animal", "Locator,GameObject", "Stay At Location,Bool", "Reload,Bool"},
                         [](const StoryLine& line) {
                             // Word 0 is the command itself, so arguments count from 1: in
                             // "spawn_animal Ram Gate" the locator is Text(2).
                             Tell<ActionAnimalUnlock>(line.Text(1), line.Text(2), line.Bool(3), line.Bool(4));
                         });
const StoryCommand remove("remove_animal", "Remove an animal from the world", {"Animal,Animal"},
                          [](const StoryLine& line) { Tell<ActionRemoveAnimal>(line.Text(1)); });

const StoryCommand move("move_animal", "Move the animal to a location in the world",
                        {"Animal,Animal", "Locator,GameObject", "Stay at Location,Bool", "Idle Animation,String"},
                        [](const StoryLine& line) {
                            auto idle = line.Text(4);
                            // The idle animation may be left out of the script. The step itself
                            // has no default for it.
                            if (idle.empty()) idle = "W_Idle_Default_01";
                            Tell<ActionPositionWorldAnimal>(line.Text(1), line.Text(2), line.Bool(3), idle);
                        });
const StoryCommand walkAround("walk_animal_around", "Walk the animal around a location",
                              {"Animal,Animal", "Locator,GameObject", "Radius,Float"}, [](const StoryLine& line) {
                                  // The locator serves as the name of the zone. Left out, it is
                                  // empty, and the animal is released from its zone instead.
                                  Tell<ActionMoveAnimalToZone>(line.Text(1), line.Text(2), line.Float(3));
                              });

void Walk(const StoryLine& line, bool run) {
    // Mind the order of the two flags: first whether it runs, which the command decides, then
    // whether the place is saved, which is the script's third argument.
    Tell<ActionWalkAnimalToPosition>(line.Text(1), line.Text(2), run, line.Bool(3));
}
const StoryCommand walk("walk_animal", "Walk the animal to a location",
                        {"Animal,Animal", "Locator,GameObject", "Save Location,Bool"},
                        [](const StoryLine& line) { Walk(line, false); });
const StoryCommand run("run_animal", "Run the animal to a location",
                       {"Animal,Animal", "Locator,GameObject", "Save Location,Bool"},
                       [](const StoryLine& line) { Walk(line, true); });

const StoryCommand animate("animate_animal", "Animate an animal", {"Animal,Animal", "Animation Name,String"},
                           [](const StoryLine& line) { Tell<ActionAnimateAnimal>(line.Text(1), line.Text(2)); });
const StoryCommand changeRes("animal_res", "Change animal resolution", {"Hi Res,Bool"},
                             [](const StoryLine& line) { Tell<ActionChangeAnimalRes>(line.Bool(1)); });
const StoryCommand dress("set_outfit", "Set an animal outfit", {"Animal, Animal", "OutfitID, Int", "Add, Bool"},
                         [](const StoryLine& line) { Tell<ActionSetOutfit>(line.Text(1), line.Int(2), line.Bool(3)); });
}

// ---------------------------------------------------------------------- Coming and going

void ActionAnimalUnlock::OnEnter() {
    auto* data = AnimalConfig::Find(_animalName);
    if (!data) {
        Log::Error(this, "Cannot spawn animal: " + _animalName);
        return ExitState();
    }
    // Comes before the world is asked for, so the player has the animal even if it can't appear
    // now.
    PlayerState::UnlockAnimal(data->Name);
    PRTransform place{{}, {}};
    if (!_locator.empty() && StreamLoader::HasLocator(_locator, true)) {
        place = StreamLoader::GetLocator(_locator, true);
        // Only a locator that was found is saved. Otherwise the empty place would become the
        // animal's own.
        if (_stay) PlayerState::SaveAnimalWorldPos(data->Name, place);
    }
    auto world = GameManager->CurrentWorld;
    if (!world) {
        Log::Info(this, "There is no world for {0}.", _animalName);
        return ExitState();
    }
    // Registered before spawning, so that an event raised during that call already ends the step.
    // There is no time limit here.
    GlobalEvent->WorldAnimalsLoadedEvent.Register(this, &ActionAnimalUnlock::ExitState);
    world->Animals.SpawnAnimal(data, place.pos, place.rot, _reload);
}
void ActionAnimalUnlock::OnExit() {
    // Without this, a later load would call ExitState on a step that is already over.
    GlobalEvent->WorldAnimalsLoadedEvent.UnRegister(this, &ActionAnimalUnlock::ExitState);
}

// As the player's state and the world know it. Scripts needn't mind capitals.
static std::string NameOf(const std::string& animal) {
    // An unknown name comes back as it was written, so callers can go on with it and simply find
    // no animal.
    auto* data = AnimalConfig::Find(animal);
    return data ? data->Name : animal;
}

void ActionRemoveAnimal::OnEnter() {
    auto name = NameOf(_animalName);
    // The player's state changes with or without a world. Only the model needs one.
    PlayerState::LockAnimal(name);
    if (auto world = GameManager->CurrentWorld) world->Animals.DespawnAnimal(name);
    ExitState();
}

// ---------------------------------------------------------------------- Directions

void WorldAnimalAction::OnEnter() {
    // Replaced for good, since the Direct methods use the name as a key in the player's state.
    _animalName = NameOf(_animalName);
    auto world = GameManager->CurrentWorld;
    // No world counts like a missing animal: both lead to DoWithout.
    if (auto animal = world ? world->Animals.GetWorldAnimal(_animalName) : nullptr)
        Direct(*animal);
    else
        DoWithout();
    // Ends the step for all subclasses, so Direct and DoWithout don't do it themselves. It comes
    // last because DoWithout may still push a step that is to follow.
    ExitState();
}

void ActionPositionWorldAnimal::DoWithout() {
    // Unlocks the animal as well as bringing it. If there is no world either, that step still
    // unlocks it and then ends by itself.
    _myFSM->PushNext(std::make_shared<ActionAnimalUnlock>(_animalName, _locator, _stay, false));
}
void ActionPositionWorldAnimal::Direct(WorldAnimalAnimations& animal) {
    bool hasPlace = StreamLoader::HasLocator(_locator, true);
    auto place = hasPlace ? StreamLoader::GetLocator(_locator, true) : PRTransform();
    // Four cases: with a place and `stay` it remains there; with `stay` alone no place is handed
    // over; with a place alone it is put there and wanders on; with neither it just wanders.
    if (_stay && hasPlace) return animal.StayAtLocation(place, _idleAnim, true);
    if (_stay) return animal.StayAtLocation(Ref<SceneObject>(), _idleAnim, false, true);
    if (hasPlace) animal.PutTo(place);
    animal.ResumeWander();
}

void ActionWalkAnimalToPosition::Direct(WorldAnimalAnimations& animal) {
    // Without the locator nothing is saved, and the animal wanders on.
    if (!StreamLoader::HasLocator(_locator, true)) return animal.ResumeWander();
    auto place = StreamLoader::GetLocator(_locator, true);
    // The goal is saved when the walk begins, not on arrival, because the step doesn't wait for
    // the animal.
    if (_saveLocation) PlayerState::SaveAnimalWorldPos(_animalName, place);
    animal.GoToAndStay(place, _run);
}

void ActionMoveAnimalToZone::Direct(WorldAnimalAnimations& animal) {
    // The saved place and parent go first, as they would contradict the zone. This also happens
    // when the zone is empty and the animal is set free.
    PlayerState::RemoveSavedAnimalWorldPos(_animalName);
    PlayerState::RemoveSavedAnimalParent(_animalName);
    animal.Object().SetParent({});
    if (_zoneName.empty())
        animal.ReleaseFromZone();
    else
        animal.WanderOnZone(_zoneName, _radius, false);
}

void ActionAnimateAnimal::Direct(WorldAnimalAnimations& animal) {
    animal.PlayAnim(_animationName);
    // Capitals don't matter: "W_Idle_Default_01" is played and remembered, while a name without
    // "idle" is only played.
    if (engine::ToLower(_animationName).find("idle") != std::string::npos)
        PlayerState::SetAnimalWorldIdleAnim(_animalName, _animationName);
}

void ActionFollowAnimal::OnEnter() {
    if (auto hud = WorldButtons::instance()) hud->FollowAnimal(_animal);
    ExitState();
}

// ---------------------------------------------------------------------- Looks

void ActionChangeAnimalRes::OnEnter() {
    auto world = GameManager->CurrentWorld;
    // With the wanted models already in use nothing would be loaded, and the step would wait for
    // an event that this change never raises.
    if (!world || world->Animals.IsUsingHiRes() == _hiRes) return ExitState();
    GlobalEvent->WorldAnimalsLoadedEvent.Register(this, &ActionChangeAnimalRes::ExitState);
    world->Animals.ChangeRes(_hiRes);
}
void ActionChangeAnimalRes::OnExit() {
    GlobalEvent->WorldAnimalsLoadedEvent.UnRegister(this, &ActionChangeAnimalRes::ExitState);
}

// The animal is looked up when the step is made, not when it is entered.
ActionSetOutfit::ActionSetOutfit(std::string_view animalName, int outfitID, bool addOutfit)
    : _outfitID(outfitID), _addOutfit(addOutfit), _data(AnimalConfig::Find(animalName)) {}

void ActionSetOutfit::OnEnter() {
    _startTime = engine::Time->GameTime();
    if (!_data) return ExitState();
    if (_addOutfit) {
        // Unlocked first, then put on. Taking an outfit off below doesn't lock it again.
        InventoryManager::UnlockOutfit(_outfitID);
        InventoryManager::ChangeOutfit(_data->ID, _outfitID);
    } else {
        InventoryManager::TakeOffOutfit(_data->ID, _outfitID);
    }
    // The inventory has changed by now, so the reload shows the new look. Registering comes before
    // Invoke in case the loading ends within that call.
    GlobalEvent->WorldAnimalsLoadedEvent.Register(this, &ActionSetOutfit::ExitState);
    GlobalEvent->ReloadWorldAnimalEvent.Invoke(_data);
}
void ActionSetOutfit::OnUpdate() {
    constexpr double timeOut = 3;
    // Entered at 10 seconds, the step still waits at 13 and gives up just after. The outfit stays
    // changed; only the waiting ends, so that the story can go on.
    if (engine::Time->GameTime() - _startTime <= timeOut) return;
    Log::Error(this, "Error in ActionSetOutfit. Took too long to load animal: " + _data->Name);
    ExitState();
}
void ActionSetOutfit::OnExit() { GlobalEvent->WorldAnimalsLoadedEvent.UnRegister(this, &ActionSetOutfit::ExitState); }
