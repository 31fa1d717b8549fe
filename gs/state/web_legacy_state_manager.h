#pragma once
#include "gs/core/bootstrap/bootstrap.h"
#include "gs/state/default_state_manager.h"

namespace gs::state {

// Keeps the player's state by operations, where nothing lies on the device: it comes with the answer to the bootstrap.
class WebLegacyStateManager : public DefaultStateManager, public bootstrap::Bootstrappable {
public:
    using DefaultStateManager::DefaultStateManager;
    std::string BootstrapKey() const override { return "s"; }
    data::Dictionary BootstrapRequest() override;
    void OnBootstrap(const data::Dictionary& answer) override;
};
}
