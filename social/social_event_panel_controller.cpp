/*
 * Lists live events in a scroll view and lets a press on one open its intro or its info.
 * RefreshEvents destroys the old rows and builds new ones: running events, a dividing line, then
 * upcoming ones. While enabled, the panel compares the current names on each tick with those it
 * last showed, and rebuilds on a difference. A row looks after itself once Init has given it an
 * event: it picks a look, and its own tick handler keeps the time current.
 */
#include "social/social_event_panel_controller.h"
#include "app/game/game_manager.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "services/live_events.h"
#include "services/service_manager.h"
#include "services/social/social_events_manager.h"
#include "social/social_panel_controller.h"
#include "ui/event_timer.h"
#include "ui/text_fixer.h"

static const Register<SocialEventPanelController> panel("SocialEventPanelController");
static const Register<SocialEventItem> item("SocialEventItem");

void SocialEventPanelController::Describe(Fields& fields) {
    ENGINE_FIELDS(ScrollView, DefaultEventPrefab, UpcomingEventPrefab, ComingSoonPrefab, NoEventsPanel);
    fields("EventHeight", _eventHeight);
}

void SocialEventPanelController::OnEnabled() {
    RefreshEvents();
    GlobalEvent->Tick.Register(this, &SocialEventPanelController::onTick);
}
void SocialEventPanelController::OnDisabled() {
    GlobalEvent->Tick.UnRegister(this, &SocialEventPanelController::onTick);
}

// The word before an upcoming name makes the start of an event count as a change: "later Race"
// becomes "Race", so the lists differ though the event is the same.
static std::vector<std::string> NamesOfEvents() {
    auto& service = ServiceManager::SocialEventsManager();
    std::vector<std::string> names;
    for (auto& event : service.GetRunningEvents()) names.push_back(event->Name());
    for (auto& event : service.GetUpcomingEvents()) names.push_back("later " + event->Name());
    return names;
}

// It may stay open overnight.
void SocialEventPanelController::onTick() {
    if (NamesOfEvents() != _shown) RefreshEvents();
}

void SocialEventPanelController::RefreshEvents() {
    if (!ScrollView || !DefaultEventPrefab) return;
    _shown = NamesOfEvents();
    for (auto& row : CGUtil::GetChildren(&ScrollView->Object())) engine::Destroy(row);
    int rows = 0;
    auto add = [&](const std::shared_ptr<Template>& kind) {
        auto row = engine::Instantiate(kind, &ScrollView->Object());
        CGUtil::ResetTransformLocal(row);
        rows++;
        return row;
    };
    auto addAll = [&](const ISocialEventsManager::Events& events, const std::shared_ptr<Template>& kind) {
        for (auto& event : events)
            if (auto row = add(kind)->Find<SocialEventItem>()) row->Init(event);
    };
    auto& service = ServiceManager::SocialEventsManager();
    auto active = service.GetRunningEvents(), upcoming = service.GetUpcomingEvents();
    addAll(active, DefaultEventPrefab);
    // The line counts as a row of its own. Two running events and one upcoming make 4 rows, which
    // at a height of 155 gives 620.
    if (ComingSoonPrefab && !upcoming.empty()) add(ComingSoonPrefab);
    addAll(upcoming, UpcomingEventPrefab ? UpcomingEventPrefab : DefaultEventPrefab);
    ScrollView->SetSize({ScrollView->Size().x, _eventHeight * float(rows)});
    // The line is added only along with upcoming events, so zero rows means that there are no
    // events at all.
    CGUtil::SetActive(NoEventsPanel, rows == 0);
}

void EventLook::Describe(Fields& fields) { ENGINE_FIELDS(Title, Word, Text, Icon, Ground); }

void SocialEventItem::Describe(Fields& fields) {
    ENGINE_FIELDS(TitleLabel, DescLabel, TimerLabel, Clock, BackgroundArt, RewardIcon, Looks);
    fields("OnPress", &SocialEventItem::OnPress);
}

void SocialEventItem::Init(std::shared_ptr<ISocialEvent> event) {
    if (!event) return;
    _currentEvent = std::move(event);
    LoadText();
    // The tick handler reads _currentEvent without a check, so it is registered only once the
    // event is set.
    GlobalEvent->Tick.Register(this, &SocialEventItem::onTick);
    onTick();
}
void SocialEventItem::OnDestroyed() { GlobalEvent->Tick.UnRegister(this, &SocialEventItem::onTick); }

void SocialEventItem::LoadText() {
    if (!TitleLabel || !DescLabel) return;
    std::string name = _currentEvent->Name();
    // The name is in the player's language. Some are known by the server's id.
    auto known = name + " " + _currentEvent->EventId();
    auto look = std::ranges::find_if(Looks, [&](const EventLook& each) {
        // An empty Word has to be passed over: find would match it in any name, and the first such
        // look would take every event.
        bool isNamed = !each.Word.empty() && known.find(each.Word) != known.npos;
        return isNamed || name == Localizer::Key(each.Title);
    });
    bool isKnown = look != Looks.end();
    FixedText(TitleLabel, isKnown ? Localizer::Key(look->Title) : name);
    FixedText(DescLabel, isKnown ? Localizer::Key(look->Text) : "");
    // An event without a look keeps the name it came with, has no line about it, and leaves
    // picture and tint as they are in the prefab.
    if (!isKnown) return;
    if (RewardIcon && look->Icon) RewardIcon->SetPicture(look->Icon);
    if (BackgroundArt) BackgroundArt->SetTint(look->Ground);
}

void SocialEventItem::onTick() {
    auto left = _currentEvent->TimeLeft();
    // With no time left to run, the row counts down to the start instead.
    ShowTimeLeft(TimerLabel, Clock, left > 0 ? left : _currentEvent->TimeToStart());
}

void SocialEventItem::OnPress() {
    auto panel = Object().FindAbove<SocialPanelController>();
    if (!_currentEvent || !panel) return;
    // Closing comes first, because it may set the game state back to WORLD. That has to be over
    // before the event opens something of its own.
    panel->AnimateMainPanel(false);
    _currentEvent->CanShowIntro() ? _currentEvent->ShowIntro() : _currentEvent->ShowEventInfo();
    GameManager->ActionFSM->PushChain();
}
