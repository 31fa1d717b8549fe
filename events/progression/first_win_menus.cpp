/*
 * Draws the player's way through the stages as a bar with marks, and links that menu with a page
 * of help. Fill reads stages and wins from the running event, moves the bar and leaves the marks
 * to PlaceStageMarks. ShowInfo and ResumePressed each queue the other page before they close their
 * own, so the player can go back and forth.
 */
#include "events/progression/first_win_menus.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "engine/ui/ui_rect.h"
#include "events/progression/first_win_event.h"
#include "ui/base_meter.h"
#include "ui/menu_base.h"
#include "ui/steps/menu_steps.h"

static const Register<FirstWinEventMenu> menu("FirstWinEventMenu");
static const Register<FirstWinEventPopup> popup("FirstWinEventPopup");

Ref<BaseEvent> FirstWinEventMenu::Event() const { return FirstWinEvent::instance(); }
OzmEvent<>& FirstWinEventMenu::StatusChanged() const { return GlobalEvent->FirstWinEventChanged; }

void FirstWinEventMenu::Describe(Fields& fields) {
    EventMenu::Describe(fields);
    ENGINE_FIELDS(Meter, MilestoneClone, LastReward, TrackLength, TrackOffset);
    fields("ShowInfo", &FirstWinEventMenu::ShowInfo);
}

void PlaceStageMarks(const Ref<SceneObject>& model, const ProgressionEvent& event, int wins, float length,
                     float offset) {
    auto& stages = event.Milestones();
    int all = std::max(event.GetWinsToCompleteAllMilestones(), 1);
    // A null model ends the loop before the first copy, and with one stage or none there is
    // nothing to mark.
    for (int i = 0; model && i + 1 < int(stages.size()); i++) {
        if (wins >= stages[i].Wins) continue;
        auto mark = engine::Copy(model, model->Parent());
        if (!mark) return;
        mark->SetName(model->Name() + "-" + std::to_string(i));
        // Wins counts from the start of the event, so its share of the total gives the place. With
        // a length of 215, an offset of -10 and 5 wins of 10, the mark sits at 97.5.
        mark->Find<engine::UIRect>()->SetPosition({length * float(stages[i].Wins) / float(all) + offset, 0});
        mark->SetActive(true);
    }
}

void FirstWinEventMenu::Fill() {
    auto event = Event();
    auto& stages = static_cast<const ProgressionEvent&>(*event);
    if (Meter) {
        Meter->SetFill(0, stages.GetWinsToCompleteAllMilestones());
        Meter->AnimateFill(stages.GetTotalProgress());
    }
    // The number follows the same scheme as the marks: with four stages, theirs run from 0 to 2
    // and this one is 3.
    if (LastReward) LastReward->SetName(LastReward->Name() + "-" + std::to_string(stages.Milestones().size() - 1));
    PlaceStageMarks(MilestoneClone, stages, stages.GetPlayerWins(), TrackLength, TrackOffset);
}

// What waits below the menu, such as the gift that it introduces, waits for its other page, too.
void FirstWinEventMenu::ShowInfo() {
    GameManager->ActionFSM->PushNext(
        std::make_shared<ActionMenu>(GameConst::FIRST_WIN_EVENT_POPUP, GameStateGroup::NONE));
    Close();
}

void FirstWinEventPopup::Describe(Fields& fields) { fields("ResumePressed", &FirstWinEventPopup::ResumePressed); }
void FirstWinEventPopup::ResumePressed() {
    // Once the event is gone there is no menu to go back to, and the page just closes.
    if (FirstWinEvent::instance())
        GameManager->ActionFSM->PushNext(
            std::make_shared<ActionMenu>(GameConst::FIRST_WIN_EVENT_MENU, GameStateGroup::NONE));
    Object().Find<MenuBase>()->Close();
}
