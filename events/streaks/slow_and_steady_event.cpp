/*
 * A win streak in which a lost level costs a stage instead of the whole row. The base class asks
 * WinsAfterLoss when a level begins, so the loss is paid in advance.
 */
#include "events/streaks/slow_and_steady_event.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "events/social_events_manager.h"

engine::Ref<SlowAndSteadyEvent> SlowAndSteadyEvent::instance() {
    auto events = SocialEventsManager::instance();
    return events ? events->GetActiveScheduledEvent<SlowAndSteadyEvent>() : nullptr;
}

std::string SlowAndSteadyEvent::Name() const { return Localizer::Key("slow_and_steady"); }
OzmEvent<>& SlowAndSteadyEvent::EventStatusChanged() const { return GlobalEvent->SlowAndSteadyEventChanged; }

const char* SlowAndSteadyEvent::Announcement() const { return GameConst::SLOW_AND_STEADY_EVENT_MENU; }

int SlowAndSteadyEvent::WinsAfterLoss() const {
    // With three stages completed, the wins fall to those of the second, at index 1. With one or
    // none they fall to 0.
    int below = GetMilestonesCompleted() - 2;
    return below >= 0 ? Milestones()[below].Wins : 0;
}
