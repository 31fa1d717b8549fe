#pragma once
#include "core/util/pose.h"
#include "engine/geometry/space.h"
#include "engine/render/camera.h"
#include "world/camera_effects.h"

class CameraShake;

// The camera over the world. Players drag and zoom it; stories, menus and tasks move it:
//     CameraManager->MoveIn(place, rotation, 0.5f, this, [this] { ShowTask(); });
//     ...
//     CameraManager->MoveOut(0.5f);
// Everything here may be asked without a world: moves then call back at once, questions answer none or zero.
class CameraService : public engine::Owner {
    using Vector2 = engine::Vector2;
    using Vector3 = engine::Vector3;
    using Quaternion = engine::Quaternion;
    using Ease = engine::Ease;
    using Owner = engine::OwnerRef;
    using Callback = engine::Callback<void()>;

public:
    // ---------------------------------------------------------------- Moves
    // They last some seconds, and then call back. One that is begun meanwhile ends the present one where it is, and that
    // one's callback comes at once. The player can't move the camera in that time.
    void MoveTo(Vector3 position, Quaternion rotation, float seconds, Owner owner = engine::Nobody, Callback call = {});

    // Into a close view. The first of several remembers where the camera came from.
    void MoveIn(Vector3 position, Quaternion rotation, float seconds, Owner owner = engine::Nobody, Callback call = {},
                Ease ease = Ease::InOutCubic);

    // Back to there. With nothing to return from it shows the overview at once.
    void MoveOut(float seconds, Owner owner = engine::Nobody, Callback call = {}, Ease ease = Ease::InOutCubic);

    // In, and out again after a while.
    void MoveInOut(Vector3 position, Quaternion rotation, float moveSeconds, float holdSeconds);

    // Both end the present move and call back: where it is, or at its destination.
    void CancelMove();
    void FinishMove();

    // The move goes on, but nobody hears of its end.
    void CancelMoveCallback() { _moveComplete = {}; }
    bool IsTweening() const { return _tweening; }

    // Whether the camera is where the player left it, not in a close view, and the pose to which MoveOut returns.
    bool OnTrack() const { return _onTrack; }
    void SetOnTrack(bool onTrack) { _onTrack = onTrack; }
    PRTransform GetTrackPos() const { return _trackPos; }
    void SetTrackPos(Vector3 position, Quaternion rotation) { _trackPos = {position, rotation}; }

    // ---------------------------------------------------------------- Player's control
    void Lock(bool locked);
    bool IsLocked() const { return _moveLocked; }

    // Stays above an object until the player touches the world; during a tutorial until it is told otherwise.
    void Follow(engine::Ref<engine::SceneObject> object, bool isTutorial = false);
    bool IsFollowing() const { return bool(_followObject); }

    // 0 is the lowest height, 1 the overview.
    float GetZoomLevel() const { return _zoomLevel; }
    void SetZoomLevel(float level);
    void ToggleZoomLevel();

    // Once in each frame in which the player is in the world.
    void UpdateMovement() {}

    // ---------------------------------------------------------------- Pose
    void TeleportTo(Vector3 position, Quaternion rotation);
    void TeleportTo(Vector3 position);
    void UpdateCameraPosition() {}
    void UpdateToCamPosition() {}
    Vector3 GetCameraPosition() const { return _camPosition.pos; }

    // Where the camera is, or will be after the present move.
    Vector3 GetFixedPosition() const { return _camPosition.pos; }
    Quaternion GetFixedRotation() const { return _camPosition.rot; }

    // The camera moves on a line that leads from the overview down to the land. These tell about that line: a point of
    // it, how far up it the camera is, and how the camera looks at a height.
    Vector3 GetZoomPosition(float) const { return {}; }
    Vector3 GetZoomFloor() const { return {}; }
    Vector3 GetZoomDirection() const { return {}; }
    float GetCurrentZoomLevel() const { return 0; }
    Quaternion GetCameraRotation(float) const { return _camPosition.rot; }

    // From where the camera sees a place in its middle. A height of 0 is the present one.
    Vector3 GetAimedCameraPosition(Vector3 aim, float height) const;

    // ---------------------------------------------------------------- World
    // The world's start and end.
    void Init() {}
    void Shutdown() {}

    // The camera stays over the land of a chapter, -1 for the present one.
    void UpdateCameraBounds(int chapter = -1) { (void)chapter; }

    // ---------------------------------------------------------------- View
    // The vertical angle for a horizontal one, in degrees.
    static float MayaToKivoFOV(float aspect, float horizontal);

    // The view that the configuration wants, and any other.
    void UpdateFOV(float seconds = 0, Ease ease = Ease::OutQuad) { (void)seconds, (void)ease; }
    float GetFOV() const { return 0; }
    void SetFOV(float) {}
    void AnimateFOV(float, float) {}

    engine::Ref<engine::Camera> GetCamera() const { return {}; }
    engine::Ref<engine::SceneObject> GetCameraObject() const { return {}; }

    // Draws the interface that shares its places with the board, so that things can fly from one to the other. None
    // outside of a level: canvases that ask for it are then drawn over everything.
    engine::Ref<engine::Camera> GetUICamera() const;
    engine::Ref<CameraShake> GetCameraShake() const;

    // What lies below a point of the screen, in shares of it or in pixels.
    engine::Ray ScreenToRay(Vector2) const { return {}; }
    Vector3 ScreenToGround(Vector2) const { return {}; }

private:
    void Arrive(Vector3 position, Quaternion rotation, Owner owner, Callback call);

    PRTransform _camPosition, _trackPos;
    bool _moveLocked = false, _tweening = false, _onTrack = true;
    float _zoomLevel = 0;
    engine::Ref<engine::SceneObject> _followObject;
    Callback _moveComplete;
};
inline constinit engine::Global<CameraService> CameraManager;
