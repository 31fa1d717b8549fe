/*
 * An animal is unlocked when true is stored under its id; an empty id never is.
 */
#include "app/player_animals.h"
#include "app/player_state.h"
#include "app/state_key.h"
#include "core/constants/state_keys.h"

bool PlayerState::IsAnimalUnlocked(std::string_view animalId) { return !animalId.empty() && GetBool(StateKey(GameConst::PLAYER_ANIMALS_PREFIX, animalId)); }
