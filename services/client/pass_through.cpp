/*
 * Passes the game's calls on to the SDK's client: operations of the server, quests, races,
 * tracking and promotions. Tracking asks Facade for the client, the others ask Started, and both
 * can give null. What happens then depends on the call: an operation goes to the base class, a
 * race is refused through its failure callback, tracking is dropped, and questions are answered
 * with null, false or 0. Answers to operations come back through ReadOpAnswer, which logs them and
 * finishes the call.
 */
#include "core/constants/state_keys.h"
#include "core/log/log.h"
#include "gs/clients/pvp/pvp_event_manager.h"
#include "gs/core/client.h"
#include "gs/core/log/discreet.h"
#include "gs/crm/analytics/analytics.h"
#include "gs/crm/v2/customer_relationship_manager.h"
#include "gs/data/json.h"
#include "services/analytics.h"
#include "services/client/persistable_state.h"
#include "services/client/qubo_client.h"
#include "services/client/zk_api.h"
#include "services/service_manager.h"

// What the game's client only hands on to the SDK.

using gs::data::Data, gs::data::Dictionary, gs::data::JSON;

// ---------------------------------------------------------------------- Operations of the server

void QuboClient::Send(OpCall call) {
    auto* api = Started();
    if (!api) return QuboClientInterface::Send(std::move(call));
    // The answer may come after this method has returned, so the callback shares ownership of the
    // call and keeps its endpoint, parameters and handlers alive until then.
    auto kept = std::make_shared<OpCall>(std::move(call));
    // One that is refused from the start is answered, too.
    api->AsyncOp(kept->Endpoint, kept->Params, kept->Owner,
                 [this, kept](const Dictionary& answer) { ReadOpAnswer(*kept, answer); });
}

void QuboClient::ReadOpAnswer(const OpCall& call, const Dictionary& answer) {
    IntermediateOpResponse response;
    try {
        // Read may throw on an answer that doesn't have the expected form. The text of the
        // exception then becomes the error's details, and the call goes on as a failed one.
        response = call.Read(answer);
    } catch (const std::exception& failure) {
        response = {ResponseCode::Failed, {}, failure.what()};
    }
    if (response.Status == ResponseCode::Ok) {
        Log::Debug(this, "GS:{0} Successful \nresponse{1} \nargs{2}", call.Endpoint, gs::log::Discreet(answer),
                   gs::log::Discreet(call.Params));
    } else {
        Log::Warning(this, "GS:{0} {1} \nresponse{2} \nargs{3}", call.Endpoint, response.ErrorDetails,
                     gs::log::Discreet(answer), gs::log::Discreet(call.Params));
        // Analytics gets the details alone, without the answer or the arguments.
        ServiceManager::Analytics().AppError("backend_async_op", response.ErrorDetails);
    }
    // Both branches lead here, so the asker hears of a failure as well as of a success.
    call.Finish(response.Status);
}

gs::quest::QuestManager* QuboClient::QuestManager() {
    auto* api = Started();
    // The manager belongs to the SDK's client; the caller must not delete it.
    return api ? &api->QuestManager() : nullptr;
}

// ---------------------------------------------------------------------- Races

gs::pvp::PVPEventManager* QuboClient::Races(engine::OwnerRef owner, PVPFailure& failure) {
    // Failure comes by reference and is moved from only if there is no client. The callers below
    // rely on this: with a client they can still move it into the SDK's call, and on null the
    // refusal has been handed over and they have nothing left to do.
    if (auto* api = Started()) return &api->pvp();
    Refuse(owner, std::move(failure));
    return nullptr;
}

void QuboClient::GetPVPEvents(engine::OwnerRef owner, PVPSuccess success, PVPFailure failure) {
    if (auto* races = Races(owner, failure)) races->getEvents(owner, std::move(success), std::move(failure));
}
void QuboClient::GetPVPGroup(std::string_view eventId, engine::OwnerRef owner, PVPSuccess success, PVPFailure failure) {
    if (auto* races = Races(owner, failure))
        races->getGroup(std::string(eventId), owner, std::move(success), std::move(failure));
}
void QuboClient::UpdatePVPScore(std::string_view eventId, engine::OwnerRef owner, PVPSuccess success,
                                PVPFailure failure) {
    if (auto* races = Races(owner, failure))
        races->updateScore(std::string(eventId), owner, std::move(success), std::move(failure));
}
void QuboClient::ClaimPVPReward(std::string_view eventId, engine::OwnerRef owner, PVPSuccess success,
                                PVPFailure failure) {
    if (auto* races = Races(owner, failure))
        races->ackReward(std::string(eventId), owner, std::move(success), std::move(failure));
}
void QuboClient::CalculatePVPReward(std::string_view eventId, engine::OwnerRef owner, PVPSuccess success,
                                    PVPFailure failure) {
    if (auto* races = Races(owner, failure))
        races->calculateReward(std::string(eventId), owner, std::move(success), std::move(failure));
}

// ---------------------------------------------------------------------- What the makers learn

void QuboClient::TrackEvent(std::string_view eventId, const Dictionary& values) {
    if (auto* api = Facade()) api->Analytics().TrackEvent(std::string(eventId), values);
}

void QuboClient::TrackMTX(std::string_view productId, const Dictionary& values) {
    auto* api = Facade();
    if (!api) return;
    gs::analytics::MTXTrackingData purchase{std::string(productId)};
    // Without values the purchase is tracked with its product id alone.
    if (values) {
        purchase.LoccountryCd = Data::Get<std::string>(values, "loccountry_cd");
        purchase.LoccurrCd = Data::Get<std::string>(values, "loccurr_cd");
        purchase.LoccurrVal = Data::Get<std::string>(values, "loccurr_val");
        purchase.MarketId = Data::Get<std::string>(values, "market_id");
        purchase.ProductDetails = Data::Get<Dictionary>(values, "product_details");
        purchase.SetQuantity(Data::Get<int>(values, "quantity"));
        purchase.ResponseCode = Data::Get<std::string>(values, "response_code");
        purchase.StoreTransactionId = Data::Get<std::string>(values, "store_transaction_id");
    }
    api->Analytics().TrackMTX(purchase);
}

void QuboClient::FlushAnalytics() {
    if (auto* api = Facade()) api->Analytics().Flush();
}

void QuboClient::LogCheater(std::string_view text) {
    // Needs no client, so it also works before the start.
    static const auto logger = gs::LoggerFactory::GetLogger("cheat");
    logger.Warn(text);
}

void QuboClient::FireEvent(std::string_view trigger) {
    // A trigger that comes before the start is dropped, not kept for later.
    if (auto* api = Started()) api->FireGameEvent(std::string(trigger));
}

std::int64_t QuboClient::GetInstallTs() const {
    // The cast of a null pointer is null again, so a client that hasn't started and one of another
    // type both end in 0, which stands for an unknown time.
    auto* api = dynamic_cast<gs::api::ZkAPI*>(Started());
    if (!api) return 0;
    std::int64_t seenByServer = api->InstallTs();
    // The server's time comes first if it is above 0. Otherwise the time that OnStarted wrote on
    // this device counts: 0 from the server and 500 on the device give 500. A missing or
    // unreadable entry gives 0.
    if (seenByServer > 0) return seenByServer;
    return gs::data::TryConvert<std::int64_t>(_persistence->Get(GameConst::PERSISTENCE_INSTALL_TIME)).value_or(0);
}

// ---------------------------------------------------------------------- Promotions

std::shared_ptr<gs::crm::CustomerRelationshipEvent> QuboClient::CheckForCRMEvent(std::string_view trigger) {
    auto* api = Started();
    return api ? api->CRM().checkForEvent(std::string(trigger)) : nullptr;
}
// Answers yes or no, where CheckForCRMEvent hands over the promotion itself.
bool QuboClient::CrmTriggerValidation(std::string_view trigger) const {
    auto* api = Started();
    return api && api->CRM().isEventAvailable(std::string(trigger));
}
