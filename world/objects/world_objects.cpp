/*
 * Rebuilds the lasting things from the player's records when the world starts, and keeps two lists
 * by id for what belongs to a story. Each record gets a root whose PersistedObject loads the model
 * when the camera is near; a model that a story already holds is attached at once. Init begins
 * with Shutdown, so a second call doubles neither roots nor listeners. A root can destroy itself
 * when its record is gone, which is why the searches check each reference.
 */
#include "world/objects/world_objects.h"
#include "app/game/game_manager.h"
#include "core/events/global_event.h"
#include "engine/render/tweens.h"
#include "services/assets/asset_loader.h"
#include "world/objects/persisted_object.h"
#include <ranges>

void WorldObjects::Init(WorldManager& manager) {
    WorldBase::Init(manager);
    Shutdown();
    GlobalEvent->StoryCompleted.Register(this, &WorldObjects::OnStoryCompleted);
    for (auto& model : PlayerState::GetWorldObjects()) AddObject(model);
}

void WorldObjects::Shutdown() {
    for (auto& root : std::exchange(_persisted, {}))
        if (root) engine::Destroy(&root->Object());
    EndStory();
    GlobalEvent->StoryCompleted.UnRegister(this, &WorldObjects::OnStoryCompleted);
}

Ref<PersistedObject> WorldObjects::AddObject(const PersistedObjectModel& model, const Ref<SceneObject>& inst,
                                             std::uint32_t UID) {
    auto root = SceneObject::Make(model.prefabName);
    auto object = root->Add<PersistedObject>();
    // List and id must be set before Attach or CheckDistance, since a load may answer at once and
    // OnLoad looks up the record by the id.
    object->SpawnList = {model.prefabName};
    object->Id = model.id;
    _persisted.push_back(object);
    if (inst) {
        root->SetPosition(inst->Position());
        root->SetRotation(inst->Rotation());
        PersistedObjectModel placed = model;
        placed.position = root->Position();
        placed.rotation = root->Angles();
        // Has to be stored before Attach: OnLoad reads the record back and destroys the root if
        // there is none.
        PlayerState::SaveWorldObject(placed);
        object->Attach(inst, model.prefabName, UID);
    } else {
        root->SetPosition(model.position);
        root->SetAngles(model.rotation);
        // The root must stand in its place by now, as the distance is measured from there.
        object->CheckDistance();
    }
    return object;
}

Ref<SceneObject> WorldObjects::Get(std::string_view name) const {
    // Walks from the back: of "Bench_1" and "Bench_2", added in this order, "Bench" finds the
    // second.
    for (auto& root : std::views::reverse(_persisted))
        if (root && root->Object().Name().find(name) != std::string::npos) return &root->Object();
    return {};
}
Ref<SceneObject> WorldObjects::GetById(std::string_view id) const {
    for (auto& root : std::views::reverse(_persisted))
        if (root && root->Model() && root->Id == id) return &root->Object();
    return {};
}

void WorldObjects::DeleteObjectByID(std::string_view id) {
    // The record goes even when no root has the id, and before the fade, so the next start doesn't
    // bring the thing back.
    PlayerState::RemoveWorldObjectById(id);
    for (std::size_t i = _persisted.size(); i-- > 0;) {
        auto root = _persisted[i];
        if (!root || root->Id != id) continue;
        _persisted.erase(_persisted.begin() + std::ptrdiff_t(i));
        root->PutDownAnimals();
        auto object = Ref<SceneObject>(&root->Object());
        // The root is out of the list already, so no search finds it during the 0.3 seconds in
        // which it fades.
        engine::Fade(object, 0, 0.3f).With(engine::Ease::InCubic).Then(object, [object] { engine::Destroy(object); });
        return;
    }
}

// ---------------------------------------------------------------------- What belongs to a story

void WorldObjects::EndStory() {
    // The loader also lets go of what the copies need in memory, so those that hang on others go before them.
    // One that hung on an animal may have gone with it.
    auto things = std::exchange(_tempObjects, {});
    for (auto& [id, object] : std::views::reverse(things))
        if (object) AssetLoader::Despawn(GameManager->WorldRoot, object);
    for (auto& [id, object] : std::exchange(_effectObjects, {})) engine::Destroy(object);
}
// Takes out the first entry only, so a second one with the same id counts from then on. An unknown
// id changes nothing.
void WorldObjects::Forget(ById& objects, std::string_view id) {
    auto object = std::ranges::find(objects, id, &ById::value_type::first);
    if (object != objects.end()) objects.erase(object);
}
Ref<SceneObject> WorldObjects::Find(const ById& objects, std::string_view id) {
    auto object = std::ranges::find(objects, id, &ById::value_type::first);
    return object == objects.end() ? nullptr : object->second;
}
