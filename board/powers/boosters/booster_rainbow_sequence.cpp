/*
 * Plays two booster shows on the step chain of BoosterSequence: one that hops over a list of cells
 * and one that jumps on the spot. In the hopping show, main plans everything at once: the summed
 * time of the hops becomes the delay for the leap off the board, the fade of the dark and the
 * bursts. The charge effects collected while planning the hops are kept in a list, and the bursts
 * use it up in the same order. Blocks raised to another sorting layer are remembered and reset on
 * destruction. The second show instead keeps one scale that its jumps multiply.
 */
#include "board/powers/boosters/booster_rainbow_sequence.h"
#include "app/config/animals/animal_config.h"
#include "board/model/board_config.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "core/constants/layers.h"
#include "core/constants/sfx_names.h"
#include "core/log/log.h"
#include "core/util/board_cameras.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/render/line.h"
#include "services/sound_manager.h"

static const Register<BoosterRainbowSequence> rainbow("BoosterRainbowSequence");

void BoosterRainbowSequence::Describe(Fields& fields) {
    HoppingSequence::Describe(fields);
    ENGINE_FIELDS(BoosterCanvas, BlackOverlayImage);
}

void BoosterRainbowSequence::OnCreated() {
    if (BoosterCanvas) {
        BoosterCanvas->Viewer = BoardCameras::Board();
        BoosterCanvas->Fit();
    }
    if (!BlackOverlayImage) return;
    // The alpha the image comes with counts as full darkness: followThrough fades up to it and
    // main fades down from it. It has to be read before the next line clears the image, or the
    // dark would stay at 0.
    _blackOverlayAlpha = BlackOverlayImage->Alpha();
    BlackOverlayImage->SetAlpha(0);
}

// Without a source tile nothing begins, not even the first step. The copied jumps hold plain
// pointers to tile models, and main reads these again several steps later, so the models must live
// until then.
void BoosterRainbowSequence::Init(const Ref<TileView>& sourceTile, const std::vector<Jump>& jumpDataList) {
    if (!sourceTile) return;
    _jumpDataList = jumpDataList;
    SetTileSortingLayer(sourceTile);
    auto* board = sourceTile->Board();
    for (auto& jump : _jumpDataList)
        for (auto* tile : jump.activationTiles)
            if (board) SetTileSortingLayer(board->GetTile(tile->X(), tile->Y(), true));
    // Comes last, because Begin starts the chain of steps and main works from the stored jumps.
    Begin(sourceTile);
}

void BoosterRainbowSequence::start() {
    using Show = BoosterSequence;
    // There is no jumpAway step, since main plans the leap off the board itself. The pointers name
    // members of the base class, but calls through them are virtual, so followThrough, main and
    // end reach the overrides of this class.
    Play(BoosterType::RAINBOW, {&Show::beforeJump, &Show::anticipateJump, &Show::jumpTo, &Show::followThrough,
                                &Show::celebrate, &Show::main, &Show::end});
}

// ---------------------------------------------------------------------- The dark, and what shines in it

void BoosterRainbowSequence::SetTileSortingLayer(const Ref<TileView>& tile) {
    if (!tile) return;
    for (int layer : {int(TileModel::SWAP_LAYER), int(TileModel::CONTAINER_LAYER)})
        if (auto block = tile->GetBlockForLayer(layer)) {
            block->SetSpriteSortingLayer("Booster");
            // A cell is handled once in Init and again when the animal lands, so the same block
            // can be on this list twice.
            _affectedBlocks.push_back(block);
        }
}

void BoosterRainbowSequence::ResetBlockSortingLayers() {
    // The list is emptied before the loop, so a second call finds nothing to reset.
    for (auto& block : std::exchange(_affectedBlocks, {}))
        if (block) block->ResetSpriteSortingLayer();
}

void BoosterRainbowSequence::FadeBlackOverlay(float from, float to, float delay) {
    constexpr float seconds = 0.5f;
    if (!BlackOverlayImage) return;
    engine::Schedule->Value(this, from, to, seconds, [this](float alpha) { BlackOverlayImage->SetAlpha(alpha); })
        .Delay(delay);
}

void BoosterRainbowSequence::followThrough() {
    FadeBlackOverlay(0, _blackOverlayAlpha, 0);
    BoosterSequence::followThrough();
}

// ---------------------------------------------------------------------- Its hops

void BoosterRainbowSequence::main() {
    constexpr float untilTheEnd = 0.4f;
    StandOnBoard();
    // Has to run before the bursts are planned: it fills _chargeEffects, whose size
    // PlayGamePieceBreakEffects reads at once. With hops of 1.5 s in total and four effects 0.1 s
    // apart, the bursts start at 1.5 s and the next step at 1.5 + 0.4 + 0.4 = 2.3 s.
    float hops = PlayJumping();
    After(hops, [this] { HideBooster(); });
    // The duration it returns isn't part of the wait below, so the step can be over before the
    // leap is.
    PlayOffscreenJump(hops);
    FadeBlackOverlay(_blackOverlayAlpha, 0, hops);
    float bursts = PlayGamePieceBreakEffects(hops);
    NextAfter(hops + bursts + untilTheEnd);
}

float BoosterRainbowSequence::PlayJumping() {
    constexpr float trailStaysOn = 0.1f;
    if (_jumpDataList.empty()) {
        Log::Warning(this, "Jump data list is null or empty.");
        return 0;
    }
    float all = 0, total = 0, extra = 0;
    // Summed before the loop, because the band of the first hop already depends on the length of
    // the whole chain.
    for (auto& jump : _jumpDataList) all += jump.jumpDuration;
    for (std::size_t i = 0; i < _jumpDataList.size(); i++) {
        auto& jump = _jumpDataList[i];
        auto to = TurnTo(jump, total);
        // A jump without a place to go to is left out and adds nothing to total, so the next one
        // starts in its stead.
        if (!to) continue;
        // Three hops of 0.5 s get the delays 0, 0.5 and 1 and bandSeconds of 1.5, 1.1 and 0.7.
        // Delay and band add up to 1.5, 1.6 and 1.7, so the ends lie 0.1 s apart, in the order of
        // the hops.
        JumpAnimal({.to = *to,
                    .duration = jump.jumpDuration,
                    .height = jump.jumpHeight,
                    .delay = total,
                    .bandSeconds = extra + all - total,
                    .order = int(i)});
        // Raised before the charge effects are planned, so that they start when the hop is over
        // and not when it begins.
        total += jump.jumpDuration;
        ActivateChargeEffects(jump, total);
        extra += trailStaysOn;
    }
    return total;
}

void BoosterRainbowSequence::Land(const Leap& leap) {
    constexpr int lastSound = 7;
    // The counter starts at 1 and keeps rising, but the number in the name stops at 7: the ninth
    // landing sounds like the seventh.
    SoundManager::PlaySFX(SFXNames::RAINBOW_BOOSTER_LAND + std::to_string(std::min(_jumpCounter++, lastSound)));
    CreateLandingImpactEffect(leap.landing, leap.to, 1, 1, false);
}

void BoosterRainbowSequence::ActivateChargeEffects(const Jump& jump, float delay) {
    auto* board = _targetTile ? _targetTile->Board() : nullptr;
    for (auto* model : jump.activationTiles) {
        auto tile = board ? board->GetTile(model->X(), model->Y(), true) : nullptr;
        if (!tile) continue;
        // Compares pointers, so the landing cell gets the stomp effect if destinationTile is the
        // very object listed in activationTiles.
        bool isLanding = model == jump.destinationTile;
        auto effect = ParticleManager::Play(isLanding ? EffectId::BoosterRainbowStompEffect
                                                      : EffectId::BoosterRainbowChargeEffect,
                                            tile->Object().Position());
        if (effect) _chargeEffects.push_back(effect);
        After(delay, [this, tile, effect] {
            if (effect) effect->PlayEffect();
            // The piece may have become another.
            SetTileSortingLayer(tile);
        });
    }
}

// ---------------------------------------------------------------------- The end

float BoosterRainbowSequence::PlayOffscreenJump(float delay) {
    constexpr float height = 2;
    auto& config = BoardConfig::instance();
    float seconds = config.BoosterRainbowEndingJumpDuration, crouch = Anticipation(seconds);
    if (_jumpDataList.empty() || !_thisAnimation || !AnimalRoot) return seconds;
    if (AnimalRotation) engine::TurnLocal(AnimalRotation, LeftRotation, crouch).Delay(delay);
    // The leap is handed a delay shortened by the crouch, while the scaling waits for the full
    // one. With a delay of 1.5 s and a crouch of 0.1 s they get 1.4 and 1.5.
    JumpAnimal({.to = OffTheBoard(),
                .duration = seconds,
                .height = height,
                .delay = delay - crouch,
                .bandSeconds = seconds,
                .isLast = true});
    engine::Scale(AnimalRoot, config.BoosterSequenceJumpAwayAnimalScale, seconds).Delay(delay);
    return seconds;
}

float BoosterRainbowSequence::PlayGamePieceBreakEffects(float delay) {
    float apart = BoardConfig::instance().BoosterRainbowBurstDelay;
    float time = 0;
    // Four effects 0.1 s apart burst at 0, 0.1, 0.2 and 0.3 after the delay, and the result is
    // 0.4, as the gap after the last one counts too. The callbacks keep an index: Destroy empties
    // an entry without removing it, so the later indices stay right.
    for (std::size_t i = 0; i < _chargeEffects.size(); i++, time += apart)
        After(delay + time, [this, i] {
            SoundManager::PlaySFX(SFXNames::RAINBOW_BOOSTER_END);
            if (!_chargeEffects[i]) return;
            ParticleManager::Play(EffectId::BoosterRainbowExplodeEffect, _chargeEffects[i]->Object().Position());
            Destroy(_chargeEffects[i]);
        });
    return time;
}

void BoosterRainbowSequence::end() {
    // It may go home in the middle of its leap.
    if (!_trailEffects.empty()) LeaveBehind(_trailEffects.back(), &Object(), 0);
    BoosterSequence::end();
    ParticleManager::Play(EffectId::BoosterCompleteEffect, _targetPosition);
    HideBooster();
    // Needed here, because BoosterSequence::OnDestroyed leaves the backer alone once the animal
    // has been returned.
    HideBacker();
    // Until then the raised blocks keep their sorting layer, which OnDestroyed resets.
    engine::DestroyAfter(&Object(), BoardConfig::instance().BoosterRainbowEndingJumpDuration / 2);
}

void BoosterRainbowSequence::OnDestroyed() {
    ResetBlockSortingLayers();
    // Entries that have burst are null by now and are passed over; the others belong to a show
    // that was cut short.
    for (auto& effect : _chargeEffects) Destroy(effect);
    HoppingSequence::OnDestroyed();
}

// ---------------------------------------------------------------------- Two rainbows

static const Register<BoosterDoubleRainbowSequence> doubleRainbow("BoosterDoubleRainbowSequence");

void BoosterDoubleRainbowSequence::Init(const Ref<TileView>& targetTile) {
    // Read before Begin, because FetchBooster sets the scale of the picture to 0 in the first
    // step.
    if (BoosterSprite) spriteScale = BoosterSprite->Object().LocalScale();
    Begin(targetTile);
}

void BoosterDoubleRainbowSequence::start() {
    using Show = BoosterSequence;
    Play(BoosterType::RAINBOW, {&Show::beforeJump, &Show::anticipateJump, &Show::jumpTo, &Show::followThrough,
                                &Show::celebrate, &Show::main, &Show::jumpAway, &Show::end});
}

void BoosterDoubleRainbowSequence::followThrough() {
    constexpr float factor = 0.25f;
    float seconds = BoardConfig::instance().BoosterSequencFollowThroughDuration;
    SoundManager::PlaySFX(SFXNames::PARAKEET_LAND);
    SoundManager::PlaySFX(SFXNames::RAINBOW_BOOSTER_LAND1);
    if (auto config = AnimalConfig::instance()) playAnimation(config->BreakerJumpFollowThrough, seconds);
    if (AnimalRoot) engine::TurnLocal(AnimalRoot, {0, 240, 0}, seconds);
    CreateLandingImpactEffect(EffectId::BoosterDoubleRainbowLandingEffect, _targetPosition, factor, factor, false);
    ShowBooster();
    if (BoosterSprite) {
        Ref<SceneObject> picture = &BoosterSprite->Object();
        // From a resting scale of 1 the picture swells to 1.3 and settles at 1.15. The two jumps
        // that follow bring it to 1.38 and then to 1.656.
        engine::Scale(picture, spriteScale * 1.3f, 0.2f)
            .With(Ease::OutQuad)
            .Delay(0.8f * seconds)
            .Then(this, [=, this] {
                spriteScale = spriteScale * 1.15f;
                engine::Scale(picture, spriteScale, 0.3f).With(Ease::OutElastic);
            });
    }
    NextAfter(seconds);
}

void BoosterDoubleRainbowSequence::celebrate() {
    auto& config = BoardConfig::instance();
    jumpAnimal(config.BoosterDoubleRainbowCelebrateJumpHeight, config.BoosterDoubleRainbowCelebrateDuration, 160);
    NextAfter(config.BoosterDoubleRainbowCelebrateDuration);
}

void BoosterDoubleRainbowSequence::main() {
    auto& config = BoardConfig::instance();
    jumpAnimal(config.BoosterDoubleRainbowJumpHeight, config.BoosterDoubleRainbowJumpDuration, 200);
    NextAfter(config.BoosterDoubleRainbowJumpDuration);
}

void BoosterDoubleRainbowSequence::jumpAnimal(float height, float duration, float degrees) {
    auto config = AnimalConfig::instance();
    // Without an animal the booster doesn't grow either, but the show goes on, as the calling
    // steps set their own NextAfter.
    if (!_thisAnimation || !_animal || !config) return;
    // The crouch is taken off at both ends: 1 s with a crouch of 0.2 s leaves 0.6 s in the air,
    // and the booster is hit at 0.8 s.
    float crouch = Anticipation(duration), flight = duration - 2 * crouch;
    SoundManager::PlaySFX(SFXNames::RAINBOW_BOOSTER_JUMP);
    playAnimation(config->BreakerJumpLoop, duration);
    if (AnimalRoot) {
        // Ends earlier turns and scalings of the carrier, which would otherwise work against the
        // new turn.
        engine::CancelTweens(AnimalRoot);
        Hop(height, flight, crouch);
        engine::TurnAround(AnimalRoot, {0, 1, 0}, degrees, flight).With(Ease::InOutSine).Delay(crouch);
    }
    After(crouch + flight, [this] {
        SoundManager::PlaySFX(SFXNames::CASCADE_01);
        if (!BoosterSprite) return;
        engine::Scale(&BoosterSprite->Object(), spriteScale * 1.2f, 0.4f).With(Ease::OutElastic);
        spriteScale = spriteScale * 1.2f;
    });
}

void BoosterDoubleRainbowSequence::jumpAway() {
    // This timer runs beside the leap and doesn't hold up the next step.
    After(BoardConfig::instance().BoosterDoubleRainbowExplodeDelay, [this] { HideBooster(); });
    BoosterSequence::jumpAway();
}

void BoosterDoubleRainbowSequence::end() {
    HideBacker();
    BoosterSequence::end();
    // Comes after the base step, so the animal has been given back before the carrier is destroyed
    // in OnDestroyed.
    engine::Destroy(&Object());
}
