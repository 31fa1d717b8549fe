/*
 * Keeps the player's state with the server by social id. Init must run first, since the bootstrap
 * request reads the id that it sets. The answer brings the agent id and the version, which later
 * requests carry with the waiting changes.
 */
#include "gs/state/web_state_manager.h"
#include "gs/core/connection/connection.h"
#include "gs/core/environment/environment.h"
#include "gs/data/data.h"

namespace gs::state {

using data::Data;

namespace {
const di::Register<WebStateManager, connection::Connection, system::SystemServices, environment::Environment,
                   persist::DeviceOnlyPersistence>
    registered("gs.state.WebStateManager");
}

void WebStateManager::Init() {
    AbstractStateManager::Init();
    auto id = Data::GetProperty<std::string>(Env().StartupInfo(), "socialId");
    if (!id || id->empty()) throw APIError("wrong social id");
    Local().SetSocialId(*id);
    Base().SetServerIsSocialConnected(true);
    DisableStateRecovery();
}

data::Dictionary WebStateManager::BootstrapRequest() {
    return Data::Obj("V", SM_VERSION, "s", *SocialId(), "0", Local().State());
}

void WebStateManager::OnBootstrap(const data::Dictionary& answer) {
    _agentId = Data::GetProperty<std::string>(answer, "a");
    BeginWith(Data::GetProperty<std::string>(answer, "v"), Data::Opt<data::Dictionary>(answer, "u"));
}

void WebStateManager::ScheduleStateUpdateIfNecessary() {
    // Taken back before Update runs, so a wish that comes up during the update stays for the next
    // call.
    if (std::exchange(_updateDuringStateRecovery, false)) Update();
}

data::Dictionary WebStateManager::CreateReqParams() {
    data::Dictionary params = data::Dictionary::New();
    if (_agentId) params.Set("a", *_agentId);
    if (SocialId()) params.Set("s", *SocialId());
    if (Local().StateVersion()) params.Set("v", *Local().StateVersion());
    const data::Value& update = ServerUpdate().StateDataSending();
    // Only an empty list stays out. A value of another kind goes along as it is.
    if (!update.IsList() || update.AsList().Count()) params.Set("u", update);
    return params;
}
}
