#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "app/game/world_touch.h"
#include "core/engine.h"
#include "services/input_controller.h"
#include "services/service_manager.h"
#include "ui/camera/world_camera_bounds.h"
#include "ui/camera_manager.h"

using engine::Quaternion, engine::Vector2, engine::Vector3;

static constexpr float epsilon = std::numeric_limits<float>::epsilon();

// ---- What others ask for

void CameraService::Lock(bool locked) {
    InputController::ClearPastInput();
    _moveLocked = locked;
    // What locks it shows something else.
    if (locked && !_followTutorial) _followObject = nullptr;
}
void CameraService::Follow(Object object, bool isTutorial) {
    _followObject = object;
    _followTutorial = isTutorial;
    if (object) _speed = 0;
}
void CameraService::SetZoomLevel(float level) {
    _zoomLevel = std::clamp(level, 0.f, 1.f);
    _requestZoomAdjust = true;
    _speed = 0;
}
// From where the fingers have left it.
void CameraService::ToggleZoomLevel() { SetZoomLevel(GetCurrentZoomLevel() < 0.5f ? 1.f : 0.f); }

// ---- What the player's fingers do

// How long a drag glides on, in seconds: a quick one the full time.
static float DampTime(float drag) {
    return std::clamp(drag * 50 - drag * drag * 200, 0.f, GameConfig::instance().Cam->DampingTime);
}

// A point on the land that the camera looks at from a place, if it looks as steeply as the overview does.
static constexpr float lookAhead = 0.833f;
static Vector2 FocusBelow(Vector3 position) { return {position.x, position.z - lookAhead * position.y}; }

void CameraService::UpdateMovement() {
    if (_followObject) return StayOverFollowed();
    if (!_cameraObject || _moveLocked || _tweening || GameManager->State() != GameState::WORLD) return;
    if (!ServiceManager::WorldTouch().IsInteractive() && !_requestZoomAdjust) return;

    Vector3 position = Scrolled(ReadDrag());
    if (!_currentBounds) return;
    Vector3 way = ZoomWay(position);
    float zoom = InputController::Now->ZoomDelta * GameConfig::instance().Cam->ZoomSpeed;
    position = std::exchange(_requestZoomAdjust, false) ? GetZoomPosition(_zoomLevel) : position - way * zoom;
    // A wrong request, or a world without room to zoom, leads nowhere.
    if (!std::isfinite(position.x + position.y + position.z)) return;
    KeepInBounds(position);
    float height = std::min(std::max(position.y, _currentBounds->minHeight), _currentBounds->maxHeight);
    if (way.y != 0) position += way * ((height - position.y) / way.y);
    _destPosition.pos = position;
    UpdateCameraPosition();
}

void CameraService::StayOverFollowed() {
    bool isTouched = InputController::Now->TouchCount > 0 && !InputController::UserTouchingUI();
    if (isTouched || std::abs(InputController::Now->ZoomDelta) > epsilon) {
        if (!_followTutorial) _followObject = nullptr;
        return;
    }
    if (!_currentBounds) return;
    // So an animal is in the middle of the picture from its feet to its hat.
    constexpr float behind = 15;
    Vector3 place = _followObject->Position();
    _destPosition.pos = {place.x, _currentBounds->minHeight, place.z + behind};
    UpdateCameraPosition();
}

// The way of the finger, or of the glide that follows, in shares of the screen.
Vector2 CameraService::ReadDrag() {
    constexpr float fastest = 0.033f;
    float frames = engine::Time->FrameTime() * 60;
    Vector2 drag = InputController::Now->MoveDelta, glide = InputController::Now->MoveAverage;
    if (Length(glide) > frames * fastest) glide = Normalized(glide) * (frames * fastest);
    float duration = DampTime(Length(glide));
    if (InputController::Now->TouchCount > 0 || Dot(drag, drag) > epsilon) {
        _deltaT = 0;
        return drag;
    }
    if (std::abs(InputController::Now->ZoomDelta) > epsilon || duration < epsilon) {
        _deltaT = 1;
        return drag;
    }
    float left = (1 - _deltaT) * (1 - _deltaT);
    _deltaT = std::min(_deltaT + engine::Time->FrameTime() * frames / duration, 1.f);
    return glide * left;
}

Vector3 CameraService::Scrolled(Vector2 drag) const {
    constexpr float lowest = 15;
    auto halfView = [](float degrees) { return std::tan(degrees * engine::Pi / 360); };
    float speed = GameConfig::instance().Cam->ScrollSpeed * std::max(_destPosition.pos.y, lowest);
    return SmoothTo(_destPosition.pos,
                    {-drag.x * speed * halfView(GetHorizontalFOV()), 0, -drag.y * speed * halfView(GetFOV())});
}

// In the overview a zoom leads to what lies below the fingers, further down along the slanted line. All of these places
// lie on the land, so the way leads down from every height.
Vector3 CameraService::ZoomWay(Vector3 position) const {
    float lowest = _currentBounds->minHeight, highest = _currentBounds->maxHeight;
    float depth = (highest - position.y) / (highest - lowest), share = (1 - depth * depth) * 1.2f - 0.2f;
    Vector3 foot = _camPosition.pos + _cameraZoomVector * (_camPosition.pos.y / -_cameraZoomVector.y);
    Vector3 aim = engine::Lerp(foot, ScreenToGround(InputController::Now->ZoomFocus), share);
    return Normalized(GetAimedCameraPosition(aim, 1) - _camPosition.pos);
}

void CameraService::KeepInBounds(Vector3& position) {
    // Far from the middle of the world nothing is left to see, less so from above.
    Vector2 middle(0, position.y), away = Vector2(position.x, position.z) - middle;
    float reach = std::max(200 - position.y * 0.25f, 1.f);
    if (Length(away) > reach) {
        Vector2 edge = middle + Normalized(away) * reach;
        position = {edge.x, position.y, edge.y};
    }

    if (_currentBounds->GetPolygon().empty()) return;
    int hits = 0;
    Vector2 focus = FocusBelow(position);
    if (auto stop = _currentBounds->BoundaryTest(focus, _previousPosition, hits)) {
        focus = *stop;
        position.x = focus.x;
        position.z = focus.y + lookAhead * position.y;
    }
    _previousPosition = focus;
    // In a corner a glide ends.
    if (hits > 1) _deltaT = 1;
}
