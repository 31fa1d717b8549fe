#pragma once
#include "gs/clients/friends/friend_manager.h"
#include "gs/clients/reply.h"

namespace gs::backend {
class Backend;
}
namespace gs::state {
class StateManager;
}

namespace gs::friends {

// Fetches the lists once for each player who logs in, and then follows what the server says of each change.
class AsyncOpFriendManager : public di::Service, public FriendManager {
public:
    AsyncOpFriendManager(async::AsyncOpManager& manager, backend::Backend& backend, state::StateManager& stateManager)
        : _manager(manager), _backend(backend), _stateManager(stateManager) {}
    void Init() override;
    void getPlayers(engine::OwnerRef owner, Success success, Failure failure) override;
    void getBlockedPlayers(engine::OwnerRef owner, Success success, Failure failure) override;
    void update(const data::Dictionary& players, engine::OwnerRef owner, Success success, Failure failure) override;
    void remove(const std::vector<std::string>& playerIds, engine::OwnerRef owner, Success success,
                Failure failure) override;
    void block(const data::Dictionary& players, engine::OwnerRef owner, Success success, Failure failure) override;
    void unblock(const std::vector<std::string>& playerIds, engine::OwnerRef owner, Success success,
                 Failure failure) override;

private:
    // One of the two lists, by the name that it has in requests and answers.
    using ListName = const char*;
    static constexpr ListName Friends = "friends", Blocked = "blocked";
    data::Dictionary& Known(ListName name) { return name == Friends ? _friends : _blocked; }

    // Another player has logged in.
    void Forget();

    void Read(ListName name, engine::OwnerRef owner, Success success, Failure failure);

    // Puts players into one list and takes them out of the other.
    void Put(const char* operation, ListName name, const data::Dictionary& players, engine::OwnerRef owner,
             Success success, Failure failure);
    void TakeOut(const char* operation, ListName name, const std::vector<std::string>& playerIds,
                 engine::OwnerRef owner, Success success, Failure failure);

    // Sends an operation, changes the lists as the answer says, and hands on the named one.
    void Send(const char* operation, const data::Dictionary& params, ListName name, engine::OwnerRef owner,
              Success success, Failure failure, std::function<void(const data::Dictionary& answer)> apply);

    // The same, but fails at once as long as the lists are unknown.
    void Change(const char* operation, ListName name, const data::Value& params, engine::OwnerRef owner,
                Success success, Failure failure, std::function<void(const data::Dictionary& answer)> apply);

    async::AsyncOpManager& _manager;
    backend::Backend& _backend;
    state::StateManager& _stateManager;

    // None before they were fetched.
    data::Dictionary _friends, _blocked;

    std::optional<std::string> _clientId;

    // How many players there were before this one. An answer counts only for the player who has asked.
    int _formerPlayers = 0;
};
}
