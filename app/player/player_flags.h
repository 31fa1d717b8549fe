#pragma once
#include "engine/base/enum.h"
#include <string>
#include <string_view>

// Stored as numbers: never change one.
ENGINE_ENUM(AchievementState, Locked, Available, InProgress, AbleToComplete, Completed, RewardsGranted, Expired)

// Single facts about the player that no other family of keys holds.
namespace PlayerState {

// For developers: an achievement as if it had come so far.
void ForceCompleteAchievement(std::string_view id);
void ForceIncompleteAchievement(std::string_view id, AchievementState state);

// and has answered yes
bool HasSeenAppRater();
void SetSeenAppRater();
// the highest completed level when the player was last asked
int GetAppRaterRequestLevel();
void SetAppRaterRequestLevel();

bool HasSeenFriendPage(std::string_view animal);
void SawFriendPage(std::string_view animal);

// ever
bool HasJoinedClan();
void SetHasJoinedClan(bool joined);
// it may have happened elsewhere
void UpdateHasJoinedClan();
bool HasQuitLastLevel();
void SetHasQuitLastLevel(bool quit);
// of the last request or gift that was sent to a friend
std::string LastRequestId();
void SetLastRequestId(std::string_view id);
// the reward for connecting a social account
bool HasReceivedSocialBenefit();
void SetHasReceivedSocialBenefit(bool received);
}
