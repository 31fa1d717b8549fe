#pragma once
#include "gs/core/async/async_op_helper.h"
#include "gs/core/di/service.h"

namespace gs::leaderboard {

// Boards on which all players have a place by their score. Refusals of the server are LeaderboardErrors.
class LeaderboardManager {
public:
    using Success = async::AsyncOpHelper::Success;
    using Failure = async::AsyncOpHelper::Failure;
    using Ids = std::vector<std::string>;

    virtual ~LeaderboardManager() = default;

    // The name under which the player is on the boards. None before the server has told one.
    virtual std::optional<std::string> UserId() const = 0;

    // Answers all boards as "leaderboards". They are asked for at most every ten minutes.
    virtual void getLeaderboards(engine::OwnerRef owner, Success success, Failure failure) = 0;

    virtual void fetchTopUsers(const std::string& leaderboardId, int size, int offset, engine::OwnerRef owner,
                               Success success, Failure failure) = 0;
    virtual void fetchMultipleTopUsers(const Ids& leaderboardIds, int size, int offset, engine::OwnerRef owner,
                                       Success success, Failure failure) = 0;
    virtual void fetchUsers(const std::string& leaderboardId, const Ids& userIds, engine::OwnerRef owner,
                            Success success, Failure failure) = 0;
    virtual void fetchMultipleUsers(const Ids& leaderboardIds, const Ids& userIds, engine::OwnerRef owner,
                                    Success success, Failure failure) = 0;

    // Sends the score that the board's formula makes of the player's state. The boards must be known for that.
    virtual void updateUser(const std::string& leaderboardId, engine::OwnerRef owner, Success success,
                            Failure failure) = 0;
    virtual void updateUserLeaderboards(const Ids& leaderboardIds, engine::OwnerRef owner, Success success,
                                        Failure failure) = 0;

    virtual void getReward(const std::string& leaderboardId, engine::OwnerRef owner, Success success,
                           Failure failure) = 0;
    virtual void ackReward(const std::string& leaderboardId, engine::OwnerRef owner, Success success,
                           Failure failure) = 0;
};
inline const di::Register<LeaderboardManager> leaderboardManagerInterface("gs.leaderboard.LeaderboardManager");
}
