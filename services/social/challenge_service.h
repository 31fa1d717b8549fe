#pragma once
#include "services/social/challenges.h"
#include "services/social/clan_models.h"
#include <functional>

class ISocialEvent;
struct PlacementReward;

// How much a clan has collected in a match, with the clan itself.
struct ClanLeaderboardData : ChallengeLeaderboardData {
    std::shared_ptr<ClanModel> ClanData;
};

// What a clan plays for together: the server's challenges, as live events. This form is that of a player who has no
// connection. Callbacks come once, at once or later, unless it says otherwise.
class IChallengeService {
public:
    virtual ~IChallengeService() = default;

    // Called once the game services have started.
    virtual void Init() {}

    // Those in which the clan has a match, also until the reward of one was taken; and those that are only announced. All
    // of them are TeamCollectionEvents. GlobalEvent->TeamCollectionEventChanged tells of changes.
    using Events = std::vector<std::shared_ptr<ISocialEvent>>;
    virtual Events CurrentTeamEvents() const { return {}; }
    virtual Events UpcomingTeamEvents() const { return {}; }

    // Switched off, there are no events, and every request fails.
    virtual void Enable() {}
    virtual void Disable() {}

    // How the clan and the player have done. Null when there is nothing to get.
    using RewardsCallback = std::function<void(const PlacementReward*)>;
    virtual void GetRewards(std::string_view /*challengeId*/, const RewardsCallback& callback) { callback(nullptr); }

    // The server notes that the player has got them.
    using ConfirmCallback = std::function<void(bool success)>;
    virtual void ConfirmReward(std::string_view /*challengeId*/, const ConfirmCallback& callback) { callback(false); }

    // The members of the player's clan; those without a place have rank 0. And the clans of the match.
    using Leaderboard = IChallengeMatch::Leaderboard;
    using LeaderboardCallback = std::function<void(bool success, const Leaderboard&)>;
    virtual void GetClanLeaderboard(std::string_view /*challengeId*/, const LeaderboardCallback& callback) {
        callback(false, {});
    }
    virtual void GetMatchLeaderboard(std::string_view /*challengeId*/, const LeaderboardCallback& callback) {
        callback(false, {});
    }

    // The clans of the match, the best first. Where an earlier answer is known, the callback comes at once with that, and
    // again with the new one. After a failure it doesn't come.
    using Standings = std::vector<ClanLeaderboardData>;
    using StandingsCallback = std::function<void(const Standings&)>;
    virtual void GetClansWithMatchLeaderboard(std::string_view /*challengeId*/, const StandingsCallback& /*callback*/) {
    }

    // What the player has collected in a level.
    using ProgressCallback = std::function<void(bool success, bool participated)>;
    virtual void UpdateProgress(std::string_view /*challengeId*/, int /*amount*/, const ProgressCallback& callback) {
        callback(false, false);
    }
};
