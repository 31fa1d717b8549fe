/*
 * Ties a badge to GoldGuiseEvent: Event() leaves visibility, time and taps to the base class, and
 * the event's own notice updates the badge without waiting for a tick.
 */
#include "core/events/global_event.h"
#include "events/badges/event_badge_controller.h"
#include "events/gold_guise_event.h"

namespace {

// A golden animal waits to be found.
class GoldGuiseEventBadge : public EventBadgeController {
public:
    ISocialEvent* Event() const override { return GoldGuiseEvent::Get().Get(); }
    void OnDestroyed() override {
        // Must name the same handler as registerForEvents; the base then takes back the tick.
        GlobalEvent->GoldGuiseEventChanged.UnRegister(this, &GoldGuiseEventBadge::onEventStatusChanged);
        EventBadgeController::OnDestroyed();
    }

protected:
    void registerForEvents() override {
        GlobalEvent->GoldGuiseEventChanged.Register(this, &GoldGuiseEventBadge::onEventStatusChanged);
        EventBadgeController::registerForEvents();
    }
};
const Register<GoldGuiseEventBadge> badge("GoldGuiseEventBadge");
}
