#include "progression/journal/adventure_menu.h"
#include "app/player/player_state.h"
#include "app/store/player_currency.h"
#include "app/store/player_rewards.h"
#include "core/constants/menus.h"
#include "core/constants/sfx_names.h"
#include "core/constants/state_keys.h"
#include "core/events/global_event.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/controls.h"
#include "engine/ui/image.h"
#include "services/sound_manager.h"
#include "story/common_steps.h"
#include "story/menu_steps.h"
#include "story/story_util.h"
#include "ui/menu_manager.h"

static const Register<AdventureTaskController> task("AdventureTaskController");
static const Register<AdventureMenuController> menu("AdventureMenuController");
static const Register<AdventureButton> button("AdventureButton");

// ---------------------------------------------------------------------- A task

void AdventureTaskController::Describe(Fields& fields) {
    fields("TaskIcon", TaskIcon);
    fields("DescriptionLabel", DescriptionLabel);
    fields("CostLabel", CostLabel);
    fields("MainButton", MainButton);
    fields("ButtonPressed", &AdventureTaskController::ButtonPressed);
}

void AdventureTaskController::InitTask(TaskNode* task) {
    _currTask = task;
    if (TaskIcon && task->TaskIcon) TaskIcon->SetPicture(task->TaskIcon);
    CGUtil::SetText(DescriptionLabel, Localizer::Key(task->LocKey));
    CGUtil::SetText(CostLabel, std::to_string(task->GetCost()));
    if (MainButton) MainButton->SetInteractable(PlayerState::GetLeavesBalance() >= task->GetCost());
}

void AdventureTaskController::ButtonPressed() {
    if (!_currTask || PlayerState::GetLeavesBalance() < _currTask->GetCost()) return;
    auto* task = std::exchange(_currTask, nullptr);
    MenuManager->PopNow(GameConst::Menu_AdventureMenu);
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    GlobalEvent->TaskPlayed.Invoke();
    task->PlayNextStory();
}

// ---------------------------------------------------------------------- The journal

void AdventureMenuController::Describe(Fields& fields) {
    fields("TaskPrefab", TaskPrefab);
    fields("Tasks", Tasks);
    fields("NoTasks", NoTasks);
    fields("ClosePressed", &AdventureMenuController::ClosePressed);
}

void AdventureMenuController::CompleteTasks() {
    for (auto* task : StoryUtil::GetActiveTasks()) {
        if (!task->IsActive() || task->GetNextStory()) continue;
        int cost = task->GetCost();
        task->SetComplete();
        PlayerState::Exchange(task->NodeName, ResourceType::Leaves, cost);
    }
}

void AdventureMenuController::OnStart() {
    CompleteTasks();
    auto tasks = StoryUtil::GetActiveTasks();
    for (auto* task : tasks)
        if (auto row = engine::Instantiate(TaskPrefab, Tasks)) row->Find<AdventureTaskController>()->InitTask(task);
    CGUtil::SetActive(NoTasks, tasks.empty());
}

void AdventureMenuController::ClosePressed() {
    SoundManager::PlaySFX(SFXNames::POPUP_CLOSE);
    MenuManager->PopMenu(&Object(), 0.15f);
    auto& machine = GameManager->ActionFSM;
    machine->Chain(std::make_shared<ActionSetGameState>(GameState::WORLD));
    machine->Chain(std::make_shared<ActionSetHUDState>(HUDState::ALL));
    machine->PushChainLast();
}

// ---------------------------------------------------------------------- Its button

void AdventureButton::Describe(Fields& fields) {
    fields("Notice", Notice);
    fields("Pressed", &AdventureButton::Pressed);
    fields("SetVisible", &AdventureButton::SetVisible);
    fields("AddTask", &AdventureButton::AddTask);
}
void AdventureButton::OnStart() { CGUtil::SetActive(Notice, !StoryUtil::GetActiveTasks().empty()); }
void AdventureButton::AddTask() { CGUtil::SetActive(Notice, true); }

void AdventureButton::SetVisible(bool show) {
    Object().SetActive(show && !PlayerState::GetBool(GameConst::PLAY_BUTTON_LOCKED));
}

void AdventureButton::Pressed() {
    CGUtil::SetActive(Notice, false);
    GameManager->SetState(GameState::ADVENTURE);
    auto& machine = GameManager->ActionFSM;
    machine->Chain(std::make_shared<ActionSetHUDState>(HUDState::NONE));
    machine->Chain(std::make_shared<ActionMenu>(GameConst::Menu_AdventureMenu, GameStateGroup::WORLD));
    machine->PushChain();
}
