/*
 * Labels that keep themselves up to date. The ticket count redraws when TicketsUpdated fires,
 * while the timers work out their remaining time anew in onTick, which they override from
 * EventTimer. They keep no time of their own, so TicketManager and the current event remain the
 * single source.
 */
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "events/end_of_content_event.h"
#include "events/endless/ticket_manager.h"
#include "ui/event_timer.h"
#include "ui/text_fixer.h"

namespace {

// How many tickets there are.
class TicketAmount : public Component {
public:
    void OnCreated() override {
        _label = Object().Find<engine::Label>();
        GlobalEvent->TicketsUpdated.Register(this, &TicketAmount::Show);
        // Shown once by hand, as the event reports just later changes.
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
        // With a full stock no further ticket is on its way, so a word stands in place of the
        // countdown.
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
        // Without an event the label keeps its last text. The star before event binds first, so
        // the member pointer is applied to the event itself.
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
