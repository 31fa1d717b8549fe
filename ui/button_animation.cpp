/*
 * Runs a button's intro, idle movement, press, release and outro as tweens on its own object. All
 * of them start from or return to one resting scale, _currentScale, and their handles are kept in
 * _moves so that one phase can cancel another. An intro ends in StartIdle; the idle movements
 * either repeat by themselves or call PlayIdleAnimation again after a pause. A press stops all
 * this, and the release springs back and then takes the idle movement up again.
 */
#include "ui/button_animation.h"
#include "core/constants/sfx_names.h"
#include "core/log/log.h"
#include "core/util/objects.h"
#include "engine/ui/control.h"
#include "services/sound_manager.h"

static const Register<ButtonAnimation> registered("ButtonAnimation");

void ButtonAnimation::Describe(Fields& fields) {
    ENGINE_FIELDS(PlaySoundOnPress, PlaySoundOverride, PressedScaling, NormalSprite, PressedSprite, HasIntroAnimation,
                  IntroAnimType, DelayUntilIntro, HasIdleAnimation, IdleAnimType, DelayUntilIdle, DelayBetweenAnim,
                  IdleDistance, MoveIdleTime, RandomizeDelay, HasIdleCutoff, IdleCutoffTime, ResetScaleOnEnable,
                  PointerEventsEnabled);
    // Described by hand, since the name outside lacks the underscore of the member.
    fields("RotateAxisY", _rotateAxisY);
    fields("PlayIntroAnimation", &ButtonAnimation::PlayIntroAnimation);
    fields("PlayIdleAnimation", &ButtonAnimation::PlayIdleAnimation);
    fields("PlayOutroAnimation", &ButtonAnimation::PlayOutroAnimation);
    fields("StopAnimation", &ButtonAnimation::StopAnimation);
    fields("UpdateHasIdle", &ButtonAnimation::UpdateHasIdle);
}

void ButtonAnimation::OnEnabled() {
    if (ResetScaleOnEnable) Object().SetLocalScale(1);
    // The resting scale is read from the object at the first showing and written back at later
    // ones, so that a size left over from elsewhere doesn't become the resting one. The place
    // below is read anew at each showing.
    if (std::exchange(_scaleSet, true))
        Object().SetLocalScale(_currentScale);
    else
        _currentScale = Object().LocalScale();
    _currentLocalPos = Object().LocalPosition();
    _button = Object().Find<engine::Control>();
    if (HasIntroAnimation) {
        // At scale 0 it stays unseen during the delay, and the intro grows it from there.
        Object().SetLocalScale(0);
        if (DelayUntilIntro <= 0) return PlayIntroAnimation();
        return CallIn(DelayUntilIntro, &ButtonAnimation::PlayIntroAnimation);
    }
    if (!HasIdleAnimation) return;
    // The draw replaces its own upper bound: if 2 gives 1.2, the next showing draws between 0.5
    // and 1.2.
    if (RandomizeDelay) DelayBetweenAnim = engine::Chance->Range(0.5f, DelayBetweenAnim);
    StartIdle();
}

void ButtonAnimation::OnDisabled() {
    // Its movements begin anew when it is shown, and two at once would never end. What is hidden below the finger never
    // hears that it was let go.
    StopAnimation();
    if (_isPressed) ShowPressed(false);
}
void ButtonAnimation::OnDestroyed() { StopAnimation(); }

// ---------------------------------------------------------------------- Movements

Tween& ButtonAnimation::Moves(Tween tween) {
    // The slots are used in a ring, so a fifth movement takes the slot of the first, and
    // CancelMoves can't reach the first any more. Whoever starts new movements must have let the
    // old ones end or cancelled them.
    auto& place = _moves[_nextMove++ % _moves.size()];
    place = tween;
    return place;
}
Tween& ButtonAnimation::Resize(Vector3 to, float seconds, Ease ease) {
    return Moves(engine::Scale(&Object(), to, seconds).With(ease));
}
void ButtonAnimation::CancelMoves() {
    for (auto& move : _moves) move.Cancel();
}

void ButtonAnimation::StopAnimation() {
    Object().SetLocalScale(_currentScale);
    // It may still have been turning into its place.
    if (HasIntroAnimation && IntroAnimType == IntroAnimationType::RotateAndScale) Object().SetLocalAngles({});
    // Angles and place are put back only for the kinds that change them. With Pulse, say, a
    // position set from elsewhere stays.
    switch (IdleAnimType) {
    case IdleAnimationType::RotateAround:
    case IdleAnimationType::RotateLoop:
    case IdleAnimationType::RotateLoopY: Object().SetLocalAngles({}); break;
    case IdleAnimationType::MoveUp:
    case IdleAnimationType::MoveDown:
    case IdleAnimationType::MoveLeft:
    case IdleAnimationType::MoveRight: Object().SetLocalPosition(_currentLocalPos); break;
    default: break;
    }
    CancelMoves();
    // Calls that still wait must go as well, or a movement would begin on a button that is hidden
    // or held down. The call to SetCutoff isn't among them, so StopAnimation doesn't cancel that
    // clock.
    CancelCalls(&ButtonAnimation::PlayIdleAnimation);
    CancelCalls(&ButtonAnimation::PlayIntroAnimation);
}

void ButtonAnimation::PlayIntroAnimation() {
    constexpr float turning = 0.3f, settling = 0.2f;
    auto startIdle = [this] { StartIdle(); };
    switch (IntroAnimType) {
    case IntroAnimationType::RotateAndScale:
        // Turns and grows to 1.15 of its size in 0.3 seconds, then settles in 0.2. The second
        // resize is delayed by as long as the first lasts, so that the two don't write the scale
        // at once. StartIdle follows after 0.5 seconds.
        Object().SetLocalAngles({0, 0, 270});
        Moves(engine::TurnLocalZ(&Object(), 0, turning)).With(Ease::OutExpo);
        Resize(_currentScale * 1.15f, turning, Ease::OutExpo);
        Resize(_currentScale, settling, Ease::InExpo).Delay(turning).Then(this, startIdle);
        break;
    case IntroAnimationType::Scale: Resize(_currentScale, 0.35f, Ease::OutBack).Then(this, startIdle); break;
    case IntroAnimationType::QuickScale: Resize(_currentScale, 0.2f).Then(this, startIdle); break;
    default: Log::Info(this, "Button Intro animation not found.");
    }
}

void ButtonAnimation::PlayOutroAnimation() {
    // The outro ends at scale 0. StopAnimation brings the resting scale back in the same call that
    // switches the object off, so the full size isn't seen in between.
    auto leave = [this] {
        StopAnimation();
        Object().SetActive(false);
    };
    // There is no outro type of its own: the intro's type chooses how it leaves.
    switch (IntroAnimType) {
    case IntroAnimationType::RotateAndScale:
        Resize(_currentScale * 1.15f, 0.2f, Ease::InExpo);
        Resize({}, 0.3f, Ease::OutExpo).Delay(0.2f).Then(this, leave);
        break;
    case IntroAnimationType::Scale: Resize({}, 0.35f, Ease::OutBack).Then(this, leave); break;
    case IntroAnimationType::QuickScale: Resize({}, 0.2f).Then(this, leave); break;
    default: Log::Info(this, "Button Intro animation not found.");
    }
}

// ---------------------------------------------------------------------- While it waits

void ButtonAnimation::StartIdle() {
    // Intros end here whether or not an idle movement is wanted, so the flag is checked here.
    if (!HasIdleAnimation) return;
    if (DelayUntilIdle <= 0) return PlayIdleAnimation();
    CallIn(DelayUntilIdle, &ButtonAnimation::PlayIdleAnimation);
}

void ButtonAnimation::UpdateHasIdle(bool hasIdle) {
    HasIdleAnimation = hasIdle;
    if (!hasIdle) return StopAnimation();
    // One that moves already goes on with it, and a hidden one begins once it is shown.
    if (!Object().ActiveInTree() || std::ranges::any_of(_moves, &Tween::Alive)) return;
    // Between two movements nothing is alive, but the next call may be waiting. Left alone, it
    // would start a second chain beside the one begun here.
    CancelCalls(&ButtonAnimation::PlayIdleAnimation);
    PlayIdleAnimation();
}

void ButtonAnimation::PlayIdleAnimation() {
    if (HasIdleCutoff) {
        // The clock starts with the first idle movement and isn't started again by later showings.
        // A movement under way may finish: Punch takes 1.1 seconds and pauses for 1, so with a
        // cutoff of 3 it begins at 0 and 2.1, ends at 3.2, and is refused at 4.2.
        if (!std::exchange(_cutoffCheckStarted, true)) CallIn(IdleCutoffTime, &ButtonAnimation::SetCutoff);
        if (_stopThroughCutoff) return;
    }
    constexpr Vector3 forward(0, 0, 1), up(0, 1, 0);
    switch (IdleAnimType) {
    case IdleAnimationType::StretchAndSqueeze: return StretchAndSqueeze(0.15f, 0.2f, 1, Ease::OutElastic);
    case IdleAnimationType::StretchSqueezeLoop: return StretchAndSqueeze(0.1f, 0.1f, 0.2f, Ease::OutQuad);
    case IdleAnimationType::Punch:
        Resize(_currentScale * 1.05f, 0.1f);
        Resize(_currentScale, 1, Ease::OutElastic).Delay(0.1f).Then(this, [this] { RepeatIdle(); });
        return;
    case IdleAnimationType::Pulse: return PulseTo(0.95f, 0.5f);
    case IdleAnimationType::PulseHarder: return PulseTo(0.9f, 0.25f);
    case IdleAnimationType::PulseHarderOut: return PulseTo(1.1f, 0.25f);
    case IdleAnimationType::RotateAround:
        Moves(engine::TurnLocal(&Object(), {0, 90, 0}, 0.2f));
        Moves(engine::TurnLocal(&Object(), {}, 0.5f)).Delay(0.2f).With(Ease::OutExpo).Then(this, [this] {
            RepeatIdle();
        });
        return;
    case IdleAnimationType::RotateLoop:
        Moves(engine::TurnAroundLocal(&Object(), _rotateAxisY ? up : forward, 360, 7)).Repeat(-1);
        return;
    case IdleAnimationType::RotateLoopY: Moves(engine::TurnAroundLocal(&Object(), up, 360, 10)).Repeat(-1); return;
    case IdleAnimationType::MoveUp: return Sway({0, 1, 0});
    case IdleAnimationType::MoveDown: return Sway({0, -1, 0});
    case IdleAnimationType::MoveLeft: return Sway({-1, 0, 0});
    case IdleAnimationType::MoveRight: return Sway({1, 0, 0});
    default: Log::Info(this, "Button Idle animation not found.");
    }
}

// Wider and lower, then back.
void ButtonAnimation::StretchAndSqueeze(float stretch, float squeezing, float resting, Ease ease) {
    auto* button = &Object();
    // The stretch is added to the scale, not multiplied with it: at scale 1, a stretch of 0.15
    // leads to 1.15 wide and 0.9 high. The four tweens fill every slot of _moves.
    Moves(engine::ScaleX(button, _currentScale.x + stretch, squeezing)).With(Ease::OutExpo);
    Moves(engine::ScaleX(button, _currentScale.x, resting)).Delay(squeezing).With(ease);
    Moves(engine::ScaleY(button, _currentScale.y - 0.1f, squeezing)).With(Ease::OutExpo);
    // Both ways back end together, so only this one carries on; a second follower would double the
    // chain. The loop goes on at once, the other kind after DelayBetweenAnim.
    Moves(engine::ScaleY(button, _currentScale.y, resting)).Delay(squeezing).With(ease).Then(this, [this] {
        if (IdleAnimType == IdleAnimationType::StretchSqueezeLoop)
            PlayIdleAnimation();
        else
            RepeatIdle();
    });
}
void ButtonAnimation::PulseTo(float share, float seconds) {
    // Repeats by itself, so it needs one slot and no RepeatIdle. A share of 0.95 takes a resting
    // scale of 2 down to 1.9.
    Resize(_currentScale * share, seconds, Ease::InOutQuad).PingPong(-1);
}
void ButtonAnimation::Sway(Vector3 way) {
    // Reckoned from the resting place, so that starting again doesn't add up: from y 20, MoveDown
    // with a distance of 5 goes to 15 each time. Only the axis in use is moved.
    Vector3 to = _currentLocalPos + way * IdleDistance;
    auto sway = way.x != 0 ? engine::MoveLocalX(&Object(), to.x, MoveIdleTime)
                           : engine::MoveLocalY(&Object(), to.y, MoveIdleTime);
    Moves(sway).With(Ease::InOutQuad).PingPong(-1);
}

// ---------------------------------------------------------------------- Under the finger

void ButtonAnimation::ShowPressed(bool isPressed) {
    // Kept even without sprites, since OnDisabled and SpringBack ask for it.
    _isPressed = isPressed;
    if (!NormalSprite || !PressedSprite) return;
    PressedSprite->SetActive(isPressed);
    NormalSprite->SetActive(!isPressed);
}

void ButtonAnimation::OnPointerDown(const engine::PointerEvent&) {
    if (!PointerEventsEnabled) return;
    // Each press may be answered once: of OnPointerUp and OnPointerLeave, the first to reach
    // SpringBack sets this again, and the other then does nothing.
    _exitPlayed = false;
    if (_button && !_button->Interactable()) return;
    if (PlaySoundOnPress) SoundManager::PlaySFX(PlaySoundOverride.empty() ? SFXNames::BUTTON_PRESS : PlaySoundOverride);
    // Without this an idle tween would go on writing the scale against the press.
    StopAnimation();
    Resize(_currentScale * PressedScaling, 0.25f, Ease::OutExpo);
    ShowPressed(true);
}

void ButtonAnimation::OnPointerUp(const engine::PointerEvent&) { SpringBack(0.11f, 0.2f); }
void ButtonAnimation::OnPointerLeave(const engine::PointerEvent&) {
    if (HasIdleAnimation) SpringBack(0.125f, 0.25f);
}

void ButtonAnimation::SpringBack(float leg, float last) {
    if (!PointerEventsEnabled || std::exchange(_exitPlayed, true)) return;
    if (_button && !_button->Interactable()) {
        if (!_isPressed) return;
        // It was switched off below the finger, and must not stay as it was pressed.
        StopAnimation();
        return ShowPressed(false);
    }
    // Not StopAnimation, which would jump to the resting scale: the spring starts from the size
    // the press has reached.
    CancelMoves();
    CancelCalls(&ButtonAnimation::PlayIdleAnimation);
    const Vector3& rest = _currentScale;
    bool mayGrow = PressedScaling > 1;
    // With a resting scale of 1 and a leg of 0.11, it is 1.1 wide after 0.11 seconds, 0.9 wide and
    // 1.1 high after 0.22, and at rest after 0.42. Otherwise it goes straight to rest, without a
    // delay.
    if (mayGrow) {
        Resize({1.1f * rest.x, rest.y, 1}, leg, Ease::OutQuad);
        Resize({0.9f * rest.x, 1.1f * rest.y, 1}, leg, Ease::OutQuad).Delay(leg);
    }
    Resize(rest, last, Ease::OutBack).Delay(mayGrow ? 2 * leg : 0).Then(this, [this] {
        // The press or the lines above cut the idle chain, so it has to be started again here.
        // With DelayUntilIdle at 0 it waits one second.
        if (HasIdleAnimation) CallIn(DelayUntilIdle + 1, &ButtonAnimation::PlayIdleAnimation);
    });
    ShowPressed(false);
}
