#pragma once
#include "gs/core/async/async_op_helper.h"
#include "gs/core/di/service.h"

namespace gs::friends {

// The player's friends, and whom the player has blocked. Both lists lie on the server: {id: whatever is noted of them}.
// Each call answers the list that it is about as "friends" or "blocked". All but the first two need the lists, so they
// fail before one of those has succeeded.
class FriendManager {
public:
    using Success = async::AsyncOpHelper::Success;
    using Failure = async::AsyncOpHelper::Failure;

    virtual ~FriendManager() = default;
    virtual void getPlayers(engine::OwnerRef owner, Success success, Failure failure) = 0;
    virtual void getBlockedPlayers(engine::OwnerRef owner, Success success, Failure failure) = 0;
    virtual void update(const data::Dictionary& players, engine::OwnerRef owner, Success success, Failure failure) = 0;
    virtual void remove(const std::vector<std::string>& playerIds, engine::OwnerRef owner, Success success,
                        Failure failure) = 0;
    virtual void block(const data::Dictionary& players, engine::OwnerRef owner, Success success, Failure failure) = 0;
    virtual void unblock(const std::vector<std::string>& playerIds, engine::OwnerRef owner, Success success,
                         Failure failure) = 0;
};
inline const di::Register<FriendManager> friendManagerInterface("gs.friend.FriendManager");
}
