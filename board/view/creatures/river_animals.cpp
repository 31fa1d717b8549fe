/*
 * Moves and animates river animals and the frogs that ride them. GetFrogDestinationPositions gives
 * the seats to which FlyToHippo can send a frog; the frog leaves through FlyAway or
 * playVictorySequence, or hops with FtueHop. Each of these moves sets an animator trigger and
 * tweens the object, and all but FlyToHippo cancel its running tweens first. Once FlyAway has
 * begun, a flag keeps Startle from disturbing it.
 */
#include "board/view/creatures/river_animals.h"
#include "board/model/board_config.h"
#include "core/constants/layers.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/animation/animator.h"
#include "engine/render/renderer.h"

static const Register<HippoCreature> hippoCreature("HippoCreature");
static const Register<HippoFrogCreature> hippoFrogCreature("HippoFrogCreature");

// ---------------------------------------------------------------------- The animal

void HippoCreature::Describe(Fields& fields) { ENGINE_FIELDS(FrogLocators); }

void HippoCreature::OnCreated() {
    // The base gathers the renderers here; without this call SetSortingLayer would have none to
    // change.
    SortedModel::OnCreated();
    MyAnimator = Object().FindBelow<engine::Animator>(Self::Include);
}

std::vector<Vector3> HippoCreature::GetFrogDestinationPositions() const {
    std::vector<Vector3> places;
    // Empty seats are skipped, so later ones move up: if the second of three is empty, the third
    // is at index 1.
    for (auto& seat : FrogLocators)
        if (seat) places.push_back(seat->LocalPosition());
    return places;
}

float HippoCreature::PlayAnimation(CreatureAnimations animation) {
    if (!MyAnimator) return 0;
    MyAnimator->Play(engine::NameOf(animation));
    // Asked after Play, so that it is about the state just started.
    return MyAnimator->StateLength();
}

// ---------------------------------------------------------------------- The frog

void HippoFrogCreature::Describe(Fields& fields) {
    ENGINE_FIELDS(splashEffectLocator, FrogTexture, SadFrogTexture);
    fields("OnHitWater", &HippoFrogCreature::OnHitWater);
    fields("OnExitWater", &HippoFrogCreature::OnExitWater);
}

void HippoFrogCreature::OnCreated() {
    SortedModel::OnCreated();
    MyAnimator = Object().Find<engine::Animator>();
}
// It is hidden until its animal has come up.
void HippoFrogCreature::OnEnabled() {
    GlobalEvent->MovesPurchased.Register(this, &HippoFrogCreature::OnMovesPurchased);
}
void HippoFrogCreature::OnDisabled() {
    GlobalEvent->MovesPurchased.UnRegister(this, &HippoFrogCreature::OnMovesPurchased);
}

void HippoFrogCreature::OnMovesPurchased() {
    // Played directly rather than by a trigger, and only if this animator has the state.
    if (MyAnimator && MyAnimator->HasState("PlayOnAnim")) MyAnimator->Play("PlayOnAnim");
}

void HippoFrogCreature::PlayAnimation(BirdAnimations animation) {
    if (MyAnimator && MyAnimator->Enabled() && Object().ActiveInTree())
        MyAnimator->SetTrigger(engine::NameOf(animation));
}
void HippoFrogCreature::SetJumpDirection(bool isRight) {
    if (MyAnimator) MyAnimator->SetBool("JumpDirectionRight", isRight);
}

void HippoFrogCreature::FlyToHippo(Vector3 destination) {
    SetJumpDirection(destination.x < Object().Position().x);
    PlayAnimation(BirdAnimations::Reveal);
    engine::MoveLocal(&Object(), destination, BoardConfig::instance().FrogLandingSeconds).Then(this, [this] {
        // The move is in the parent's space, but the effect takes the world position where it
        // ended.
        ParticleManager::Play(EffectId::HippoFrogLandingEffect, Object().Position());
    });
}

float HippoFrogCreature::FlyAway(Vector3 destination, float landingSeconds) {
    constexpr float crouch = 0.267f, takeOff = 0.0667f, height = 3;
    // Set before the crouch, so that Startle is ignored from now on.
    _hasJumpedoffHippo = true;
    Vector3 start = Object().Position();
    // Takes on the goal's depth at once, so that the flight itself crosses only x and y.
    Object().SetPosition({start.x, start.y, destination.z});
    CGUtil::SetLayerAll(&Object(), GameConst::UL_UI);
    engine::CancelTweens(&Object());
    engine::After(&Object(), crouch, [this, destination, landingSeconds] {
        PlayAnimation(BirdAnimations::Land);
        Vector3 from = Object().Position(), way = destination - from;
        SetJumpDirection(from.x > destination.x);
        // A straight line plus half a sine wave: no lift at either end, and 3 units halfway. Time
        // is capped at 1 so that the line does not overshoot.
        auto fly = [this, from, way](float time) {
            Object().SetPosition(from + way * std::min(time, 1.f) + Vector3(0, height * std::sin(engine::Pi * time)));
        };
        engine::Schedule->Value(&Object(), 0.f, 1.f, landingSeconds, fly).Delay(takeOff).Then(this, [this] {
            engine::Destroy(&Object());
        });
    });
    // The crouch and the take-off come before the flight: a landingSeconds of 1 answers about
    // 1.33.
    return crouch + takeOff + landingSeconds;
}

void HippoFrogCreature::Startle() {
    if (!_hasJumpedoffHippo) PlayAnimation(BirdAnimations::Startle);
}

void HippoFrogCreature::FtueHop(Vector3 position) {
    float seconds = BoardConfig::instance().FrogLandingSeconds;
    PlayAnimation(BirdAnimations::Ftue);
    Vector3 start = Object().Position();
    Object().SetPosition({start.x, start.y, position.z});
    // The old tweens go before the new ones are made, or both would pull at the same position and
    // scale.
    engine::CancelTweens(&Object());
    // Grows from the scale it has now: 0.5 becomes 2 with the default LandingScale, and a second
    // hop would go on to 8.
    engine::Scale(&Object(), Object().LocalScale() * LandingScale, seconds).With(Ease::OutQuad);
    engine::Move(&Object(), position, seconds).With(Ease::InQuad);
}

// Goes to jumpZ at once, waits 0.2 seconds, then moves and grows together. Unlike in FlyAway, the
// depth changes on the way too, from jumpZ to that of the destination.
void HippoFrogCreature::playVictorySequence(Vector3 destination, float landingSeconds, float jumpZ) {
    constexpr float delay = 0.2f;
    Vector3 start = Object().Position();
    Object().SetPosition({start.x, start.y, jumpZ});
    CGUtil::SetLayerAll(&Object(), "BoardBackground");
    PlayAnimation(BirdAnimations::Win);
    SetJumpDirection(destination.x < start.x);
    engine::CancelTweens(&Object());
    engine::Move(&Object(), destination, landingSeconds).Delay(delay).With(Ease::InOutSine);
    engine::Scale(&Object(), Object().LocalScale() * LandingScale, landingSeconds)
        .Delay(delay)
        .With(Ease::OutQuad)
        .Then(this, [this] {
            // Read when the growth ends, so it can still be set during the jump.
            if (!WillAutoDestroy) return;
            After(BoardConfig::instance().FrogJumpIntoWaterSeconds, [this] {
                // Shrunk to nothing, it is out of sight for the last 0.2 seconds before it is
                // destroyed.
                Object().SetLocalScale(0);
                After(0.2f, [this] { engine::Destroy(&Object()); });
            });
        });
}

void HippoFrogCreature::OnHitWater() { Splash(EffectId::HippoFrogSplashEffect); }
void HippoFrogCreature::OnExitWater() { Splash(EffectId::HippoFrogSceneRevealEffect); }
void HippoFrogCreature::Splash(EffectId effect) const {
    if (!splashEffectLocator) return;
    Vector3 place = splashEffectLocator->Position();
    // Only x and z come from the locator: (2, 5, 1) with a water level of 0 splashes at (2, 0, 1).
    ParticleManager::Play(effect, {place.x, WaterLevelY, place.z});
}

void HippoFrogCreature::Wear(const std::shared_ptr<engine::Picture>& picture) {
    // A null picture keeps the present one. Hidden sprites count too, so a frog can be dressed
    // before it shows.
    if (auto sprite = picture ? Object().FindBelow<engine::Sprite>(Self::Include, Hidden::Include) : nullptr)
        sprite->SetImage(picture);
}
