#pragma once
#include "app/game/game_manager.h"
#include "core/util/pose.h"
#include "engine/geometry/space.h"
#include "engine/render/camera.h"
#include "ui/camera_effects.h"
#include <span>

class CameraShake;
class TiltCamera;
class WorldCameraBounds;

// The camera over the world. Players drag and zoom it; stories, menus and tasks move it:
//     CameraManager->MoveIn(place, rotation, 0.5f, this, [this] { ShowTask(); });
//     ...
//     CameraManager->MoveOut(0.5f);
// Everything here may be asked without a world: moves then call back at once, questions answer none or zero.
//
// It has a target, which drags, zooms and teleports set, and a pose, which follows the target a little softer. From the
// overview it sinks along a slanted line towards the land, and looks up a little on its way.
class CameraService : public engine::Owner {
    using Vector2 = engine::Vector2;
    using Vector3 = engine::Vector3;
    using Quaternion = engine::Quaternion;
    using Ease = engine::Ease;
    using Object = engine::Ref<engine::SceneObject>;
    using ViewCamera = engine::Ref<engine::Camera>;
    using Callback = engine::Callback<void()>;

public:
    // ------------------------------------------------------------------ Moves: camera_moves.cpp
    // They last some seconds, and then call back. Who begins another meanwhile ends the present one where it is, and its
    // callback comes at once. Until the end the player can't move the camera.
    void MoveTo(Vector3 position, Quaternion rotation, float seconds, engine::OwnerRef owner = engine::Nobody,
                Callback call = {});

    // To where a point of the land is in the middle of the picture, at a zoom level.
    void MoveAbove(Vector3 aim, float zoomLevel, float seconds, engine::OwnerRef owner = engine::Nobody,
                   Callback call = {});

    // Into a close view. The first of several remembers where the camera came from.
    void MoveIn(Vector3 position, Quaternion rotation, float seconds, engine::OwnerRef owner = engine::Nobody,
                Callback call = {}, Ease ease = Ease::InOutCubic);

    // Back to there. With nothing to return from it shows the overview at once.
    void MoveOut(float seconds, engine::OwnerRef owner = engine::Nobody, Callback call = {},
                 Ease ease = Ease::InOutCubic);

    // Out of any view close to the land, to above what it shows.
    void MoveUp(float seconds, engine::OwnerRef owner = engine::Nobody, Callback call = {});

    // In, and out again after a while.
    void MoveInOut(Vector3 position, Quaternion rotation, float moveSeconds, float holdSeconds);

    // Both end the present move and call back: where it is, or at its destination.
    void CancelMove();
    void FinishMove();

    // The move goes on, but nobody hears of its end.
    void CancelMoveCallback() { _moveCompleteCB = {}; }
    bool IsTweening() const { return _tweening && _cameraObject; }

    // Whether the camera is where the player left it, not in a close view, and the pose to which MoveOut returns.
    bool OnTrack() const { return _onTrack; }
    void SetOnTrack(bool onTrack) { _onTrack = onTrack; }
    PRTransform GetTrackPos() const { return _trackPos; }
    void SetTrackPos(Vector3 position, Quaternion rotation) { _trackPos = {position, rotation}; }

    // ------------------------------------------------------------------ The player's control: camera_movement.cpp
    // Once in each frame in which the player is in the world.
    void UpdateMovement();

    // While it is locked, fingers leave it where it is.
    void Lock(bool locked);
    bool IsLocked() const { return _moveLocked; }

    // Stays over an object until the player touches the world, or with a tutorial until another call.
    void Follow(Object object, bool isTutorial = false);
    bool IsFollowing() const { return bool(_followObject); }

    // The level that was asked for last: 0 is close to the land, 1 the overview.
    float GetZoomLevel() const { return _zoomLevel; }
    void SetZoomLevel(float level);
    void ToggleZoomLevel();

    // ------------------------------------------------------------------ Pose: camera_manager.cpp
    void TeleportTo(Vector3 position, Quaternion rotation);
    void TeleportTo(Vector3 position);

    // One step towards the target, over what rises from the land. It sets out softly after a zoom level was asked for or
    // somebody is followed, since their places may be far away.
    void UpdateCameraPosition();

    // Puts the camera where its pose is.
    void UpdateToCamPosition();

    Vector3 GetCameraPosition() const { return _camPosition.pos; }

    // Where it is, or will be after the present move.
    Vector3 GetFixedPosition() const { return (_tweening ? _tweenDest : _camPosition).pos; }
    Quaternion GetFixedRotation() const { return (_tweening ? _tweenDest : _camPosition).rot; }

    // The slanted line below the present place: its direction, its lowest point, and its point at a zoom level.
    Vector3 GetZoomDirection() const { return _cameraZoomVector; }
    Vector3 GetZoomFloor() const;
    Vector3 GetZoomPosition(float level) const;
    float GetCurrentZoomLevel() const;

    // How it looks from a height.
    Quaternion GetCameraRotation(float height) const;

    // From where it sees a place in its middle. A height of 0 is the present one.
    Vector3 GetAimedCameraPosition(Vector3 aim, float height) const;

    // A position, moved by the share of the way back that a frame takes.
    Vector3 SmoothTo(Vector3 position, Vector3 delta) const;

    // ------------------------------------------------------------------ The rig
    // What the world tells of itself: how high the land rises at a place, and the chapter that is told there.
    float (*HeightOfLand)(Vector3 place) = [](Vector3) { return 0.f; };
    int (*ChapterOfLand)() = [] { return 0; };

    // The world's start and end. The cameras are made from the template Prefabs/WorldCamera.
    void Init();
    void Shutdown();

    // Keeps the camera over the land of a chapter; -1 is the present one.
    void UpdateCameraBounds(int chapter = -1);

    // Switches on the bounds of a chapter, and off those of later ones. Where a chapter has none, an earlier one's hold.
    engine::Ref<WorldCameraBounds> GetBounds(int chapter);

    // ------------------------------------------------------------------ View: camera_view.cpp
    // The vertical angle for a horizontal one, in degrees.
    static float MayaToKivoFOV(float aspect, float horizontal);
    // The world's. A phone longer than 16:9 shows more at the sides, instead of less above and below.
    float VerticalFOV(float horizontal) const;

    // To the angle that the configuration wants, or to another one.
    void UpdateFOV(float seconds = 0, Ease ease = Ease::OutQuad);
    void AnimateFOV(float vertical, float seconds);
    void SetFOV(float vertical);
    float GetFOV() const;
    float GetHorizontalFOV() const;

    ViewCamera GetCamera() const { return _camera; }
    Object GetCameraObject() const { return _cameraObject; }
    Object GetControllableCamera() const { return _controllableCamera; }
    engine::Ref<CameraShake> GetCameraShake() const;
    float GetFarClip() const;

    // It sees just these layers. An empty list changes nothing.
    void SetCameraMasks(std::span<const int> layers);

    // Draws the interface that shares its places with the board, so that things can fly from one to the other.
    ViewCamera GetUICamera() const;

    // In some states of the game the player looks at something else than the world. Whoever shows that lends its camera
    // for the state, and takes it back.
    void LendCamera(GameState state, ViewCamera camera);
    void TakeBackCamera(GameState state);

    // The one that sees the world: that of a cutscene while it plays.
    ViewCamera GetActiveCamera() const;

    // What lies below a point of the screen, in shares of it. A ray without a direction where nothing is seen.
    engine::Ray ScreenToRay(Vector2 place) const;

    // Where the land at the height 0 lies below a point, in pixels. Zero for one in the sky.
    Vector3 ScreenToGround(Vector2 pixel) const;

    // The short side of the screen by the long one.
    static float GetScreenAspect();

    // Pixels to an inch, across and up.
    static Vector2 GetDPI();

private:
    void MoveTween(Vector3 position, Quaternion rotation, float seconds, engine::OwnerRef owner, Callback call,
                   Ease ease);
    void MoveComplete();
    ViewCamera CameraFor(GameState state) const;

    // How high that is between the lowest height and the highest, from 0 to 1.
    float ShareOfHeight(float height) const;

    // The steps of a frame's movement.
    void StayOverFollowed();
    Vector2 ReadDrag();
    Vector3 Scrolled(Vector2 drag) const;
    Vector3 ZoomWay(Vector3 position) const;
    void KeepInBounds(Vector3& position);

    // They are none while there is no world.
    ViewCamera _camera, _uiCamera;
    Object _controllableCamera, _cameraRoot, _cameraObject;
    engine::Ref<TiltCamera> _tiltCamera;
    std::vector<engine::Ref<WorldCameraBounds>> _worldCameraBounds;
    engine::Ref<WorldCameraBounds> _currentBounds;
    std::vector<std::pair<GameState, ViewCamera>> _lentCameras;

    PRTransform _destPosition, _camPosition;

    // How far the pose has picked up speed towards a target that has jumped away from it, from 0 to 1.
    float _speed = 1;
    Vector3 _cameraZoomVector, _cameraTiltVector;

    bool _moveLocked = false;
    Object _followObject;
    bool _followTutorial = false;
    float _zoomLevel = 0;
    bool _requestZoomAdjust = false;

    // How far the glide after a drag has gone, from 0 to 1.
    float _deltaT = 0;

    // The place on the land that the camera looked at last.
    Vector2 _previousPosition;

    bool _tweening = false, _onTrack = true;
    PRTransform _tweenDest, _trackPos;
    engine::OwnerRef _moveOwner = engine::Nobody;
    Callback _moveCompleteCB;
};
inline constinit engine::Global<CameraService> CameraManager;
