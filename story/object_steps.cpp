/*
 * Steps and script commands that spawn prefabs and lift fog. ActionSpawn begins loading in its
 * constructor, keeps the copy hidden, and in OnUpdate moves it to its locator once its turn has
 * come. The subclasses' Place then hands it to the world, either as a temporary object or as a
 * persisted one. Until that moment _uid marks the load as the step's own, to be despawned with it.
 */
#include "story/object_steps.h"
#include "services/assets/asset_loader.h"
#include "story/script/story_command.h"
#include "world/stream_loader.h"
#include "world/world_manager.h"

static const Register<ActionSpawnObject> spawnObject("ActionSpawnObject");
static const Register<ActionSpawnPersistedObject> spawnPersistedObject("ActionSpawnPersistedObject");
static const Register<ActionClearFog> clearFog("ActionClearFog");

static const StoryCommand spawn("spawn_obj", "Spawn a prefab by name",
                                {"Unique id,String", "Prefab Name,String", "Locator,GameObject", "Persist,Bool"},
                                [](const StoryLine& line) {
                                    if (line.Bool(4))
                                        Tell<ActionSpawnPersistedObject>(line.Text(1), line.Text(2), line.Text(3));
                                    else
                                        Tell<ActionSpawnObject>(line.Text(1), line.Text(2), line.Text(3));
                                });
static const StoryCommand clear("clear_fog", "Clear fog", {"Chapter,Int"},
                                [](const StoryLine& line) { Tell<ActionClearFog>(line.Int(1)); });

ActionSpawn::ActionSpawn(std::string id, std::string prefabName, std::string locator)
    : _id(std::move(id)), _prefabName(std::move(prefabName)), _locator(std::move(locator)),
      _loader(GameManager->WorldRoot) {
    // Scripts may leave the ending out: "tree" becomes "tree.prefab", while "tree.prefab" stays as
    // it is.
    if (!_prefabName.ends_with(".prefab")) _prefabName += ".prefab";
    // Without a world root nothing is loaded and _isMissing stays false, so the step gives up only
    // when its time has run out.
    if (!_loader) return;
    // A copy may come after the step has gone.
    _uid = AssetLoader::Spawn<AssetLoader>(_loader, _prefabName, [step = Ref<ActionSpawn>(this)](auto copy) {
        if (!step) return;
        step->_go = copy;
        step->_isMissing = !copy;
        if (!copy) return;
        // The copy can arrive long before the step's turn and would otherwise stand in the world
        // too early.
        copy->SetActive(false);
        copy->SetName(step->_id);
    });
}
ActionSpawn::~ActionSpawn() {
    // Still set when the step was dropped or gave up, in which case the copy or the running load
    // is taken back.
    if (_uid) AssetLoader::Despawn(_loader, _uid);
}

// The time limit counts from the step's turn, not from the start of loading in the constructor.
void ActionSpawn::OnEnter() { _startTime = engine::Time->GameTime(); }

void ActionSpawn::OnUpdate() {
    if (!_go) {
        bool isLate = engine::Time->GameTime() - _startTime > _timeOut;
        // A load that came back empty ends the wait at once; one that is merely slow gets the full
        // 5 seconds.
        if (_isMissing || isLate) GiveUp("Error: ActionSpawnObject ");
        return;
    }
    if (!StreamLoader::HasLocator(_locator, true)) return GiveUp("No Locator found: ActionSpawnObject ");
    auto pose = StreamLoader::GetLocator(_locator, true);
    _go->SetPosition(pose.pos);
    _go->SetRotation(pose.rot);
    _go->SetActive(true);
    // From here the copy belongs to the world. If the id stayed set, the destructor would despawn
    // the object that was just placed.
    _uid = 0;
    Place();
    ExitState();
}
void ActionSpawn::GiveUp(std::string_view reason) {
    Log::Error(this, std::string(reason) + _prefabName + ", " + _locator);
    ExitState();
}

void ActionSpawnObject::Place() {
    if (auto world = GameManager->CurrentWorld) world->WorldObjects.AddTempObject(_id, _go);
}

void ActionSpawnPersistedObject::Place() {
    auto world = GameManager->CurrentWorld;
    if (!world) return;
    // The old object goes first, so that the id stands for one object only.
    world->WorldObjects.DeleteObjectByID(_id);
    PersistedObjectModel model;
    model.id = _id;
    model.prefabName = _prefabName;
    world->WorldObjects.AddObject(model, _go, AssetLoader::UnRef(GameManager->WorldRoot, _go));
}

void ActionClearFog::OnEnter() {
    if (auto world = GameManager->CurrentWorld) {
        // The state is changed before the meshes are updated from it.
        world->State.RevealChapter(_chapter, false, 0.5f);
        world->Render.UpdateMeshes(0, false, false);
    }
    ExitState();
}
