/*
 * Stores one score for each live event in the player's state.
 */
#include "app/player/player_events.h"
#include "app/player/player_state.h"
#include "app/player/state_key.h"

// The id "race" becomes "raceScore". All four functions use this key, so changing it loses sight
// of scores already stored.
static std::string ScoreKey(std::string_view eventId) { return SingleKey(std::string(eventId) + "Score"); }

bool PlayerState::HasEventScore(std::string_view eventId) { return HasValue(ScoreKey(eventId)); }
void PlayerState::SetEventScore(std::string_view eventId, int score) { SetValueNow(ScoreKey(eventId), score); }
int PlayerState::GetEventScore(std::string_view eventId) { return GetInt(ScoreKey(eventId)); }
void PlayerState::RemoveEventScore(std::string_view eventId) { Remove(ScoreKey(eventId)); }
