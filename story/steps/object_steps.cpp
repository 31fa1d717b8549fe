/*
 * Turns script lines into steps that put things and effects into the world, animate them and take
 * them out again. A spawning step asks for its copy when it is constructed and keeps it hidden; at
 * its turn it places the copy, fades it in and hands it to the WorldObjects of the current world.
 * Later steps find things there by id alone, so a spawn has to come before the steps that name its
 * id. Only ActionSpawn waits over several updates; the other steps end in OnEnter.
 */
#include "story/steps/object_steps.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/animation/animator.h"
#include "engine/render/tweens.h"
#include "services/assets/asset_loader.h"
#include "ui/steps/story_command.h"
#include "world/map_effect.h"
#include "world/stream_loader.h"
#include "world/world_animal_animations.h"
#include "world/world_manager.h"

static const Register<ActionSpawnObject> spawnObject("ActionSpawnObject");
static const Register<ActionSpawnPersistedObject> spawnPersistedObject("ActionSpawnPersistedObject");
static const Register<ActionSpawnEffect> spawnEffect("ActionSpawnEffect");
static const Register<ActionRemoveTempObject> removeTempObject("ActionRemoveTempObject");
static const Register<ActionRemovePersistedObject> removePersistedObject("ActionRemovePersistedObject");
static const Register<ActionRemoveEffectObject> removeEffectObject("ActionRemoveEffectObject");
static const Register<ActionAnimateSpawnedObject> animateSpawnedObject("ActionAnimateSpawnedObject");

// ---------------------------------------------------------------------- What scripts say

static const StoryCommand spawn("spawn_obj", "Spawn a prefab by name",
                                {"Unique id,String", "Prefab Name,String", "Locator,GameObject", "Persist,Bool"},
                                [](const StoryLine& line) {
                                    // The fourth argument picks the step: true gives the persisted
                                    // one, false the one that is kept as a temp object.
                                    if (line.Bool(4))
                                        Tell<ActionSpawnPersistedObject>(line.Text(1), line.Text(2), line.Text(3));
                                    else
                                        Tell<ActionSpawnObject>(line.Text(1), line.Text(2), line.Text(3));
                                });
static const StoryCommand spawnToParent("spawn_obj_to_parent", "Spawn a prefab by name",
                                        {"Unique id,String", "Prefab Name,String", "ParentName,String"},
                                        [](const StoryLine& line) {
                                            // The locator stays empty because PutInPlace asks for
                                            // the parent first and doesn't read the locator once a
                                            // parent is named.
                                            Tell<ActionSpawnObject>(line.Text(1), line.Text(2), "", line.Text(3));
                                        });
static const StoryCommand
    effect("spawn_effect", "Spawn an effect by name", {"Unique id,String", "Prefab Name,String", "Locator,GameObject"},
           [](const StoryLine& line) { Tell<ActionSpawnEffect>(line.Text(1), line.Text(2), line.Text(3)); });
static const StoryCommand effectToParent("spawn_effect_to_parent", "Spawn an effect by name",
                                         {"Unique id,String", "Prefab Name,String", "ParentName,String"},
                                         [](const StoryLine& line) {
                                             Tell<ActionSpawnEffect>(line.Text(1), line.Text(2), "", line.Text(3));
                                         });
static const StoryCommand removeObject("remove_obj", "Remove an object using persistent id", {"ID,String"},
                                       [](const StoryLine& line) {
                                           // An id doesn't tell which kind of thing it belongs to.
                                           // The steps for temp things and effects pass over an id
                                           // they don't find.
                                           Tell<ActionRemoveTempObject>(line.Text(1));
                                           Tell<ActionRemovePersistedObject>(line.Text(1));
                                           Tell<ActionRemoveEffectObject>(line.Text(1));
                                       });
static const StoryCommand animate("animate_obj", "Animate an object that was spawned",
                                  {"Unique id,String", "Animation,String"}, [](const StoryLine& line) {
                                      Tell<ActionAnimateSpawnedObject>(line.Text(1), line.Text(2));
                                  });

// ---------------------------------------------------------------------- Things

// Another thing of the story, or an animal.
static Ref<SceneObject> FindParent(const std::string& name) {
    // A temp object wins over an animal of the same name. The answer is empty without a world or a
    // match, and callers must check it.
    auto world = GameManager->CurrentWorld;
    if (!world) return {};
    if (auto thing = world->WorldObjects.GetTempObject(name)) return thing;
    auto animal = world->Animals.GetWorldAnimal(name);
    return animal ? &animal->Object() : nullptr;
}

ActionSpawn::ActionSpawn(std::string id, std::string prefabName, std::string locator, std::string parentName)
    : _id(std::move(id)), _prefabName(std::move(prefabName)), _locator(std::move(locator)),
      _parentName(std::move(parentName)), _loader(GameManager->WorldRoot) {
    // "Lamp" becomes "Lamp.prefab", while "Lamp.prefab" stays as it is.
    if (_prefabName.find(".prefab") == std::string::npos) _prefabName += ".prefab";
    // Without a world root nothing is requested. _go stays empty and _isMissing false, so the step
    // ends through the timeout in OnUpdate.
    if (!_loader) return;
    // A copy may come after the step has gone.
    _uid = AssetLoader::Spawn<AssetLoader>(_loader, _prefabName, [step = Ref<ActionSpawn>(this)](auto copy) {
        if (!step) return;
        step->_go = copy;
        // An empty copy means that the load has failed. With this mark OnUpdate gives up at once
        // instead of waiting out _timeOut.
        step->_isMissing = !copy;
        if (!copy) return;
        // The copy may arrive long before the step's turn, so it must not be seen yet.
        copy->SetActive(false);
        copy->SetName(step->_id);
    });
}
ActionSpawn::~ActionSpawn() {
    // A _uid other than 0 means that the copy still belongs to the step. This releases it when the
    // step is dropped before its turn or has given up.
    if (_uid) AssetLoader::Despawn(_loader, _uid);
}

// The timeout counts from the step's turn, not from the request in the constructor.
void ActionSpawn::OnEnter() { _startTime = engine::Time->GameTime(); }

void ActionSpawn::OnUpdate() {
    if (!_go) {
        // Entered at 100, the step still waits at 105 and gives up at the first update after that.
        bool isLate = engine::Time->GameTime() - _startTime > _timeOut;
        if (_isMissing || isLate) GiveUp("Error: ActionSpawnObject ", _locator);
        return;
    }
    // On false, GiveUp has already logged the reason and left the state. The copy is placed before
    // it is shown, so it never appears in a wrong spot.
    if (!PutInPlace()) return;
    _go->SetActive(true);
    // Hidden renderers are included, so that every part starts the fade from nothing.
    for (auto& part : _go->FindAllBelow<engine::Renderer>(Self::Include, Hidden::Include)) part->SetAlpha(0);
    engine::Fade(_go, 1, 0.3f).With(engine::Ease::OutCubic);
    // From here on the destructor must leave the copy alone, or the thing would vanish from the
    // world together with the step.
    _uid = 0;
    Place();
    ExitState();
}

bool ActionSpawn::PutInPlace() {
    if (!_parentName.empty()) {
        auto parent = FindParent(_parentName);
        if (!parent) return GiveUp("No parent found: ActionSpawnObject ", _parentName);
        _go->SetParent(parent);
        // The reset has to follow SetParent, as it is the place relative to the new parent that is
        // cleared.
        CGUtil::ResetTransformLocal(_go);
        return true;
    }
    if (!StreamLoader::HasLocator(_locator, true)) return GiveUp("No Locator found: ActionSpawnObject ", _locator);
    auto pose = StreamLoader::GetLocator(_locator, true);
    _go->SetPosition(pose.pos);
    _go->SetRotation(pose.rot);
    return true;
}

// Always answers false, so that PutInPlace can log, leave and report failure in one return.
bool ActionSpawn::GiveUp(std::string_view reason, const std::string& place) {
    Log::Error(this, std::string(reason) + _prefabName + ", " + place);
    ExitState();
    return false;
}

void ActionSpawnObject::Place() {
    if (auto world = GameManager->CurrentWorld) world->WorldObjects.AddTempObject(_id, _go);
}

void ActionSpawnPersistedObject::Place() {
    auto world = GameManager->CurrentWorld;
    if (!world) return;
    // Deleting goes by id alone, so it has to come before AddObject, or it would hit the new
    // object too.
    world->WorldObjects.DeleteObjectByID(_id);
    PersistedObjectModel model;
    model.id = _id;
    // This is the name with the ending that the constructor added.
    model.prefabName = _prefabName;
    model.lightingType = ObjectLightingType::ENVIRONMENT;
    world->WorldObjects.AddObject(model, _go, AssetLoader::UnRef(GameManager->WorldRoot, _go));
}

// ---------------------------------------------------------------------- Effects

void ActionSpawnEffect::OnEnter() {
    // Spawn has several early returns. Leaving the state here means that a failed effect doesn't
    // hold up the story.
    Spawn();
    ExitState();
}

void ActionSpawnEffect::Spawn() {
    if (!ParticleManager::instance()) return;
    Vector3 place;
    Ref<SceneObject> parent;
    if (!_parentName.empty()) {
        parent = FindParent(_parentName);
        if (!parent) return Log::Error(this, "No parent found: ActionSpawnEffect " + _prefabName + ", " + _parentName);
    } else {
        if (!StreamLoader::HasLocator(_locator, true))
            return Log::Error(this, "No Locator found: ActionSpawnEffect " + _prefabName + ", " + _locator);
        // Only the position is taken; an effect doesn't turn with its locator as a spawned object
        // does.
        place = StreamLoader::GetLocator(_locator, true).pos;
    }
    // Scripts can't write a folder.
    EffectData data;
    // "Sparkle" becomes "Effects/Sparkle".
    data.EffectPrefabName = "Effects/" + _prefabName;
    auto effect = CreateMapEffect(data, place, parent);
    if (!effect) return;
    // Without a parent the reset would throw away the place taken from the locator.
    if (parent) CGUtil::ResetTransformLocal(&effect->Object());
    if (auto world = GameManager->CurrentWorld) world->WorldObjects.AddEffectObject(_name, &effect->Object());
}

// ---------------------------------------------------------------------- Their end, and what they do

void ActionRemoveTempObject::OnEnter() {
    auto world = GameManager->CurrentWorld;
    if (auto thing = world ? world->WorldObjects.GetTempObject(_id) : nullptr) {
        // The id is free at once, although the thing can be seen for another 0.3 seconds. The fade
        // holds the thing itself, so a new one under the same id isn't touched.
        world->WorldObjects.RemoveTempObject(_id);
        // Where something else takes its place, that is whole before this one pales.
        engine::Fade(thing, 0, 0.3f).With(engine::Ease::InCubic).Then(thing, [thing] {
            AssetLoader::Despawn(GameManager->WorldRoot, thing);
        });
    }
    ExitState();
}
void ActionRemovePersistedObject::OnEnter() {
    if (auto world = GameManager->CurrentWorld) world->WorldObjects.DeleteObjectByID(_id);
    ExitState();
}
void ActionRemoveEffectObject::OnEnter() {
    auto world = GameManager->CurrentWorld;
    if (auto effect = world ? world->WorldObjects.GetEffectObject(_id) : nullptr) {
        engine::Destroy(effect);
        world->WorldObjects.RemoveEffectObject(_id);
    }
    ExitState();
}

void ActionAnimateSpawnedObject::OnEnter() {
    auto world = GameManager->CurrentWorld;
    if (world && !_id.empty()) {
        // A temp thing hides a persisted one with the same id. If there is no thing or no
        // animator, the step ends without a word, and it never waits for the animation.
        auto thing = world->WorldObjects.GetTempObject(_id);
        if (!thing) thing = world->WorldObjects.GetById(_id);
        if (auto animator = thing ? thing->FindBelow<engine::Animator>() : nullptr) animator->Play(_animation);
    }
    ExitState();
}
