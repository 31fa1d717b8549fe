#include "gs/state/device_state_manager.h"
#include "engine/base/text.h"
#include "gs/core/connection/connection.h"
#include "gs/core/environment/environment.h"
#include "gs/data/data.h"
#include "gs/data/json.h"

namespace gs::state {
namespace {
const di::Register<DeviceStateManager, connection::Connection, system::SystemServices, environment::Environment,
                   persist::DeviceOnlyPersistence>
    registered("gs.state.DeviceStateManager");
const di::Register<NullStateManager> registeredNull("gs.state.NullStateManager");

std::string BeginningOf(const data::Dictionary& tree) {
    std::string text = data::JSON::Stringify(tree);
    int length = engine::CountCharacters(text);
    return std::string(engine::FirstCharacters(text, std::min(20, length - 1)));
}
}

void DeviceStateManager::InitState() {
    AbstractStateManager::InitState();
    ServerUpdate().SetSendFullUpdate(true);
    PersistenceFlush(false);
}

void DeviceStateManager::ScheduleStateUpdateIfNecessary() {
    // The server also has to hear of a player who left just before the app ended.
    bool isNeeded = _updateDuringStateRecovery || !ServerUpdate().StateDataSending().IsNull() || Local().SocialId() ||
                    Base().ServerIsSocialConnected();
    if (!isNeeded) return;
    _updateDuringStateRecovery = false;
    Update();
}

data::Dictionary DeviceStateManager::CreateReqParams() {
    data::Dictionary params = data::Dictionary::New();
    // The server lets go of a player at the first upload without the id. What is only sent again may lack later changes of
    // that player, which have to come first.
    auto& id = Local().SocialId() ? Local().SocialId() : ServerUpdate().Sender();
    if (id) params.Set("s", *id);
    if (auto& version = Local().StateVersion()) params.Set("v", *version);
    const data::Value& update = ServerUpdate().StateDataSending();
    if (!update.IsList() || update.AsList().Count()) params.Set("u", update);
    const data::Value* sent = params.Find("u");
    if (!params.Has("v") && (!sent || sent->IsNull())) {
        _logger.Error("User state error, version and update is null. state={0}... baseState={1}... sendFullUpdate={2}",
                      BeginningOf(Local().State()), BeginningOf(Base().State()), ServerUpdate().SendFullUpdate());
        throw InconsistentStateException();
    }
    return params;
}
}
