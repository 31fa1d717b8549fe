#include "ui/physical_back_button.h"
#include "core/constants/menus.h"
#include "engine/input/input.h"
#include "engine/ui/canvas.h"
#include "engine/ui/control.h"
#include "engine/ui/drop_down.h"
#include "services/crm.h"
#include "services/service_manager.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "ui/menu_property.h"
#include "ui/tutorials.h"

static const Register<PhysicalBackButton> registered("PhysicalBackButton");

void PhysicalBackButton::Describe(Fields& fields) {
    ENGINE_FIELDS(ThisCloseButton, FrontCloseButton, MainCanvas, DelayUntilActive, Repeatable);
}

void PhysicalBackButton::OnEnabled() {
    _isHeld = false;
    _canExit = DelayUntilActive <= 0;
    if (!_canExit) CallIn(DelayUntilActive, &PhysicalBackButton::Arm);
}

// The player can't press the visible buttons just now, or something shows that must be seen.
static bool IsGameBusy() {
    bool isWatched = *PhysicalBackButton::IsWorldWatched && (*PhysicalBackButton::IsWorldWatched)();
    return *PhysicalBackButton::IsOverridden || isWatched || ServiceManager::CRM().IsPopupShown() ||
           CameraManager->IsTweening() || MenuManager->GetMenu(GameConst::Menu_LogoTransitionMenu);
}

// A lesson leaves the player only what it points at.
static bool IsTaught() {
    bool isPlaying = Tutorials::IsPlayingTutorial() && !Tutorials::IsPlayingHintTutorial();
    return isPlaying || MenuManager->GetMenu(GameConst::Menu_NodeTutorialArrow);
}

// A message lies in front of all others, also of those that came later, and of lessons.
static Ref<SceneObject> FrontMessage() {
    auto& menus = MenuManager->GetMenuStack();
    auto message = std::ranges::find_if(menus.rbegin(), menus.rend(), [](const MenuStack::MenuEntry& menu) {
        auto settings = menu.MenuObject ? menu.MenuObject->Find<OzmMenuProperty>() : nullptr;
        return settings && settings->NonMaskable;
    });
    return message != menus.rend() ? message->MenuObject : Ref<SceneObject>();
}

// A list of choices lies over the menu, and closes first.
static Ref<engine::DropDown> OpenList() {
    for (auto& list : engine::FindComponents<engine::DropDown>())
        if (list->IsOpen()) return list;
    return {};
}

void PhysicalBackButton::OnUpdate() {
    _isHeld |= _canExit && engine::Input->WasPressed(engine::Key::Escape);
    if (!engine::Input->WasReleased(engine::Key::Escape) || !std::exchange(_isHeld, false) || !ThisCloseButton) return;
    if ((MainCanvas && !MainCanvas->Interactable) || IsGameBusy()) return;
    auto message = FrontMessage();
    bool isInReach = message ? message == &Object() || Object().IsBelow(message) : !IsTaught();
    if (!isInReach) return;
    // Once the others have seen that it is open. The same holds for the menu.
    if (OpenList()) return CallIn(0, &PhysicalBackButton::CloseList);
    if (FrontCloseButton && FrontCloseButton->Object().ActiveInTree()) return FrontCloseButton->Press();
    if (!Repeatable) _canExit = false;
    CallIn(0, &PhysicalBackButton::Press);
}
void PhysicalBackButton::CloseList() {
    if (auto list = OpenList()) list->Close();
}
void PhysicalBackButton::Press() {
    if (ThisCloseButton) ThisCloseButton->Press();
}
