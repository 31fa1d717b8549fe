/*
 * Ties a badge to its event: whenever the status changes it looks the event up again, fills itself
 * in and shows or hides its object. The tick is registered beside it, and a tap is passed on to
 * the event.
 */
#include "events/base_event_badge.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "core/util/time.h"
#include "ui/base_meter.h"

std::string TimeLeftText(const BaseEvent& event) {
    constexpr std::int64_t shown = 99 * 86400;
    std::int64_t left = event.TimeLeft();
    // Up to and including 99 days the time is written out. Beyond that the text is empty, by which
    // setTimeLeft knows to hide the clock.
    return left > shown ? std::string() : CGUtil::GetTimerString(double(left));
}

void BaseEventBadge::Describe(Fields& fields) {
    fields("Icon", Icon);
    fields("TimeLeftLabel", TimeLeftLabel);
    fields("Clock", Clock);
    fields("Meter", Meter);
    fields("AnimateBar", AnimateBar);
    fields("OnTap", &BaseEventBadge::OnTap);
}

void BaseEventBadge::OnCreated() {
    registerForEvents();
    // The event may have been running before this badge listened, so the first look doesn't wait
    // for a change.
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
        // Filled in before the object is activated, and only for an active event, so setProgress
        // can count on one when it is called from here.
        setProgress();
        onTick();
    }
    Object().SetActive(isActive);
}

void BaseEventBadge::setTimeLeft() {
    if (!_event || !TimeLeftLabel) return;
    auto text = TimeLeftText(*_event);
    CGUtil::SetActive(Clock, !text.empty());
    TimeLeftLabel->SetText(text);
}

void BaseEventBadge::OnTap() {
    // A badge that animates its progress ignores taps.
    if (_event && !AnimateBar) _event->Tapped();
}
