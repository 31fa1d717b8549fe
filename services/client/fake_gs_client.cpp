/*
 * Answers the game's service calls from memory or with a log line. FakeGSClient keeps its own
 * state and configuration and gets promotions through FakePromotions. SoakGSClient passes
 * questions about state, configuration, quests and identifiers through Facade to the running SDK,
 * and gives empty answers when there is none. InitService has to come first, as promotions and the
 * facade stay closed until then.
 */
#include "services/client/fake_gs_client.h"
#include "app/config/game_config.h"
#include "core/log/log.h"
#include "core/util/text.h"
#include "gs/core/client.h"
#include "gs/core/gs.h"
#include "services/client/fake_gs_factory.h"

static const engine::Register<FakeGSClient> registered("FakeGSClient");
static const engine::Register<SoakGSClient> soak("SoakGSClient");

void FakeGSClient::InitService(engine::OwnerRef, std::function<void()> callback) {
    // The setup runs once, but each call has its callback run, before InitService returns. The
    // callback therefore finds the state filled and the promotions active.
    if (!std::exchange(_gsinit, true)) {
        Log::Info(this, "Connected to FakeGSClient!");
        gs::data::Data::Set(_fakeState, "maxLevelCompleted", 1);
        gs::data::Data::Set(_fakeConfig, "__gs.quests", nullptr);
        FakePromotions->Active = true;
    }
    if (callback) callback();
}
void FakeGSClient::SupportLink() { CGUtil::OpenUrl(GameConfig::instance().SupportUrl); }
void FakeGSClient::GoToStore() { Log::Debug(this, "Rate the app"); }
void FakeGSClient::LogCheater(std::string_view text) { Log::Warning(this, text); }
void FakeGSClient::ServerTimeDependentCallback(engine::OwnerRef, std::function<void()> callback) {
    if (callback) callback();
}
// Only logs; _fakeState keeps what it holds.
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

void SoakGSClient::InitService(engine::OwnerRef, std::function<void()> callback) {
    // FakePromotions isn't activated here, because this class asks FakeGSFactory itself and has
    // _gsinit as its gate.
    if (!std::exchange(_gsinit, true)) Log::Info(this, "Connected to FakeGSClient!");
    if (callback) callback();
}

// Asked anew for each call, so an SDK that starts later is picked up. The result may be null, and
// each caller has to check it.
gs::Client* SoakGSClient::Facade() const { return _gsinit ? gs::GS::GetAPI({}) : nullptr; }
gs::data::Dictionary SoakGSClient::State() const {
    auto* api = Facade();
    return api ? api->State() : nullptr;
}
gs::data::Dictionary SoakGSClient::Config() const {
    auto* api = Facade();
    return api ? api->Config() : nullptr;
}
gs::quest::QuestManager* SoakGSClient::QuestManager() {
    auto* api = Facade();
    return api ? &api->QuestManager() : nullptr;
}
gs::data::Value SoakGSClient::Identifier(std::string_view record) const {
    auto* api = Facade();
    return api ? api->GetIdentifier(std::string(record)) : gs::data::Value();
}
void SoakGSClient::FireEvent(std::string_view trigger) {
    // Without an SDK the event is dropped.
    if (auto* api = Facade()) api->FireGameEvent(std::string(trigger));
}

std::shared_ptr<gs::crm::CustomerRelationshipEvent> SoakGSClient::CheckForCRMEvent(std::string_view trigger) {
    // The validation also makes sure that there is a maker to call.
    return CrmTriggerValidation(trigger) ? FakeGSFactory::MakerFor(trigger)() : nullptr;
}
bool SoakGSClient::CrmTriggerValidation(std::string_view trigger) const {
    return _gsinit && FakeGSFactory::MakerFor(trigger);
}
