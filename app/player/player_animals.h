#pragma once
#include <string>
#include <string_view>

// The animals that the player has.
namespace PlayerState {
bool IsAnimalUnlocked(std::string_view animalId);

// The one that plays the current level. The lion, unless the player chose another.
std::string GetCurrentAnimal();
void SetCurrentAnimal(std::string_view animalName);
}
