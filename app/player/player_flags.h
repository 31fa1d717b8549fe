#pragma once
#include <string>
#include <string_view>

enum class AchievementState : int;

// Single facts about the player that no other family of keys holds.
namespace PlayerState {

// For developers: an achievement as if it had come so far.
void ForceCompleteAchievement(std::string_view id);
void ForceIncompleteAchievement(std::string_view id, AchievementState state);

// Whether the player has seen the request to rate the app, and agreed to it.
bool HasSeenAppRater();

void SetSeenAppRater();

// The highest completed level when the player was last asked.
int GetAppRaterRequestLevel();
void SetAppRaterRequestLevel();

bool HasSeenFriendPage(std::string_view animal);
void SawFriendPage(std::string_view animal);

// Whether the player was ever in a clan.
bool HasJoinedClan();

void SetHasJoinedClan(bool joined);

// Notes a clan that was joined elsewhere.
void UpdateHasJoinedClan();

bool HasQuitLastLevel();
void SetHasQuitLastLevel(bool quit);

// The id of the last request or gift that was sent to a friend.
std::string LastRequestId();
void SetLastRequestId(std::string_view id);

// The reward for connecting a social account.
bool HasReceivedSocialBenefit();
void SetHasReceivedSocialBenefit(bool received);
}
