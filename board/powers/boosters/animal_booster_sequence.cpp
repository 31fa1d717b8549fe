/*
 * Plays the animal's whole show: it charges, leaps onto the chosen cell, hops through
 * _jumpDataList and leaves the board. start hands over the steps in their order, and a step names
 * the time after which the next may begin. main lays out the hops and the jump away at once, held
 * apart only by their delays, and end removes the object.
 */
#include "board/powers/boosters/animal_booster_sequence.h"
#include "app/config/animals/animal_config.h"
#include "board/model/board_config.h"
#include "board/view/tile_view.h"
#include "core/constants/sfx_names.h"
#include "effects/particle_manager.h"
#include "services/sound_manager.h"

static const Register<AnimalBoosterSequence> registered("AnimalBoosterSequence");

void AnimalBoosterSequence::Init(const Ref<TileView>& sourceTile, const std::vector<Jump>& jumpDataList) {
    if (!sourceTile) return;
    _jumpDataList = jumpDataList;
    Begin(sourceTile);
}

void AnimalBoosterSequence::start() {
    using Show = BoosterSequence;
    // These point at members of the base, but the members are virtual, so the overrides of this
    // class run.
    Play({&Show::anticipateJump, &Show::jumpTo, &Show::followThrough, &Show::main, &Show::end});
}

// It turns once around itself.
void AnimalBoosterSequence::anticipateJump() {
    float seconds = BoardConfig::instance().BoosterAnimalChargeDuration;
    if (auto config = AnimalConfig::instance()) playAnimation(config->BreakerCelebrate, seconds);
    if (AnimalRoot) {
        if (!_chargeEffect)
            _chargeEffect = ParticleManager::Play(EffectId::BoosterAnimalChargeEffect, AnimalRoot->Position());
        // Each turn takes half the time and the second waits for the first: with 1 second it
        // reaches 310 degrees at 0.5 and 130 at 1.
        engine::TurnLocal(AnimalRoot, {0, 310, 0}, seconds / 2);
        engine::TurnLocal(AnimalRoot, {0, 130, 0}, seconds / 2).Delay(seconds / 2);
    }
    NextAfter(seconds);
}

void AnimalBoosterSequence::jumpTo() {
    auto& config = BoardConfig::instance();
    if (_chargeEffect) _chargeEffect->StopEffect();
    if (AnimalRoot) ParticleManager::Play(EffectId::BoosterAnimalChargeEndEffect, AnimalRoot->Position());
    float seconds = config.BoosterSequenceJumpDuration - config.BoosterSequenceAnticipationDuration;
    auto trail = createTrailEffect(EffectId::BoosterAnimalTrailEffect, seconds);
    After(seconds, [this, trail] { LeaveBehind(trail, &Object(), 0); });
    BoosterSequence::jumpTo();
}

void AnimalBoosterSequence::followThrough() {
    float seconds = BoardConfig::instance().BoosterSequencFollowThroughDuration;
    SoundManager::PlaySFX(SFXNames::PARAKEET_LAND);
    SoundManager::PlaySFX(SFXNames::RAINBOW_BOOSTER_LAND1);
    if (auto config = AnimalConfig::instance()) playAnimation(config->BreakerJumpFollowThrough, seconds);
    if (AnimalRoot) engine::TurnLocal(AnimalRoot, {0, 240, 0}, seconds);
    CreateLandingImpactEffect(EffectId::BoosterSingleLandEffect, _targetPosition, 0.5f, 1, false);
    NextAfter(seconds);
}

void AnimalBoosterSequence::main() {
    StandOnBoard();
    // hops is the moment when the last hop is over, and so the delay for the jump away; with
    // nothing to hop it is 0.
    float hops = PlayJumping();
    NextAfter(hops + PlayOffscreenJump(hops));
}

// Unlike the rainbow's hops each has its crouch before it.
float AnimalBoosterSequence::PlayJumping() {
    constexpr float trailStaysOn = 0.1f;
    if (!_animal || !AnimalRotation || !_thisAnimation) return 0;
    float all = 0, total = 0, extra = 0;
    for (auto& jump : _jumpDataList) all += jump.jumpDuration;
    for (auto& jump : _jumpDataList) {
        auto to = TurnTo(jump, total);
        if (!to) continue;
        float crouch = Anticipation(jump.jumpDuration);
        total += crouch;
        bool stuns = jump.destinationTile->HasCompanionBlock();
        // Two hops of 0.5 seconds with a crouch of 0.1 start at 0.1 and 0.7, and the method
        // answers 1.2. Their bands get 0.9 and 0.4 seconds; added to the starts that makes 1.0 and
        // 1.1, so the bands end in order, trailStaysOn apart.
        JumpAnimal({.to = *to,
                    .duration = jump.jumpDuration,
                    .height = jump.jumpHeight,
                    .delay = total,
                    .band = EffectId::BoosterAnimalTrailEffect,
                    .landing = stuns ? EffectId::IceChamberStompEffect : EffectId::BoosterAnimalImpactEffect,
                    .bandSeconds = extra + all - total});
        // The crouch is taken off the length and added to the delay, so the scale is reached at
        // the landing: 0.1 + 0.1 + 0.4 = 0.6 for the first of those hops.
        engine::Scale(AnimalRotation, BoardConfig::instance().BoosterRainbowDefaultAnimalScale,
                      jump.jumpDuration - crouch)
            .With(Ease::OutSine)
            .Delay(total + crouch);
        extra += trailStaysOn;
        total += jump.jumpDuration;
    }
    return total;
}

void AnimalBoosterSequence::Land(const Leap& leap) {
    // The jump away is the leap marked isLast, so it ends without the sound.
    if (!leap.isLast) SoundManager::PlaySFX(SFXNames::RAINBOW_BOOSTER_LAND1);
    CreateLandingImpactEffect(leap.landing, leap.to, 0.5f, 1, false);
}

float AnimalBoosterSequence::PlayOffscreenJump(float delay) {
    constexpr float seconds = 1, height = 2, lowerThanHome = 6;
    // Still answers 1 second, so that main goes on to end when there is no animal.
    if (!_thisAnimation || !AnimalRoot) return seconds;
    float crouch = Anticipation(seconds);
    if (AnimalRotation) engine::TurnLocal(AnimalRotation, LeftRotation, crouch).Delay(delay);
    JumpAnimal({.to = OffTheBoard() - Vector3(0, lowerThanHome, 0),
                .duration = seconds,
                .height = height,
                .delay = delay - crouch,
                .band = EffectId::BoosterAnimalTrailEffect,
                .landing = EffectId::BoosterAnimalImpactEffect,
                .bandSeconds = seconds,
                .isLast = true});
    engine::Scale(AnimalRoot, BoardConfig::instance().BoosterSequenceJumpAwayAnimalScale, seconds).Delay(delay);
    return seconds;
}

void AnimalBoosterSequence::end() {
    BoosterSequence::end();
    engine::Destroy(&Object());
}

void AnimalBoosterSequence::OnDestroyed() {
    // Runs as well when the show is removed early, so the charge effect doesn't outlive it.
    Destroy(_chargeEffect);
    HoppingSequence::OnDestroyed();
}
