#include "events/progression/first_win_menus.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "engine/ui/ui_rect.h"
#include "events/progression/first_win_event.h"
#include "ui/base_meter.h"
#include "ui/menu_manager.h"
#include "ui/steps/menu_steps.h"

static const Register<FirstWinEventMenu> menu("FirstWinEventMenu");
static const Register<FirstWinEventPopup> popup("FirstWinEventPopup");

Ref<BaseEvent> FirstWinEventMenu::Event() const { return FirstWinEvent::instance(); }
OzmEvent<>& FirstWinEventMenu::StatusChanged() const { return GlobalEvent->FirstWinEventChanged; }

void FirstWinEventMenu::Describe(Fields& fields) {
    EventMenu::Describe(fields);
    fields("Meter", Meter);
    fields("MilestoneClone", MilestoneClone);
    fields("LastReward", LastReward);
    fields("TrackLength", TrackLength);
    fields("TrackOffset", TrackOffset);
    fields("ShowInfo", &FirstWinEventMenu::ShowInfo);
}

void FirstWinEventMenu::Fill() {
    auto event = FirstWinEvent::instance();
    int all = event->GetWinsToCompleteAllMilestones(), wins = event->GetPlayerWins();
    if (Meter) {
        Meter->SetFill(0, all);
        Meter->AnimateFill(event->GetTotalProgress());
    }
    auto& stages = event->Milestones();
    int last = int(stages.size()) - 1;
    if (LastReward) LastReward->SetName(LastReward->Name() + "-" + std::to_string(last));
    for (int i = 0; MilestoneClone && i < last; i++) {
        if (wins >= stages[i].Wins) continue;
        auto mark = engine::Copy(MilestoneClone, MilestoneClone->Parent());
        if (!mark) return;
        mark->SetName(MilestoneClone->Name() + "-" + std::to_string(i));
        mark->Find<engine::UIRect>()->SetPosition(
            {TrackLength * float(stages[i].Wins) / float(std::max(all, 1)) + TrackOffset, 0});
        mark->SetActive(true);
    }
}

void FirstWinEventMenu::ShowInfo() {
    GameManager->ClearActions();
    GameManager->ActionFSM->PushNext(
        std::make_shared<ActionMenu>(GameConst::FIRST_WIN_EVENT_POPUP, GameStateGroup::NONE));
    MenuManager->PopMenu(&Object());
}

void FirstWinEventPopup::Describe(Fields& fields) { fields("ResumePressed", &FirstWinEventPopup::ResumePressed); }
void FirstWinEventPopup::ResumePressed() {
    GameManager->ClearActions();
    MenuManager->PopMenu(&Object());
    if (auto event = FirstWinEvent::instance()) event->Tapped();
}
