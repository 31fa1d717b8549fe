#pragma once
#include "gs/core/bootstrap/bootstrap.h"
#include "gs/state/abstract_state_manager.h"

namespace gs::state {

// Keeps the player's state where nothing lies on the device: it comes with the answer to the bootstrap.
class WebStateManager : public AbstractStateManager, public bootstrap::Bootstrappable {
public:
    static constexpr int SM_VERSION = 1;

    using AbstractStateManager::AbstractStateManager;

    // Without a social id in the descriptor it is an error.
    void Init() override;

    std::string BootstrapKey() const override { return "s"; }
    data::Dictionary BootstrapRequest() override;
    void OnBootstrap(const data::Dictionary& answer) override;

protected:
    std::string GetProtocolName() const override { return "wsu"; }
    data::Dictionary CreateReqParams() override;
    void ScheduleStateUpdateIfNecessary() override;
    bool ShouldResendStateUpdate() override { return false; }

    // A player without a social id has no state here.
    bool IsConnectedIn(const data::Dictionary&) const override { return true; }

private:
    // The name that the server has given to this page.
    std::optional<std::string> _agentId;
};
}
