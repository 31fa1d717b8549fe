#include "app/player/player_animals.h"
#include "app/config/animals/animal_config.h"
#include "app/player/player_state.h"
#include "app/player/state_key.h"
#include "core/constants/state_keys.h"

bool PlayerState::IsAnimalUnlocked(std::string_view animalId) {
    return !animalId.empty() && GetBool(StateKey(GameConst::PLAYER_ANIMALS_PREFIX, animalId));
}

std::string PlayerState::GetCurrentAnimal() {
    auto name = GetString(GameConst::PLAYER_CURRENT_ANIMAL);
    return name.empty() ? AnimalConfig::LION : name;
}
void PlayerState::SetCurrentAnimal(std::string_view animalName) {
    if (animalName != GetCurrentAnimal()) SetValue(GameConst::PLAYER_CURRENT_ANIMAL, animalName);
}
