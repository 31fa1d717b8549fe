/*
 * Takes the ball from its resting place through the player's hand to a throw. A tap on an idle
 * animal unlocks it, and from then on it follows the finger in each frame. Letting go drops it
 * back, while a quick stroke upwards throws it and reports to the controller when the flight is
 * over. IsLocked and IsAnimating decide between them which of this may happen.
 */
#include "animals/care/animal_fetch_ball_cursor.h"
#include "animals/care/animal_interact_controller.h"
#include "animals/care/interact_animal_animations.h"
#include "core/constants/layers.h"
#include "core/constants/tutorials.h"
#include "core/log/log.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/render/screen.h"
#include "engine/ui/ui_rect.h"
#include "services/input_controller.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"

using AnimalInteractManager::Now;

static const Register<AnimalFetchBallCursor> registered("AnimalFetchBallCursor");

void AnimalFetchBallCursor::OnStart() {
    // Before the animal's feet, where the player finds it.
    constexpr Vector2 restingPlace(0, -210);
    constexpr float ballScale = 1.5f;
    auto controller = AnimalInteractController::instance();
    if (!BallObject || !controller || !controller->CanvasRect) return;
    _startingLocation = controller->CanvasRect->Object().ToWorld(Vector3(restingPlace.x, restingPlace.y, 0));
    BallObject->SetPosition(_startingLocation);
    BallObject->SetLocalScale(BallObject->LocalScale() * ballScale);
    // Hidden until OnUpdate first finds the ball step.
    BallObject->SetActive(false);
    _sparkleEffect = ParticleManager::Play(EffectId::InteractSparkleWhite, BallObject->Position(), {}, -1, BallObject);
    if (_sparkleEffect)
        CGUtil::SetLayerAll(&_sparkleEffect->Object(), GameConst::UL_ANIMAL_UI);
    else
        Log::Warning(this, "Sparkle Effect did not load properly");
    // Comes after the effect was made, as locking also stops the sparkles.
    Lock();
}

void AnimalFetchBallCursor::Lock() {
    IsLocked = true;
    ToggleSparkles(false);
}
// Stays locked while the ball flies or the animal is busy, so callers can't count on it being free
// afterwards.
void AnimalFetchBallCursor::Unlock() {
    if (!IsAnimalReady() || IsAnimating) return;
    IsLocked = false;
    ToggleSparkles(true);
}
bool AnimalFetchBallCursor::IsAnimalReady() const {
    return Now->InteractView && Now->InteractView->CurrentAnimationState == InteractAnimalAnimations::STATE_IDLE;
}

void AnimalFetchBallCursor::ToggleSparkles(bool enable) {
    if (!_sparkleEffect) return;
    CGUtil::SetActive(_sparkleEffect, enable);
    if (enable)
        _sparkleEffect->PlayEffect();
    else
        _sparkleEffect->StopEffect();
}

Vector2 AnimalFetchBallCursor::GetTouchRelativePosition() const {
    auto camera = CameraManager->GetUICamera();
    if (!camera || !BallObject) return {};
    Vector3 pixel = camera->WorldToScreen(BallObject->Position());
    // Pixel 540 on a screen 1080 wide gives 0.5.
    return {pixel.x / float(engine::Screen->Width()), pixel.y / float(engine::Screen->Height())};
}

// ---------------------------------------------------------------------- In the player's hand

void AnimalFetchBallCursor::OnUpdate() {
    auto controller = AnimalInteractController::instance();
    auto state = controller ? controller->InteractionState() : nullptr;
    if (!BallObject || !Now->InteractView || !state || state->State != AnimalInteractManager::InteractStateType::Ball)
        return;
    // Only the first frame of the ball step shows it. Later a throw hides it, and this must not
    // bring it back.
    if (!std::exchange(_revealed, true)) BallObject->SetActive(true);
    auto& touch = *InputController::Now;
    if (touch.TapUp) {
        // Has to be asked before Lock, which sets IsLocked. After a throw the ball is locked
        // already, so lifting the finger then doesn't make it fall.
        if (!IsLocked && !IsAnimating) FallBack();
        Lock();
        _previousHeight.reset();
    } else if (touch.TapDown && !touch.TouchingUI && !IsAnimating && IsAnimalReady()) {
        // The ball may still be falling back, and that tween would pull it away from the finger.
        engine::CancelTweens(BallObject);
        Unlock();
        // A throw leaves it hidden.
        BallObject->SetActive(true);
        controller->HideBallToy();
        MenuManager->PopMenu(GameConst::TUTORIAL_SwipeAnimation, 0.15f);
        MenuManager->PopMenu(GameConst::TUTORIAL_SwipeAnimation2, 0.15f);
    }
    if (!IsLocked) FollowFinger();
}

// The player let go of it without a throw.
void AnimalFetchBallCursor::FallBack() {
    engine::Move(BallObject, _startingLocation, 0.4f).With(Ease::OutBounce);
    auto controller = AnimalInteractController::instance();
    auto hint =
        MenuManager->PushMenu(GameConst::TUTORIAL_SwipeAnimation2, true, Ref<SceneObject>(controller->Object()));
    if (hint) CGUtil::SetActive(hint->Child("TooSlow"), true);
}

void AnimalFetchBallCursor::FollowFinger() {
    constexpr Vector3 belowFinger(0, -0.5f, 0);
    auto input = InputController::instance();
    auto place = input ? AnimalInteractUtil::CanvasPlaceOf(input->GetTouchPosition(false)) : std::nullopt;
    if (!place) return;
    BallObject->SetPosition(*place + belowFinger);
    // Speed is the finger's rise since the last frame. 0.4 units in a 60th of a second make 24 a
    // second, more than the 22.5 of ThrowingSpeed, so the ball flies. The first frame of a stroke
    // has no height before it and can't throw.
    auto before = std::exchange(_previousHeight, place->y);
    float seconds = engine::Time->FrameTime();
    if (before && seconds > 0 && (place->y - *before) / seconds > ThrowingSpeed) TriggerThrow();
}

void AnimalFetchBallCursor::TriggerThrow() {
    constexpr float way = 12.5f, seconds = 0.3f;
    if (IsAnimating || !BallObject) return;
    // Locked, the ball no longer follows the finger, which would fight the tween. Locking stops
    // the sparkles too, so they are started again for the flight.
    Lock();
    ToggleSparkles(true);
    IsAnimating = true;
    _previousHeight.reset();
    engine::MoveY(BallObject, BallObject->Position().y + way, seconds).Then(this, [this] {
        ToggleSparkles(false);
        BallObject->SetActive(false);
        // Cleared before the controller hears of the throw, so that it finds the ball free for the
        // next one.
        IsAnimating = false;
        if (auto controller = AnimalInteractController::instance()) controller->BallToyActivated();
    });
}
