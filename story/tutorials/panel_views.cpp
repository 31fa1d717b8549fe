/*
 * Small helpers that set up a panel when it appears. AnimateInFTUE hides and shrinks the content
 * on creation and brings it back on start, while BesideHint moves a box to the half of the screen
 * that the move leaves free. FTUEWorldSpace gives a canvas its camera and distance. The last two
 * point TutorialManager at another ForegroundManipulator, and do so on creation.
 */
#include "story/tutorials/panel_views.h"
#include "board/rules/hints/hint.h"
#include "board/view/board_scene.h"
#include "core/constants/menus.h"
#include "core/util/objects.h"
#include "engine/render/screen.h"
#include "engine/ui/tweens.h"
#include "story/tutorials/ftue_coaching.h"
#include "story/tutorials/ftue_object.h"
#include "story/tutorials/tutorial_manager.h"
#include "ui/blink_object.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "ui/resources_hud.h"
#include "ui/world_buttons.h"

static const Register<AnimateInFTUE> animateIn("AnimateInFTUE");
static const Register<BesideHint> besideHint("BesideHint");
static const Register<FTUEWorldSpace> worldSpace("FTUEWorldSpace");
static const Register<FTUEPlayButton2> playButton2("FTUEPlayButton2");
static const Register<FTUERoster2> roster2("FTUERoster2");

// ---------------------------------------------------------------------- How a panel comes in

void AnimateInFTUE::Describe(Fields& fields) {
    ENGINE_FIELDS(Enabled, CanvasGroup, TargetT, ContinueButton, Duration, TranslateDuration, Delay, Arrow);
}

void AnimateInFTUE::OnCreated() {
    constexpr float smaller = 0.2f;
    // Switched off, it touches nothing: the content stays as the template has it, and the arrow
    // isn't told to blink either.
    if (!Enabled) return;
    if (CanvasGroup) CanvasGroup->Alpha = 0;
    if (TargetT) {
        _originalScale = TargetT->Object().LocalScale();
        // Each axis loses 0.2, so a scale of 1 starts at 0.8. The full scale is kept for OnStart,
        // which grows the content back to it.
        TargetT->Object().SetLocalScale(_originalScale - Vector3(smaller, smaller, smaller));
    }
}

void AnimateInFTUE::OnStart() {
    if (!Enabled) return;
    if (TargetT && TranslateDuration > 0) {
        // OutBack shoots a little past the full scale before it settles. The arrow blinks only
        // after that, so that the two don't run at once.
        engine::Scale(&TargetT->Object(), _originalScale, TranslateDuration)
            .Delay(Delay)
            .With(Ease::OutBack)
            .Then(this, [this] { Blink(); });
    } else {
        if (TargetT) TargetT->Object().SetLocalScale(1);
        Blink();
    }
    // The fade has its own duration and doesn't wait for the pop. With a Duration of 0 the content
    // is visible at once, whatever Delay says.
    if (CanvasGroup && Duration > 0)
        engine::Fade(CanvasGroup, 1, Duration).Delay(Delay);
    else if (CanvasGroup)
        CanvasGroup->Alpha = 1;
}

void AnimateInFTUE::Blink() {
    if (Arrow) Arrow->StartBlink();
}

void BesideHint::OnStart() {
    auto panel = Object().FindAbove<FTUEObject>();
    auto rect = Object().Find<engine::UIRect>();
    if (!panel || !rect) return;
    auto display = panel->Object().Find<FTUEHintDisplay>();
    // A move that the panel itself shows goes before the one of the board.
    bool hasOwn = display && display->MyHintDisplaySetting == FTUEHintDisplay::HintDisplaySetting::MyCustomHint;
    auto hint = hasOwn ? display->ToHint() : panel->HintContext;
    if (!hint) return;
    // The limits start at the wrong ends, so that the first cell can pull both to its own height.
    float lowest = float(engine::Screen->Height()), highest = 0;
    auto reach = [&](int x, int y) {
        float height = BoardScene::TileCoordToScreenCoord(float(x), float(y), false).y;
        lowest = std::min(lowest, height);
        highest = std::max(highest, height);
    };
    reach(hint->SourceX, hint->SourceY);
    for (auto cell : hint->HighlightCoordinates) reach(cell.x, cell.y);
    // Compares the middle of the move with the middle of the screen, both doubled. On a screen
    // 1000 high, cells at 600 and 700 add up to 1300, so the move is above and the box goes down
    // by Distance.
    bool isHintAbove = lowest + highest > float(engine::Screen->Height());
    rect->SetPosition({rect->Position().x, isHintAbove ? -Distance : Distance});
}

void FTUEWorldSpace::Describe(Fields& fields) { ENGINE_FIELDS(MainCanvas, CanvasDistance); }
void FTUEWorldSpace::OnStart() {
    if (!MainCanvas) return;
    MainCanvas->Viewer = CameraManager->GetUICamera();
    MainCanvas->PlaneDistance = CanvasDistance;
}

// ---------------------------------------------------------------------- Whose parts it lifts

template <class Screen> static void LiftFrom(const Ref<Screen>& screen) {
    auto tutorials = TutorialManager::instance();
    auto parts = screen ? screen->Object().template Find<ForegroundManipulator>() : nullptr;
    // If either is missing, the manipulator that was set before stays.
    if (tutorials && parts) tutorials->MyForegroundManipulator = parts;
}

void FTUEPlayButton2::OnCreated() { LiftFrom(WorldButtons::instance()); }

void FTUERoster2::OnCreated() {
    auto collection = MenuManager->GetMenu(GameConst::Menu_CollectionsMenu);
    auto parts = collection ? collection->FindBelow<ForegroundManipulator>() : nullptr;
    // The manipulator sits somewhere below the menu, so it is passed itself, and LiftFrom looks on
    // its object.
    if (parts) LiftFrom(parts);
}
