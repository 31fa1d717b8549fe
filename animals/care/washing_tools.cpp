/*
 * Moves the two tools of a wash with the finger. Both ask FingerPlace for a place on the canvas
 * and stay put without one. The brush keeps within a circle around the place that OnStart finds,
 * and turns towards its anchor. The shower slides sideways and publishes TouchActive and
 * CurrentTouchPos, which the rinsing state reads to wash off foam.
 */
#include "animals/care/washing_tools.h"
#include "animals/animal_base.h"
#include "animals/care/animal_interact_controller.h"
#include "core/util/objects.h"
#include "engine/animation/animator.h"
#include "engine/physics/colliders.h"
#include "engine/render/particles.h"
#include "engine/ui/ui_rect.h"
#include "services/input_controller.h"
#include "ui/camera_manager.h"

using AnimalInteractManager::Now;

static const Register<AnimalScrubbingBrush> brush("AnimalScrubbingBrush");
static const Register<AnimalRinsingCloud> cloud("AnimalRinsingCloud");

// Where the finger is, on the canvas of the visit.
static std::optional<Vector3> FingerPlace() {
    auto input = InputController::instance();
    return input ? AnimalInteractUtil::CanvasPlaceOf(input->GetTouchPosition(false)) : std::nullopt;
}

// ---------------------------------------------------------------------- The brush

void AnimalScrubbingBrush::Describe(Fields& fields) {
    ENGINE_FIELDS(BrushObject, BrushAnchor, AnchorRadius, ScrubbingRadius);
}

// Begins over the middle of the animal, as the canvas shows it.
void AnimalScrubbingBrush::OnStart() {
    constexpr Vector3 outOfView(3.5f, 199, -135);
    auto camera = AnimalInteractUtil::SceneCamera();
    if (BrushAnchor && BrushObject && camera && Now->AnimalObject) {
        constexpr float reach = 10;
        Vector3 middle = Now->AnimalObject->CenterPos(), eye = camera->Object().Position();
        auto hit = engine::FirstHit({eye, Normalized(middle - eye)}, reach);
        // Only a hit on the animal itself moves the point from its centre to its surface. Anything
        // else in front is ignored.
        if (hit && &hit->collider->Object() == &Now->AnimalObject->Object()) middle = hit->point;
        if (auto place = AnimalInteractUtil::CanvasPlaceOf(camera->WorldToScreen(middle).XY())) {
            BrushObject->SetPosition(*place);
            BrushAnchor->SetPosition(*place + Vector3(0, 0, AnchorRadius));
            _startingLocation = *place;
        }
        // The brush waits out of sight until a finger leads it, while _startingLocation stays the
        // centre of its circle.
        BrushObject->SetPosition(outOfView);
    }
    Lock();
}

void AnimalScrubbingBrush::OnUpdate() {
    if (InputController::Now->TapUp)
        Lock();
    else if (InputController::Now->TapDown)
        Unlock();
    auto place = _locked || !BrushObject ? std::nullopt : FingerPlace();
    if (!place) return;
    Vector3 way = *place - _startingLocation;
    // With a radius of 2.5, a finger 3 right and 4 up of the start is 5 away: the way shrinks to
    // (0.6, 0.8) * 2.5, so the brush stops at 1.5 right and 2 up.
    if (Length(way) > ScrubbingRadius) {
        way = Normalized(way) * ScrubbingRadius;
        place = _startingLocation + Vector3(way.x, way.y, 0);
    }
    BrushObject->SetPosition(*place);
    if (BrushAnchor) BrushObject->SetRotation(engine::LookRotation(BrushAnchor->Position() - *place));
}

// ---------------------------------------------------------------------- The shower

void AnimalRinsingCloud::Describe(Fields& fields) { ENGINE_FIELDS(CloudObject, HandFTUE, RainFX, CloudAnim); }

void AnimalRinsingCloud::OnCreated() {
    _startingLocation = Object().Position();
    CGUtil::SetActive(HandFTUE, true);
}

void AnimalRinsingCloud::OnUpdate() {
    if (!TouchActive && AnimalInteractUtil::IsUserTouchingUIObject(CloudObject)) {
        TouchActive = true;
        // The slide back from an earlier release may still run, and would pull against the finger.
        engine::CancelTweens(&Object());
        CGUtil::SetActive(HandFTUE, false);
    }
    if (InputController::Now->TapUp) {
        TouchActive = false;
        engine::Move(&Object(), _startingLocation, 0.5f).With(Ease::InOutSine);
    }
    // Has to follow the touch check above, which would take up the finished shower again.
    if (_isComplete) TouchActive = false;
    Rain(TouchActive);
    auto place = TouchActive ? FingerPlace() : std::nullopt;
    if (!place) return;
    Vector3 now = Object().Position();
    // Height and depth stay its own, so CurrentTouchPos is the pixel of the shower, not of the
    // finger.
    Object().SetPosition({place->x, now.y, now.z});
    if (auto camera = CameraManager->GetUICamera()) CurrentTouchPos = camera->WorldToScreen(Object().Position()).XY();
}

void AnimalRinsingCloud::Rain(bool rains) {
    // Called each frame, but the effect starts or stops only on a change.
    if (!RainFX || std::exchange(_rains, rains) == rains) return;
    if (rains)
        RainFX->Play();
    else
        RainFX->Stop();
}

void AnimalRinsingCloud::AnimateIn() {
    if (CloudAnim) CloudAnim->CrossFadeSeconds("AnimalRinsingCloudAnimIn", 0.1f);
}
void AnimalRinsingCloud::AnimateOut() {
    if (CloudAnim) CloudAnim->CrossFadeSeconds("AnimalRinsingCloudAnimOut", 0.1f);
}
