/*
 * Shows and hides the button of the journal, lights its badge and opens the journal when pressed.
 * SetVisible looks for waiting tasks and rewards on each request to show, then animates only if
 * the visibility changes. AddTask only ever lights the badge; it goes out as a step of opening the
 * journal. Opening runs through the chain of the game's state machine, so that its steps follow
 * one another.
 */
#include "app/game/game_manager.h"
#include "app/player/player_state.h"
#include "core/constants/menus.h"
#include "core/constants/state_keys.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "engine/ui/control.h"
#include "services/achievement_service.h"
#include "services/analytics.h"
#include "services/daily_quest_manager.h"
#include "services/service_manager.h"
#include "ui/steps/common_steps.h"
#include "ui/steps/menu_steps.h"
#include "ui/world_buttons.h"
#include "world/story_util.h"

namespace {

// Opens the journal from the bar around the world, which tells it when to show. Its badge tells of a new task, of
// leaves that are enough for one at last, and of rewards as long as they wait there.
class AdventureButton : public Component {
public:
    void Describe(Fields& fields) override {
        ENGINE_FIELDS(Notice, ButtonObj, ButtonClick);
        fields("Pressed", &AdventureButton::Pressed);
        fields("SetVisible", &AdventureButton::SetVisible);
        fields("AddTask", &AdventureButton::AddTask);
    }
    void OnStart() override {
        CGUtil::SetActive(Notice, !StoryUtil::GetActiveTasks().empty());
        GlobalEvent->DailyQuestCompletedEvent.Register(this, &AdventureButton::OnGoalReached);
    }
    void OnDestroyed() override {
        GlobalEvent->DailyQuestCompletedEvent.UnRegister(this, &AdventureButton::OnGoalReached);
    }
    void AddTask() { CGUtil::SetActive(Notice, true); }

    void SetVisible(bool show) {
        constexpr float growing = 0.25f, shrinking = 0.1f;
        // The lock wins: while it is set, a request to show is treated as one to hide.
        show = show && !PlayerState::GetBool(GameConst::PLAY_BUTTON_LOCKED);
        // Stands before the early return, so that the badge is brought up to date even when the
        // button is already there.
        if (show) TellWhatWaits();
        // The new visibility is noted only when both references are set. As _isShown starts as
        // true, a first request to show changes nothing, while a first request to hide shrinks the
        // button.
        if (!ButtonObj || !ButtonClick || std::exchange(_isShown, show) == show) return;
        // Takes effect at once, so the button can't be pressed during the 0.1 seconds in which it
        // shrinks.
        ButtonClick->SetInteractable(show);
        // A hiding that still runs would take the button away again.
        engine::CancelTweens(ButtonObj);
        if (show) {
            ButtonObj->SetActive(true);
            // Growing starts from nothing, even if the hiding was stopped halfway.
            ButtonObj->SetLocalScale(0);
            engine::Scale(ButtonObj, 1, growing).With(Ease::OutBack);
        } else {
            // The object is switched off only after shrinking, or the animation wouldn't be seen.
            engine::Scale(ButtonObj, 0, shrinking).Then(ButtonObj, [this] { ButtonObj->SetActive(false); });
        }
    }

    void Pressed() {
        auto hud = WorldButtons::instance();
        // A press that comes while the buttons are locked, or after another has been pressed, ends
        // here before anything is changed.
        if (!hud || hud->WasButtonPressed() || hud->AreButtonsLocked()) return;
        hud->JournalPressed();
        ServiceManager::Analytics().AppPopupClicked(GameConst::Menu_StatusBanner, "Open_TaskMenuButton");
        GameManager->SetState(GameState::ADVENTURE);
        auto& machine = GameManager->ActionFSM;
        machine->Chain(std::make_shared<ActionSetHUDState>(HUDState::NONE));
        // The step holds its own reference to the badge instead of this component, as it runs
        // later from the chain.
        machine->Chain(std::make_shared<ActionFunction>([notice = Notice] { CGUtil::SetActive(notice, false); }));
        machine->Chain(std::make_shared<ActionMenu>(GameConst::Menu_AdventureMenu, GameStateGroup::WORLD));
        machine->PushChain();
    }

    Ref<SceneObject> Notice, ButtonObj;
    Ref<engine::Button> ButtonClick;

private:
    void TellWhatWaits() {
        bool canPay = StoryUtil::IsTaskAffordable();
        // Leaves light the badge only when they become enough: from false to true it lights, while
        // true again on the next showing does nothing. Once they have been too few in between, it
        // can light again. Unclaimed rewards below light it at every showing.
        if (!std::exchange(_couldPay, canPay) && canPay) AddTask();
        if (ServiceManager::DailyQuestManager().HasUnclaimedQuests() ||
            ServiceManager::Achievement().GetNumUnclaimedFeats())
            AddTask();
    }
    void OnGoalReached(const std::string&) { AddTask(); }

    bool _isShown = true, _couldPay = false;
};
const Register<AdventureButton> registered("AdventureButton");
}
