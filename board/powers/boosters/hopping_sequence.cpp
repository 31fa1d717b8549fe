/*
 * Moves the animal for shows that hop over the board, leaving to the derived class when each hop
 * happens and what a landing looks like. StandOnBoard sets the animal up, TurnTo faces it towards
 * a cell and gives the landing place, and JumpAnimal takes that place in a Leap and books crouch,
 * flight and landing. The bands gather in _trailEffects, the newest last.
 */
#include "board/powers/boosters/hopping_sequence.h"
#include "app/config/animals/animal_config.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "core/constants/layers.h"
#include "core/constants/sfx_names.h"
#include "core/util/objects.h"
#include "effects/effect_controller.h"
#include "engine/render/line.h"
#include "services/sound_manager.h"

// Nearer than what it hops over.
constexpr float animalOffset = -5;

void HoppingSequence::Describe(Fields& fields) {
    BoosterSequence::Describe(fields);
    ENGINE_FIELDS(AnimalRotation, LeftRotation, RightRotation);
}

void HoppingSequence::OnDestroyed() {
    // Whatever bands the list still holds go with the show, including those already left on the
    // board.
    for (auto& effect : _trailEffects) Destroy(effect);
    BoosterSequence::OnDestroyed();
}

Vector3 HoppingSequence::OffTheBoard() { return {WayHome.x, WayHome.y, BoosterDepth() + animalOffset}; }

void HoppingSequence::StandOnBoard() {
    if (AnimalRoot) {
        // The depth is set even when the rotation or the animal is missing, as the steps below can
        // each be left out.
        Vector3 place = AnimalRoot->Position();
        AnimalRoot->SetPosition({place.x, place.y, BoosterDepth() + animalOffset});
    }
    if (!AnimalRotation) return;
    AnimalRotation->SetLocalAngles(LeftRotation);
    if (!_animal) return;
    CGUtil::SetLayerAll(_animal, GameConst::UL_BOARD);
    _animal->SetAngles({0, 180, 0});
    _animal->SetParent(AnimalRotation);
}

std::optional<Vector3> HoppingSequence::TurnTo(const Jump& jump, float delay) {
    auto* board = _targetTile ? _targetTile->Board() : nullptr;
    auto from = board ? board->GetTile(jump.sourceTile) : nullptr;
    auto to = board ? board->GetTile(jump.destinationTile) : nullptr;
    // The caller has to leave out the hop when this comes back empty; nothing has been turned yet.
    if (!from || !to) return {};
    Vector3 start = from->Object().Position(), end = Standing(to->Object().Position());
    // The same depth as in StandOnBoard, so a hop never changes how near the animal is.
    end.z = BoosterDepth() + animalOffset;
    // A hop straight up or down has equal x and so counts as one to the left.
    if (AnimalRotation)
        engine::TurnLocal(AnimalRotation, start.x < end.x ? RightRotation : LeftRotation,
                          2 * Anticipation(jump.jumpDuration))
            .Delay(delay);
    return end;
}

void HoppingSequence::JumpAnimal(const Leap& leap) {
    if (!_thisAnimation || !_animal || !AnimalRoot) return;
    // Crouching takes time at both ends. With a duration of 1, a crouch of 0.2 and a delay of 2,
    // it flies from 2.2 to 2.8 and has until 3 to settle.
    float crouch = Anticipation(leap.duration), flight = leap.duration - 2 * crouch, start = leap.delay + crouch;
    After(leap.delay, [=, this] {
        SoundManager::PlaySFX(SFXNames::RAINBOW_BOOSTER_JUMP);
        if (auto config = AnimalConfig::instance()) playAnimation(config->BreakerJumpLoop, leap.duration);
    });
    After(start, [=, this] { createTrailEffect(leap.band, leap.bandSeconds); });
    engine::Move(AnimalRoot, leap.to, flight).Delay(start);
    // The root travels straight to the goal while the animal rises and falls within it, half the
    // flight each way. It slows towards the top and speeds up on the way down.
    engine::MoveLocalY(_animal, leap.height, flight / 2).With(Ease::OutQuart).Delay(start).Then(this, [=, this] {
        if (_animal) engine::MoveLocalY(_animal, 0, flight / 2).With(Ease::InQuad);
    });
    After(start + flight, [this, leap] {
        Land(leap);
        // Takes the newest band for the one of this hop, so the next hop may not take off before
        // this landing.
        if (!_trailEffects.empty()) LeaveBehind(_trailEffects.back(), &Object(), leap.order);
    });
}

HoppingSequence::Effect HoppingSequence::createTrailEffect(EffectId band, float seconds) {
    // An effect that can't be made is not put in the list, and the hop goes on without it.
    auto trail = SpawnBehind(band, _animal);
    if (!trail) return {};
    trail->Object().SetLocalPosition({0, 0.25f, 0});
    for (auto& each : trail->Object().FindAllBelow<engine::Trail>()) each->Time = seconds;
    _trailEffects.push_back(trail);
    return trail;
}
