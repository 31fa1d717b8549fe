#include "services/client/fake_gs_client.h"
#include "core/log/log.h"

static const engine::Register<FakeGSClient> registered("FakeGSClient");

void FakeGSClient::InitService(engine::OwnerRef, std::function<void()> callback) {
    if (!std::exchange(_gsinit, true)) {
        Log::Info(this, "Connected to FakeGSClient!");
        gs::data::Data::Set(_fakeState, "maxLevelCompleted", 1);
        gs::data::Data::Set(_fakeConfig, "__gs.quests", nullptr);
    }
    if (callback) callback();
}
void FakeGSClient::GoToStore() { Log::Debug(this, "Rate the app"); }
void FakeGSClient::LogCheater(std::string_view text) { Log::Warning(this, text); }
