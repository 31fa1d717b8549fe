/*
 * Works out how much the world's camera sees, which camera serves a game state, and what lies
 * below a point of the screen. The configured field of view is horizontal while the camera takes a
 * vertical one, so it is converted by the aspect first. A camera lent for a state stands in for
 * the world's own until it is taken back. Rays through the screen are followed down to height
 * zero, which counts as the ground.
 */
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "core/util/board_cameras.h"
#include "effects/camera_shake.h"
#include "engine/platform/device.h"
#include "engine/render/screen.h"
#include "engine/render/tweens.h"
#include "ui/camera_manager.h"

using engine::Ease, engine::Ref, engine::Screen, engine::Vector2, engine::Vector3;

// ---- How much it sees

static constexpr float toRadians = engine::Pi / 180;

// Half the angle is turned into a length, divided by the aspect and turned back: 90 degrees at
// 16:9 gives tan 45 = 1, then 0.5625, and so about 58.7 degrees.
float CameraService::MayaToKivoFOV(float aspect, float horizontal) {
    if (std::abs(aspect - 1) <= std::numeric_limits<float>::epsilon()) return horizontal;
    return 2 * std::atan(std::tan(horizontal * toRadians / 2) / aspect) / toRadians;
}

float CameraService::VerticalFOV(float horizontal) const {
    // On a wider screen the vertical angle stays that of 16:9, so the picture gains at the sides
    // and loses nothing above and below.
    constexpr float longest = 16 / 9.f;
    return MayaToKivoFOV(_camera ? std::min(_camera->Aspect(), longest) : longest, horizontal);
}

void CameraService::UpdateFOV(float seconds, Ease ease) {
    if (!_camera) return;
    float wanted = VerticalFOV(GameConfig::instance().Cam->FOVLandscape);
    if (seconds == 0) return SetFOV(wanted);
    engine::Zoom(_camera, wanted, seconds).With(ease);
}
void CameraService::AnimateFOV(float vertical, float seconds) {
    if (seconds == 0) return SetFOV(vertical);
    engine::Zoom(_camera, vertical, seconds).With(Ease::InOutExpo);
}
void CameraService::SetFOV(float vertical) {
    if (_camera) _camera->FieldOfView = vertical;
}
float CameraService::GetFOV() const { return _camera ? _camera->FieldOfView : 0; }
// The way back from the vertical angle, with the screen's full aspect and no limit. A vertical
// 58.7 degrees on a 2:1 screen gives about 96.7, more than the 90 it came from.
float CameraService::GetHorizontalFOV() const {
    float aspect = float(Screen->Width()) / float(Screen->Height());
    return 2 * std::atan(aspect * std::tan(GetFOV() * toRadians / 2)) / toRadians;
}
float CameraService::GetFarClip() const { return _camera ? _camera->Far : 0; }

void CameraService::SetCameraMasks(std::span<const int> layers) {
    if (!_camera || layers.empty()) return;
    // Built anew from the list, one bit a layer: layers 0 and 3 give 1 + 8 = 9. An empty list has
    // left the old mask alone.
    _camera->Mask = 0;
    for (int layer : layers) _camera->Mask |= engine::LayerMask(1) << layer;
}

// ---- The cameras

Ref<CameraShake> CameraService::GetCameraShake() const {
    return _camera ? _camera->Object().Find<CameraShake>() : nullptr;
}

// A level brings its own.
Ref<engine::Camera> CameraService::GetUICamera() const {
    if (auto* camera = BoardCameras::UI()) return camera;
    return _uiCamera ? _uiCamera : _camera;
}

void CameraService::LendCamera(GameState state, ViewCamera camera) {
    // Keeps one entry for a state, so CameraFor, which takes the first it finds, gets the latest
    // camera lent.
    TakeBackCamera(state);
    _lentCameras.emplace_back(state, camera);
}
void CameraService::TakeBackCamera(GameState state) {
    std::erase_if(_lentCameras, [&](auto& lent) { return lent.first == state; });
}

Ref<engine::Camera> CameraService::CameraFor(GameState state) const {
    auto lent = std::ranges::find(_lentCameras, state, [](auto& each) { return each.first; });
    return lent == _lentCameras.end() ? _camera : lent->second;
}
Ref<engine::Camera> CameraService::GetActiveCamera() const { return CameraFor(GameState::CUTSCENE); }

// ---- What lies below a point

engine::Ray CameraService::ScreenToRay(Vector2 place) const {
    auto camera = CameraFor(GameManager->State());
    return camera ? camera->ViewportToRay(place) : engine::Ray();
}

Vector3 CameraService::ScreenToGround(Vector2 pixel) const {
    if (!_camera) return {};
    engine::Ray ray = _camera->ScreenToRay(pixel);
    // From height 30 with a direction of -0.6 the ground is 50 units along the ray. A ray that
    // runs level or upward does not come down, and gives the zero point.
    return ray.direction.y < 0 ? ray.At(ray.origin.y / -ray.direction.y) : Vector3();
}

float CameraService::GetScreenAspect() {
    float width = float(Screen->Width()), height = float(Screen->Height());
    // The shorter side over the longer, so it is at most 1 and the same in both orientations: 1080
    // / 1920 = 0.5625.
    return std::min(width, height) / std::max(width, height);
}
Vector2 CameraService::GetDPI() {
    float density = engine::Device->ScreenDensity;
    return density > 0 ? Vector2(density * GetScreenAspect(), density) : Vector2(160, 160);
}
