/*
 * Keeps what the player's state knows of each animal: whether it is unlocked, clean or in the
 * collection, its booster rank, and its place, zone, parent and animation in the world. Entries
 * lie under a key made of a prefix and the animal's name, so the same name has to be used for
 * writing and reading. Where a change is announced, it is stored first, so that listeners who ask
 * the state find the new value.
 */
#include "app/player/player_animals.h"
#include "app/config/animals/animal_config.h"
#include "app/player/player_state.h"
#include "app/player/state_key.h"
#include "core/constants/state_keys.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/read_field.h"
#include "core/util/time.h"
#include "gs/data/data.h"
#include "services/analytics.h"
#include "services/service_manager.h"

using gs::data::Data;

namespace PlayerState {

// A null config means the game's own configuration. The result is null for an animal that isn't in
// the one asked.
static const AnimalData* Find(std::string_view animal, const engine::Ref<AnimalConfig>& config) {
    return config ? config->GetAnimal(animal) : AnimalConfig::Find(animal);
}

// Doesn't ask whether the animal is unlocked already: a second call renews the time, reports to
// analytics and raises the event again.
void UnlockAnimal(std::string_view animalId, engine::Ref<AnimalConfig> config) {
    if (!Find(animalId, config)) return;
    SetValue(StateKey(GameConst::PLAYER_ANIMALS_PREFIX, animalId), true);
    SetValue(GameConst::LAST_UNLOCKED_ANIMAL, animalId);
    // This is local time, while level records use UTC, so it can only be compared with other local
    // seconds.
    SetValue(GameConst::LAST_UNLOCKED_ANIMAL_TIMESTAMP, CGUtil::GetLocalSeconds());
    ServiceManager::Analytics().AnimalUnlocked(animalId);
    GlobalEvent->AnimalUnlocked.Invoke(std::string(animalId));
}
// Writes false instead of removing the entry, and raises no event.
void LockAnimal(std::string_view animalId) { SetValue(StateKey(GameConst::PLAYER_ANIMALS_PREFIX, animalId), false); }
bool IsAnimalUnlocked(std::string_view animalId) {
    return !animalId.empty() && GetBool(StateKey(GameConst::PLAYER_ANIMALS_PREFIX, animalId));
}
// Counts entries whatever their value. If three animals were unlocked and one of them was locked
// again, its entry is still there with false, and the answer stays 3.
int GetUnlockedAnimalCount() {
    auto animals = GetValue(GameConst::PLAYER_ANIMALS_PREFIX).AsDictionary();
    return animals ? int(animals.Count()) : 0;
}

// The animation and its duration only reach the listeners when the animal becomes clean; for a
// dirty one they are ignored.
void CleanAnimal(std::string_view animalId, engine::Ref<AnimalConfig> config, bool clean, bool anim,
                 float animDuration) {
    if (!Find(animalId, config)) return;
    SetValue(StateKey(GameConst::PLAYER_ANIMALS_CLEANED_PREFIX, animalId), clean);
    if (clean)
        GlobalEvent->AnimalCleanedEvent.Invoke(std::string(animalId), anim, animDuration);
    else
        GlobalEvent->AnimalDirtyEvent.Invoke(std::string(animalId));
}
bool GetAnimalClean(std::string_view animalId) {
    return GetBool(StateKey(GameConst::PLAYER_ANIMALS_CLEANED_PREFIX, animalId));
}

void UnlockAnimalCollection(std::string_view animalName) {
    SetValue(StateKey(GameConst::PLAYER_ANIMALS_VIEWABLE_IN_COLLECTION, animalName), true);
}
bool IsAnimalUnlockedForCollection(std::string_view animalName) {
    return GetBool(StateKey(GameConst::PLAYER_ANIMALS_VIEWABLE_IN_COLLECTION, animalName));
}

int GetAnimalBoosterRank(std::string_view animalName) {
    return animalName.empty() ? 0 : GetInt(StateKey(GameConst::PLAYER_ANIMAL_BOOSTER_RANK, animalName));
}
// An empty name is ignored here and has rank 0 above, so no rank is stored without an animal.
void IncrementAnimalBoosterRank(std::string_view animalName) {
    if (!animalName.empty()) IncrementInt(StateKey(GameConst::PLAYER_ANIMAL_BOOSTER_RANK, animalName), 1);
}

// The lion is filled in on reading and not stored, so the state itself can't be asked whether the
// player chose it.
static std::string ChosenOrLion(const char* key) {
    auto name = GetString(key);
    return name.empty() ? AnimalConfig::LION : name;
}
std::string GetFavoriteAnimal() { return ChosenOrLion(GameConst::PLAYER_FAVORITE_ANIMAL); }
// Compares with the favourite as it is read, lion included. If nothing is stored and the lion is
// chosen, nothing is written, reported or raised. The old name is fetched before the write because
// analytics wants both.
void SetFavoriteAnimal(std::string_view animalName) {
    auto before = GetFavoriteAnimal();
    if (animalName == before) return;
    SetValue(GameConst::PLAYER_FAVORITE_ANIMAL, animalName);
    ServiceManager::Analytics().AnimalFavorited(animalName, before);
    GlobalEvent->AnimalFavorited.Invoke(std::string(animalName));
}
// Falls back to a general text when the animal isn't configured or its name has no translation.
std::string GetFavoriteAnimalLocalized() {
    auto* animal = Find(GetFavoriteAnimal(), {});
    bool hasName = animal && Localizer::HasKey(animal->NameLocalizerKey);
    return Localizer::Key(hasName ? animal->NameLocalizerKey : "animal_default_notify_name");
}

std::string GetCurrentAnimal() { return ChosenOrLion(GameConst::PLAYER_CURRENT_ANIMAL); }
void SetCurrentAnimal(std::string_view animalName) {
    if (animalName != GetCurrentAnimal()) SetValue(GameConst::PLAYER_CURRENT_ANIMAL, animalName);
}

// ---- In the world

static constexpr auto placeKey = "animal_world_pos.loc", zoneKey = "animal_world_pos.zone",
                      zoneRadiusKey = "animal_world_pos.zone_radius", parentKey = "animal_world_parent",
                      animationKey = "animal_world_anim";

// A null object leaves the place that was saved before as it is; only RemoveSavedAnimalWorldPos
// clears it.
void SaveAnimalWorldPos(std::string_view animalName, engine::Ref<engine::SceneObject> object) {
    if (object) SaveAnimalWorldPos(animalName, {object->Position(), object->Rotation()});
}
// The rotation is stored as three angles, not as a quaternion. GetAnimalWorldPos reads the same
// six names and turns the angles back, so both have to change together.
void SaveAnimalWorldPos(std::string_view animalName, const PRTransform& place) {
    auto angles = engine::ToAngles(place.rot);
    SetValue(StateKey(placeKey, animalName), Data::Obj("px", place.pos.x, "py", place.pos.y, "pz", place.pos.z, "rx",
                                                       angles.x, "ry", angles.y, "rz", angles.z));
}
PRTransform GetAnimalWorldPos(std::string_view animalName) {
    auto place = GetValue(StateKey(placeKey, animalName)).AsDictionary();
    // Four zeros are no rotation, so a caller can tell a missing place from one that was saved at
    // the origin.
    if (!place) return {{}, {0, 0, 0, 0}};
    auto read = [&](const char* key) { return CGUtil::ReadField<float>(place, key); };
    return {{read("px"), read("py"), read("pz")}, engine::FromAngles({read("rx"), read("ry"), read("rz")})};
}
void RemoveSavedAnimalWorldPos(std::string_view animalName) { Remove(StateKey(placeKey, animalName)); }

// Zone and radius go together: an empty zone removes both, and the radius passed with it is
// ignored.
void SetAnimalWorldZone(std::string_view animalName, std::string_view zone, float radius) {
    if (zone.empty()) {
        Remove(StateKey(zoneKey, animalName));
        Remove(StateKey(zoneRadiusKey, animalName));
        return;
    }
    SetValue(StateKey(zoneRadiusKey, animalName), radius);
    SetValue(StateKey(zoneKey, animalName), zone);
}
std::string GetAnimalWorldZone(std::string_view animalName) { return GetString(StateKey(zoneKey, animalName)); }
float GetAnimalWorldZoneRadius(std::string_view animalName) { return GetFloat(StateKey(zoneRadiusKey, animalName)); }

// Only the name is kept, so the parent must have one by which it can be found again. Null clears
// what was saved.
void SaveAnimalParent(std::string_view animalName, engine::Ref<engine::SceneObject> parent) {
    if (parent)
        SetValue(StateKey(parentKey, animalName), parent->Name());
    else
        RemoveSavedAnimalParent(animalName);
}
// Searches the scene anew at each call. The result is null without a saved name, and depends on
// which objects exist at that moment.
engine::Ref<engine::SceneObject> GetAnimalParent(std::string_view animalName) {
    auto name = GetString(StateKey(parentKey, animalName));
    return name.empty() ? nullptr : engine::FindObject(name);
}
void RemoveSavedAnimalParent(std::string_view animalName) { Remove(StateKey(parentKey, animalName)); }

void SetAnimalWorldIdleAnim(std::string_view animalName, std::string_view animation) {
    if (animation.empty())
        RemoveSavedAnimalWorldIdleAnim(animalName);
    else
        SetValue(StateKey(animationKey, animalName), animation);
}
std::string GetAnimalWorldAnimIdle(std::string_view animalName) {
    return GetString(StateKey(animationKey, animalName));
}
void RemoveSavedAnimalWorldIdleAnim(std::string_view animalName) { Remove(StateKey(animationKey, animalName)); }
}
