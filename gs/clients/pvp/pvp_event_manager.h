#pragma once
#include "engine/base/handlers.h"
#include "gs/core/async/async_op_helper.h"
#include "gs/core/di/service.h"

namespace gs::pvp {

// Races against a group of rivals. The server lists them, keeps all scores and pays in the end. Each call answers at once
// what is known of the event: {"eventId", "group": {"users": {...}}}. What the server says comes through the callbacks;
// its refusals are PvpErrors.
class PVPEventManager {
public:
    using Success = async::AsyncOpHelper::Success;
    using Failure = async::AsyncOpHelper::Failure;

    // Stands for a score without a level.
    static constexpr std::int64_t NoLevel = -1;

    virtual ~PVPEventManager() = default;

    // Another player has taken over. The groups are forgotten.
    engine::Handlers<> OnUserIdChange;

    // The name under which the player is in the groups. None before the server has told one.
    virtual std::optional<std::string> UserId() = 0;

    // The list of all events, which is asked for at most every ten minutes.
    virtual data::Dictionary getEvents(engine::OwnerRef owner, Success success, Failure failure) = 0;

    virtual data::Dictionary getCachedInfo(const std::string& eventId) = 0;

    // The first one puts the player into a group, the second one only looks.
    virtual data::Dictionary getGroup(const std::string& eventId, engine::OwnerRef owner, Success success,
                                      Failure failure) = 0;
    virtual data::Dictionary fetchGroupInfo(const std::string& eventId, engine::OwnerRef owner, Success success,
                                            Failure failure) = 0;

    // Sends the score that the event's formula makes of the player's state.
    virtual data::Dictionary updateScore(const std::string& eventId, engine::OwnerRef owner, Success success,
                                         Failure failure) = 0;
    virtual data::Dictionary updateScore(const std::string& eventId, std::int64_t levelId, engine::OwnerRef owner,
                                         Success success, Failure failure) = 0;

    // The final ranks. After the second one, the game pays and then says so with ackReward, which succeeds only once.
    virtual data::Dictionary claimReward(const std::string& eventId, engine::OwnerRef owner, Success success,
                                         Failure failure) = 0;
    virtual data::Dictionary calculateReward(const std::string& eventId, engine::OwnerRef owner, Success success,
                                             Failure failure) = 0;
    virtual data::Dictionary ackReward(const std::string& eventId, engine::OwnerRef owner, Success success,
                                       Failure failure) = 0;
};
inline const di::Register<PVPEventManager> pvpEventManagerInterface("gs.pvp.PVPEventManager");
}
