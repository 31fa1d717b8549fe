/*
 * Turns opening, awaiting and closing menus into steps of a flow. ActionMenu pushes its menu,
 * stays while it is open and ends when the menu manager reports it popped or the object is gone.
 * What it changes meanwhile, the state group and the swap switch, is shared with the rest of the
 * game and is put back in OnExit. The warning boxes build on it and fill the menu once it stands.
 */
#include "ui/steps/menu_steps.h"
#include "board/rules/turn/swap_switch.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "engine/base/text.h"
#include "ui/menu_manager.h"
#include "ui/transition_manager.h"

static const engine::Register<ActionMenu> menu("ActionMenu");
static const engine::Register<ActionWaitMenuPopped> waitMenuPopped("ActionWaitMenuPopped");
static const engine::Register<ActionPopMenu> popMenu("ActionPopMenu");
static const engine::Register<ActionRemoveMenu> removeMenu("ActionRemoveMenu");
static const engine::Register<ActionWarningMenu> warningMenu("ActionWarningMenu");
static const engine::Register<ActionWarningMenuNM> warningMenuNM("ActionWarningMenuNM");

// Nobody can answer under closed leaves. Whoever has closed them finds them open.
static void OpenScreen() {
    auto* transition = TransitionManager::GetTransitionInfo();
    // A transition that is ending already is left to finish by itself.
    if (transition && !transition->isEnding) TransitionManager::End({}, 0);
}

void ActionMenu::OnEnter() {
    // Leaving before _hasChanged is set means that OnExit has nothing to put back.
    if (_menuName.empty() || !IsWanted()) return ExitState();
    _menuGO = MenuManager->GetMenu(_menuName);
    if (_menuGO) return ExitState();
    // All stands before the push, since one of its handlers may close the menu at once.
    _hasChanged = true;
    _prevGroup = std::exchange(GameManager->StateGroup, _stateGroup);
    bool couldSwap = SwapSwitch::IsOn();
    if (_stateGroup == GameStateGroup::BOARD) SwapSwitch::Set(false);
    MenuManager->MenuPoppedEvent.Register(this, &ActionMenu::menuPopped);
    _menuGO = MenuManager->PushMenu(_menuName, true);
    _hasOpened = bool(_menuGO);
    // The screen is uncovered only when there really is a menu to answer.
    if (_hasOpened && _stateGroup == GameStateGroup::WARNING) OpenScreen();
    if (_hasOpened) return;
    // If no menu came up, the switch returns to how it was found. After a menu that did open, it
    // is turned on.
    _canSwapAfterwards = couldSwap;
    ExitState();
}

void ActionMenu::OnResume() {
    if (_stateGroup == GameStateGroup::WARNING) OpenScreen();
}

void ActionMenu::OnUpdate() {
    if (!_menuGO) ExitState();
}

void ActionMenu::menuPopped(const std::string& name) {
    // Upper and lower case don't matter, so a menu may be reported in another spelling than it was
    // asked for.
    if (engine::ToLower(name) == engine::ToLower(_menuName)) ExitState();
}

void ActionMenu::OnExit() {
    if (_hasChanged) {
        if (_stateGroup == GameStateGroup::BOARD) SwapSwitch::Set(_canSwapAfterwards);
        GameManager->StateGroup = _prevGroup;
        MenuManager->MenuPoppedEvent.UnRegister(this, &ActionMenu::menuPopped);
    }
    // Sent on each exit, even when the step ended without opening a menu.
    GlobalEvent->MenuStateExited.Invoke();
}

void ActionWaitMenuPopped::OnEnter() {
    // No menu would ever be reported under an empty name, and the flow would stand still.
    if (_menuName.empty()) return ExitState();
    // Only closings from now on are heard, so this step has to be entered while the menu is still
    // open or yet to come.
    MenuManager->MenuPoppedEvent.Register(this, &ActionWaitMenuPopped::OnMenuPopped);
}
void ActionWaitMenuPopped::OnMenuPopped(const std::string& name) {
    // Here the name must match exactly, including case.
    if (name == _menuName) ExitState();
}
void ActionWaitMenuPopped::OnExit() {
    MenuManager->MenuPoppedEvent.UnRegister(this, &ActionWaitMenuPopped::OnMenuPopped);
}

void ActionPopMenu::OnEnter() {
    // The flow goes on at once and doesn't wait for the fade.
    MenuManager->PopMenu(_target, _fadeTime);
    ExitState();
}

void ActionRemoveMenu::OnEnter() {
    MenuManager->PopNow(_menu);
    ExitState();
}

// Every box gets the group WARNING here, which is what makes ActionMenu uncover the screen for it.
ActionWarningMenu::ActionWarningMenu(const char* menuName, std::string title, std::string message, Buttons buttons,
                                     Callback accept, Callback decline)
    : ActionMenu(menuName, GameStateGroup::WARNING), _title(std::move(title)), _message(std::move(message)),
      _buttonTypes(buttons), _accept(std::move(accept)), _decline(std::move(decline)) {}

ActionWarningMenu::ActionWarningMenu(std::string title, std::string message, Buttons buttons, Callback accept,
                                     Callback decline)
    : ActionWarningMenu(GameConst::Menu_WarningPopup, std::move(title), std::move(message), buttons, std::move(accept),
                        std::move(decline)) {}

// Differs from the plain box only in the menu that it opens.
ActionWarningMenuNM::ActionWarningMenuNM(std::string title, std::string message, Buttons buttons, Callback accept,
                                         Callback decline)
    : ActionWarningMenu(GameConst::Menu_WarningPopupNM, std::move(title), std::move(message), buttons,
                        std::move(accept), std::move(decline)) {}

void ActionWarningMenu::OnEnter() {
    // The menu has to exist before it can be filled. If it couldn't be opened, or has no
    // WarningController, nothing is shown and no callback is handed over.
    ActionMenu::OnEnter();
    if (auto controller = _menuGO ? _menuGO->Find<WarningController>() : nullptr)
        controller->Show(_title, _message, _buttonTypes, _accept, _decline);
}
