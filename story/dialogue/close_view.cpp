/*
 * Takes the world camera close to the animal that speaks and brings it back. The state shared by
 * both ways is _isUsingWorldCam: it is true while the camera stands at its own pose, the first
 * close-up clears it and stores pose and track state, and the ways back leave the camera alone
 * while it is true. ReturnCameraToWorldPosition lets the animal go and reports through
 * ZoomOutEvent only once the camera has arrived; LeaveCloseView does both at once and sends no
 * event.
 */
#include "app/game/game_manager.h"
#include "engine/ui/tweens.h"
#include "story/cutscene_manager.h"
#include "story/dialogue/zk_dialog_box.h"
#include "story/dialogue/zk_dialog_box_speaker.h"
#include "ui/camera_manager.h"
#include "world/world_animal_animations.h"
#include "world/world_manager.h"

// The camera of the dialogue box: close to the animal that speaks, and back.

static constexpr float secondsBack = 0.3f;

void ZkDialogBox::moveCameraToAnimal(const ZkDialogText& entry) {
    constexpr float seconds = 0.5f;
    auto world = GameManager->CurrentWorld;
    if (!entry.Zoom || CutsceneManager::IsActive() || !world) return;
    auto animal = world->Animals.GetMapAnimal(entry.Localization.Speaker);
    if (!animal || !animal->model) return;
    // One that follows another keeps the pose before the first.
    if (std::exchange(_isUsingWorldCam, false)) {
        _originalCamPos = CameraManager->GetCameraPosition();
        _originalCamRot = CameraManager->GetCameraRotation(0);
        _wasOnTrack = CameraManager->OnTrack();
    }
    engine::Fade(Shade, 0, seconds);
    // It stands where its portrait would.
    float aside = ZoomInDistance / 4;
    Vector3 target = animal->model->Position() + Vector3(_curSpeaker->IsLeftAligned() ? -aside : aside, 0.5f, 0);
    // With a ZoomInDistance of 8 the point looked at lies 2 beside the animal, and the camera
    // stands 8 above and 8 along z from that point, so it looks down at 45 degrees.
    Vector3 place = target + Vector3(0, ZoomInDistance, ZoomInDistance);
    CameraManager->MoveTo(place, engine::LookRotation(target - place), seconds);

    _originalSpeakerAnim = animal->model->Find<WorldAnimalAnimations>();
    // Without this component the camera still moves in, but the animal is left as it is and
    // ReleaseAnimal has only the shade to bring back.
    if (!_originalSpeakerAnim) return;
    _originalSpeakerAnim->FadeTo(1, seconds);
    _curSpeaker->AnimateOut();
    // Rotation and strolling must be read before the calls below change them.
    _originalAnimalRot = animal->model->Rotation();
    _wasStrolling = _originalSpeakerAnim->IsStrolling();
    // It would stroll out of the picture.
    _originalSpeakerAnim->StayAtLocation(Ref<SceneObject>(), "", false, false);
    animal->model->SetRotation({});
    _originalSpeakerAnim->PlayAnimForState(entry.Localization.SpeakerState);
}

void ZkDialogBox::ReturnCameraToWorldPosition() {
    // No close-up was made, so whoever waits for the event gets it at once.
    if (_isUsingWorldCam) return ZoomOutEvent.Invoke();
    CameraManager->SetOnTrack(_wasOnTrack);
    CameraManager->MoveTo(_originalCamPos, _originalCamRot, secondsBack, this, [this] { OnCameraBack(); });
}

void ZkDialogBox::LeaveCloseView() {
    if (_isUsingWorldCam) return;
    ReleaseAnimal();
    CameraManager->SetOnTrack(_wasOnTrack);
    CameraManager->MoveTo(_originalCamPos, _originalCamRot, secondsBack);
}

void ZkDialogBox::ReleaseAnimal() {
    engine::Fade(Shade, 1, secondsBack);
    // Emptying the pointer keeps a second call from restoring the same animal again.
    auto animal = std::exchange(_originalSpeakerAnim, nullptr);
    if (!animal) return;
    animal->PlayAnimForState(DialogueAnimType::DEFAULT);
    animal->Object().SetRotation(_originalAnimalRot);
    if (!IsClosing) animal->FadeTo(0, secondsBack);
    if (_wasStrolling) animal->Idle();
}

void ZkDialogBox::OnCameraBack() {
    ReleaseAnimal();
    _isUsingWorldCam = true;
    ZoomOutEvent.Invoke();
}
