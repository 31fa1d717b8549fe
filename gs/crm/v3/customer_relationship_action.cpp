/*
 * Carries an action from AVAILABLE to COMPLETED and reports its start and its end to the service.
 * Start and Finish change the state and then call Step, which picks the next report or ends the
 * action. The tracker's answers come back through OnStartAcknowledged and OnCompleteAcknowledged,
 * which call Step again. Init has to come first, then SetEventsTracker. With a tracker, the
 * session has to be attached before Start, because the reports read it.
 */
#include "gs/crm/v3/customer_relationship_action.h"
#include "engine/base/registry.h"
#include "gs/core/system/system_services.h"
#include "gs/crm/v3/crm_v3_analytics.h"
#include "gs/crm/v3/customer_relationship_session.h"
#include "gs/data/data.h"

namespace gs::crm::v3::actions {

using data::Data;
using enum ActionLifecycleState;

static const engine::Register<MissingAction> registered("gs.crm.v3.actions.MissingAction");

void MissingAction::Execute() { throw APIError("Missing actions cannot be executed"); }

void CustomerRelationshipAction::Init(const ActionParams& params) {
    _system = &params.System;
    _analyticsHelper = &params.AnalyticsHelper;
    _data = params.Data;
    _eventId = params.EventId;
    _state = params.State;
    // An action that was stored before it started comes back AVAILABLE and counts as a new one.
    _isRestored = _state != AVAILABLE;
    _id = Data::Get<std::string>(_data, "id");
    _analyticsData = Data::Get<data::Dictionary>(_data, "analytics");
    _campaigns = Data::Get<data::List>(_data, "campaigns");
    // Comes last, so that an override finds the fields above filled. Tracker, trigger id and
    // session are not set yet.
    InnerInit(params);
}

data::Dictionary CustomerRelationshipAction::GetData() const { return Data::Get<data::Dictionary>(_data, "data"); }
std::string CustomerRelationshipAction::GetSubType() const { return Data::Get<std::string>(_data, "subType"); }

void CustomerRelationshipAction::AttachSession(std::shared_ptr<const CustomerRelationshipSession> session) {
    _session = std::move(session);
    if (_isRestored) Step();
}

void CustomerRelationshipAction::SetEventsTracker(std::unique_ptr<events::ActionEventsTracker> tracker) {
    _eventsTracker = std::move(tracker);
    if (!_eventsTracker) return;
    _eventsTracker->OnStartEventTracked.Register(this, &CustomerRelationshipAction::OnStartAcknowledged);
    _eventsTracker->OnCompleteEventTracked.Register(this, &CustomerRelationshipAction::OnCompleteAcknowledged);
    _eventsTracker->OnTrackingRetriesReached.Register(this, [this] { OnEventsTrackingFailed.Invoke(*this); });
    if (!_isRestored) return;
    // Reports that wait no longer have arrived in an earlier run.
    _isStartReportMade = true;
    _startEventReported = !_eventsTracker->IsWaiting(events::ActionEventsTracker::START_EVENT);
    // A complete report that isn't waiting was either not made yet or has arrived. The state tells
    // which: PROCESSED makes it now, COMPLETED goes on to OnFinished.
    _isCompleteReportMade = _eventsTracker->IsWaiting(events::ActionEventsTracker::COMPLETE_EVENT);
}

data::Dictionary CustomerRelationshipAction::Persist() const {
    // The factory's RestoreAction reads these keys, so both have to change together.
    return Data::Obj("rdata", _data, "evid", _eventId, "tid", _triggerId, "et",
                     _eventsTracker ? _eventsTracker->Persist() : data::Dictionary::New(), "st", int(_state));
}

void CustomerRelationshipAction::TrackPendingEvents() {
    if (_eventsTracker) _eventsTracker->TrackPendingEvents();
}

void CustomerRelationshipAction::Start() {
    if (_state != AVAILABLE) throw APIError("Trying to start an already started Customer Relationship Action");
    _state = STARTED;
    OnStarted.Invoke(*this);
    Step();
}

void CustomerRelationshipAction::Finish() {
    // Finishing before the start or a second time changes nothing.
    if (_state != STARTED && _state != IN_PROGRESS) return;
    _state = PROCESSED;
    OnProcessed.Invoke(*this);
    Step();
}

void CustomerRelationshipAction::Step() {
    if (_state == AVAILABLE) return;
    // The end is reported only after the start was acknowledged. If Finish comes while the start
    // report is still out, this branch just has the tracker go on with it. The state stays
    // PROCESSED, and the acknowledgement then leads to ReportComplete.
    if (!_startEventReported) return ReportStart();
    if (_state == PROCESSED) return ReportComplete();
    // What an earlier run has shown is gone with it, so it can't be completed any more.
    if (_state == COMPLETED || _isRestored) OnFinished.Invoke(*this);
}

data::Dictionary CustomerRelationshipAction::ReportData() const {
    auto report = Data::Obj("actionId", _id, "triggerId", _triggerId, "ts", _system->EpochMilliseconds());
    Data::AddAll(report, _session->GenerateSessionData());
    return report;
}

void CustomerRelationshipAction::ReportStart() {
    if (std::exchange(_isStartReportMade, true)) return TrackPendingEvents();
    _analyticsHelper->TrackActionStart(*this);
    if (!_eventsTracker) return OnStartAcknowledged(nullptr);
    _eventsTracker->TrackStartEvent(_eventId, ReportData());
}

void CustomerRelationshipAction::ReportComplete() {
    // One that was restored gets its session later.
    if (_eventsTracker && !_session) return;
    // Tested after the session, so that the flag stays false while the session is missing and the
    // Step in AttachSession can still make the report.
    if (std::exchange(_isCompleteReportMade, true)) return TrackPendingEvents();
    _analyticsHelper->TrackActionComplete(*this);
    if (!_eventsTracker) return OnCompleteAcknowledged(nullptr);
    _eventsTracker->TrackCompleteEvent(_eventId, ReportData());
}

void CustomerRelationshipAction::OnStartAcknowledged(const data::Dictionary& answer) {
    _analyticsHelper->TrackABTest(answer);
    _startEventReported = true;
    // An action that finished before the answer came is PROCESSED already and must not go back.
    if (_state == STARTED) _state = IN_PROGRESS;
    Step();
}

void CustomerRelationshipAction::OnCompleteAcknowledged(const data::Dictionary& answer) {
    _analyticsHelper->TrackABTest(answer);
    _state = COMPLETED;
    Step();
}
}
