#pragma once
#include "app/game/game_manager.h"
#include "core/engine.h"
#include "ui/warning_controller.h"
#include <list>

class ActionMenu;
enum class ResponseCode : int;

// The open menus, the newest on top. A menu is a template in content/Menus:
//     auto menu = MenuManager->PushMenu("SettingsMenu", true);
//     MenuManager->PopMenu(menu, 0.25f);
// After every change the stack works out which menus can be used (see OzmMenuProperty). The three events tell the name
// of the menu; their handlers may push and pop others.
class MenuStack {
public:
    struct MenuEntry {
        std::string MenuName;
        Ref<SceneObject> MenuObject;
    };

    void Init();

    // None while the app is paused or ends, and where there is no such template. A singleton that is open already is
    // answered as it is.
    Ref<SceneObject> PushMenu(std::string_view name, bool singleton = false, Ref<SceneObject> parent = {});
    Ref<SceneObject> PushMenu(std::string_view name, Vector3 position, engine::Quaternion rotation, float fadeTime,
                              bool singleton, Ref<SceneObject> parent = {});

    // False for a menu that isn't open. An empty name means the top menu.
    bool PopMenu(const Ref<SceneObject>& menu, float fadeTime = 0);
    bool PopMenu(std::string_view name, float fadeTime = 0);
    bool PopNow(std::string_view name) { return PopMenu(name, 0); }

    // Destroys all menus at once, without events.
    void PopAll();

    // Whether there is more than one.
    bool IsMenuOpen() const { return _stack.size() > 1; }

    Ref<SceneObject> TopMenu() const;

    // The topmost that isn't passive.
    Ref<SceneObject> TopActiveMenu() const;

    bool HasNonResidentMenu() const;
    Ref<SceneObject> GetMenu(std::string_view name) const;
    Ref<SceneObject> GetMenuByNameSubStr(std::string_view text) const;
    const std::list<MenuEntry>& GetMenuStack() const { return _stack; }

    // Whether a menu covers the place of the partner's button.
    bool IsOrvistaBlockingMenuOpen() const;

    void UpdateMenus();
    bool HasModal() const { return _hasModal; }

    // Whether a modal menu was opened after this one.
    bool IsBelowModal(const SceneObject& menu) const;
    bool HasBlur() const { return _hasBlur; }
    bool HasDim() const { return _hasDim; }

    // The player's progress comes from another account, so the title's button waits.
    bool WaitForNewPlayerState = false;

    // The next start-up goes past the title.
    bool SkipTitleLaunchPrompt = false;

    // The partner's own screen is open, or another profile comes: the buttons around the world wait.
    bool ProfileSwitchInProgress = false;

    OzmEvent<std::string> MenuPushedEvent, MenuPoppedEvent;

    // The menu's object is gone. That is later than the pop when the menu fades out.
    OzmEvent<std::string> MenuKilledEvent;

    // Menus as steps on GameManager->ActionFSM: at once, after the present step, or at the end of the next chain.
    void PushMenuState(std::shared_ptr<ActionMenu> menu, bool popAll = false);
    void PushMenuState(std::string menuName, GameStateGroup group, bool popAll = false);
    void PushMenuStateNext(std::shared_ptr<ActionMenu> menu, bool popAll = false);
    void ChainMenuState(std::shared_ptr<ActionMenu> menu);

    using Buttons = WarningController::ButtonCategories;
    using Callback = std::function<void()>;
    void ShowWarning(std::string message) { ShowWarning({}, std::move(message)); }
    void ShowWarning(std::string title, std::string message, Buttons buttons = Buttons::Okay, Callback accept = {},
                     Callback decline = {});

    // The same with a menu of its own, so that both can be open.
    void ShowWarningNM(std::string title, std::string message, Buttons buttons, Callback accept, Callback decline);

    // Covers the screen until something is done, or until the time is over.
    void ShowWaitingMenu(float timeOut);
    void HideWaitingMenu();

    // Tells the player that a request has failed, and why.
    void MessageUserIfError(ResponseCode status);

private:
    void KillMenu(const Ref<SceneObject>& menu);
    bool _initialized = false;
    std::list<MenuEntry> _stack;

    // Popped menus that still fade out.
    std::vector<Ref<SceneObject>> _fading;

    bool _hasModal = false, _hasBlur = false, _hasDim = false;
};
inline constinit Global<MenuStack> MenuManager;
