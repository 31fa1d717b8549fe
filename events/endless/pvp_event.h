#pragma once
#include "core/events/event.h"
#include "events/social_event.h"
#include "social/friends/basic_leaderboard_item.h"
#include "ui/rewards_menu.h"
#include <functional>

// An event with a single window in which the server puts the player into a group of others, ranks them by their best
// score, and pays by the final rank. As long as the player's state holds a score for it, a result is still to be paid.
class PVPEvent : public SocialEvent {
public:
    using Group = std::vector<BasicLeaderboardModel>;

    std::string Name() const override { return "PVPEvent"; }
    std::string EventId() const override { return _eventId; }

    // From an entry of the server: {"startTime", "duration", "pvp_rewards": [{"rewards": [{"type", "amount"}]}]}. Such an
    // event needs no Init.
    virtual void InitFromJson(const std::string& eventId, const gs::data::Dictionary& entry);

    // The callback gets the group once the server has answered. After a failure it doesn't come.
    void FetchGroup(std::function<void(const Group&)> callback = nullptr);

    // The last answer, the best first. After a new best the own row shows it once: Score is the old one, NewScore the new.
    Group CachedLeaderboard;
    OzmEvent<> LeaderboardUpdated;

    // Asks the server for the final rank, and claims what it is worth. The player gets it at once, and sees it as soon as
    // the world is quiet.
    void ShowRewards() override;

    std::vector<SerializedRedeemableItem> GetRewardsForRank(int rank) const;
    int LastLoserRank() const { return int(PVPRewards.size()); }

protected:
    explicit PVPEvent(SocialEventConfig config) : SocialEvent(std::move(config)) {}

    // The server has confirmed the claim. Its answer may be null.
    virtual void successClaimReward(const gs::data::Dictionary& answer);

    // Pays the final rank, which ends the event for the player. The title is a term.
    void PayFinalRank(GiftBoxType box, std::string_view title);
    void GiveRewardForRank(int rank, GiftBoxType box, std::string_view title);
    int FinalRank() const;

    // Sends the best score, and brings the group.
    void UpdateScore();

    std::string _eventId;

    // For each rank, from the first on.
    std::vector<std::vector<SerializedRedeemableItem>> PVPRewards;

private:
    std::string NoteOfRank() const;
    void ParseGroup(const gs::data::Dictionary& answer, bool isFinal = false);
    void ReadRewards(const gs::data::Dictionary& entry);
    int getRank() const;
    bool _isClaimStarted = false;
};
