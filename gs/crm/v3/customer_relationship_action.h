#pragma once
#include "engine/base/enum.h"
#include "engine/base/handlers.h"
#include "gs/core/di/service.h"
#include "gs/crm/v3/action_events_tracker.h"
#include "gs/data/value.h"

namespace gs::dlc {
class DLC;
}
namespace gs::mtx {
class StorekitHandler;
}
namespace gs::crm::v3 {
class CustomerRelationshipSession;
namespace analytics {
class CRMv3AnalyticsHelper;
}
}

namespace gs::crm::v3::actions {

// The numbers are stored.
ENGINE_ENUM(ActionLifecycleState, AVAILABLE, STARTED, IN_PROGRESS, PROCESSED, COMPLETED)

// What an action is made with.
struct ActionParams {
    system::SystemServices& System;
    mtx::StorekitHandler& Storekit;
    dlc::DLC& DLC;
    analytics::CRMv3AnalyticsHelper& AnalyticsHelper;

    // Its definition, as the service has sent it.
    data::Dictionary Data = {};

    // Names this showing of it.
    std::string EventId = {};

    ActionLifecycleState State = ActionLifecycleState::AVAILABLE;
};

// Something that the service wants to be done when the game reaches a trigger. The service hears once when it begins and
// once when it is over, also if the app ends meanwhile.
//     if (action->CanExecute()) action->Execute();
class CustomerRelationshipAction : public engine::Owner {
public:
    virtual ~CustomerRelationshipAction() = default;

    // The last two end its way: the service knows all, or can't be reached.
    engine::Handlers<CustomerRelationshipAction&> OnStarted, OnProcessed, OnFinished, OnEventsTrackingFailed;

    // An action of which something is missing is a DataError.
    void Init(const ActionParams& params);

    virtual void Execute() = 0;
    virtual bool CanExecute() const { return _state == ActionLifecycleState::AVAILABLE; }
    virtual bool IsProcessed() const { return _state == ActionLifecycleState::PROCESSED; }

    const std::string& GetId() const { return _id; }
    const std::string& GetEventId() const { return _eventId; }
    const std::string& GetTriggerId() const { return _triggerId; }
    const data::List& GetCampaigns() const { return _campaigns; }
    const data::Dictionary& GetAnalyticsData() const { return _analyticsData; }
    data::Dictionary GetData() const;
    std::string GetSubType() const;
    ActionLifecycleState State() const { return _state; }

    void SetTriggerId(std::string id) { _triggerId = std::move(id); }

    // Reports that waited for it go on.
    void AttachSession(std::shared_ptr<const CustomerRelationshipSession> session);

    // Without a tracker all reports count as acknowledged.
    void SetEventsTracker(std::unique_ptr<events::ActionEventsTracker> tracker);

    // What a later run needs to end it.
    data::Dictionary Persist() const;
    void TrackPendingEvents();

protected:
    virtual void InnerInit(const ActionParams&) {}

    // An action starts once. A second time is an APIError.
    void Start();

    void Finish();

    data::Dictionary _data;
    analytics::CRMv3AnalyticsHelper* _analyticsHelper = nullptr;

private:
    // Does what comes next in the present state.
    void Step();
    void ReportStart();
    void ReportComplete();
    data::Dictionary ReportData() const;
    void OnStartAcknowledged(const data::Dictionary& answer);
    void OnCompleteAcknowledged(const data::Dictionary& answer);

    std::string _id, _eventId, _triggerId;
    data::List _campaigns;
    data::Dictionary _analyticsData;
    system::SystemServices* _system = nullptr;
    std::shared_ptr<const CustomerRelationshipSession> _session;
    std::unique_ptr<events::ActionEventsTracker> _eventsTracker;
    ActionLifecycleState _state = ActionLifecycleState::AVAILABLE;
    bool _startEventReported = false, _isRestored = false;

    // Each report is made once.
    bool _isStartReportMade = false, _isCompleteReportMade = false;
};
inline const di::Register<CustomerRelationshipAction> actionInterface("gs.crm.v3.actions.CustomerRelationshipAction");

// Stands for a kind of action that this app doesn't know.
class MissingAction : public CustomerRelationshipAction {
public:
    static constexpr const char* TYPE = "missingAction";
    void Execute() override;
    bool CanExecute() const override { return false; }
    bool IsProcessed() const override { return false; }
};
}
