/*
 * Runs the badge of the endless path: its countdown, its sounds and its mark for tickets. Event()
 * lets the base decide whether the badge shows, and setVisible then calls onTick to put the right
 * countdown in place of the base's. onTick goes back to setVisible only when the event is gone,
 * and setVisible stops before onTick in that case, so the two don't call each other without end.
 */
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "core/constants/sfx_names.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "events/badges/event_badge_controller.h"
#include "events/end_of_content_event.h"
#include "events/endless/ticket_manager.h"
#include "services/sound_manager.h"
#include "ui/event_timer.h"
#include "ui/world_buttons.h"

namespace {

// Leads to the path without end. It counts down to the last moment for a new run, then to the end, and says when there
// is a ticket.
class EndOfContentEventBadgeController : public EventBadgeController {
public:
    ISocialEvent* Event() const override { return EndOfContentEvent::Get().Get(); }
    // TicketsUpdated only tells of later changes, so the mark is set once at the start.
    void OnStart() override { ticketsChanged(); }
    void OnDestroyed() override {
        GlobalEvent->TicketsUpdated.UnRegister(this, &EndOfContentEventBadgeController::ticketsChanged);
        GlobalEvent->EndOfContentEventChanged.UnRegister(this, &EndOfContentEventBadgeController::onEventStatusChanged);
        EventBadgeController::OnDestroyed();
    }
    void OnClick() override {
        auto world = WorldButtons::instance();
        // The base makes the same check, but it has to come before the sound, or a tap that is
        // ignored would still click.
        if (!world || world->EventBadgePressed()) return;
        SoundManager::PlaySFX(SFXNames::BUTTON_PRESS);
        EventBadgeController::OnClick();
    }

protected:
    void registerForEvents() override {
        GlobalEvent->TicketsUpdated.Register(this, &EndOfContentEventBadgeController::ticketsChanged);
        GlobalEvent->EndOfContentEventChanged.Register(this, &EndOfContentEventBadgeController::onEventStatusChanged);
        EventBadgeController::registerForEvents();
    }
    void setVisible() override {
        EventBadgeController::setVisible();
        // With no event the base has just hidden the badge, so there is nothing to announce or to
        // count.
        if (!Event()) return;
        SoundManager::PlaySFX(SFXNames::NEW_TASK_NOTIFICATION);
        onTick();
    }
    void onTick() override {
        auto event = EndOfContentEvent::Get();
        if (!event) {
            if (Object().Active()) setVisible();
            return;
        }
        // Two countdowns share one label: first the time in which a run can still start, then,
        // once that is over, the time to the end of the event.
        ShowTimeLeft(TimerLabel, Clock, event->IsStartTimeOver() ? event->TimeLeft() : event->StartTimeLeft());
    }

private:
    void ticketsChanged() {
        // The section may be missing from the config; then there is no mark, however many tickets
        // the player holds.
        auto& config = GameConfig::instance().MatchMarathon;
        CGUtil::SetActive(Notification, config && config->TicketsEnabled && TicketManager::GetTickets() >= 1);
    }
};
const Register<EndOfContentEventBadgeController> badge("EndOfContentEventBadgeController");
}
