/*
 * Declares the LeaderboardManager that talks to the server through the AsyncOpManager and keeps
 * the boards it has heard of in memory. getLeaderboards and the two setters write that store,
 * while the update calls read the formulas from it through ScoreOn. The calculation of a score
 * also needs the clock, the player's state and the parser.
 */
#pragma once
#include "gs/clients/definitions.h"
#include "gs/clients/leaderboard/leaderboard_manager.h"
#include "gs/data/log.h"

namespace gs::backend {
// References need no complete type, so a declaration is enough here and for the classes below.
class Backend;
}
namespace gs::configuration {
class Configuration;
}
namespace gs::state {
class StateManager;
}
namespace gs::system {
class SystemServices;
}

namespace gs::leaderboard {

class AsyncOpLeaderboardManager : public di::Service, public LeaderboardManager {
public:
    // The configuration is not kept; the constructor only registers a handler on it, which flags
    // the boards.
    AsyncOpLeaderboardManager(backend::Backend& backend, configuration::Configuration& configuration,
                              async::AsyncOpManager& manager, system::SystemServices& sys,
                              state::StateManager& stateManager, expr::Parser& parser);

    // These replace what is known of the boards.
    void SetLeaderboards(const data::Dictionary& boards) { _boards.All = boards; }
    // Must be on the clock of SystemServices, in milliseconds of the epoch, since getLeaderboards
    // judges the age of the boards by that clock.
    void SetLastConfigRefresh(std::int64_t milliseconds) { _boards.LastRefresh = milliseconds; }

    std::optional<std::string> UserId() const override;
    void getLeaderboards(engine::OwnerRef owner, Success success, Failure failure) override;
    void fetchTopUsers(const std::string& leaderboardId, int size, int offset, engine::OwnerRef owner, Success success,
                       Failure failure) override;
    void fetchMultipleTopUsers(const Ids& leaderboardIds, int size, int offset, engine::OwnerRef owner, Success success,
                               Failure failure) override;
    void fetchUsers(const std::string& leaderboardId, const Ids& userIds, engine::OwnerRef owner, Success success,
                    Failure failure) override;
    void fetchMultipleUsers(const Ids& leaderboardIds, const Ids& userIds, engine::OwnerRef owner, Success success,
                            Failure failure) override;
    void updateUser(const std::string& leaderboardId, engine::OwnerRef owner, Success success,
                    Failure failure) override;
    void updateUserLeaderboards(const Ids& leaderboardIds, engine::OwnerRef owner, Success success,
                                Failure failure) override;
    void getReward(const std::string& leaderboardId, engine::OwnerRef owner, Success success, Failure failure) override;
    void ackReward(const std::string& leaderboardId, engine::OwnerRef owner, Success success, Failure failure) override;

private:
    void Send(const char* operation, const data::Dictionary& params, engine::OwnerRef owner, Success success,
              Failure failure);

    // The player's own score on a board, or null.
    data::Value ScoreOn(const std::string& leaderboardId);

    // Needed only for the client id that UserId falls back on.
    backend::Backend& _backend;
    async::AsyncOpManager& _manager;
    system::SystemServices& _sys;
    state::StateManager& _stateManager;
    expr::Parser& _parser;
    // This class writes the boards to no storage, so a new manager has to fetch them or be given
    // them.
    Definitions _boards;
    log::Logger _logger = LoggerFactory::GetLogger("gs.leaderboard.AsyncOpLeaderboardManager");
};
}
