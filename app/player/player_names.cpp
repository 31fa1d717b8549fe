/*
 * Keeps two names as texts in the player's state; a setter that changes one raises
 * PlayerNameChanged, which both names share.
 */
#include "app/player/player_names.h"
#include "app/player/player_change.h"
#include "app/player/player_state.h"
#include "core/constants/state_keys.h"
#include "core/events/global_event.h"

// The same name again, or a name written while there is no state, raises nothing.
static void SetName(std::string_view key, std::string_view name) {
    if (PlayerState::onChangeSetValue(key, name, false)) PlayerChange::Raise(GlobalEvent->PlayerNameChanged);
}

bool PlayerState::IsPlayersNameSet() { return HasValue(GameConst::PLAYER_USERNAME); }
void PlayerState::SetPlayerName(std::string_view userName) { SetName(GameConst::PLAYER_USERNAME, userName); }
std::string PlayerState::GetPlayerName() { return GetString(GameConst::PLAYER_USERNAME); }
bool PlayerState::IsBabyNameSet() { return HasValue(GameConst::BABY_USERNAME); }
void PlayerState::SetBabyName(std::string_view userName) { SetName(GameConst::BABY_USERNAME, userName); }
// "Baby" stands in only while the key is missing or null.
std::string PlayerState::GetBabyName() { return IsBabyNameSet() ? GetString(GameConst::BABY_USERNAME) : "Baby"; }
