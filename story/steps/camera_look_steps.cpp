/*
 * Three story steps change how the world is seen: the field of view, a shake and the colour
 * saturation. Script commands hand their arguments to a step through Tell. The field of view is
 * set within OnEnter and the step ends there, while the shake and the fade stay entered until a
 * timed callback calls ExitState.
 */
#include "story/steps/camera_look_steps.h"
#include "app/player/player_world.h"
#include "core/constants/shader_values.h"
#include "effects/camera_shake.h"
#include "engine/render/material.h"
#include "ui/camera_manager.h"
#include "ui/steps/story_command.h"

static const Register<ActionCameraFOV> cameraFOV("ActionCameraFOV");
static const Register<ActionCameraShake> cameraShake("ActionCameraShake");
static const Register<ActionCameraSaturation> cameraSaturation("ActionCameraSaturation");

// Arguments count from 1, so Float(1) is the duration and Float(2) the intensity.
static const StoryCommand shake("camera_shake", "Shake the camera", {"Duration,Float", "Intensity,Float"},
                                [](const StoryLine& line) { Tell<ActionCameraShake>(line.Float(1), line.Float(2)); });
static const StoryCommand saturation("camera_saturation", "", {}, [](const StoryLine& line) {
    Tell<ActionCameraSaturation>(line.Float(1), line.Float(2));
});

// Both act at once. Scripts may name a duration all the same.
static const StoryCommand setFov("set_fov", "Set FOV for camera", {"Field of View,Float", "Duration,Float"},
                                 [](const StoryLine& line) { Tell<ActionCameraFOV>(line.Float(1)); });
static const StoryCommand defaultFov("default_fov", "Set camera back to default FOV", {"Duration,Float"},
                                     [](const StoryLine&) { Tell<ActionCameraFOV>(); });

void ActionCameraFOV::OnEnter() {
    // An empty _fov is what default_fov sends. The angle is optional so that no number has to
    // stand for "default".
    if (_fov)
        CameraManager->SetFOV(CameraManager->VerticalFOV(*_fov));
    else
        CameraManager->UpdateFOV();
    ExitState();
}

void ActionCameraShake::OnEnter() {
    auto shake = CameraManager->GetCameraShake();
    if (!shake) return ExitState();
    constexpr float threshold = 0.5f, tumble = 0.1f, frequency = 30;
    shake->ShakeContinuously(_shakeIntensity, threshold, tumble, threshold, frequency, 0);
    // It ends with its time even when the story doesn't wait any more.
    _end = engine::After(Nobody, _duration, [shake, step = Ref<ActionCameraShake>(this)] {
        // The two are checked apart, so the shake still stops when the step has gone before its
        // time is up.
        if (shake) shake->StopShake(0, 0);
        if (step) step->ExitState();
    });
}

void ActionCameraShake::OnSkipped(bool didEnter) {
    // A step that never entered has neither shake nor timer, and ActionSkippable::OnWillEnter
    // exits it after this call.
    if (!didEnter) return;
    // It would end the shake of the next story.
    _end.Cancel();
    if (auto shake = CameraManager->GetCameraShake()) shake->StopShake(0, 0);
    ExitState();
}

void ActionCameraSaturation::OnEnter() {
    using GameConst::SG_FLOAT_WORLD_SATURATION;
    auto show = [](float value) { engine::GlobalValues->SetFloat(SG_FLOAT_WORLD_SATURATION, value); };
    // The fade starts from the value in force now, so a fade that follows another goes on from
    // there without a jump.
    engine::Schedule->Value(this, engine::GlobalValues->Float(SG_FLOAT_WORLD_SATURATION), _amount, _duration, show)
        .Then(this, [this] {
            PlayerState::SetWorldSaturation(_amount);
            ExitState();
        });
}
// The fade's end callback uses this step, so it must not outlive it.
void ActionCameraSaturation::OnExit() { engine::Schedule->CancelAll(this); }
