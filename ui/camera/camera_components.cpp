/*
 * Separate components that tie objects to cameras. The billboard and the fallback camera check
 * their state again and again, while the edge anchor and the canvas choose once in OnStart and
 * don't follow a later change of camera.
 */
#include "ui/camera/camera_components.h"
#include "core/util/board_cameras.h"
#include "engine/ui/canvas.h"
#include "ui/camera_manager.h"

static const Register<CameraBillboard> cameraBillboard("CameraBillboard");
static const Register<AnchorToCamera> anchorToCamera("AnchorToCamera");
static const Register<CameraForCanvas> cameraForCanvas("CameraForCanvas");
static const Register<VoidCamera> voidCamera("VoidCamera");
static const Register<CameraDefaults> cameraDefaults("CameraDefaults");

static float AngleBetween(engine::Quaternion a, engine::Quaternion b) {
    // A quaternion and its negative are the same rotation, hence the absolute value. Rounding may
    // lift the cosine above 1, where acos has no result.
    float cosine = std::abs(a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w);
    // The cosine belongs to half the angle: 0.7071 gives 45 degrees, doubled to 90.
    return 2 * std::acos(std::min(cosine, 1.f)) * 180 / engine::Pi;
}

void CameraBillboard::OnUpdate() {
    if (!_camera) _camera = CameraManager->GetCamera();
    if (!_camera) return;
    auto& camera = _camera->Object();
    if (AngleBetween(Object().Rotation(), camera.Rotation()) <= 1) return;
    // With the object's own x, the direction has no sideways part, so the turn only tips.
    Vector3 place = Object().Position(), from(place.x, camera.Position().y, camera.Position().z);
    Object().SetRotation(RestrictY ? engine::LookRotation(place - from) : camera.Rotation());
}

void AnchorToCamera::OnStart() {
    auto* camera = BoardCameras::Board();
    if (!camera) return;
    Vector3 place = Object().Position();
    // The edge is sought at the object's own depth: camera at z -10 and object at 0 give 10.
    float ahead = place.z - camera->Object().Position().z;
    switch (Anchor) {
    case AnchorEdge::Top: place.y = camera->ViewportToWorld({0, 1, ahead}).y; break;
    case AnchorEdge::Right: place.x = camera->ViewportToWorld({1, 0, ahead}).x; break;
    case AnchorEdge::Bottom: place.y = camera->ViewportToWorld({0, 0, ahead}).y; break;
    case AnchorEdge::Left: place.x = camera->ViewportToWorld({0, 0, ahead}).x; break;
    }
    Object().SetPosition(place);
}

void CameraForCanvas::OnStart() {
    auto canvas = Object().Find<engine::Canvas>();
    if (!canvas) return;
    switch (CamType) {
    case CanvasCamera::BOARD: canvas->Viewer = BoardCameras::Board(); break;
    case CanvasCamera::UI: canvas->Viewer = CameraManager->GetUICamera(); break;
    case CanvasCamera::WORLD: canvas->Viewer = CameraManager->GetCamera(); break;
    }
}

void VoidCamera::OnLateUpdate() {
    if (!Fallback) return;
    engine::Camera::List(_enabled);
    // An empty list counts as alone, which switches the fallback on. Its own entry must not count
    // against it, or it would go off again at the next check.
    bool isAlone = std::ranges::all_of(_enabled, [&](auto& camera) { return camera == Fallback; });
    if (Fallback->Enabled() != isAlone) Fallback->SetEnabled(isAlone);
}

void CameraDefaults::OnCreated() {
    if (auto camera = Object().Find<engine::Camera>()) camera->PointerMask = 0;
}
