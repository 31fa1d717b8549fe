#pragma once
#include "core/engine.h"
#include "engine/ui/pointer.h"
#include <array>

namespace engine {
class Control;
}

// Gives an object the feel of a button: it may pop in, draws attention while it waits, gives way under the finger and
// springs back, and leaves when it is told to. It stands beside the Button, and needs none.
//     "ButtonAnimation": {"HasIdleAnimation": false}
// Other tweens of its object and its components go on meanwhile.
class ButtonAnimation : public Component, public engine::PointerListener {
public:
    ENGINE_INNER_ENUM(IntroAnimationType, RotateAndScale, Scale, QuickScale)
    ENGINE_INNER_ENUM(IdleAnimationType, StretchAndSqueeze, Punch, Pulse, RotateAround, RotateLoop, StretchSqueezeLoop,
                      MoveUp, MoveDown, MoveLeft, MoveRight, PulseHarder, RotateLoopY, PulseHarderOut)

    void Describe(Fields& fields) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

    void PlayIntroAnimation();
    void PlayIdleAnimation();

    // Shrinks away and switches the object off.
    void PlayOutroAnimation();

    // Back to how it rests, at once.
    void StopAnimation();

    // What it returns to from now on.
    void SetCurrentScale(float scale) { _currentScale = {scale, scale, scale}; }
    void UpdateHasIdle(bool hasIdle);

    // No further idle movement begins.
    void SetCutoff() { _stopThroughCutoff = true; }

    void OnPointerDown(const engine::PointerEvent&) override;
    void OnPointerUp(const engine::PointerEvent&) override;
    void OnPointerLeave(const engine::PointerEvent&) override;

    // Without an override it is the usual one.
    bool PlaySoundOnPress = true;
    std::string PlaySoundOverride;

    // Below 1 it never grows, not even when it springs back: a row as wide as its list would be cut off.
    float PressedScaling = 1.07f;

    // With both, one shows while it is pressed and the other else.
    Ref<SceneObject> NormalSprite, PressedSprite;

    // How it comes each time it is shown, and how it leaves.
    bool HasIntroAnimation = false;
    IntroAnimationType IntroAnimType = IntroAnimationType::RotateAndScale;
    float DelayUntilIntro = 0;

    bool HasIdleAnimation = true;
    IdleAnimationType IdleAnimType = IdleAnimationType::StretchAndSqueeze;
    float DelayUntilIdle = 0, DelayBetweenAnim = 1;
    float IdleDistance = 5, MoveIdleTime = 0.5f;

    // Each time it is shown, the pause between two movements is drawn anew, up to the present one.
    bool RandomizeDelay = false;

    // The idle movement ends for good so many seconds after the first.
    bool HasIdleCutoff = false;
    float IdleCutoffTime = 0;

    // It rests at its plain size.
    bool ResetScaleOnEnable = false;

    bool PointerEventsEnabled = true;

private:
    void StartIdle();
    void RepeatIdle() { CallIn(DelayBetweenAnim, &ButtonAnimation::PlayIdleAnimation); }
    void StretchAndSqueeze(float stretch, float squeezing, float resting, Ease ease);
    void PulseTo(float share, float seconds);
    void Sway(Vector3 way);
    void SpringBack(float leg, float last);
    void ShowPressed(bool isPressed);

    // Remembers a movement, so that it can be stopped.
    Tween& Moves(Tween tween);
    Tween& Resize(Vector3 to, float seconds, Ease ease = Ease::Linear);
    void CancelMoves();

    // RotateLoop turns about the upright axis.
    bool _rotateAxisY = false;

    // How it rests.
    Vector3 _currentScale, _currentLocalPos;
    bool _scaleSet = false;

    bool _stopThroughCutoff = false, _cutoffCheckStarted = false;
    Ref<engine::Control> _button;

    // The button has given way, and whether the last press has been answered.
    bool _isPressed = false, _exitPlayed = false;

    // No movement has more parts at a time.
    std::array<Tween, 4> _moves;
    std::size_t _nextMove = 0;
};
