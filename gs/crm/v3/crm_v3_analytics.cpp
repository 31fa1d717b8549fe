/*
 * Turns actions, trigger checks and test groups into analytics events. The helper reads what it
 * needs from the action objects and passes it as plain facts to the tracker that CRMv3() returns;
 * test groups go straight to the inner tracker. The legacy tracker builds a dictionary from such
 * facts and sends it under one of the CRMv3Event names. Nothing is kept between calls.
 */
#include "gs/crm/v3/crm_v3_analytics.h"
#include "gs/crm/analytics/analytics_inner_tracker.h"
#include "gs/crm/v3/customer_relationship_action.h"
#include "gs/data/data.h"
#include "gs/data/json.h"

namespace gs::crm::v3::analytics {

using gs::data::Data;
using gs::data::Dictionary;
using gs::data::List;

// Adds the five common values to the dictionary it is given. The default argument is evaluated at
// each call, so events without extra values don't share a dictionary.
static Dictionary ValuesOf(const ActionFacts& action, Dictionary values = Dictionary::New()) {
    Data::AddAll(values, Data::Obj("triggerId", action.triggerId, "eventId", action.eventId, "actionId",
                                   action.actionId, "campaigns", action.campaigns, "dataJson", action.dataJson));
    return values;
}

void LegacyCRMv3AnalyticsInnerTracker::TrackCRMTriggerCheck(const std::string& triggerId,
                                                            const gs::data::Value& eventId,
                                                            const gs::data::Value& actionIds) {
    _analytics.TrackEvent(CRMv3Event::TRIGGER_CHECK,
                          Data::Obj("actionIds", actionIds, "triggerId", triggerId, "eventId", eventId));
}
void LegacyCRMv3AnalyticsInnerTracker::TrackCRMActionStart(const ActionFacts& action) {
    _analytics.TrackEvent(CRMv3Event::ACTION_START, ValuesOf(action));
}
void LegacyCRMv3AnalyticsInnerTracker::TrackCRMPopupClick(const ActionFacts& action, const std::string& buttonId) {
    // The button is the only value beyond the common ones, so it goes in first and ValuesOf adds
    // the rest.
    _analytics.TrackEvent(CRMv3Event::POPUP_CLICKED, ValuesOf(action, Data::Obj("buttonId", buttonId)));
}
void LegacyCRMv3AnalyticsInnerTracker::TrackCRMActionComplete(const ActionFacts& action) {
    _analytics.TrackEvent(CRMv3Event::ACTION_COMPLETE, ValuesOf(action));
}

static ActionFacts FactsOf(const actions::CustomerRelationshipAction& action) {
    // The order must match the fields of ActionFacts. The first three are all strings, so the
    // compiler would not notice if two were swapped. The analytics data becomes one JSON text
    // here.
    return {action.GetTriggerId(), action.GetEventId(), action.GetId(), action.GetCampaigns(),
            gs::data::JSON::Stringify(action.GetAnalyticsData())};
}

void CRMv3AnalyticsHelper::TrackABTest(const Dictionary& answer) {
    // Whoever reads the rest of the answer goes on, whatever stands here.
    if (!answer || !Data::Has<Dictionary>(answer, "tests")) return;
    for (auto [group, test] : Data::Get<Dictionary>(answer, "tests")) {
        // Each group is reported alone, in a new dictionary: tests of {"a": 1, "b": 2} give two
        // calls, one with {"a": 1} and one with {"b": 2}.
        auto experiment = Dictionary::New();
        experiment.Set(group, test);
        _innerTracker.TrackABTestGroup(experiment, nullptr);
    }
}

void CRMv3AnalyticsHelper::TrackTriggerCheck(const std::string& triggerId, const Actions& actions) {
    // The check is reported even if it found nothing. This return also protects the call to
    // front() below, which needs at least one action.
    if (actions.empty()) return _innerTracker.CRMv3().TrackCRMTriggerCheck(triggerId, nullptr, nullptr);
    auto ids = List::New();
    for (auto& action : actions) ids.Add(action->GetId());
    // The whole list is reported under the event of its first action: a1 and a2, with a1 from
    // event e1, give e1 and [a1, a2].
    _innerTracker.CRMv3().TrackCRMTriggerCheck(triggerId, actions.front()->GetEventId(), ids);
}

void CRMv3AnalyticsHelper::TrackActionStart(const actions::CustomerRelationshipAction& action) {
    _innerTracker.CRMv3().TrackCRMActionStart(FactsOf(action));
}
void CRMv3AnalyticsHelper::TrackActionComplete(const actions::CustomerRelationshipAction& action) {
    _innerTracker.CRMv3().TrackCRMActionComplete(FactsOf(action));
}
void CRMv3AnalyticsHelper::TrackPopupClick(const actions::CustomerRelationshipAction& action,
                                           const std::string& buttonId) {
    _innerTracker.CRMv3().TrackCRMPopupClick(FactsOf(action), buttonId);
}
}
