/*
 * Each frame reads the finger and the angle of the can. A touch starts a turn towards -60 degrees
 * and letting go turns it back, but the jet starts and stops by the angle reached, not by the
 * touch. Start and end of a pour go out as events of the interact manager, and the glass is drawn
 * from the manager's Poured value. When the manager reports the drink as finished, the can is
 * locked before it turns back, and timed calls then take it away and show Boombox and the logo.
 */
#include "animals/care/energy_drink.h"
#include "animals/animal_base.h"
#include "animals/care/animal_interact_manager.h"
#include "animals/care/interact_animal_animations.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/animation/animator.h"
#include "engine/physics/colliders.h"
#include "services/input_controller.h"

using AnimalInteractManager::Now;
using CGUtil::SetActive;

static const Register<EnergyDrink> registered("EnergyDrink");

void EnergyDrink::Describe(Fields& fields) {
    ENGINE_FIELDS(CanObject, LiquidLaminar, PourEffect, ShatterSmashLogo, Boombox, Glass, Filling, Straw);
}
void EnergyDrink::OnEnabled() {
    for (auto& part : {LiquidLaminar, ShatterSmashLogo, Boombox}) SetActive(part, false);
}
void EnergyDrink::OnStart() { Now->FinishedDrinkEvent.Register(this, &EnergyDrink::OnDrinkFinished); }
void EnergyDrink::OnDestroyed() {
    Now->FinishedDrinkEvent.UnRegister(this, &EnergyDrink::OnDrinkFinished);
    engine::CancelTweens(LiquidLaminar);
    if (CanObject) engine::CancelTweens(&CanObject->Object());
    // The splash hangs on the jaw of the animal and not below this object, so it would outlive it.
    if (_mouthSplashEffect) engine::Destroy(&_mouthSplashEffect->Object());
}

// ---------------------------------------------------------------------- The can

void EnergyDrink::OnUpdate() {
    // It pours from about the middle of its way down.
    constexpr float pours = 335, lowest = 300;
    // Stands before the test for the can, so that glass and straw stay up to date without one.
    ShowGlass();
    if (!CanObject) return;
    Vector3 point;
    if (!TouchActive && AnimalInteractUtil::IsUserTouchingObject(CanObject, point)) {
        TouchActive = true;
        StartTilt();
    }
    // The moment in which the finger goes up may be blocked for others.
    if (InputController::Now->TapUp || (TouchActive && !InputController::Now->TouchCount)) {
        TouchActive = false;
        EndTilt();
    }
    // The limits below count a full turn from 0 to 360: upright is 0, a tilt of -25 reads as 335
    // and the full tilt of -60 as 300.
    float angle = engine::ToAngles(CanObject->Object().LocalRotation()).z;
    // An empty can is on its way back for a moment.
    if (angle < pours && angle > lowest && !_pouring && !_locked) StartPour();
    // On its way up the can passes 335 and the jet ends. The test for less than 1 catches one that
    // already stands upright and reads as 0 instead of nearly 360.
    if ((angle > pours || angle < 1) && _pouring) EndPour();
}

static void TurnTo(const Ref<engine::Collider>& can, float degrees) {
    if (!can) return;
    // A quick touch and release would otherwise leave two turns pulling at the same can.
    engine::CancelTweens(&can->Object());
    engine::TurnLocalZ(&can->Object(), degrees, 0.5f);
}
void EnergyDrink::StartTilt() {
    if (!_locked) TurnTo(CanObject, -60);
}
// Has no test for the lock, since OnDrinkFinished locks first and then needs this to set the can
// upright.
void EnergyDrink::EndTilt() { TurnTo(CanObject, 0); }

// ---------------------------------------------------------------------- The drink

void EnergyDrink::StartPour() {
    _pouring = true;
    Now->DrinkPourStartedEvent.Invoke();
    if (PourEffect) PourEffect->PlayEffect();
    SplashAtMouth();
    SetActive(LiquidLaminar, true);
}

Ref<SceneObject> EnergyDrink::Mouth() {
    // Looks for the jaw until it is found once, then keeps it. While no animal is there the answer
    // is null, and the next call tries again.
    auto animal = !_mouth && Now->InteractView ? Now->InteractView->Animal() : nullptr;
    if (animal) _mouth = CGUtil::FindChildRecursive(&animal->Object(), "lower_jaw");
    return _mouth;
}

// The straw follows the head.
void EnergyDrink::ShowGlass() {
    if (Filling) Filling->SetLocalScale({1, Now->Poured, 1});
    auto mouth = Straw ? Mouth() : nullptr;
    if (!mouth) return;
    Vector3 way = mouth->Position() - Straw->Position();
    // Turns the straw's upward axis to the mouth, in the plane of the screen. A mouth one to the
    // left and one up gives atan2(1, 1), so 45 degrees.
    Straw->SetRotation(engine::FromAngles({0, 0, std::atan2(-way.x, way.y) * 180 / engine::Pi}));
    // The distance is in world units, but the scale is multiplied by that of this object: 5 units
    // at a world scale of 2 need 2.5.
    Straw->SetLocalScale({1, std::hypot(way.x, way.y) / Object().WorldScale().y, 1});
}

void EnergyDrink::SplashAtMouth() {
    // Made at the first pour that finds a mouth, and used again by later ones.
    auto jaw = _mouthSplashEffect ? nullptr : Mouth();
    if (jaw) {
        _mouthSplashEffect = ParticleManager::Play(EffectId::InteractMouthSplashEffect, jaw->Position(), {}, -1, jaw);
        if (_mouthSplashEffect) CGUtil::ResetTransformLocal(&_mouthSplashEffect->Object());
    }
    if (_mouthSplashEffect) _mouthSplashEffect->PlayEffect();
}

void EnergyDrink::EndPour() {
    constexpr auto outro = "LiquidLaminarOutro";
    _pouring = false;
    Now->DrinkPourEndedEvent.Invoke();
    if (PourEffect) PourEffect->StopEffect();
    if (_mouthSplashEffect) _mouthSplashEffect->StopEffect();
    if (!LiquidLaminar) return;
    auto animator = LiquidLaminar->Find<engine::Animator>();
    if (animator && animator->HasState(outro)) animator->CrossFadeSeconds(outro, 0.1f);
    // Asks for _pouring only when the fade is over, so a pour that began again within the 0.1
    // seconds keeps its jet.
    engine::After(LiquidLaminar, 0.1f, [this] { SetActive(LiquidLaminar, _pouring); });
}

void EnergyDrink::OnDrinkFinished() {
    // Must come first: the can turns back through the angles at which OnUpdate would start a new
    // pour.
    _locked = true;
    EndTilt();
    EndPour();
    // The turn back takes 0.5 seconds, so the can is upright when it vanishes. It has shrunk by
    // 0.65, before Boombox appears at 0.8.
    engine::After(&Object(), 0.5f, [this] { HideCan(); });
    engine::After(&Object(), 0.8f, [this] { SetActive(Boombox, true); });
    engine::After(&Object(), 8.1f, [this] { ShowLogo(); });
}
void EnergyDrink::HideCan() {
    if (!CanObject) return;
    auto poof = ParticleManager::Play(EffectId::TaskAnimPoofEffect, CanObject->Object().Position());
    if (poof) {
        poof->Object().SetLocalScale(0.2f);
        poof->Object().InheritLayer(Object().Layer());
    }
    for (auto& part : {Ref<SceneObject>(CanObject->Object()), Glass})
        if (part) engine::Scale(part, 0, 0.15f);
}
void EnergyDrink::ShowLogo() {
    if (!ShatterSmashLogo) return;
    // Set small before it is shown, so that it doesn't flash up at full size. OutBack carries it a
    // little beyond 1 before it settles.
    ShatterSmashLogo->SetLocalScale(0.05f);
    ShatterSmashLogo->SetActive(true);
    engine::Scale(ShatterSmashLogo, 1, 0.6f).With(Ease::OutBack);
}
