#pragma once
#include <string_view>

// The animals that the player has.
namespace PlayerState {
bool IsAnimalUnlocked(std::string_view animalId);
}
