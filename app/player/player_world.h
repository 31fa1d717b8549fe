#pragma once
#include "engine/base/enum.h"
#include "engine/base/math.h"
#include "gs/data/value.h"
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// In whose light an object stands.
ENGINE_ENUM(ObjectLightingType, ENVIRONMENT, CHARACTER)

// An object that a story has left in the world for good.
struct PersistedObjectModel {
    std::string id;

    // The template that it is a copy of.
    std::string prefabName;

    // The rotation is in degrees.
    engine::Vector3 position, rotation;

    ObjectLightingType lightingType = ObjectLightingType::CHARACTER;
    std::string anim;

    // Animals can sit on it.
    bool isAnimalParent = false;

    bool operator==(const PersistedObjectModel&) const = default;
    gs::data::Dictionary ToObject() const;

    // None for what is no map.
    static std::optional<PersistedObjectModel> FromObject(const gs::data::Value& stored);
};

// The objects of the world, by id: those that the player has placed, and how far the player has come with those that
// were there.
namespace PlayerState {

// From 0 to 1.
float GetWorldSaturation();
void SetWorldSaturation(float saturation);

void SaveWorldObject(const PersistedObjectModel& model);
std::optional<PersistedObjectModel> GetWorldObject(std::string_view id);

// Removes what can't be read.
std::vector<PersistedObjectModel> GetWorldObjects();

void RemoveWorldObject(const PersistedObjectModel& model);
void RemoveWorldObjectById(std::string_view id);
void ClearWorldObjects();

int GetWorldObjectProgress(std::string_view id);
void SetWorldObjectProgress(std::string_view id, int progress);
bool GetWorldObjectRevealed(std::string_view id);
void SetWorldObjectRevealed(std::string_view id, bool value);
int GetWorldObjectStreak(std::string_view id);
void SetWorldObjectStreak(std::string_view id, int streak);
bool GetWorldObjectComplete(std::string_view id);
void SetWorldObjectComplete(std::string_view id, bool complete);

// Which of its forms the player has chosen.
bool HasWorldObjectChoice(std::string_view id);
int GetWorldObjectChoice(std::string_view id);
void SetWorldObjectChoice(std::string_view id, int choice);

bool GetWorldObjectTaskComplete(std::string_view id, std::string_view taskName);
void CompleteWorldObjectTask(std::string_view id, std::string_view taskName);

// Forgets all of these about an object.
void RemoveWorldObjectProgress(std::string_view id);
}
