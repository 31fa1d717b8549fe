/*
 * Pushes a tutorial panel, hands the animal's line to its FTUEObject and stays until the panel is
 * continued or gone.
 */
#include "story/tutorials/story_dialog_step.h"
#include "core/constants/tutorials.h"
#include "services/analytics.h"
#include "services/service_manager.h"
#include "story/tutorials/ftue_object.h"
#include "ui/menu_manager.h"

static const engine::Register<ActionStoryDialog> registered("ActionStoryDialog");

void ActionStoryDialog::OnEnter() {
    _menuObj = MenuManager->PushMenu(GameConst::FTUE_MENU_PATH + (_panel.empty() ? "StoryIntro" : _panel), true);
    auto panel = _menuObj ? _menuObj->Find<FTUEObject>() : nullptr;
    if (!panel) {
        // A menu without an FTUEObject could never send ContinueEvent, so it is popped and the
        // step ends at once.
        if (_menuObj) MenuManager->PopMenu(_menuObj);
        return ExitState();
    }
    ServiceManager::Analytics().TutorialStep(_locKey, GameConst::GAME_TUTORIALSTEP_FTUE);
    panel->Skippable = true;
    panel->ContinueEvent.Register(this, &ActionStoryDialog::DialogClose);
    panel->SetStoryMode(_animal, _locKey, _animType, _newTask);
}

void ActionStoryDialog::OnUpdate() {
    if (!_menuObj) ExitState();
}

void ActionStoryDialog::DialogClose(const std::string&, bool) {
    // The handler goes before the menu is popped, and the step ends whatever name the event
    // brings.
    if (auto panel = _menuObj ? _menuObj->Find<FTUEObject>() : nullptr)
        panel->ContinueEvent.UnRegister(this, &ActionStoryDialog::DialogClose);
    MenuManager->PopMenu(_menuObj);
    ExitState();
}
