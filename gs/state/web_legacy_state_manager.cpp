/*
 * Sends the state at hand with the bootstrap request and begins with the version and the state
 * from the answer.
 */
#include "gs/state/web_legacy_state_manager.h"
#include "gs/core/connection/connection.h"
#include "gs/core/environment/environment.h"
#include "gs/data/data.h"

namespace gs::state {

using data::Data;

namespace {
const di::Register<WebLegacyStateManager, environment::Environment, system::SystemServices, persist::Persistence,
                   connection::Connection>
    registered("gs.state.WebLegacyStateManager");
}

data::Dictionary WebLegacyStateManager::BootstrapRequest() { return Data::Obj("0", State()); }

void WebLegacyStateManager::OnBootstrap(const data::Dictionary& answer) {
    // An answer without "d" leaves the present state as the starting point.
    InternalInit(Data::Opt<int>(answer, "v"), Data::Opt<data::Dictionary>(answer, "d", State()));
}
}
