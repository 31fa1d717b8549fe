/*
 * Fills the badge's meter with the way to the next stage, either at once or as a move from the
 * state before the last counted level.
 */
#include "events/progression/progression_badges.h"
#include "core/events/global_event.h"
#include "ui/base_meter.h"

static const Register<ProgressionEventPregameBadge> registered("ProgressionEventPregameBadge");

OzmEvent<>& ProgressionEventPregameBadge::StatusChanged() const { return GlobalEvent->ProgressionEventChanged; }

void ProgressionEventPregameBadge::setProgress() {
    auto event = ProgressionEvent::instance();
    if (!event || !Meter) return;
    if (!AnimateBar) return Meter->SetFill(event->GetMilestoneProgress(), event->GetWinsToCompleteMilestone());
    constexpr float untilTheScreenRests = 3;
    int needed = event->GetLastMilestoneWins(), before = event->GetLastWinsTowardsMilestone();
    if (needed <= 0) return;
    // With 2 of 5 counted before, the bar starts at 0.4 and moves to 0.6.
    Meter->SetFill(float(before) / float(needed), needed);
    Meter->AnimateFill(float(before + 1) / float(needed), untilTheScreenRests);
}
