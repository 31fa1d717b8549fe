#pragma once
#include "engine/base/handlers.h"
#include "gs/core/system/system_services.h"
#include "gs/core/util/exponential_back_off.h"
#include "gs/data/value.h"
#include <memory>
#include <optional>
#include <vector>

namespace gs::net {
class Network;
class NetworkResponse;
}

namespace gs::crm::v3::actions::events {

// A report that waits for the service.
struct EventTracking {
    // "start" or "complete".
    std::string type;

    std::string networkId, url;
    data::Dictionary data;
};

// Brings the two reports of an action to the service, one after the other, until each has been acknowledged. What is still
// waiting can be stored, and goes on in the next run.
class ActionEventsTracker : public engine::Owner {
public:
    static constexpr const char* START_EVENT = "start";
    static constexpr const char* COMPLETE_EVENT = "complete";

    void Init(system::SystemServices& sys, net::Network& network, std::string trackingUrl, int maximumRetries);

    // A report that waits already keeps its data.
    void TrackStartEvent(const std::string& eventId, const data::Dictionary& report) {
        Queue(START_EVENT, eventId, report);
    }
    void TrackCompleteEvent(const std::string& eventId, const data::Dictionary& report) {
        Queue(COMPLETE_EVENT, eventId, report);
    }
    void TrackPendingEvents() { SendHead(); }
    void CancelReportInProgress();
    bool IsWaiting(std::string_view type) const;

    data::Dictionary Persist() const;
    static std::unique_ptr<ActionEventsTracker> FromObj(const data::Dictionary& stored);

    // The service's answer, which may be none.
    engine::Handlers<const data::Dictionary&> OnStartEventTracked, OnCompleteEventTracked;

    // So many attempts have failed in turn that there are no more in this run.
    engine::Handlers<> OnTrackingRetriesReached;

private:
    void Queue(const char* type, const std::string& eventId, const data::Dictionary& report);
    void SendHead();
    void OnAnswer(const net::NetworkResponse& response);

    system::SystemServices* _sys = nullptr;
    net::Network* _network = nullptr;
    std::optional<util::ExponentialBackOff> _backOff;
    system::CancelAction _cancelRetry;
    std::string _trackingUrl;
    int _retries = 0, _maximumRetries = 0;
    bool _isSending = false;

    // The first one is being delivered.
    std::vector<EventTracking> _queue;
};
}
