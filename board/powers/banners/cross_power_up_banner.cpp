/*
 * Plans a whole show in advance as delays from its start: the animal runs along one line of cells,
 * then along a second, while the pieces light up and break on timers of their own. PlaySequence
 * adds up the times that BreakGamePieces and Run return, and the second run and the clean-up start
 * from that sum. No step waits for word that an earlier one is done, so the timings have to agree
 * with each other.
 */
#include "board/powers/banners/cross_power_up_banner.h"
#include "app/config/animals/animal_config.h"
#include "board/powers/banners/purchase_menu_game_piece.h"
#include "core/util/objects.h"
#include "effects/effect_controller.h"
#include "engine/animation/animator.h"

static const Register<CrossPowerUpBannerController> registered("CrossPowerUpBannerController");

void CrossPowerUpBannerController::Describe(Fields& fields) {
    PowerUpBannerController::Describe(fields);
    ENGINE_FIELDS(HorizontalStartLocator, HorizontalEndLocator, HorizontalPieces, HorizontalMoveDuration,
                  HorizontalActivateDelay, VerticalStartLocator, VerticalEndLocator, VerticalPieces,
                  VerticalMoveDuration, VerticalActivateDelay, _tileEffects, _tileHighlightEffects);
}

void CrossPowerUpBannerController::OnDestroyed() {
    // The dust is made once and reused by later shows, so it is given up only with the banner.
    if (_trailEffect) engine::Destroy(&_trailEffect->Object());
}

float CrossPowerUpBannerController::PlaySequence() {
    constexpr float untilItBreaks = 0.4f, untilThePiecesAreBack = 0.5f;
    CGUtil::SetActive(_animal, true);
    Color background = BackgroundNow();
    TintBackground(background, BackgroundTint, 0);
    SetUpLightEffect();
    ActivateGamePieces(HorizontalPieces, HorizontalActivateDelay);
    // With five pieces and the default times, the row lights up from 0.2 s and breaks from 0.6 s,
    // one piece every 0.1 s. The sum is 0.5 + 1.2 = 1.7 s, so the animal, whose run ends at 1.2 s,
    // stands for 0.5 s before the column begins.
    float time = BreakGamePieces(HorizontalPieces, HorizontalActivateDelay + untilItBreaks) +
                 Run(HorizontalStartLocator, HorizontalEndLocator, HorizontalMoveDuration, 0, false);
    ActivateGamePieces(VerticalPieces, time + VerticalActivateDelay);
    // Both calls read the time before the sum is added to it. In the example above the second run
    // starts at 1.7 s, its first piece breaks at 2.7 s, and the new time is 1.7 + 0.5 + 1.8 = 4 s.
    time += BreakGamePieces(VerticalPieces, time + VerticalActivateDelay + untilItBreaks) +
            Run(VerticalStartLocator, VerticalEndLocator, VerticalMoveDuration, time, true);
    TintBackground(BackgroundTint, background, time);
    time += untilThePiecesAreBack;
    After(time, [this] { SpawnGamePieces(); });
    return time;
}

// ---------------------------------------------------------------------- Cells

void CrossPowerUpBannerController::SetUpLightEffect() {
    constexpr float apart = 0.05f;
    float delay = 0;
    for (auto& effect : _tileEffects) {
        // A missing effect takes no time, so the others still follow each other at 0.05 s.
        if (!effect) continue;
        After(delay, [effect] {
            if (!effect) return;
            effect->Object().SetActive(true);
            effect->PlayEffect();
        });
        delay += apart;
    }
    CGUtil::SetActive(_tileHighlightEffects, true);
}

// Stops the effects at once but switches their objects off 0.6 s later, which leaves them time to
// die down. That wait has to stay shorter than the pause between two shows, or it would darken
// cells that the next show has just lit.
void CrossPowerUpBannerController::StopTileEffects() {
    constexpr float untilTheyAreOut = 0.6f;
    for (auto& effect : _tileEffects) {
        if (!effect) continue;
        effect->StopEffect();
        After(untilTheyAreOut, [effect] {
            if (effect) effect->Object().SetActive(false);
        });
    }
}

constexpr float nextPiece = 0.1f;

void CrossPowerUpBannerController::ActivateGamePieces(const Pieces& pieces, float delay) {
    for (auto& piece : pieces) {
        // An empty slot takes no time here, though it does in BreakGamePieces: pieces in the first
        // and third slots light up 0.1 s apart and break 0.2 s apart.
        if (!piece) continue;
        piece->ActivateGamePiece(delay);
        delay += nextPiece;
    }
}

// The animal takes as long over a cell without a piece.
float CrossPowerUpBannerController::BreakGamePieces(const Pieces& pieces, float delay) {
    for (auto& piece : pieces) {
        if (piece) piece->BreakGamePiece(delay);
        delay += nextPiece;
    }
    return nextPiece * float(pieces.size());
}

void CrossPowerUpBannerController::SpawnGamePieces() {
    for (auto* pieces : {&HorizontalPieces, &VerticalPieces})
        for (auto& piece : *pieces)
            if (piece) piece->SpawnGamePiece(0);
    StopTileEffects();
    CGUtil::SetActive(_tileHighlightEffects, false);
}

// ---------------------------------------------------------------------- Runs

float CrossPowerUpBannerController::Run(const Ref<SceneObject>& from, const Ref<SceneObject>& to, float duration,
                                        float delay, bool runDown) {
    // A run without both ends adds no time, but the pieces still light up and break.
    if (!from || !to) return 0;
    // The locators are read when the show is planned, not when the run begins.
    After(delay, [=, this, start = from->Position(), turn = from->Rotation(), end = to->Position()] {
        moveAnimal(start, turn, end, duration, runDown);
    });
    return duration;
}

void CrossPowerUpBannerController::moveAnimal(Vector3 start, engine::Quaternion startRot, Vector3 end,
                                              float moveDuration, bool runDown) {
    constexpr float pace = 1.2f;
    auto config = AnimalConfig::instance();
    if (!AnimalRoot || !_animal || !_thisAnimation || !config) return;
    if (!_trailEffect) _trailEffect = SpawnBehindAnimal(EffectId::BoosterAnimalDustTrailEffect, {});
    if (_trailEffect) _trailEffect->PlayEffect();
    AnimalRoot->SetPosition(start);
    AnimalRoot->SetRotation(startRot);
    // The end of the previous run switched the animator off, so each run has to switch it on
    // again.
    _thisAnimation->SetEnabled(true);
    if (_thisAnimation->HasState(config->BreakerJumpLoop)) {
        _thisAnimation->Speed = pace;
        _thisAnimation->Play(runDown ? config->CrossBreakerDown : config->WalkAnim, 0, 0);
    }
    engine::Move(AnimalRoot, end, moveDuration).Then(this, [this] {
        if (_thisAnimation) _thisAnimation->SetEnabled(false);
        if (_trailEffect) _trailEffect->StopEffect();
    });
}
