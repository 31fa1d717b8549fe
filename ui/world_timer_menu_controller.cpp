/*
 * Counts down in a label over the world and scales that label with the camera's height; a second,
 * small component fills a popup with a text and a picture. InitTimer writes the first text and
 * registers for the global tick, which takes one off the seconds each time until OnDestroyed
 * unregisters it. Show and ShowPermanent share FadeIn, and Show adds a fade out.
 */
#include "ui/world_timer_menu_controller.h"
#include "app/config/world/world_config.h"
#include "app/config/world/world_data.h"
#include "app/game/game_manager.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/tweens.h"
#include "ui/camera_manager.h"
#include "ui/text_fixer.h"

static const Register<WorldTimerMenuController> timer("WorldTimerMenuController");
static const Register<NewTaskPopupController> newTask("NewTaskPopupController");

void WorldTimerMenuController::Describe(Fields& fields) {
    ENGINE_FIELDS(MainCanvas, TimerLabel);
    fields("Show", &WorldTimerMenuController::Show);
    fields("ShowPermanent", &WorldTimerMenuController::ShowPermanent);
}

void WorldTimerMenuController::TakeCamera() {
    // Runs again from OnUpdate until there is a camera, as OnStart may come too early for it.
    if (_worldCamera) return;
    _worldCamera = CameraManager->GetCamera();
    if (MainCanvas && _worldCamera) MainCanvas->Viewer = _worldCamera;
}

void WorldTimerMenuController::OnUpdate() {
    constexpr float smallest = 0.3f;
    TakeCamera();
    auto world = GameManager->WorldEntry().DataRef;
    // Equal heights would divide by zero below.
    if (!_worldCamera || !world || !TimerLabel || world->MaxHeight <= world->MinHeight) return;
    float height = (_worldCamera->Object().Position().y - world->MinHeight) / (world->MaxHeight - world->MinHeight);
    // With heights from 10 to 30, a camera at 20 gives 0.5 and so a scale of 0.65. The lowest
    // gives 0.3, the highest 1.
    TimerLabel->Object().SetLocalScale(height * (1 - smallest) + smallest);
}

void WorldTimerMenuController::OnDestroyed() { GlobalEvent->Tick.UnRegister(this, &WorldTimerMenuController::OnTick); }

// ---------------------------------------------------------------------- What it says

void WorldTimerMenuController::InitTimer(std::int64_t secondsLeft) {
    _secondsLeft = secondsLeft;
    // Called directly so that the text is there before the first tick. It takes off a second too:
    // after 3600 is shown, 3599 is kept for the tick.
    OnTick();
    GlobalEvent->Tick.Register(this, &WorldTimerMenuController::OnTick);
}

void WorldTimerMenuController::OnTick() {
    if (TimerLabel) {
        // After 0 was shown the value is -1, so this keeps the text at 00:00 from then on.
        _secondsLeft = std::max<std::int64_t>(_secondsLeft, 0);
        // 125 seconds read 02:05, and 3725 read 1:02:05.
        auto* format = _secondsLeft < 3600 ? "{1:00}:{2:00}" : "{0}:{1:00}:{2:00}";
        SetText(gs::data::Format(format, _secondsLeft / 3600, _secondsLeft / 60 % 60, _secondsLeft % 60));
    }
    _secondsLeft--;
}
void WorldTimerMenuController::SetText(const std::string& text) { CGUtil::SetText(TimerLabel, text); }

// ---------------------------------------------------------------------- Fades

Tween WorldTimerMenuController::FadeIn() {
    // A busy object gets no group, and so an empty tween.
    auto group = engine::Schedule->IsBusy(&Object()) ? nullptr : Object().FindBelow<engine::CanvasGroup>();
    if (!group) return {};
    return engine::Schedule->Value(this, 0.f, 1.f, 0.4f, [group](float alpha) { group->Alpha = alpha; })
        .With(Ease::InBack);
}
void WorldTimerMenuController::ShowPermanent() { FadeIn(); }
void WorldTimerMenuController::Show() {
    constexpr float shown = 3;
    // The fade out is set up only when the fade in has ended, so the two don't write the same
    // alpha at once.
    FadeIn().Then(this, [this] {
        auto group = Object().FindBelow<engine::CanvasGroup>();
        engine::Schedule->Value(this, 1.f, 0.f, 0.4f, [group](float alpha) { group->Alpha = alpha; })
            .Delay(shown)
            .With(Ease::OutBack);
    });
}

// ---------------------------------------------------------------------- A new task

void NewTaskPopupController::Describe(Fields& fields) { ENGINE_FIELDS(DescLabel, Icon); }
void NewTaskPopupController::Init(const std::string& description, const std::shared_ptr<engine::Picture>& icon) {
    if (DescLabel) FixedText(DescLabel, description);
    if (Icon) Icon->SetPicture(icon);
}
