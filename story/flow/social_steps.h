#pragma once
#include "ui/steps/menu_steps.h"

// Menus that need a network or an account.

// Tells a player without a network that there is none.
class ActionConnectionMenu : public ActionMenu {
public:
    using ActionMenu::ActionMenu;
    void OnEnter() override;
};

// Asks for the permission to see the player's friends first, if that is missing.
class ActionSocialMenu : public ActionMenu {
public:
    ActionSocialMenu(std::string menuName, GameStateGroup menuGroup);
    void OnEnter() override;
    void OnExit() override;

private:
    // What was wanted, while the permission is asked for.
    std::string _originalMenu;
};

class ActionReconnectSocial : public FSMBase {
public:
    void OnEnter() override;
};

// Asks for a name, if the player has none.
class ActionSetPlayerNameMenu : public ActionMenu {
public:
    ActionSetPlayerNameMenu();
    void OnEnter() override;
};
