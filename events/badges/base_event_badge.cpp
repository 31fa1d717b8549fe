/*
 * Shows a badge for as long as its event is active, with progress and time left, and passes taps
 * on to the event. Status changes look the event up again and show or hide the badge; ticks renew
 * the time and notice an end that no status change announced.
 */
#include "events/badges/base_event_badge.h"
#include "core/events/global_event.h"
#include "ui/base_meter.h"
#include "ui/event_timer.h"
#include "ui/world_buttons.h"

void BaseEventBadge::Describe(Fields& fields) {
    ENGINE_FIELDS(Icon, TimeLeftLabel, Clock, Meter, AnimateBar);
    fields("OnTap", &BaseEventBadge::OnTap);
}

void BaseEventBadge::OnCreated() {
    registerForEvents();
    handleEventChanged();
}

void BaseEventBadge::registerForEvents() {
    GlobalEvent->Tick.Register(this, &BaseEventBadge::onTick);
    StatusChanged().Register(this, &BaseEventBadge::handleEventChanged);
}
void BaseEventBadge::unregisterForEvents() {
    GlobalEvent->Tick.UnRegister(this, &BaseEventBadge::onTick);
    StatusChanged().UnRegister(this, &BaseEventBadge::handleEventChanged);
}

void BaseEventBadge::handleEventChanged() {
    _event = FindEvent();
    bool isActive = _event && _event->IsActive();
    if (isActive) {
        setProgress();
        onTick();
    }
    Object().SetActive(isActive);
}

// A run whose time is over may still have something to pay, and ends unheard. So does a race that is taken back.
void BaseEventBadge::onTick() {
    // A hidden badge only gets its time renewed here; a status change has to bring it back. The
    // call doesn't circle, since handleEventChanged comes here only with an active event.
    if (Object().Active() && !(_event && _event->IsActive())) return handleEventChanged();
    setTimeLeft();
}

void BaseEventBadge::setTimeLeft() {
    if (_event) ShowTimeLeft(TimeLeftLabel, Clock, _event->TimeLeft());
}

void BaseEventBadge::OnTap() {
    auto world = WorldButtons::instance();
    // Asked on every tap while there is a world, even if the tap is then dropped because the bar
    // is animated or there is no event.
    bool isTooLate = world && world->EventBadgePressed();
    if (_event && !AnimateBar && !isTooLate) _event->Tapped();
}
