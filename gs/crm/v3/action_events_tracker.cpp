/*
 * Delivers queued reports by POST, strictly one at a time from the front of a queue. Queue adds a
 * report, SendHead sends the front one, and OnAnswer either removes it and sends the next or sets
 * a timer to try it again. The sending flag and the stored cancel action keep timer, callers and
 * answers from sending twice. Init must come before anything is queued or sent, also for a tracker
 * that FromObj has rebuilt from what Persist stored.
 */
#include "gs/crm/v3/action_events_tracker.h"
#include "gs/core/net/network.h"
#include "gs/data/data.h"
#include <algorithm>

namespace gs::crm::v3::actions::events {

using data::Data;

void ActionEventsTracker::Init(system::SystemServices& sys, net::Network& network, std::string trackingUrl,
                               int maximumRetries) {
    _sys = &sys;
    _network = &network;
    _trackingUrl = std::move(trackingUrl);
    _maximumRetries = maximumRetries;
    _backOff.emplace(sys);
}

bool ActionEventsTracker::IsWaiting(std::string_view type) const {
    return std::ranges::find(_queue, type, &EventTracking::type) != _queue.end();
}

// Stops only a retry that waits for its timer. A request already on its way goes on, and OnAnswer
// still handles its answer.
void ActionEventsTracker::CancelReportInProgress() {
    if (auto cancel = std::exchange(_cancelRetry, nullptr)) cancel();
    _backOff->Reset();
}

void ActionEventsTracker::Queue(const char* type, const std::string& eventId, const data::Dictionary& report) {
    if (!IsWaiting(type)) {
        CancelReportInProgress();
        // With type "start" and event "e7", the network id is "crm_v3_event_start" and the address
        // ends in "/e7/start". The address is fixed here, so a stored report keeps it in the next
        // run.
        _queue.push_back(
            {type, std::string("crm_v3_event_") + type, _trackingUrl + "/" + eventId + "/" + type, report});
    }
    SendHead();
}

void ActionEventsTracker::SendHead() {
    // One that is on its way must not come twice.
    if (_queue.empty() || _isSending) return;
    // A caller may come before the timer does. The old timer has to go, or it would start another
    // attempt besides the one sent now.
    if (auto cancel = std::exchange(_cancelRetry, nullptr)) cancel();
    _isSending = true;
    constexpr int timeout = 10000;
    auto request = std::make_shared<net::NetworkRequest>(
        _queue.front().url, net::NetworkRequestOptions{.Method = net::NetworkRequestMethod::Post});
    request->SetJSONBody(_queue.front().data);
    request->SetContentType(net::NetworkRequest::ContentTypeJson);
    request->Timeout = timeout;
    request->Owner = this;
    request->Callback = [this](const net::NetworkResponse& response) { OnAnswer(response); };
    _network->Load(request);
}

void ActionEventsTracker::OnAnswer(const net::NetworkResponse& response) {
    _isSending = false;
    if (response.Status != 200) {
        // With a maximum of 3, the first two failures each set a timer and the third calls the
        // handlers instead. The report stays in the queue, so Persist still stores it.
        if (++_retries == _maximumRetries) return OnTrackingRetriesReached.Invoke();
        _cancelRetry = _sys->DelayedExecution(this, _backOff->NextBackOff(), [this] { SendHead(); });
        return;
    }
    _retries = 0;
    _backOff->Reset();
    // Whoever hears of it may queue the next report, or end this tracker.
    bool isStart = _queue.front().type == START_EVENT;
    // Removed before the handlers run, so that a handler which calls IsWaiting or Persist no
    // longer finds it.
    _queue.erase(_queue.begin());
    engine::Ref<ActionEventsTracker> self(this);
    (isStart ? OnStartEventTracked : OnCompleteEventTracked).Invoke(response.GetJSONBody().AsDictionary());
    // If a handler has already queued and sent something, the sending flag makes this call do
    // nothing.
    if (self) SendHead();
}

data::Dictionary ActionEventsTracker::Persist() const {
    auto stored = data::Dictionary::New();
    if (_queue.empty()) return stored;
    auto types = data::List::New();
    auto records = data::Dictionary::New();
    for (auto& event : _queue) {
        // The list keeps the order of delivery, while the records are found by type. That works
        // because Queue admits one report of each type.
        types.Add(event.type);
        records.Set(event.type, Data::Obj("netId", event.networkId, "url", event.url, "data", event.data));
    }
    stored.Set("etq", types);
    stored.Set("etd", records);
    return stored;
}

std::unique_ptr<ActionEventsTracker> ActionEventsTracker::FromObj(const data::Dictionary& stored) {
    auto tracker = std::make_unique<ActionEventsTracker>();
    // Without a stored list the queue stays empty, which matches the empty dictionary that Persist
    // gives for an empty queue.
    for (const data::Value& value : Data::Opt<data::List>(stored, "etq", data::List::New())) {
        auto type = value.As<std::string>();
        auto record = Data::Get<data::Dictionary>(stored, {"etd", type});
        tracker->_queue.push_back({type, Data::Get<std::string>(record, "netId"), Data::Get<std::string>(record, "url"),
                                   Data::Get<data::Dictionary>(record, "data")});
    }
    return tracker;
}
}
