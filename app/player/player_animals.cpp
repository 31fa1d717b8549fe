#include "app/player/player_animals.h"
#include "app/player/player_state.h"
#include "app/player/state_key.h"
#include "core/constants/state_keys.h"

bool PlayerState::IsAnimalUnlocked(std::string_view animalId) {
    return !animalId.empty() && GetBool(StateKey(GameConst::PLAYER_ANIMALS_PREFIX, animalId));
}
