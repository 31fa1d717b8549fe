#pragma once
#include "core/records/rewards.h"
#include "engine/platform/device.h"
#include "events/progression/first_win_event.h"
#include "social/friends/basic_leaderboard_item.h"

class RedeemableItem;

// A scheduled event in which the server puts the player into a group of others, and ranks them by their points. When its
// window has closed, it pays by the final rank, and players move up or down among the leagues. No new run begins before
// that.
class LeaderboardEvent : public FirstWinEvent {
public:
    using Group = std::vector<BasicLeaderboardModel>;

    // The callback gets the group once the server has answered. After a failure it doesn't come.
    void FetchGroup(std::function<void(const Group&)> callback);

    // Sends the points. Who is offline is told so once, back in the world, and they go as soon as there is a network.
    void UpdateScore();

    // The last answer, the best first. When the player has gained a place, the own row still stands at the old one.
    Group CachedLeaderboard;
    bool RankUpdated = false;
    OzmEvent<> LeaderboardUpdatedEvent, RankUpdatedEvent;

    // Null when the player isn't among them.
    const BasicLeaderboardModel* GetLocalPlayerFromLeaderboard() const;

    // What the last answer lacks. Places that were gained are seen first.
    void CountOwnPoints();

    // Points of this run, and those that the leaderboard has shown last.
    int GetPoints() const;
    void SetPoints(int points);
    int GetPointsLast() const;
    void SetPointsLast(int points);

    // The rank that was shown last, or -1.
    int GetLeaderboardRank() const;
    int SetLeaderboardRank(int rank);
    void ClearLeaderboardRank();

    // The league, from 0 to 5. All such events share it.
    static int GetPVPRating();
    static void SetPVPRating(int rating);
    void AdjustPVPRating(int finalRank);

    bool CanCollectLeaderboardRewards() const override;

    // Asks the server for the final rank, and claims what it is worth. The player gets it at once, and sees it as soon as
    // the world is quiet.
    void CalculatePVPReward();

    // A rank below 1 is worth what everybody gets who took part. Without points there is nothing.
    std::vector<SerializedRedeemableItem> GetRewardsForRank(int rank) const;

    // The last rank that is worth more than taking part.
    int LastLoserRank() const { return std::max(int(LeaderboardRewards.size()), LoserRewardsMaxRank); }

    // Reads {"Rewards": [{"Rewards": [{"Id", "Count"}]}]}, a list for each rank.
    using Rewards = std::vector<SerializedRedeemableItem>;
    static std::vector<Rewards> ParseLeaderboardRewards(const gs::data::Dictionary& config);
    static Rewards ParseRewardList(const gs::data::Dictionary& config);

protected:
    void loadExistingData() override;
    void onTick() override;

    // Whether the last run still has something to pay or to show.
    bool IsOwed() const override;

    // The first is for rank 1. Beyond them others count up to a last rank, and then what everybody gets.
    std::vector<Rewards> LeaderboardRewards;
    Rewards LoserRewards, ParticipationRewards;
    int LoserRewardsMaxRank = 0;

    // Up to the first rank players move up, from the second one on they move down.
    std::pair<int, int> RatingData;

private:
    // Whether the server knows of fewer points than the player has.
    bool IsBehind(const gs::data::Dictionary& answer) const;
    void ParseGroup(const gs::data::Dictionary& answer, bool isFinal);
    void AnimateFromTheOldPlace();
    void OnReachabilityChanged(engine::Reachability reachability);
    void PayFinalRank();
    void ShowFinalRewards();
    void Finish();

    bool _isClaimStarted = false, _isToldToWait = false;

    // What was paid, until it was seen.
    std::vector<std::shared_ptr<RedeemableItem>> _paid;
    int _finalRank = 0;
};
