/*
 * Keeps the open menus in _stack, newest at the back, and popped ones that still fade in _fading.
 * Init must run before the first push. PushMenu instantiates a template and appends it; PopMenu
 * takes the entry off, lets its MenuBase give the balances back, and ends in KillMenu, at once or
 * after the fade. Both call UpdateMenus before their event, so that handlers find the flags and
 * the usable menus worked out. Warnings go to GameManager as steps instead, while the waiting menu
 * is pushed directly.
 */
#include "ui/menu_manager.h"
#include "core/constants/menus.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/platform/app.h"
#include "engine/scene/frame.h"
#include "engine/ui/canvas.h"
#include "engine/ui/tweens.h"
#include "services/analytics.h"
#include "services/device_manager.h"
#include "services/response_code.h"
#include "services/service_manager.h"
#include "ui/menu_base.h"
#include "ui/menu_property.h"
#include "ui/steps/menu_steps.h"
#include "ui/waiting_controller.h"

static void SetAlpha(const Ref<SceneObject>& menu, float alpha) {
    if (auto group = menu ? menu->Find<engine::CanvasGroup>() : nullptr) group->Alpha = alpha;
}
// A menu without a CanvasGroup counts as opaque. PopMenu's fade then changes no alpha, but still
// puts KillMenu off by fadeTime.
static float AlphaOf(const Ref<SceneObject>& menu) {
    auto group = menu->Find<engine::CanvasGroup>();
    return group ? group->Alpha : 1;
}
// Input is switched through the CanvasGroup on the root, so a null menu or one without a group is
// left as it is.
static void ActivateMenu(const Ref<SceneObject>& menu, bool enabled) {
    if (auto group = menu ? menu->Find<engine::CanvasGroup>() : nullptr) group->Interactable = enabled;
}
// A menu that somebody else has destroyed.
static bool IsGone(const MenuStack::MenuEntry& entry) { return CGUtil::IsNullOrDestroyed(entry.MenuObject); }

void MenuStack::Init() {
    _initialized = true;
    // Living menus stay on the stack; only entries whose object is gone are dropped.
    std::erase_if(_stack, IsGone);
    _fading.clear();
    _hasModal = _hasBlur = _hasDim = false;
}

// ---------------------------------------------------------------------- Opening and closing

// Inside another screen a unit is one of that screen, and a whole screen covers it.
static void PutInto(SceneObject& menu, const Ref<SceneObject>& parent) {
    bool isScreen = bool(parent->FindAbove<engine::Canvas>());
    menu.SetParent(parent, isScreen ? Keep::LocalValues : Keep::WorldPose);
    auto rect = isScreen && menu.Find<engine::Canvas>() ? menu.Find<engine::UIRect>() : nullptr;
    if (!rect) return;
    menu.SetLocalScale(1);
    menu.SetLocalRotation({});
    // Anchors at opposite corners and no size delta make the rect exactly as large as its parent.
    // A unit without a Canvas of its own has returned above and keeps its layout.
    rect->SetAnchors({0, 0}, {1, 1});
    rect->SetSizeDelta({});
    rect->SetPosition({});
}

Ref<SceneObject> MenuStack::PushMenu(std::string_view name, bool singleton, Ref<SceneObject> parent) {
    return PushMenu(name, {}, {}, 0, singleton, std::move(parent));
}

Ref<SceneObject> MenuStack::PushMenu(std::string_view name, Vector3 position, engine::Quaternion rotation,
                                     float fadeTime, bool singleton, Ref<SceneObject> parent) {
    if (!_initialized || engine::App->Paused() || engine::ShuttingDown()) return {};
    // Open menus carry the template's file name, so a path is cut to its last part: "Shop/Gold"
    // looks for "Gold". Without a slash, rfind gives npos, and adding 1 wraps it to 0, which keeps
    // the whole name.
    if (singleton)
        if (auto open = GetMenu(name.substr(name.rfind('/') + 1))) return open;

    auto menuTemplate = engine::Resources->Peek<Template>(GameConst::MENU_RESOURCE_PATH + std::string(name));
    if (!menuTemplate) {
        Log::Error("MenuManager", "Menu prefab {0} not found in resources.", name);
        return {};
    }
    auto menu = engine::Instantiate(menuTemplate, position, rotation);
    if (!menu) {
        Log::Error("MenuManager", "Menu failed to instantiate.");
        return {};
    }
    if (parent) PutInto(*menu, parent);
    // A variant of another menu still has its own name.
    std::string menuName(menuTemplate->FileName());
    menu->SetName(menuName);
    _stack.push_back({menuName, menu});
    if (fadeTime > 0) {
        SetAlpha(menu, 0);
        engine::Fade(menu->Find<engine::CanvasGroup>(), 1, fadeTime);
    }
    UpdateMenus();
    ServiceManager::Analytics().AppPopupShowed(menuName, "MenuManager");
    MenuPushedEvent.Invoke(menuName);
    return menu;
}

bool MenuStack::PopMenu(const Ref<SceneObject>& menu, float fadeTime) {
    if (CGUtil::IsNullOrDestroyed(menu)) return false;
    auto entry = std::ranges::find(_stack, menu, &MenuEntry::MenuObject);
    // A menu that already fades has left the stack, so a second pop ends here, without a second
    // event.
    if (entry == _stack.end()) return false;
    _stack.erase(entry);
    // UpdateMenus sees only the stack, which this menu has just left, so its input is switched off
    // here.
    ActivateMenu(menu, false);
    if (auto base = menu->Find<MenuBase>()) base->GiveBack(fadeTime);
    if (fadeTime > 0) {
        _fading.push_back(menu);
        // It may still come in, and would flash up in its last frame.
        engine::CancelTweens(menu->Find<engine::CanvasGroup>());
        // Starts from the present alpha: a menu popped halfway through its fade-in goes from 0.5
        // to 0 without a jump.
        engine::Schedule->Value(menu, AlphaOf(menu), 0.f, fadeTime, [menu](float alpha) { SetAlpha(menu, alpha); })
            .Then(menu, [this, menu] { KillMenu(menu); });
    }
    UpdateMenus();
    MenuPoppedEvent.Invoke(menu->Name());
    // Comes after the event, whose name is read from the object.
    if (fadeTime <= 0) KillMenu(menu);
    return true;
}

bool MenuStack::PopMenu(std::string_view name, float fadeTime) {
    return PopMenu(name.empty() ? TopMenu() : GetMenu(name), fadeTime);
}

void MenuStack::KillMenu(const Ref<SceneObject>& menu) {
    if (!menu) return;
    // Copied, because the event needs it after the object is destroyed.
    std::string name = menu->Name();
    std::erase(_fading, menu);
    engine::Destroy(menu);
    MenuKilledEvent.Invoke(name);
}

void MenuStack::PopAll() {
    // What the menus do while they go must not open others.
    _initialized = false;
    _hasModal = false;
    // Both lists are emptied before anything is destroyed. Code that runs meanwhile, such as
    // GiveBack from a menu's OnDestroyed, finds no open menus, and the loops below don't walk a
    // list that it could change.
    auto menus = std::exchange(_stack, {});
    auto fading = std::exchange(_fading, {});
    for (auto& entry : menus) engine::Destroy(entry.MenuObject);
    for (auto& menu : fading) engine::Destroy(menu);
    _initialized = true;
}

// ---------------------------------------------------------------------- Questions

Ref<SceneObject> MenuStack::TopMenu() const {
    for (auto entry = _stack.rbegin(); entry != _stack.rend(); ++entry)
        if (!IsGone(*entry)) return entry->MenuObject;
    return {};
}

// Only a menu with an OzmMenuProperty can be the answer. An entry whose object is gone ends the
// search with an empty Ref, whereas TopMenu looks further down.
Ref<SceneObject> MenuStack::TopActiveMenu() const {
    for (auto entry = _stack.rbegin(); entry != _stack.rend(); ++entry) {
        if (IsGone(*entry)) return {};
        auto settings = entry->MenuObject->Find<OzmMenuProperty>();
        if (settings && !settings->Passive) return entry->MenuObject;
    }
    return {};
}

bool MenuStack::HasNonResidentMenu() const {
    for (auto& entry : _stack) {
        if (IsGone(entry)) return false;
        auto settings = entry.MenuObject->Find<OzmMenuProperty>();
        if (settings && !settings->Resident) return true;
    }
    return false;
}

// Walks from the oldest entry, so of two open menus with the same name the lower one is found. One
// that is fading out is not found.
Ref<SceneObject> MenuStack::GetMenu(std::string_view name) const {
    for (auto& entry : _stack)
        if (!IsGone(entry) && entry.MenuObject->Name() == name) return entry.MenuObject;
    return {};
}
Ref<SceneObject> MenuStack::GetMenuByNameSubStr(std::string_view text) const {
    for (auto& entry : _stack)
        if (!IsGone(entry) && entry.MenuObject->Name().find(text) != std::string::npos) return entry.MenuObject;
    return {};
}

bool MenuStack::IsOrvistaBlockingMenuOpen() const {
    return std::ranges::any_of(_stack, [](const MenuEntry& entry) {
        auto& name = entry.MenuName;
        return name != GameConst::Menu_ZoneWorldTask && name != GameConst::Menu_StatusBanner &&
               name != GameConst::Menu_AnimalChat;
    });
}

// ---------------------------------------------------------------------- Who can be used

void MenuStack::UpdateMenus() {
    // Must come first: the loop below uses each MenuObject without testing it.
    std::erase_if(_stack, [](const MenuEntry& entry) {
        if (!IsGone(entry)) return false;
        Log::Warning("MenuManager", "Null menu object found on {0}. Menus must only remove themselves via MenuManager.",
                     entry.MenuName);
        return true;
    });
    _hasModal = _hasBlur = _hasDim = false;
    bool isTop = true;
    for (auto entry = _stack.rbegin(); entry != _stack.rend(); ++entry) {
        static const OzmMenuProperty defaults;
        auto own = entry->MenuObject->Find<OzmMenuProperty>();
        auto& settings = own ? *own : defaults;
        // _hasModal tells here only of the menus above, as this one's own flag is added further
        // down; otherwise a modal menu would lock itself. Under a plain dialog a Resident menu
        // stays usable; under a Modal one it needs NonMaskable.
        ActivateMenu(entry->MenuObject, settings.NonMaskable || (!_hasModal && (isTop || settings.Resident)));
        // A Passive menu leaves isTop as it is, so the next one down can be usable too.
        if (!settings.Passive) isTop = false;
        _hasModal |= settings.Modal;
        _hasBlur |= settings.BlurBackground;
        _hasDim |= settings.DimBackground;
    }
}

bool MenuStack::IsBelowModal(const SceneObject& menu) const {
    bool hasModal = false;
    for (auto entry = _stack.rbegin(); entry != _stack.rend() && !IsGone(*entry); ++entry) {
        // Answers before the menu's own Modal is read, so a modal menu is not below itself.
        if (entry->MenuObject == &menu) return hasModal;
        auto settings = entry->MenuObject->Find<OzmMenuProperty>();
        hasModal |= settings && settings->Modal;
    }
    // It is fading.
    return false;
}

// ---------------------------------------------------------------------- Menus as steps

void MenuStack::PushMenuState(std::shared_ptr<ActionMenu> menu, bool popAll) {
    GameManager->PushState(std::move(menu), popAll);
}
void MenuStack::PushMenuState(std::string menuName, GameStateGroup group, bool popAll) {
    PushMenuState(std::make_shared<ActionMenu>(std::move(menuName), group), popAll);
}
void MenuStack::PushMenuStateNext(std::shared_ptr<ActionMenu> menu, bool popAll) {
    auto machine = GameManager->ActionFSM;
    // Without a state machine the menu is dropped silently, as in ChainMenuState.
    if (!machine) return;
    // Clears first, so that the new step is not among those popped.
    if (popAll) machine->PopAll();
    machine->PushNext(std::move(menu));
}
void MenuStack::ChainMenuState(std::shared_ptr<ActionMenu> menu) {
    if (GameManager->ActionFSM) GameManager->ActionFSM->Chain(std::move(menu));
}

// ---------------------------------------------------------------------- Messages

void MenuStack::ShowWarning(std::string title, std::string message, Buttons buttons, Callback accept,
                            Callback decline) {
    PushMenuState(std::make_shared<ActionWarningMenu>(std::move(title), std::move(message), buttons, std::move(accept),
                                                      std::move(decline)));
}
void MenuStack::ShowWarningNM(std::string title, std::string message, Buttons buttons, Callback accept,
                              Callback decline) {
    PushMenuState(std::make_shared<ActionWarningMenuNM>(std::move(title), std::move(message), buttons,
                                                        std::move(accept), std::move(decline)));
}

void MenuStack::ShowWaitingMenu(float timeOut) {
    // As a singleton it opens only once however often this is called; each call sets the time
    // anew, and a single HideWaitingMenu ends it.
    auto menu = PushMenu(GameConst::Menu_WaitingMenu, true);
    if (auto controller = menu ? menu->Find<WaitingController>() : nullptr) controller->UserBlockSeconds = timeOut;
}
void MenuStack::HideWaitingMenu() { PopNow(GameConst::Menu_WaitingMenu); }

void MenuStack::MessageUserIfError(ResponseCode status) {
    if (status == ResponseCode::Ok || status == ResponseCode::Cancelled) return;
    // NoConnection settles it without asking the device. For the other failures the device
    // decides: with a network the player reads of a connection error, without one that there is no
    // connection.
    bool isOnline = status != ResponseCode::NoConnection && DeviceManager::IsDeviceConnectedToNetwork();
    ShowWarning(Localizer::Key("popup_error_title"),
                Localizer::Key(isOnline ? "popup_connection_error_desc" : "popup_no_connection_desc"));
}
