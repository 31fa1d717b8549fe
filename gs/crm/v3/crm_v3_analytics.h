/*
 * Declares how events about actions reach analytics. CRMv3AnalyticsHelper is what callers use: it
 * takes action objects and reduces them to ActionFacts, so that implementations of the tracker
 * interface need not know the action class. LegacyCRMv3AnalyticsInnerTracker is the implementation
 * that sends named events through Analytics. Both classes hold only a reference, so the object
 * behind it must outlive them.
 */
#pragma once
#include "gs/data/value.h"
#include <memory>
#include <string>
#include <vector>

namespace gs::analytics {
class Analytics;
class AnalyticsInnerTracker;
}
namespace gs::crm::v3::actions {
// A declaration is enough here, as the header uses actions only by reference and shared pointer.
// Code that calls their methods needs the full header.
class CustomerRelationshipAction;
}

namespace gs::crm::v3::analytics {

struct CRMv3Event {
    static constexpr const char* TRIGGER_CHECK = "CRM_TRIGGER_CHECK";
    static constexpr const char* ACTION_START = "CRM_ACTION_START";
    // The text is what is sent, and it differs from the constant's name: it ends in COMPLETED, and
    // the one for a popup click ends in CLICK.
    static constexpr const char* ACTION_COMPLETE = "CRM_ACTION_COMPLETED";
    static constexpr const char* POPUP_CLICKED = "CRM_POPUP_CLICK";
};

// What is known of the action that an event is about.
struct ActionFacts {
    // FactsOf fills this struct by position, so a change in the order of fields must be made there
    // too.
    std::string triggerId, eventId, actionId;
    gs::data::List campaigns;
    std::string dataJson;
};

// Takes what happens to actions.
class ICRMv3AnalyticsInnerTracker {
public:
    // Lets an implementation be destroyed through a pointer to this interface.
    virtual ~ICRMv3AnalyticsInnerTracker() = default;

    // Without actions, the event and the list are null.
    virtual void TrackCRMTriggerCheck(const std::string& triggerId, const gs::data::Value& eventId,
                                      const gs::data::Value& actionIds) = 0;
    virtual void TrackCRMActionStart(const ActionFacts& action) = 0;
    virtual void TrackCRMPopupClick(const ActionFacts& action, const std::string& buttonId) = 0;
    virtual void TrackCRMActionComplete(const ActionFacts& action) = 0;
};

// Hands it on to the tracking service.
class LegacyCRMv3AnalyticsInnerTracker : public ICRMv3AnalyticsInnerTracker {
public:
    explicit LegacyCRMv3AnalyticsInnerTracker(gs::analytics::Analytics& analytics) : _analytics(analytics) {}
    void TrackCRMTriggerCheck(const std::string& triggerId, const gs::data::Value& eventId,
                              const gs::data::Value& actionIds) override;
    void TrackCRMActionStart(const ActionFacts& action) override;
    void TrackCRMPopupClick(const ActionFacts& action, const std::string& buttonId) override;
    void TrackCRMActionComplete(const ActionFacts& action) override;

private:
    // The leading gs:: is needed, because plain "analytics" means the namespace around this class.
    gs::analytics::Analytics& _analytics;
};

class CRMv3AnalyticsHelper {
public:
    using Actions = std::vector<std::shared_ptr<actions::CustomerRelationshipAction>>;

    explicit CRMv3AnalyticsHelper(gs::analytics::AnalyticsInnerTracker& innerTracker) : _innerTracker(innerTracker) {}

    // Tells in which test groups an answer puts the player. There may be no answer.
    void TrackABTest(const gs::data::Dictionary& answer);

    // An empty list is allowed and is reported as a check without event or actions. The pointers
    // in it must not be null, since each is dereferenced.
    void TrackTriggerCheck(const std::string& triggerId, const Actions& actions);
    void TrackActionStart(const actions::CustomerRelationshipAction& action);
    void TrackActionComplete(const actions::CustomerRelationshipAction& action);
    void TrackPopupClick(const actions::CustomerRelationshipAction& action, const std::string& buttonId);

private:
    gs::analytics::AnalyticsInnerTracker& _innerTracker;
};
}
