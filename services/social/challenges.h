#pragma once
#include "core/events/event.h"
#include "core/records/rewards.h"
#include "engine/base/enum.h"
#include "gs/data/value.h"
#include <cstdint>
#include <map>
#include <memory>

// Contests of clans, as the server announces them. Their callbacks come once, at once or later; whoever may be gone by
// then wraps them (CGUtil::SafeAction).

ENGINE_ENUM(ChallengeError, None, InvalidState, NotFound, NotConnected, NotInClan, Unknown)

// How much a clan has collected in a match, or a member of one.
struct ChallengeLeaderboardData {
    // Of the clan, or of the member.
    std::string Id;

    int Rank = 0;
    std::int64_t Score = 0;
};

struct Challenge {
    Challenge() = default;

    // What the record doesn't name keeps its default.
    explicit Challenge(const gs::data::Dictionary& record);
    virtual ~Challenge() = default;

    std::string ChallengeId;

    // In milliseconds since 1970.
    std::int64_t StartDate = 0, EndDate = 0;

    // The team event of the configuration that tells what is collected.
    std::string ConfigId;

    // How much somebody has to bring to count as a participant. The server minds that.
    int ParticipationThreshold = 0;

    // What clans and their members get, by their ranks. Rank 0 stands for all that aren't named.
    using RankRewards = std::map<int, std::vector<SerializedRedeemableItem>>;
    RankRewards ClanRankRewards, PersonalRankRewards;

    // The record as it came.
    virtual gs::data::Dictionary ToObject() const;

    // Reads {"rank", "id", "amount"}. What has no rank is left out.
    static RankRewards ProcessRewards(const gs::data::List& rewards);
};

// A challenge in which the player's clan has been placed among others.
class IChallengeMatch : public Challenge {
public:
    using Challenge::Challenge;
    virtual bool Started() const = 0;
    virtual bool Finished() const = 0;

    // The player has brought something.
    virtual bool Participated() const = 0;

    using ProgressCallback = std::function<void(ChallengeError, bool participated)>;
    virtual void UpdateProgress(int amount, ProgressCallback callback) = 0;

    // The clans of the match, and the members of the player's clan.
    using Leaderboard = std::vector<ChallengeLeaderboardData>;
    using LeaderboardCallback = std::function<void(ChallengeError, const Leaderboard&)>;
    virtual void GetMatchLeaderboard(LeaderboardCallback callback) = 0;
    virtual void GetClanLeaderboard(LeaderboardCallback callback) = 0;
};

// Knows all challenges that the server has told of.
class IChallengeManager {
public:
    virtual ~IChallengeManager() = default;
    OzmEvent<> OnChallengeChanges;

    virtual std::vector<std::shared_ptr<Challenge>> UpcomingChallenges() const = 0;
    virtual std::vector<std::shared_ptr<IChallengeMatch>> CurrentMatches() const = 0;

    // None when the clan has no match in it.
    virtual std::shared_ptr<IChallengeMatch> GetMatch(std::string_view challengeId) const = 0;

    // What the match was worth, as the server tells it. Collecting ends the match here.
    using RewardsCallback = std::function<void(ChallengeError, const gs::data::Dictionary&)>;
    virtual void GetRewards(std::string_view challengeId, RewardsCallback callback) = 0;
    using Callback = std::function<void(ChallengeError)>;
    virtual void ConfirmReward(std::string_view challengeId, Callback callback) = 0;
};
