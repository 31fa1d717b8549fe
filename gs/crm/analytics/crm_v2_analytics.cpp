/*
 * Completes promotion events and hands them to the tracker method that fits their type. TrackEvent
 * gathers the custom data in layers: first the base data, then the promotion's own, then that of
 * the click. With the legacy tracker, PerformTracking joins this with the campaign's values and
 * sends it all as one event. TrackABTest goes a way of its own and reports the test groups of an
 * answer.
 */
#include "gs/crm/analytics/crm_v2_analytics.h"
#include "gs/core/device_info.h"
#include "gs/core/system/system_services.h"
#include "gs/crm/analytics/analytics_inner_tracker.h"
#include "gs/data/data.h"

namespace gs::crm::analytics {

using gs::data::Data;
using gs::data::Dictionary;

void LegacyCRMv2AnalyticsInnerTracker::PerformTracking(const char* eventName, const std::string& campaignId,
                                                       const std::string& promoType, const std::string& triggerType,
                                                       const std::string& tavik, const Dictionary& customData) {
    auto values =
        Data::Obj("campaign_id", campaignId, "promo_type", promoType, "trigger_type", triggerType, "tavik", tavik);
    if (customData) Data::AddAll(values, customData);
    _analytics.TrackEvent(eventName, values);
}

void CRMv2AnalyticsHelper::TrackEvent(const std::string& type, const std::string& trigger, const std::string& eventId,
                                      const Dictionary& ev, const Dictionary& clickAnalytics) {
    std::string promoType = ev ? Data::Opt<std::string>(ev, "type", "undefined") : "undefined";
    // A copy, because the additions below belong to one event and must not stay in the shared base
    // data.
    auto customData = BaseAppAnalyticsData.Copy();
    if (auto own = ev ? Data::Opt<Dictionary>(ev, "analytics") : nullptr) Data::AddAll(customData, own);
    if (clickAnalytics) Data::AddAll(customData, clickAnalytics);
    auto& tracker = _innerTracker.CRMv2();
    auto tavik = _sys.DeviceInfo().Tavik();
    if (type == CRMv2Event::PROMO_SEEN)
        tracker.TrackCRMPromoSeenEvent(eventId, promoType, trigger, tavik, customData);
    else if (type == CRMv2Event::PROMO_CLICKED)
        tracker.TrackCRMPromoClickedEvent(eventId, promoType, trigger, tavik, customData);
    else if (type == CRMv2Event::PROMO_COMPLETED)
        tracker.TrackCRMPromoCompletedEvent(eventId, promoType, trigger, tavik, customData);
}

void CRMv2AnalyticsHelper::TrackABTest(const Dictionary& answer) {
    for (const gs::data::Value& event : Data::Opt<gs::data::List>(answer, "analyticsEvents", gs::data::List::New())) {
        auto group = Data::Get<std::string>(event, "data.group_id");
        auto experiment = Dictionary::New();
        // The group is the key and the test the value: group_id "b" with test_id "prices" becomes
        // {"b": "prices"}.
        experiment.Set(group, Data::Get<std::string>(event, "data.test_id"));
        _innerTracker.TrackABTestGroup(experiment, nullptr);
    }
}
}
