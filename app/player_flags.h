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

bool HasSeenAppRater(); // and has answered yes
void SetSeenAppRater();
int GetAppRaterRequestLevel(); // the highest completed level when the player was last asked
void SetAppRaterRequestLevel();

bool HasSeenFriendPage(std::string_view animal);
void SawFriendPage(std::string_view animal);

bool HasJoinedClan(); // ever
void SetHasJoinedClan(bool joined);
void UpdateHasJoinedClan(); // it may have happened elsewhere
bool HasQuitLastLevel();
void SetHasQuitLastLevel(bool quit);
std::string LastRequestId(); // of the last request or gift that was sent to a friend
void SetLastRequestId(std::string_view id);
bool HasReceivedSocialBenefit(); // the reward for connecting a social account
void SetHasReceivedSocialBenefit(bool received);
}
