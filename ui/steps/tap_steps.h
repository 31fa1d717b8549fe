#pragma once
#include "ui/steps/menu_steps.h"

// Shows a text on a card, and waits for a tap.
class ActionStoryTapMenu : public ActionMenu {
public:
    explicit ActionStoryTapMenu(std::string text);
    void OnEnter() override;

private:
    std::string _menuText;
};
