/*
 * Sets up the camera rig and works out its pose. Init spawns the rig unless one is still there,
 * and derives the zoom line from the world's start rotation; zooming and looking depend on that
 * line and on the current bounds. Teleports set target and pose together, while
 * UpdateCameraPosition lets the pose trail the target and writes it to the scene object. Shutdown
 * clears the rig, so that the next Init spawns a new one.
 */
#include "ui/camera_manager.h"
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "app/config/world/world_config.h"
#include "app/config/world/world_data.h"
#include "core/constants/layers.h"
#include "core/log/log.h"
#include "core/util/spawn.h"
#include "engine/render/screen.h"
#include "services/input_controller.h"
#include "ui/camera/world_camera_refs.h"

using engine::Quaternion, engine::Vector2, engine::Vector3;

static constexpr Vector3 forward(0, 0, 1);

// ---- The rig

void CameraService::Init() {
    auto data = GameManager->WorldEntry().DataRef;
    if (!data) return Log::Error("CameraManager", "WorldData not set.");
    if (!_cameraObject) {
        if (auto refs = CGUtil::Spawn<WorldCameraRefs>("Prefabs/WorldCamera")) {
            refs->Object().SetName("WorldCamera");
            _cameraRoot = refs->Object();
            _cameraObject = refs->WorldCameraObject;
            _camera = refs->WorldCamera;
            _uiCamera = refs->UICamera;
            _controllableCamera = refs->ControllableCamera;
            if (_controllableCamera) _controllableCamera->SetActive(false);
            _worldCameraBounds = refs->WorldBounds;
            _tiltCamera = refs->TiltCamera;
            engine::Screen->SizeChanged.Register(refs, [this] { UpdateFOV(); });
        }
    }
    if (_camera) {
        using namespace GameConst;
        _camera->Mask = engine::MaskOf({UL_WORLD, UL_WORLD_CHARACTER, UL_WORLD_ONLY});
        if (_uiCamera) _camera->Mask |= engine::MaskOf({UL_GATE, UL_GATE2});
    }
    // What the player touches on the map lies below the camera.
    *SSInputController::RayAt = [](Vector2 place) -> std::optional<engine::Ray> {
        return CameraManager->ScreenToRay(place);
    };
    UpdateCameraBounds();
    // What still moves the camera belongs to the world before.
    while (IsTweening()) CancelMove();
    _onTrack = true;
    Lock(false);
    UpdateFOV();

    // This must come first: the zoom line takes its direction from the start rotation, and
    // GetZoomPosition starts from the pose set here. The second teleport then goes to the middle
    // of that line.
    TeleportTo(data->CameraStartPosition, engine::FromAngles(data->CameraStartRotation));
    _cameraZoomVector = _camPosition.rot * forward;
    _cameraTiltVector = engine::AngleAxis(data->ZoomTiltAmount, {1, 0, 0}) * _cameraZoomVector;
    Vector3 start = GetZoomPosition(0.5f);
    TeleportTo(start, GetCameraRotation(start.y));
    UpdateCameraPosition();
    _trackPos = _camPosition;
    CameraEffects->Init();
}

void CameraService::Shutdown() {
    if (!_cameraObject) return;
    engine::CancelTweens(_cameraObject);
    engine::Destroy(_cameraObject);
    engine::Destroy(_cameraRoot);
    _cameraObject = _cameraRoot = nullptr;
    _moveCompleteCB = {};
    _tweening = false;
}

void CameraService::UpdateCameraBounds(int chapter) {
    if (!GameManager->CurrentWorld) return;
    if (chapter == -1) chapter = ChapterOfLand();
    _currentBounds = GetBounds(GameManager->ClampChapter(chapter));
    if (!_currentBounds)
        return Log::Warning("CameraManager", "Bounds not found for chapter " + std::to_string(chapter));
    // From there every way out meets an edge.
    _previousPosition = _currentBounds->GetCenter();
}

// Searches downwards and stops at the first bounds that exist at or below the chapter. With
// entries at 0, 2 and 5, chapter 3 switches 5 off, switches 2 on and returns it; 0 is left
// untouched.
engine::Ref<WorldCameraBounds> CameraService::GetBounds(int chapter) {
    for (int i = int(_worldCameraBounds.size()) - 1; i >= 0; i--) {
        auto& bounds = _worldCameraBounds[std::size_t(i)];
        if (!bounds) continue;
        bounds->Object().SetActive(i <= chapter);
        if (i <= chapter) return bounds;
    }
    return {};
}

// ---- Its pose

void CameraService::TeleportTo(Vector3 position, Quaternion rotation) {
    _destPosition = {position, rotation};
    _camPosition = _destPosition;
}
void CameraService::TeleportTo(Vector3 position) { TeleportTo(position, _destPosition.rot); }

void CameraService::UpdateCameraPosition() {
    if (!_cameraObject || !GameManager->CurrentWorld) return;
    Vector3 target = _destPosition.pos;
    float ground = HeightOfLand(target);
    // Backs up along the zoom line instead of rising straight. With a direction of (0, -0.8, 0.6),
    // a target at height 2 and land at 4, the factor is 2 / -0.8 = -2.5, which adds (0, 2, -1.5).
    // Only the local copy changes, so the camera can sink again past the hill.
    if (target.y < ground && _cameraZoomVector.y != 0)
        target += _cameraZoomVector * ((ground - target.y) / _cameraZoomVector.y);
    constexpr float seconds = 0.75f;
    _speed = std::min(_speed + engine::Time->FrameTime() / seconds, 1.f);
    Vector3 next = SmoothTo(target, target - _camPosition.pos);
    _camPosition.pos = engine::Lerp(_camPosition.pos, next, _speed);
    _camPosition.rot = GetCameraRotation(_camPosition.pos.y);
    _cameraObject->SetPosition(_camPosition.pos);
    _cameraObject->SetLocalRotation(_camPosition.rot);
}

void CameraService::UpdateToCamPosition() {
    if (!_cameraObject || !GameManager->CurrentWorld) return;
    _cameraObject->SetPosition(_camPosition.pos);
    _cameraObject->SetRotation(_camPosition.rot);
}

Vector3 CameraService::SmoothTo(Vector3 position, Vector3 delta) const {
    if (!_cameraObject) return {};
    // The clamped share is what remains of the delta. A SmoothPower of 50 gives 0.8, so a pose 10
    // behind its target would be 8 behind after the step; at a _speed of 0.5 it is 9.
    return position - delta * std::clamp(GameConfig::instance().Cam->SmoothPower * 0.016f, 0.f, 1.f);
}

// ---- The line on which it zooms

float CameraService::ShareOfHeight(float height) const {
    if (!_currentBounds) return 0;
    float lowest = _currentBounds->minHeight, range = _currentBounds->maxHeight - lowest;
    return range > 0 ? std::clamp((height - lowest) / range, 0.f, 1.f) : 0;
}

Vector3 CameraService::GetZoomFloor() const {
    if (!_cameraObject) return {};
    Vector3 position = _camPosition.pos;
    if (!_currentBounds || position.y <= _currentBounds->minHeight || _cameraZoomVector.y == 0) return position;
    return position + _cameraZoomVector * ((position.y - _currentBounds->minHeight) / -_cameraZoomVector.y);
}

Vector3 CameraService::GetZoomPosition(float level) const {
    if (!_currentBounds) return {};
    float height = std::clamp(level, 0.f, 1.f) * (_currentBounds->maxHeight - _currentBounds->minHeight);
    // Climbs back from the floor: with bounds from 4 to 24, level 0.5 ends 10 higher, at 14.
    return GetZoomFloor() - _cameraZoomVector * (height / -_cameraZoomVector.y);
}

float CameraService::GetCurrentZoomLevel() const { return ShareOfHeight(_camPosition.pos.y); }

// It looks up in the lower two thirds of the way, most of it close to the land.
Quaternion CameraService::GetCameraRotation(float height) const {
    if (height <= 0) return _camPosition.rot;
    if (!_currentBounds) return {};
    // At a third of the range this is 0.5, so the turn is 1 - 0.125 = 0.875 done. From two thirds
    // upwards it is 0, and the camera looks along the zoom line.
    float left = 1 - std::min(ShareOfHeight(height) * 1.5f, 1.f);
    return engine::Slerp(engine::LookRotation(_cameraTiltVector), engine::LookRotation(_cameraZoomVector),
                         1 - left * left * left);
}

Vector3 CameraService::GetAimedCameraPosition(Vector3 aim, float height) const {
    if (height == 0) height = _camPosition.pos.y;
    Vector3 ahead = GetCameraRotation(height) * forward;
    // Steps back from the aim against the view. Looking along (0, -0.8, 0.6), a height of 8 takes
    // 10 lengths and ends at the aim plus (0, 8, -6).
    return ahead.y == 0 ? aim : aim - ahead * (height / -ahead.y);
}
