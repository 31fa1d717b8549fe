/*
 * Keeps world objects in the player's state, in two branches. One holds placed objects as flat
 * maps, which ToObject writes and FromObject reads back. The other holds small values about an
 * object, such as progress, choice and finished tasks, under its id. Loading the placed objects
 * also cleans up: entries that can't be used are logged and removed.
 */
#include "app/player/player_world.h"
#include "app/player/player_state.h"
#include "app/player/state_key.h"
#include "core/constants/state_keys.h"
#include "core/log/log.h"
#include "core/util/read_field.h"
#include "gs/data/data.h"
#include "gs/data/json.h"

using CGUtil::ReadField, gs::data::Data;

gs::data::Dictionary PersistedObjectModel::ToObject() const {
    // These names are the stored format and must match those in FromObject, or saved objects lose
    // fields. The lighting type is stored as its number, so reordering that enum would change what
    // saved objects mean.
    return Data::Obj("id", id, "prefabName", prefabName, "px", position.x, "py", position.y, "pz", position.z, "rx",
                     rotation.x, "ry", rotation.y, "rz", rotation.z, "lightingType", int(lightingType), "anim", anim,
                     "isAnimalParent", isAnimalParent);
}
std::optional<PersistedObjectModel> PersistedObjectModel::FromObject(const gs::data::Value& stored) {
    auto fields = stored.AsDictionary();
    if (!fields) return {};
    auto text = [&](const char* key) { return ReadField<std::string>(fields, key); };
    auto number = [&](const char* key) { return ReadField<float>(fields, key); };
    return PersistedObjectModel{.id = text("id"),
                                .prefabName = text("prefabName"),
                                .position = {number("px"), number("py"), number("pz")},
                                .rotation = {number("rx"), number("ry"), number("rz")},
                                .lightingType = ObjectLightingType(ReadField<int>(fields, "lightingType")),
                                .anim = text("anim"),
                                .isAnimalParent = ReadField<bool>(fields, "isAnimalParent")};
}

namespace PlayerState {

// GetFloat alone would give 0 for a missing value, so the full saturation of 1 needs its own
// check.
float GetWorldSaturation() { return HasValue(GameConst::WORLD_SATURATION) ? GetFloat(GameConst::WORLD_SATURATION) : 1; }
void SetWorldSaturation(float saturation) { SetValue(GameConst::WORLD_SATURATION, saturation); }

static std::string ObjectKey(std::string_view id) { return StateKey(GameConst::WORLD_OBJECTS, id); }

// The whole map under the id is replaced, so a second save with the same id takes the place of the
// first.
void SaveWorldObject(const PersistedObjectModel& model) { SetValue(ObjectKey(model.id), model.ToObject()); }
// This gives an object even if its prefabName is empty, and removes nothing, unlike
// GetWorldObjects.
std::optional<PersistedObjectModel> GetWorldObject(std::string_view id) {
    return PersistedObjectModel::FromObject(GetValue(ObjectKey(id)));
}
std::vector<PersistedObjectModel> GetWorldObjects() {
    std::vector<PersistedObjectModel> models;
    auto stored = GetValue(GameConst::WORLD_OBJECTS).AsDictionary();
    if (!stored) return models;
    // Broken ids are gathered and removed after the loop, since removing them inside it would
    // change the dictionary being walked.
    std::vector<std::string> broken;
    for (auto [id, value] : stored) {
        // A null entry is passed over without a warning and isn't removed.
        if (value.IsNull()) continue;
        auto model = PersistedObjectModel::FromObject(value);
        // Without a prefabName there is no template to copy, so such a map counts as broken, too.
        if (model && !model->prefabName.empty()) {
            models.push_back(std::move(*model));
            continue;
        }
        Log::Warning("PlayerState", "Failed to load persisted object: " + gs::data::JSON::Stringify(value));
        broken.emplace_back(id);
    }
    for (auto& id : broken) RemoveWorldObjectById(id);
    return models;
}
void RemoveWorldObject(const PersistedObjectModel& model) { RemoveWorldObjectById(model.id); }
void RemoveWorldObjectById(std::string_view id) {
    // An empty id names no object, so nothing is removed for it.
    if (!id.empty()) Remove(ObjectKey(id));
}
void ClearWorldObjects() { Remove(GameConst::WORLD_OBJECTS); }

// The short names here are part of the saved state: renaming one would lose what players have
// stored under it.
static std::string ProgressKey(std::string_view id, const char* what) {
    return StateKey(GameConst::WORLD_OBJECT_PROGRESS, id, what);
}
// Nothing stored reads as 0 here and for the streak, and as false for revealed and complete.
int GetWorldObjectProgress(std::string_view id) { return GetInt(ProgressKey(id, "p")); }
void SetWorldObjectProgress(std::string_view id, int progress) { SetValue(ProgressKey(id, "p"), progress); }
bool GetWorldObjectRevealed(std::string_view id) { return GetBool(ProgressKey(id, "r")); }
void SetWorldObjectRevealed(std::string_view id, bool value) { SetValue(ProgressKey(id, "r"), value); }
int GetWorldObjectStreak(std::string_view id) { return GetInt(ProgressKey(id, "s")); }
void SetWorldObjectStreak(std::string_view id, int streak) { SetValue(ProgressKey(id, "s"), streak); }
bool GetWorldObjectComplete(std::string_view id) { return GetBool(ProgressKey(id, "c")); }
void SetWorldObjectComplete(std::string_view id, bool complete) { SetValue(ProgressKey(id, "c"), complete); }

// GetWorldObjectChoice gives 0 both for no choice and for a chosen 0; only this tells them apart.
bool HasWorldObjectChoice(std::string_view id) { return HasValue(ProgressKey(id, "choice")); }
int GetWorldObjectChoice(std::string_view id) { return GetInt(ProgressKey(id, "choice")); }
void SetWorldObjectChoice(std::string_view id, int choice) { SetValue(ProgressKey(id, "choice"), choice); }

static std::string TaskKey(std::string_view id, std::string_view task) {
    // The extra "t" keeps task names apart from the names above: a task called "c" doesn't touch
    // the object's complete flag.
    return StateKey(GameConst::WORLD_OBJECT_PROGRESS, id, "t", task);
}
bool GetWorldObjectTaskComplete(std::string_view id, std::string_view taskName) {
    // That there is a value is what counts, not which one: a stored 0 would be complete as well.
    return HasValue(TaskKey(id, taskName));
}
void CompleteWorldObjectTask(std::string_view id, std::string_view taskName) { SetValue(TaskKey(id, taskName), 1); }
// Removes the branch of the id in one step, with its choice and its tasks. The placed object
// itself stays.
void RemoveWorldObjectProgress(std::string_view id) { Remove(StateKey(GameConst::WORLD_OBJECT_PROGRESS, id)); }
}
