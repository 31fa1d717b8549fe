/*
 * Turns a task's camera settings into a delayed camera move and tells the sequence how long to
 * wait for it. CameraStep picks the target: a given camera object, or a view computed from the
 * bounds of the framed object. Both ways end in CameraDoZoom, which schedules a glide, a jump, or
 * a jump behind a black fade.
 */
#include "core/util/display.h"
#include "ui/camera_manager.h"
#include "ui/transition_manager.h"
#include "world/world_task.h"

// The result is the time to wait after the delay, which is not counted in it. A ZoomDuration of
// 1.5 and an EndDelay of 0.5 give 2; without a camera or an object to frame, just the 0.5 remains.
float WorldTask::CameraStep(const TaskCameraSettings& settings, const Ref<SceneObject>& framed, float delay) {
    float whole = settings.ZoomDuration + settings.EndDelay;
    switch (settings.CameraMode) {
    case CameraMode::None: return settings.EndDelay;
    case CameraMode::Custom:
        if (!settings.CustomCamera) return settings.EndDelay;
        CameraCustomZoomIn(settings.CustomCamera, settings.TransitionMode, settings.ZoomDuration, delay);
        return whole;
    case CameraMode::Auto:
        if (!framed) return settings.EndDelay;
        CameraFrame(CGUtil::GetObjectBounds(framed), settings, delay);
        return whole;
    }
    Log::Warning(this, "Unknow Camera Zoom Type");
    return settings.EndDelay;
}

void WorldTask::CameraFrame(const engine::Bounds& bounds, const TaskCameraSettings& settings, float delay) {
    // A negative z moves the camera back along its view, here by the diagonal of the box, so
    // larger objects are seen from further away. A box of 3 by 4 by 12 adds 13 units.
    Vector3 offset = settings.AutoCameraOffset - Vector3(0, 0, Length(bounds.size));
    CameraAutoZoomIn(bounds.center, settings.TransitionMode, settings.AutoVerticalAngle, settings.AutoHorizontalAngle,
                     offset, settings.ZoomDuration, delay);
}

float WorldTask::CameraAutoZoomIn(Vector3 targetPos, TransitionMode mode, float verticalAngle, float horizontalAngle,
                                  Vector3 cameraOffset, float duration, float delay) {
    Vector3 up = engine::FromAngles({-verticalAngle, 0, 0}) * Vector3(0, 0, 1);
    // This point lies one unit from the target and only fixes the direction of the view; the
    // offset then sets the real distance.
    Vector3 near = targetPos + engine::FromAngles({0, horizontalAngle, 0}) * up;
    // Sideways is the fixed x axis of the world, so the x offset does not turn with the horizontal
    // angle.
    Vector3 view = Normalized(targetPos - near), left(-1, 0, 0);
    Vector3 position = near + view * cameraOffset.z + Cross(view, left) * cameraOffset.y + left * cameraOffset.x;
    return CameraDoZoom(mode, position, engine::LookRotation(view), duration, delay);
}

float WorldTask::CameraCustomZoomIn(const Ref<SceneObject>& locator, TransitionMode mode, float duration, float delay) {
    return locator ? CameraDoZoom(mode, locator->Position(), locator->Rotation(), duration, delay) : 0;
}

float WorldTask::CameraDoZoom(TransitionMode mode, Vector3 position, engine::Quaternion rotation, float duration,
                              float delay) {
    // Position and rotation are captured by value because the move runs after this method has
    // returned.
    auto move = [position, rotation](float seconds) {
        CameraManager->MoveIn(position, rotation, seconds, Nobody, {}, Ease::InOutSine);
    };
    constexpr float Jump = 0.01f, Fade = 0.25f;
    switch (mode) {
    case TransitionMode::Move: After(delay, [move, duration] { move(duration); }); return duration;
    case TransitionMode::Cut: After(delay, [move] { move(Jump); }); return 0;
    case TransitionMode::FadeToBlack:
        After(delay, [move] {
            // The jump sits in the callback given to Begin, and End follows it there, so the
            // screen clears only after the camera has moved.
            auto covered = [move] {
                move(Jump);
                TransitionManager::End({}, Fade);
            };
            TransitionManager::Begin(TransitionType::FADE, Fade, covered, Color(0, 0, 0, 1));
        });
        return Fade;
    }
    Log::Warning(this, "Invalid trasnition mode type for " + Object().Name());
    return 0;
}
