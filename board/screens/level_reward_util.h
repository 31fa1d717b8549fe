#pragma once
#include "app/game/level_rewards.h"

class RedeemableItem;
struct PostGameInfo;

// What a won level pays.
namespace LevelRewardUtil {
using Rewards = std::vector<LevelRewardData>;

// For what was left on the board: one reward at most for each kind of thing.
Rewards GetFanfareRewards(const PostGameInfo& info);

// Gives them to the player. Analytics hears the reason.
void RedeemRewards(const Rewards& rewards, std::string_view reason);

// Give what a win is worth, and then what was left on the resting board, each with the coins that were found.
// PostGameInfo counts the coins for the win screen. The board pays once.
void PayWin();
void PayBoard();

// One entry for each type, in the order in which they first appear.
Rewards CombineRewards(const Rewards& listA, const Rewards& listB);

// None for what nobody can give.
std::shared_ptr<RedeemableItem> getRedeemableItem(const LevelRewardData& reward);
}
