#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "app/game/game_manager.h"
#include "core/constants/sfx_names.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "events/end_of_content_event.h"
#include "events/endless/ticket_manager.h"
#include "events/event_badge_controller.h"
#include "events/steps/event_steps.h"
#include "services/sound_manager.h"
#include "ui/event_timer.h"
#include "ui/text_fixer.h"
#include "ui/world_buttons.h"

namespace {

// Leads to the path without end. It counts down to the last moment for a new run, then to the end, and says when there
// is a ticket.
class EndOfContentEventBadgeController : public EventBadgeController {
public:
    ISocialEvent* Event() const override { return EndOfContentEvent::Get().Get(); }
    void OnStart() override {
        ticketsChanged();
        EventBadgeController::OnStart();
    }
    void OnDestroyed() override {
        GlobalEvent->TicketsUpdated.UnRegister(this, &EndOfContentEventBadgeController::ticketsChanged);
        GlobalEvent->EndOfContentEventChanged.UnRegister(this, &EndOfContentEventBadgeController::onEventStatusChanged);
        EventBadgeController::OnDestroyed();
    }
    void OnClick() override {
        auto world = WorldButtons::instance();
        if (!world || world->EventBadgePressed()) return;
        SoundManager::PlaySFX(SFXNames::BUTTON_PRESS);
        world->SetEventBadgePressed(true);
        GameManager->PushState(std::make_shared<ActionEndOfContentEventMenu>(false, false));
    }

protected:
    void registerForEvents() override {
        GlobalEvent->TicketsUpdated.Register(this, &EndOfContentEventBadgeController::ticketsChanged);
        GlobalEvent->EndOfContentEventChanged.Register(this, &EndOfContentEventBadgeController::onEventStatusChanged);
        EventBadgeController::registerForEvents();
    }
    void setVisible() override {
        EventBadgeController::setVisible();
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
        ShowTimeLeft(TimerLabel, Clock, event->IsStartTimeOver() ? event->TimeLeft() : event->StartTimeLeft());
    }

private:
    void ticketsChanged() {
        auto& config = GameConfig::instance().MatchMarathon;
        CGUtil::SetActive(Notification, config && config->TicketsEnabled && TicketManager::GetTickets() >= 1);
    }
};
const Register<EndOfContentEventBadgeController> badge("EndOfContentEventBadgeController");

// How many tickets there are.
class TicketAmount : public Component {
public:
    void OnCreated() override {
        _label = Object().Find<engine::Label>();
        GlobalEvent->TicketsUpdated.Register(this, &TicketAmount::Show);
        Show();
    }
    void OnDestroyed() override { GlobalEvent->TicketsUpdated.UnRegister(this, &TicketAmount::Show); }

private:
    void Show() { CGUtil::SetText(_label, std::to_string(TicketManager::GetTickets())); }
    Ref<engine::Label> _label;
};
const Register<TicketAmount> ticketAmount("TicketAmount");

// When the next one comes.
class TicketTimer : public EventTimer {
    void onTick() override {
        if (TicketManager::IsMaxTickets())
            FixedText(TimerLabel, Localizer::Key("lives_full"));
        else
            setTimerLabel(double(TicketManager::TimeLeft()));
    }
};
const Register<TicketTimer> ticketTimer("TicketTimer");

// What is left of the event, of the time for new runs, and of that in which boards are played.
template <std::int64_t (EndOfContentEvent::*left)() const> class PathTimer : public EventTimer {
    void onTick() override {
        if (auto event = EndOfContentEvent::Get()) setTimerLabel(double((*event.*left)()));
    }
};
struct EndOfContentEventTimer : EventTimer {
    void onTick() override {
        if (auto event = EndOfContentEvent::Get()) setTimerLabel(double(event->TimeLeft()));
    }
};
struct EndOfContentEventStartTimer : PathTimer<&EndOfContentEvent::StartTimeLeft> {};
struct EndOfContentEventPlayTimer : PathTimer<&EndOfContentEvent::PlayTimeLeft> {};
const Register<EndOfContentEventTimer> timer("EndOfContentEventTimer");
const Register<EndOfContentEventStartTimer> startTimer("EndOfContentEventStartTimer");
const Register<EndOfContentEventPlayTimer> playTimer("EndOfContentEventPlayTimer");
}
