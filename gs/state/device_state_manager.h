#pragma once
#include "gs/state/abstract_state_manager.h"

namespace gs::state {

// Keeps the player's state on phones and desktops. A player without a social id uploads nothing before the first change,
// unless the server still sees one who has left.
class DeviceStateManager : public AbstractStateManager {
public:
    using AbstractStateManager::AbstractStateManager;

protected:
    std::string GetProtocolName() const override { return "dsu"; }
    data::Dictionary CreateReqParams() override;
    void ScheduleStateUpdateIfNecessary() override;
    bool ShouldResendStateUpdate() override { return Local().ShouldResendStateUpdate(); }
    void InitState() override;

private:
    log::Logger _logger = LoggerFactory::GetLogger("gs.state.DeviceStateManager");
};
}
