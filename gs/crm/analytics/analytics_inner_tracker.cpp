/*
 * Reports the player's experiment groups as analytics events, one for each group; without groups
 * nothing is sent.
 */
#include "gs/crm/analytics/analytics_inner_tracker.h"
#include "gs/data/data.h"

namespace gs::analytics {

using data::Data;

static const di::Register<LegacyAnalyticsInnerTracker, Analytics>
    registered("gs.analytics.LegacyAnalyticsInnerTracker");

void LegacyAnalyticsInnerTracker::TrackABTestGroup(const data::Dictionary& experimentTreatments,
                                                   const data::Dictionary& customData) {
    for (auto [group, test] : experimentTreatments) {
        // Built anew for each group, so one event's entries don't leak into the next. An entry "g"
        // with "t" becomes group_id "g" and test_id "t".
        auto values = Data::Obj(GROUP_ID_KEY, group, TEST_ID_KEY, test);
        if (customData) Data::AddAll(values, customData);
        _analytics.TrackEvent(AnalyticsEvent::ABTEST_GROUP, values);
    }
}
}
