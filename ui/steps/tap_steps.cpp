/*
 * Opens the tap menu of a story and writes the step's text on its label.
 */
#include "ui/steps/tap_steps.h"
#include "core/constants/menus.h"
#include "engine/render/text/label.h"
#include "ui/text_fixer.h"

static const engine::Register<ActionStoryTapMenu> storyTapMenu("ActionStoryTapMenu");

ActionStoryTapMenu::ActionStoryTapMenu(std::string text)
    : ActionMenu(GameConst::Menu_StoryTapMenu, GameStateGroup::NONE), _menuText(std::move(text)) {}
void ActionStoryTapMenu::OnEnter() {
    ActionMenu::OnEnter();
    // The label can be looked up only after the base class has opened the menu. Without a menu or
    // a label the step goes on and no text is set.
    if (auto label = _menuGO ? _menuGO->FindBelow<engine::Label>() : nullptr) FixedText(label, _menuText);
}
