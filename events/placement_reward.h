#pragma once
#include <memory>
#include <string>
#include <vector>

class RedeemableItem;

// How a clan and the player in it have done in an event, and what that is worth.
struct PlacementReward {
    std::string MatchId;
    int ClanRank = 0, ClanCollected = 0, PlayerRank = 0, PlayerContribution = 0;
    std::vector<std::shared_ptr<RedeemableItem>> Rewards;

    // "2nd". Below 1 it is "Unranked".
    static std::string IntRankToString(int rank);
};
