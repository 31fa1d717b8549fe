#pragma once
#include "social/challenges/async_op_challenge_manager.h"

// A match as the server keeps it. Its manager outlives it.
class AsyncOpChallengeMatch : public IChallengeMatch, public std::enable_shared_from_this<AsyncOpChallengeMatch> {
public:
    AsyncOpChallengeMatch(AsyncOpChallengeManager& manager, const gs::data::Dictionary& record);

    bool Started() const override;
    bool Finished() const override;
    bool Participated() const override { return _participated; }
    void UpdateProgress(int amount, ProgressCallback callback) override;
    void GetMatchLeaderboard(LeaderboardCallback callback) override;
    void GetClanLeaderboard(LeaderboardCallback callback) override;
    gs::data::Dictionary ToObject() const override;

    const std::string& Id() const { return _id; }

private:
    void GetLeaderboard(const char* operation, LeaderboardCallback callback) const;
    AsyncOpChallengeManager& _manager;
    std::string _id;

    // The server says that it is over, whatever its end.
    bool _expired;

    bool _participated;
};
