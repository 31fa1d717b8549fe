/*
 * Ties an open menu to one run of an event. OnStart notes when the run's window ends, and from
 * then on each tick either refreshes the clock or closes the menu once the event is gone or its
 * window is another. Derived menus supply the event, its change signal and their own content.
 * Whether the button plays or only closes is decided by LeadsToLevel, for its text as well as for
 * the press.
 */
#include "events/event_menu.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/base/text.h"
#include "events/progression/progression_event.h"
#include "events/reward_tool_tip.h"
#include "ui/event_timer.h"
#include "ui/menu_base.h"
#include "ui/menu_manager.h"
#include "ui/world_buttons.h"

void EventMenu::Describe(Fields& fields) {
    ENGINE_FIELDS(Timer, Clock, ButtonText, RewardToolTipClone);
    fields("Play", &EventMenu::Play);
    fields("Close", &EventMenu::Close);
    fields("RewardPressed", &EventMenu::RewardPressed);
}

void EventMenu::OnStart() {
    auto event = Event();
    if (!event) return Close();
    // Noted before the first onTick, which would otherwise find another end and close the menu at
    // once.
    _end = event->Schedule()->GetScheduledEndTime();
    GlobalEvent->Tick.Register(this, &EventMenu::onTick);
    StatusChanged().Register(this, &EventMenu::handleEventChange);
    Fill();
    CGUtil::SetText(ButtonText, PlayText(LeadsToLevel(event)));
    // Fills the clock now instead of leaving it blank until the next tick.
    onTick();
}
void EventMenu::OnDestroyed() {
    GlobalEvent->Tick.UnRegister(this, &EventMenu::onTick);
    StatusChanged().UnRegister(this, &EventMenu::handleEventChange);
}

void EventMenu::onTick() {
    auto event = Event();
    // The next window may follow at once, but the menu shows the run that has ended.
    if (!event || event->Schedule()->GetScheduledEndTime() != _end) return Close();
    ShowTimeLeft(Timer, Clock, event->TimeLeft());
}
void EventMenu::handleEventChange() {
    if (!Event()) Close();
}

bool EventMenu::IsAroundLevel() {
    return MenuManager->GetMenu(GameConst::Menu_PregameMenu) || MenuManager->GetMenu(GameConst::Menu_PostgameMenu);
}
void EventMenu::ClearActions() {
    if (!IsAroundLevel()) GameManager->ClearActions();
}

bool EventMenu::LeadsToLevel(const Ref<BaseEvent>& event) {
    // A missing event doesn't prevent play: away from a level, only a reward to collect does.
    return !IsAroundLevel() && !(event && event->CanCollectReward());
}
std::string EventMenu::PlayText(bool leadsToLevel) { return Localizer::Key(leadsToLevel ? "play" : "button_great"); }

void EventMenu::Play() {
    auto world = WorldButtons::instance();
    // Asked again at the press, since a reward may have become due since the text was set.
    if (world && LeadsToLevel(Event())) {
        GameManager->ClearActions();
        world->PlayButtonPressed();
    }
    Close();
}
void EventMenu::Close() {
    if (auto menu = Object().Find<MenuBase>())
        menu->Close();
    else
        MenuManager->PopMenu(&Object());
}

void EventMenu::RewardPressed(const Ref<SceneObject>& stage) {
    auto event = dynamic_cast<const ProgressionEvent*>(Event().Get());
    if (!event || !RewardToolTipClone || !stage) return;
    auto& name = stage->Name();
    // "Stage-12" gives 12. Without a hyphen, rfind + 1 wraps to 0 and the whole name is parsed; a
    // name that yields no number counts as stage 0.
    auto index = engine::ToInteger(std::string_view(name).substr(name.rfind('-') + 1)).value_or(0);
    if (index < 0 || index >= std::int64_t(event->Milestones().size())) return;
    RewardToolTipClone->Init(event->Milestones()[index].Rewards);
    RewardToolTipClone->ShowAt(stage);
}
