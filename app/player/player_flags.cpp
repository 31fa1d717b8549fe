/*
 * Reads and writes single facts in the player's state, each under a key of its own. Nearly all of
 * them are plain pairs of a getter and a setter that raise no events. Joining a clan also looks at
 * the clan service, and the social benefit is written to the device as well.
 */
#include "app/player/player_flags.h"
#include "app/player/device/device_state.h"
#include "app/player/player_state.h"
#include "app/player/state_key.h"
#include "app/rewards/achievement_data.h"
#include "core/constants/state_keys.h"
#include "services/service_manager.h"
#include "services/social/clan_service.h"

static constexpr auto appRater = "AppRaterMenu";
static constexpr auto friendSeen = "friendSeen";

void PlayerState::ForceCompleteAchievement(std::string_view id) {
    ForceIncompleteAchievement(id, AchievementState::Completed);
}
// Sets whichever state it is given, Completed included. It is stored as a number, so the values of
// AchievementState must keep their meaning.
void PlayerState::ForceIncompleteAchievement(std::string_view id, AchievementState state) {
    SetValue(StateKey(GameConst::QUEST_PREFIX, id, "state"), int(state));
}

bool PlayerState::HasSeenAppRater() { return GetBool(appRater); }
void PlayerState::SetSeenAppRater() { SetValue(appRater, true); }
int PlayerState::GetAppRaterRequestLevel() { return GetInt(GameConst::APP_RATER_REQUEST_LEVEL); }
// Takes the level from the state at the time of the call, so it belongs to the moment of asking.
void PlayerState::SetAppRaterRequestLevel() { SetValue(GameConst::APP_RATER_REQUEST_LEVEL, MaxLevelCompleted()); }

bool PlayerState::HasSeenFriendPage(std::string_view animal) { return GetBool(StateKey(friendSeen, animal)); }
void PlayerState::SawFriendPage(std::string_view animal) { SetValue(StateKey(friendSeen, animal), true); }

bool PlayerState::HasJoinedClan() { return GetBool(GameConst::PLAYER_JOINED_CLAN); }
void PlayerState::SetHasJoinedClan(bool joined) { SetValue(GameConst::PLAYER_JOINED_CLAN, joined); }
// Only ever sets the flag. Without a clan it stays as it was, so a player who has left one still
// counts as having joined.
void PlayerState::UpdateHasJoinedClan() {
    if (ServiceManager::ClanService().MyClan()) SetHasJoinedClan(true);
}
bool PlayerState::HasQuitLastLevel() { return GetBool(GameConst::PLAYER_QUIT_LAST_LEVEL); }
void PlayerState::SetHasQuitLastLevel(bool quit) { SetValue(GameConst::PLAYER_QUIT_LAST_LEVEL, quit); }
std::string PlayerState::LastRequestId() { return GetString(GameConst::PLAYER_LAST_REQUEST_ID); }
void PlayerState::SetLastRequestId(std::string_view id) { SetValue(GameConst::PLAYER_LAST_REQUEST_ID, id); }

// Asks the player's state alone; the copy on the device has to be read through DeviceState.
bool PlayerState::HasReceivedSocialBenefit() { return GetBool(GameConst::HAS_RECEIEVED_SOCIAL_BENEFIT_KEY); }
void PlayerState::SetHasReceivedSocialBenefit(bool received) {
    // The device remembers it as well, since another player may use it.
    DeviceState::SetValue(GameConst::HAS_RECEIEVED_SOCIAL_BENEFIT_KEY, received);
    SetValue(GameConst::HAS_RECEIEVED_SOCIAL_BENEFIT_KEY, received);
}
