#pragma once
#include "core/util/pose.h"
#include "engine/scene/object.h"
#include <string>
#include <string_view>

class AnimalConfig;

// The animals that the player has, by their names in AnimalConfig, and what each of them does in the world.
namespace PlayerState {

// These ignore animals that the configuration doesn't know. Without one it is the game's own.
void UnlockAnimal(std::string_view animalId, engine::Ref<AnimalConfig> config = {});
void CleanAnimal(std::string_view animalId, engine::Ref<AnimalConfig> config, bool clean, bool anim = false,
                 float animDuration = 0);

void LockAnimal(std::string_view animalId);
bool IsAnimalUnlocked(std::string_view animalId);
bool GetAnimalClean(std::string_view animalId);

// How many entries there are about animals, for analytics.
int GetUnlockedAnimalCount();

void UnlockAnimalCollection(std::string_view animalName);
bool IsAnimalUnlockedForCollection(std::string_view animalName);
int GetAnimalBoosterRank(std::string_view animalName);
void IncrementAnimalBoosterRank(std::string_view animalName);

// The lion, unless the player chose another.
std::string GetFavoriteAnimal();
void SetFavoriteAnimal(std::string_view animalName);
std::string GetFavoriteAnimalLocalized();

// The one that plays the current level. The lion, unless the player chose another.
std::string GetCurrentAnimal();
void SetCurrentAnimal(std::string_view animalName);

// Where an animal stays. Without such a place the position is zero.
void SaveAnimalWorldPos(std::string_view animalName, engine::Ref<engine::SceneObject> object);
void SaveAnimalWorldPos(std::string_view animalName, const PRTransform& place);
PRTransform GetAnimalWorldPos(std::string_view animalName);
void RemoveSavedAnimalWorldPos(std::string_view animalName);

// Where it walks about. An empty zone is none.
void SetAnimalWorldZone(std::string_view animalName, std::string_view zone, float radius);
std::string GetAnimalWorldZone(std::string_view animalName);
float GetAnimalWorldZoneRadius(std::string_view animalName);

// The object that it is attached to, by name.
void SaveAnimalParent(std::string_view animalName, engine::Ref<engine::SceneObject> parent);
engine::Ref<engine::SceneObject> GetAnimalParent(std::string_view animalName);
void RemoveSavedAnimalParent(std::string_view animalName);

// What it does where it stays.
void SetAnimalWorldIdleAnim(std::string_view animalName, std::string_view animation);
std::string GetAnimalWorldAnimIdle(std::string_view animalName);
void RemoveSavedAnimalWorldIdleAnim(std::string_view animalName);
}
