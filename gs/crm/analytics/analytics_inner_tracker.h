#pragma once
#include "gs/crm/analytics/analytics.h"
#include "gs/crm/analytics/crm_v2_analytics.h"
#include "gs/crm/v3/crm_v3_analytics.h"

namespace gs::analytics {

struct AnalyticsEvent {
    static constexpr const char* ABTEST_GROUP = "ABTEST_GROUP";
};

// Through this the promotions tell what they do.
class AnalyticsInnerTracker {
public:
    virtual ~AnalyticsInnerTracker() = default;

    // The groups of players in which this one is, each with the name of its test. Custom data goes along with each.
    virtual void TrackABTestGroup(const data::Dictionary& experimentTreatments, const data::Dictionary& customData) = 0;

    virtual crm::analytics::ICRMv2AnalyticsInnerTracker& CRMv2() = 0;
    virtual crm::v3::analytics::ICRMv3AnalyticsInnerTracker& CRMv3() = 0;
};
inline const di::Register<AnalyticsInnerTracker> analyticsInnerTrackerInterface("gs.analytics.AnalyticsInnerTracker");

class LegacyAnalyticsInnerTracker : public di::Service, public AnalyticsInnerTracker {
public:
    static constexpr const char* GROUP_ID_KEY = "group_id";
    static constexpr const char* TEST_ID_KEY = "test_id";

    explicit LegacyAnalyticsInnerTracker(Analytics& analytics)
        : _analytics(analytics), _crm(analytics), _crmV3(analytics) {}
    void TrackABTestGroup(const data::Dictionary& experimentTreatments, const data::Dictionary& customData) override;
    crm::analytics::ICRMv2AnalyticsInnerTracker& CRMv2() override { return _crm; }
    crm::v3::analytics::ICRMv3AnalyticsInnerTracker& CRMv3() override { return _crmV3; }

private:
    Analytics& _analytics;
    crm::analytics::LegacyCRMv2AnalyticsInnerTracker _crm;
    crm::v3::analytics::LegacyCRMv3AnalyticsInnerTracker _crmV3;
};
}
