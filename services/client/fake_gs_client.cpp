#include "services/client/fake_gs_client.h"
#include "core/log/log.h"
#include "services/client/fake_crm.h"

static const engine::Register<FakeGSClient> registered("FakeGSClient");

void FakeGSClient::InitService(engine::OwnerRef, std::function<void()> callback) {
    if (!std::exchange(_gsinit, true)) {
        Log::Info(this, "Connected to FakeGSClient!");
        gs::data::Data::Set(_fakeState, "maxLevelCompleted", 1);
        gs::data::Data::Set(_fakeConfig, "__gs.quests", nullptr);
        FakePromotions->Active = true;
    }
    if (callback) callback();
}
void FakeGSClient::GoToStore() { Log::Debug(this, "Rate the app"); }
void FakeGSClient::LogCheater(std::string_view text) { Log::Warning(this, text); }
void FakeGSClient::ServerTimeDependentCallback(engine::OwnerRef, std::function<void()> callback) {
    if (callback) callback();
}
void FakeGSClient::ResetState() { Log::Info(this, "reset gs state"); }
void FakeGSClient::TrackEvent(std::string_view eventId, const gs::data::Dictionary&) {
    Log::Debug(this, "Event triggered: " + std::string(eventId));
}
void FakeGSClient::TrackMTX(std::string_view productId, const gs::data::Dictionary&) {
    Log::Debug(this, "MTX triggered: " + std::string(productId));
}

std::shared_ptr<gs::crm::CustomerRelationshipEvent> FakeGSClient::CheckForCRMEvent(std::string_view trigger) {
    return FakePromotions->CheckForEvent(trigger);
}
bool FakeGSClient::CrmTriggerValidation(std::string_view trigger) const {
    return FakePromotions->IsEventAvailable(trigger);
}
