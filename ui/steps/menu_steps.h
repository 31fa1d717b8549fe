#pragma once
#include "app/game/game_manager.h"
#include "ui/warning_controller.h"

// Opens a menu and waits until it is closed. It doesn't wait for a menu that was open before. What has to be answered, a
// menu of the group WARNING, also ends a transition that covers the screen.
class ActionMenu : public FSMBase {
public:
    ActionMenu(std::string menuName, GameStateGroup group) : _menuName(std::move(menuName)), _stateGroup(group) {}
    std::string Name() const override { return "ActionMenu-" + _menuName; }
    void OnEnter() override;

    // Whoever came in between may have closed the leaves over the menu.
    void OnResume() override;

    // Ends it when somebody has destroyed the menu without a word.
    void OnUpdate() override;
    void OnExit() override;

protected:
    // Otherwise the step ends at once, without the menu.
    virtual bool IsWanted() { return true; }

    // Whether this step has opened the menu, which is then its own to fill.
    bool HasOpened() const { return _hasOpened; }

    // The menu, also one that was open before. None when it could not be opened.
    engine::Ref<engine::SceneObject> _menuGO;

    std::string _menuName;
    GameStateGroup _stateGroup;

private:
    void menuPopped(const std::string& name);

    // What entering has changed is put back on exit.
    bool _hasChanged = false, _hasOpened = false;
    bool _canSwapAfterwards = true;
    GameStateGroup _prevGroup = GameStateGroup::NONE;
};

// Waits until a menu is closed that somebody else has opened.
class ActionWaitMenuPopped : public FSMBase {
public:
    explicit ActionWaitMenuPopped(std::string menuName) : _menuName(std::move(menuName)) {}
    void OnEnter() override;
    void OnExit() override;

private:
    void OnMenuPopped(const std::string& name);
    std::string _menuName;
};

class ActionPopMenu : public FSMBase {
public:
    ActionPopMenu(engine::Ref<engine::SceneObject> popup, float fadeTime) : _target(popup), _fadeTime(fadeTime) {}
    void OnEnter() override;

private:
    engine::Ref<engine::SceneObject> _target;
    float _fadeTime;
};

// Closes a menu by its name.
class ActionRemoveMenu : public FSMBase {
public:
    explicit ActionRemoveMenu(std::string menuName) : _menu(std::move(menuName)) {}
    void OnEnter() override;

private:
    std::string _menu;
};

// A message box. See MenuManager->ShowWarning.
class ActionWarningMenu : public ActionMenu {
public:
    using Buttons = WarningController::ButtonCategories;
    using Callback = WarningController::Callback;
    ActionWarningMenu(std::string title, std::string message, Buttons buttons, Callback accept, Callback decline);
    void OnEnter() override;

protected:
    ActionWarningMenu(const char* menuName, std::string title, std::string message, Buttons buttons, Callback accept,
                      Callback decline);

private:
    std::string _title, _message;
    Buttons _buttonTypes;
    Callback _accept, _decline;
};

class ActionWarningMenuNM : public ActionWarningMenu {
public:
    ActionWarningMenuNM(std::string title, std::string message, Buttons buttons, Callback accept, Callback decline);
};
