/*
 * Turns the tilt of the device into a small shift of this object, then aims it again at the land
 * its parent looks at. The wanted shift is averaged and approached in limited steps. MoveToCenter
 * locks out these updates while its tweens bring the object back, and Unlock calibrates the device
 * anew before they go on.
 */
#include "ui/camera/tilt_camera.h"
#include "app/game/game_manager.h"
#include "app/player/player_settings.h"
#include "services/input_controller.h"
#include "ui/camera_manager.h"
#include <numeric>

static const Register<TiltCamera> registered("TiltCamera");

void TiltCamera::Describe(Fields& fields) { ENGINE_FIELDS(SmoothingEnabled, SmoothSpeed, AveragePoolSize); }
// Whoever reads the setting hands it to the input controller, too.
void TiltCamera::OnCreated() { PlayerState::UseTilt(); }

void TiltCamera::OnUpdate() {
    // In units, when the device lies on its side.
    constexpr float strength = 5;

    // The player can switch it off in the world.
    if (!InputController::Now->UseTilt || GameManager->HasAction()) {
        // Put back once when the tilt is switched off, and left alone in the updates after that.
        if (std::exchange(_zeroed, true)) return;
        Object().SetLocalPosition({});
        Object().SetLocalRotation({});
        return;
    }
    if (_locked) return;
    Vector2 tilt = InputController::Now->FacingDelta;
    // Limits the tilt to length 1, and so the shift to 5 units.
    if (Dot(tilt, tilt) > 1) tilt = Normalized(tilt);
    Vector3 offset = tilt * strength;
    if (SmoothingEnabled) {
        Vector3 from = Object().LocalPosition(), way = Average(offset) - from;
        // At speed 30, a frame of 1/60 second and zoom level 1, this is 0.5 units, and at zoom
        // level 0.5 half of that. At level 0 the shift stays as it is.
        float step = engine::Time->UnscaledFrameTime() * SmoothSpeed * CameraManager->GetCurrentZoomLevel();
        offset = from + (Length(way) > step ? Normalized(way) * step : way);
    }
    Object().SetLocalPosition(offset);
    LookAtLand();
    _zeroed = false;
}

Vector3 TiltCamera::Average(Vector3 offset) {
    _averagePool.push_back(offset);
    if (int(_averagePool.size()) > std::max(AveragePoolSize, 1)) _averagePool.erase(_averagePool.begin());
    return std::accumulate(_averagePool.begin(), _averagePool.end(), Vector3()) / float(_averagePool.size());
}

void TiltCamera::LookAtLand() {
    auto camera = Object().Parent();
    Vector3 ahead = camera ? camera->Rotation() * Vector3(0, 0, 1) : Vector3();
    if (ahead.y >= 0) return;
    // The parent does not take part in the tilt, so its line of sight gives a steady point: from
    // height 40 with ahead.y at -0.8, 50 units along. A missing parent has already returned above,
    // as its direction is zero.
    Vector3 land = camera->Position() + ahead * (camera->Position().y / -ahead.y);
    Object().SetRotation(engine::LookRotation(land - Object().Position()));
}

void TiltCamera::MoveToCenter(float seconds) {
    Lock();
    engine::CancelTweens(&Object());
    engine::MoveLocal(&Object(), {}, seconds);
    engine::TurnLocal(&Object(), {}, seconds).Then(this, [this] { Unlock(); });
}
void TiltCamera::Lock() {
    _locked = true;
    _averagePool.clear();
}
void TiltCamera::Unlock() {
    InputController::ReCalibrate();
    _locked = false;
}
