/*
 * Reports what becomes of promotions, from the moment they are seen to their completion. The
 * helper adds what it knows of the promotion and the device, picks the method by the event's type
 * and calls it on the interface. The legacy implementation turns the three methods back into one
 * call that differs in the event's name, and passes it to the analytics. Helper and tracker hold
 * references to their services, so these must live longer.
 */
#pragma once
#include "gs/core/di/service.h"
#include "gs/data/value.h"
#include <string>

namespace gs::analytics {
// Declared by name alone, which is enough for the references below. Code that calls these classes
// needs their own headers.
class Analytics;
class AnalyticsInnerTracker;
}
namespace gs::system {
class SystemServices;
}

namespace gs::crm::analytics {

// These names serve twice: the helper compares the incoming type with them, and the legacy tracker
// sends them as the event's name. Changing one changes both what callers must pass and what the
// service receives.
struct CRMv2Event {
    static constexpr const char* PROMO_SEEN = "CRM_PROMO_SEEN";
    static constexpr const char* PROMO_CLICKED = "CRM_PROMO_CLICKED";
    static constexpr const char* PROMO_COMPLETED = "CRM_PROMO_COMPLETED";
};

// Takes what happens to promotions. Custom data goes along with each event.
class ICRMv2AnalyticsInnerTracker {
public:
    virtual ~ICRMv2AnalyticsInnerTracker() = default;
    // The four strings have the same type, so the compiler doesn't notice when two are swapped.
    // The helper passes its event id as the campaign id.
    virtual void TrackCRMPromoSeenEvent(const std::string& campaignId, const std::string& promoType,
                                        const std::string& triggerType, const std::string& tavik,
                                        const gs::data::Dictionary& customData) = 0;
    virtual void TrackCRMPromoClickedEvent(const std::string& campaignId, const std::string& promoType,
                                           const std::string& triggerType, const std::string& tavik,
                                           const gs::data::Dictionary& customData) = 0;
    virtual void TrackCRMPromoCompletedEvent(const std::string& campaignId, const std::string& promoType,
                                             const std::string& triggerType, const std::string& tavik,
                                             const gs::data::Dictionary& customData) = 0;
};

// Hands it on to the tracking service.
class LegacyCRMv2AnalyticsInnerTracker : public ICRMv2AnalyticsInnerTracker {
public:
    explicit LegacyCRMv2AnalyticsInnerTracker(gs::analytics::Analytics& analytics) : _analytics(analytics) {}
    void TrackCRMPromoSeenEvent(const std::string& campaignId, const std::string& promoType,
                                const std::string& triggerType, const std::string& tavik,
                                const gs::data::Dictionary& customData) override {
        PerformTracking(CRMv2Event::PROMO_SEEN, campaignId, promoType, triggerType, tavik, customData);
    }
    void TrackCRMPromoClickedEvent(const std::string& campaignId, const std::string& promoType,
                                   const std::string& triggerType, const std::string& tavik,
                                   const gs::data::Dictionary& customData) override {
        PerformTracking(CRMv2Event::PROMO_CLICKED, campaignId, promoType, triggerType, tavik, customData);
    }
    void TrackCRMPromoCompletedEvent(const std::string& campaignId, const std::string& promoType,
                                     const std::string& triggerType, const std::string& tavik,
                                     const gs::data::Dictionary& customData) override {
        PerformTracking(CRMv2Event::PROMO_COMPLETED, campaignId, promoType, triggerType, tavik, customData);
    }

private:
    // Custom data may be none; then the four named values go out alone.
    void PerformTracking(const char* eventName, const std::string& campaignId, const std::string& promoType,
                         const std::string& triggerType, const std::string& tavik,
                         const gs::data::Dictionary& customData);
    gs::analytics::Analytics& _analytics;
};

// Completes what is known of a promotion when something happens to it.
class CRMv2AnalyticsHelper {
public:
    CRMv2AnalyticsHelper(gs::analytics::AnalyticsInnerTracker& innerTracker, system::SystemServices& sys)
        : _innerTracker(innerTracker), _sys(sys) {}

    // The last answer of the service adds this to all events.
    gs::data::Dictionary BaseAppAnalyticsData = gs::data::Dictionary::New();

    // The type is one of the names in CRMv2Event. The document of the promotion may be none.
    void TrackEvent(const std::string& type, const std::string& trigger, const std::string& eventId,
                    const gs::data::Dictionary& ev, const gs::data::Dictionary& clickAnalytics);

    // Tells in which test groups an answer puts the player.
    void TrackABTest(const gs::data::Dictionary& answer);

private:
    gs::analytics::AnalyticsInnerTracker& _innerTracker;
    // Kept as a whole, since the tavik is read anew for each event rather than once at
    // construction.
    system::SystemServices& _sys;
};
}
