/*
 * Turns calls about leaderboards into operations for the AsyncOpManager and computes the player's
 * scores on the client. getLeaderboards fills _boards and answers from it while it is fresh;
 * updateUser and updateUserLeaderboards take a board's formula from the same place. So a score can
 * be computed only after the boards have been fetched or set. The other requests go through Send,
 * which gives each its own helper for the callbacks.
 */
#include "gs/clients/leaderboard/async_op_leaderboard_manager.h"
#include "gs/clients/ids.h"
#include "gs/clients/leaderboard/leaderboard_error.h"
#include "gs/config/configuration/configuration.h"
#include "gs/core/backend/backend.h"
#include "gs/core/system/system_services.h"
#include "gs/data/data.h"
#include "gs/expr/parser.h"
#include "gs/state/state_manager.h"

namespace gs::leaderboard {

using data::Data;

namespace {
// The types after the first stand in the order of the constructor's parameters, so both must be
// changed together.
const di::Register<AsyncOpLeaderboardManager, backend::Backend, configuration::Configuration, async::AsyncOpManager,
                   system::SystemServices, state::StateManager, expr::Parser>
    registered("gs.leaderboard.AsyncOpLeaderboardManager");
}

AsyncOpLeaderboardManager::AsyncOpLeaderboardManager(backend::Backend& backend,
                                                     configuration::Configuration& configuration,
                                                     async::AsyncOpManager& manager, system::SystemServices& sys,
                                                     state::StateManager& stateManager, expr::Parser& parser)
    : _backend(backend), _manager(manager), _sys(sys), _stateManager(stateManager), _parser(parser) {
    // A change of the configuration only sets a flag. No request is sent from here; fetching is
    // left to getLeaderboards.
    configuration.OnChange.Register(this,
                                    [this](const configuration::ConfigChangedArgs&) { _boards.ConfigChanged = true; });
}

std::optional<std::string> AsyncOpLeaderboardManager::UserId() const {
    auto socialId = _stateManager.SocialId();
    // The social id goes first. The result is none if the client id is missing as well.
    return socialId ? socialId : _backend.ClientId();
}

void AsyncOpLeaderboardManager::getLeaderboards(engine::OwnerRef owner, Success success, Failure failure) {
    auto helper =
        std::make_shared<CodedErrorHelper<LeaderboardError>>(_manager, owner, std::move(success), std::move(failure));
    // A fresh cache answers without an operation, with the boards under "leaderboards" as in the
    // server's answer, so callers need not tell the two apart.
    if (_boards.AreFresh(_sys.EpochMilliseconds())) return helper->CallSuccess(Data::Obj("leaderboards", _boards.All));
    helper->CallAsyncOp("ldrbd.getBoards", nullptr, [this](const data::Dictionary& answer) {
        // The time is taken when the answer arrives, not when the request was made, so a slow
        // answer does not shorten the life of the cache.
        _boards.Refresh(Data::Get<data::Dictionary>(answer, "leaderboards"), _sys.EpochMilliseconds());
        return answer;
    });
}

void AsyncOpLeaderboardManager::Send(const char* operation, const data::Dictionary& params, engine::OwnerRef owner,
                                     Success success, Failure failure) {
    std::make_shared<CodedErrorHelper<LeaderboardError>>(_manager, owner, std::move(success), std::move(failure))
        ->CallAsyncOp(operation, params);
}

void AsyncOpLeaderboardManager::fetchTopUsers(const std::string& leaderboardId, int size, int offset,
                                              engine::OwnerRef owner, Success success, Failure failure) {
    Send("ldrbd.fetchTop", Data::Obj("leaderboardId", leaderboardId, "size", size, "offset", offset), owner,
         std::move(success), std::move(failure));
}
void AsyncOpLeaderboardManager::fetchMultipleTopUsers(const Ids& leaderboardIds, int size, int offset,
                                                      engine::OwnerRef owner, Success success, Failure failure) {
    // Shares its operation with fetchTopUsers; only the key differs, "leaderboardsIds" with a list
    // in place of "leaderboardId" with a text. The two fetch calls for given users are paired the
    // same way.
    Send("ldrbd.fetchTop", Data::Obj("leaderboardsIds", ListOf(leaderboardIds), "size", size, "offset", offset), owner,
         std::move(success), std::move(failure));
}
void AsyncOpLeaderboardManager::fetchUsers(const std::string& leaderboardId, const Ids& userIds, engine::OwnerRef owner,
                                           Success success, Failure failure) {
    Send("ldrbd.fetch", Data::Obj("leaderboardId", leaderboardId, "ids", ListOf(userIds)), owner, std::move(success),
         std::move(failure));
}
void AsyncOpLeaderboardManager::fetchMultipleUsers(const Ids& leaderboardIds, const Ids& userIds,
                                                   engine::OwnerRef owner, Success success, Failure failure) {
    Send("ldrbd.fetch", Data::Obj("leaderboardsIds", ListOf(leaderboardIds), "ids", ListOf(userIds)), owner,
         std::move(success), std::move(failure));
}

void AsyncOpLeaderboardManager::updateUser(const std::string& leaderboardId, engine::OwnerRef owner, Success success,
                                           Failure failure) {
    // The request goes out even if no score could be computed; ScoreOn gives null then.
    Send("ldrbd.update", Data::Obj("leaderboardId", leaderboardId, "score", ScoreOn(leaderboardId)), owner,
         std::move(success), std::move(failure));
}
void AsyncOpLeaderboardManager::updateUserLeaderboards(const Ids& leaderboardIds, engine::OwnerRef owner,
                                                       Success success, Failure failure) {
    auto scores = data::Dictionary::New();
    // If "a" has a formula that yields 120 and "b" has none, 120 is set for "a" and null for "b".
    // A board listed twice has one entry here but stays twice in the list of ids.
    for (auto& id : leaderboardIds) scores.Set(id, ScoreOn(id));
    Send("ldrbd.update", Data::Obj("leaderboardsIds", ListOf(leaderboardIds), "scores", scores), owner,
         std::move(success), std::move(failure));
}

void AsyncOpLeaderboardManager::getReward(const std::string& leaderboardId, engine::OwnerRef owner, Success success,
                                          Failure failure) {
    Send("ldrbd.getReward", Data::Obj("leaderboardId", leaderboardId), owner, std::move(success), std::move(failure));
}
void AsyncOpLeaderboardManager::ackReward(const std::string& leaderboardId, engine::OwnerRef owner, Success success,
                                          Failure failure) {
    Send("ldrbd.ackReward", Data::Obj("leaderboardId", leaderboardId), owner, std::move(success), std::move(failure));
}

data::Value AsyncOpLeaderboardManager::ScoreOn(const std::string& leaderboardId) {
    auto expression = _boards.ClientExpr(leaderboardId);
    if (!expression) return {};
    // Whatever the calculation throws ends here, so one bad formula does not keep the scores of
    // other boards from being sent.
    try {
        auto score = ClientScore(_parser, _sys, *expression, _stateManager.UserState());
        return score ? data::Value(*score) : data::Value();
    } catch (...) {
        _logger.Error("Error calculating clientScore for leaderboard {0}", leaderboardId, std::current_exception());
        return {};
    }
}
}
