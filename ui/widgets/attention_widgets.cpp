/*
 * Small helpers that are set up by their fields and work on their own. Two are components: a
 * finger that keeps its rhythm with delayed calls while it is enabled, and an image that turns a
 * little each frame. The others are hooks on the states of an animator, which play a sound or set
 * a bool parameter when a state is entered or updated. Through such a parameter a controller can
 * react to how far a state has come.
 */
#include "core/engine.h"
#include "core/util/objects.h"
#include "engine/animation/animator.h"
#include "engine/animation/controller.h"
#include "engine/base/clock.h"
#include "services/sound_manager.h"

// What templates and controllers carry to draw the player's eye, or ear.

namespace {

// A finger that presses and lifts, over and over.
class FingerPointAnimation : public Component {
public:
    void Describe(Fields& fields) override {
        ENGINE_FIELDS(UpState, DownState, MoveTime, DelayRepeat);
        fields("PlayAnim", &FingerPointAnimation::PlayAnim);
        fields("ClearAnim", &FingerPointAnimation::ClearAnim);
    }
    void OnEnabled() override { PlayAnim(); }
    void OnDisabled() override { ClearAnim(); }

    void PlayAnim() {
        Show(true);
        CallIn(MoveTime, &FingerPointAnimation::Lift);
        // Calls itself again, which makes the loop. With the defaults the finger is down from 0 to
        // 2 seconds, up from 2 to 4, and then the next round begins.
        CallIn(MoveTime + DelayRepeat, &FingerPointAnimation::PlayAnim);
    }
    void ClearAnim() {
        // Without this a call still waiting would show the finger again after it was hidden.
        CancelCalls();
        if (!UpState || !DownState) return;
        UpState->SetActive(false);
        DownState->SetActive(false);
    }

    Ref<SceneObject> UpState, DownState;

    // Seconds that the finger is down, and up.
    float MoveTime = 2, DelayRepeat = 2;

private:
    void Lift() { Show(false); }
    // Switches both pictures together, so that one shows while the other is hidden.
    void Show(bool isDown) {
        if (!UpState || !DownState) return;
        DownState->SetActive(isDown);
        UpState->SetActive(!isDown);
    }
};
const Register<FingerPointAnimation> finger("FingerPointAnimation");

// Turns clockwise.
class SpinImage : public Component {
public:
    void Describe(Fields& fields) override { ENGINE_FIELDS(DegreesPerSecond); }
    void OnUpdate() override {
        // Scaled by the time of the frame, so the speed doesn't depend on the frame rate: 360
        // degrees a second at 1/60 second make 6 degrees.
        auto turn = engine::FromAngles({0, 0, -DegreesPerSecond * engine::Time->FrameTime()});
        Object().SetRotation(turn * Object().Rotation());
    }
    float DegreesPerSecond = 360;
};
const Register<SpinImage> spin("SpinImage");

// ---------------------------------------------------------------------- States of a controller

struct PlaySFXParam : engine::StateHook {
    void Describe(Fields& fields) override { ENGINE_FIELDS(SFXName, DelaySeconds); }
    void OnEntered(engine::Animator&, int) override {
        if (DelaySeconds > 0)
            SoundManager::PlaySFX(SFXName, DelaySeconds);
        else
            SoundManager::PlaySFX(SFXName);
    }
    std::string SFXName;
    float DelaySeconds = 0;
};
const Register<PlaySFXParam> playSound("PlaySFXParam");

// Tells the controller that the state is nearly over.
struct AnimEndParam : engine::StateHook {
    void Describe(Fields& fields) override { ENGINE_FIELDS(targetParameter, targetTime); }
    void OnUpdated(engine::Animator& animator, int) override {
        // Written on each update, false as well as true, so a state that is entered anew takes
        // back the true of its last run. With 0.9 it is false at 0.5 and true at 0.95.
        animator.SetBool(targetParameter, StatePosition() > targetTime);
    }
    std::string targetParameter;

    // In lengths of the state.
    float targetTime = 0.9f;
};
const Register<AnimEndParam> animEnd("AnimEndParam");

struct AnimSetOnEnterParam : engine::StateHook {
    void Describe(Fields& fields) override { ENGINE_FIELDS(targetParameter, val); }
    // Set once on entering. This hook doesn't put the old value back when the state is left.
    void OnEntered(engine::Animator& animator, int) override { animator.SetBool(targetParameter, val); }
    std::string targetParameter;
    bool val = false;
};
const Register<AnimSetOnEnterParam> animSet("AnimSetOnEnterParam");
}
