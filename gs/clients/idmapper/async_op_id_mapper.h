/*
 * Declares an IdMapper that rests on the manager of asynchronous operations and on the state of
 * the player. ForConnected puts the owner and both callbacks of a call into one shared helper.
 */
#pragma once
#include "gs/clients/idmapper/id_mapper.h"

namespace gs::state {
class StateManager;
}

namespace gs::idmapper {

class AsyncOpIdMapper : public di::Service, public IdMapper {
public:
    AsyncOpIdMapper(async::AsyncOpManager& manager, state::StateManager& stateManager)
        : _manager(manager), _stateManager(stateManager) {}
    void GetIdentity(engine::OwnerRef owner, Success success, Failure failure) override;
    void GetIdentities(const std::vector<std::string>& socialIds, engine::OwnerRef owner, Success success,
                       Failure failure) override;
    void AddMapping(const std::string& id, engine::OwnerRef owner, Success success, Failure failure) override;
    void DeleteMapping(const std::string& id, engine::OwnerRef owner, Success success, Failure failure) override;

private:
    class Helper;

    // Answers a helper that has failed already if the player has no social id.
    std::shared_ptr<Helper> ForConnected(engine::OwnerRef owner, Success success, Failure failure) const;

    // Both are borrowed: the mapper keeps references and frees nothing, so they must outlive it.
    async::AsyncOpManager& _manager;
    state::StateManager& _stateManager;
};
}
