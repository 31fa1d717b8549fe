#include "app/game/game_manager.h"
#include "app/player/player_state.h"
#include "core/constants/menus.h"
#include "core/constants/state_keys.h"
#include "core/util/objects.h"
#include "engine/ui/control.h"
#include "services/analytics.h"
#include "services/service_manager.h"
#include "ui/steps/common_steps.h"
#include "ui/steps/menu_steps.h"
#include "ui/world_buttons.h"
#include "world/story_util.h"

namespace {

// Opens the journal from the bar around the world, which tells it when to show. Its badge tells of a new task, and of
// leaves that are enough for one at last.
class AdventureButton : public Component {
public:
    void Describe(Fields& fields) override {
        fields("Notice", Notice);
        fields("ButtonObj", ButtonObj);
        fields("ButtonClick", ButtonClick);
        fields("Pressed", &AdventureButton::Pressed);
        fields("SetVisible", &AdventureButton::SetVisible);
        fields("AddTask", &AdventureButton::AddTask);
    }
    void OnStart() override { CGUtil::SetActive(Notice, !StoryUtil::GetActiveTasks().empty()); }
    void AddTask() { CGUtil::SetActive(Notice, true); }

    void SetVisible(bool show) {
        constexpr float growing = 0.25f, shrinking = 0.1f;
        show = show && !PlayerState::GetBool(GameConst::PLAY_BUTTON_LOCKED);
        if (show) TellOfLeaves();
        if (!ButtonObj || !ButtonClick || std::exchange(_isShown, show) == show) return;
        ButtonClick->SetInteractable(show);
        // A hiding that still runs would take the button away again.
        engine::CancelTweens(ButtonObj);
        if (show) {
            ButtonObj->SetActive(true);
            ButtonObj->SetLocalScale(0);
            engine::Scale(ButtonObj, 1, growing).With(Ease::OutBack);
        } else {
            engine::Scale(ButtonObj, 0, shrinking).Then(ButtonObj, [this] { ButtonObj->SetActive(false); });
        }
    }

    void Pressed() {
        auto hud = WorldButtons::instance();
        if (!hud || hud->WasButtonPressed() || hud->AreButtonsLocked()) return;
        hud->JournalPressed();
        ServiceManager::Analytics().AppPopupClicked(GameConst::Menu_StatusBanner, "Open_TaskMenuButton");
        GameManager->SetState(GameState::ADVENTURE);
        auto& machine = GameManager->ActionFSM;
        machine->Chain(std::make_shared<ActionSetHUDState>(HUDState::NONE));
        machine->Chain(std::make_shared<ActionFunction>([notice = Notice] { CGUtil::SetActive(notice, false); }));
        machine->Chain(std::make_shared<ActionMenu>(GameConst::Menu_AdventureMenu, GameStateGroup::WORLD));
        machine->PushChain();
    }

    Ref<SceneObject> Notice, ButtonObj;
    Ref<engine::Button> ButtonClick;

private:
    void TellOfLeaves() {
        bool canPay = StoryUtil::IsTaskAffordable();
        if (!std::exchange(_couldPay, canPay) && canPay) AddTask();
    }

    bool _isShown = true, _couldPay = false;
};
const Register<AdventureButton> registered("AdventureButton");
}
