#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

class RedeemableItem;

// How a clan and the player in it have done in an event, and what that is worth.
struct PlacementReward {
    std::string MatchId;
    int ClanRank = 0;
    std::int64_t ClanCollected = 0;
    int PlayerRank = 0, PlayerContribution = 0;
    std::vector<std::shared_ptr<RedeemableItem>> Rewards;

    // "2nd". Below 1 it is "Unranked".
    static std::string IntRankToString(int rank);
};
