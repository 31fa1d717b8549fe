/*
 * Fits a menu to the screen in OnStart and gives the balances back when it goes. OnStart settles
 * the scale target first, as scaling and intro both use it, and invokes InitFinishedEvent last.
 * Close goes through MenuManager->PopMenu, which calls GiveBack. OnDestroyed calls it too, for a
 * menu that was never popped, and _isClosed lets only the first call act.
 */
#include "ui/menu_base.h"
#include "core/constants/menus.h"
#include "core/util/board_cameras.h"
#include "engine/animation/animator.h"
#include "engine/ui/canvas.h"
#include "engine/ui/tweens.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "ui/resources_hud.h"

static const Register<MenuBase> registered("MenuBase");

void MenuBase::Describe(Fields& fields) {
    ENGINE_FIELDS(CameraType, PlaneDistance, SortingOrder, SortingLayer, AnimateIntro, IgnoreResources, Gold, Leaves,
                  Special, RestoreOnClose, HideOnClose, ScaleForAspectRatio, ScaleAmount, ScaleTarget);
    fields("Close", &MenuBase::Close);
}

void MenuBase::OnStart() {
    if (!ScaleTarget) ScaleTarget = &Object();
    initUICamera();
    scale();
    animate();
    showResources();
    InitFinishedEvent.Invoke();
}

void MenuBase::initUICamera() {
    canvas = Object().FindBelow<engine::Canvas>(Self::Include, Hidden::Include);
    if (!canvas || CameraType == CamType::NONE) return;
    switch (CameraType) {
    case CamType::UI: canvas->Viewer = CameraManager->GetUICamera(); break;
    case CamType::BOARD: canvas->Viewer = BoardCameras::Board(); break;
    default: canvas->Viewer = CameraManager->GetCamera();
    }
    canvas->PlaneDistance = float(PlaneDistance);
    canvas->SortingOrder = SortingOrder;
    if (!SortingLayer.empty()) canvas->SortingLayer = SortingLayer;
    // No camera reaches over the screen before a level, from which the badges of events lead to their menus.
    constexpr int aboveIt = 10;
    if (!MenuManager->GetMenu(GameConst::Menu_PregameMenu)) return;
    canvas->Mode = engine::CanvasMode::Overlay;
    // With the pregame menu open, a SortingOrder of 5 becomes 15.
    canvas->SortingOrder += aboveIt;
}

void MenuBase::scale() {
    constexpr float square = 0.75f;
    if (!ScaleForAspectRatio) return;
    // An aspect of exactly 0.75 already gets ScaleAmount; 0.5625 gets 1, which replaces whatever
    // scale the target had.
    ScaleTarget->SetLocalScale(CameraManager->GetScreenAspect() >= square ? ScaleAmount : 1);
}

static Routine ScaleIn(Ref<SceneObject> target, Vector3 full) {
    co_await engine::UntilSeen(target);
    engine::Scale(target, full, 0.25f).With(Ease::OutBack);
}
void MenuBase::animate() {
    if (!AnimateIntro) return;
    // Reads what scale() has set, so that must run first: at 0.85 the intro grows from 0.7225 to
    // 0.85.
    Vector3 full = ScaleTarget->LocalScale();
    ScaleTarget->SetLocalScale(full * 0.85f);
    Start(&ScaleIn, ScaleTarget, full);
}

void MenuBase::showResources() {
    // If GiveBack has run before OnStart, taking the balances now would leave nobody to restore
    // them.
    if (IgnoreResources || _isClosed) return;
    _since = engine::Time->RealTime();
    _restoreTypes = ResourcesHUD::GetActiveTypes();
    std::vector<ResourceType> types;
    if (Gold) types.push_back(ResourceType::Coins);
    if (Leaves) types.push_back(ResourceType::Leaves);
    if (Special) types.push_back(ResourceType::Special);
    ResourcesHUD::ShowTypes(types);
}

void MenuBase::Close() {
    auto animator = Object().FindBelow<engine::Animator>();
    bool hasOutro = animator && animator->GetController();
    if (hasOutro) animator->Play("Outro");
    // The quarter second keeps the object alive while the outro plays.
    MenuManager->PopMenu(&Object(), hasOutro ? 0.25f : 0);
}

void MenuBase::OnDestroyed() {
    if (ScaleTarget) engine::CancelTweens(ScaleTarget);
    GiveBack(0);
}

void MenuBase::GiveBack(float fadeTime) {
    if (std::exchange(_isClosed, true)) return;
    if (!RestoreOnClose || IgnoreResources) {
        if (HideOnClose) ResourcesHUD::ShowAll(false);
        return;
    }
    // Still 0 when showResources never took the balances, so there is nothing to restore.
    if (_since <= 0) return;
    // One that has opened above it is still there, and gives them back later.
    for (auto& entry : MenuManager->GetMenuStack()) {
        auto menu = entry.MenuObject ? entry.MenuObject->Find<MenuBase>() : nullptr;
        if (!menu || menu->_since <= _since) continue;
        // If A took over at 10 and B at 20, B has saved what A showed. Closing A hands A's own
        // saved types to B, so that B won't bring A's back.
        menu->_restoreTypes = _restoreTypes;
        return;
    }
    ResourcesHUD::Restore(_restoreTypes, fadeTime);
}
