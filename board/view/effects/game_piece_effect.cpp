/*
 * Plays named animator states for the effect of a piece and puts the picture of that piece on a
 * sprite, a mesh or both. The animator is looked up once, on creation; without one, playing a
 * state does nothing and the remaining time is 0.
 */
#include "board/view/effects/game_piece_effect.h"
#include "board/view/effects/game_piece_model.h"
#include "core/log/log.h"
#include "engine/animation/animator.h"
#include "engine/render/renderer.h"
#include <cmath>

static const Register<GamePieceEffectController> registered("GamePieceEffectController");

void GamePieceEffectController::Describe(Fields& fields) {
    EffectController::Describe(fields);
    ENGINE_FIELDS(GamePieceSprite, GamePieceMesh);
}

void GamePieceEffectController::OnCreated() {
    EffectController::OnCreated();
    _myAnimator = Object().Find<engine::Animator>();
}

void GamePieceEffectController::SetGamePieceSprite(const std::shared_ptr<engine::Picture>& picture) {
    if (!picture) return;
    if (GamePieceSprite) GamePieceSprite->SetImage(picture);
    if (GamePieceMesh) GamePieceMesh->SetSprite(picture);
}

void GamePieceEffectController::PlayAnimation(int layer, std::string_view stateName) {
    if (!_myAnimator) return;
    if (_myAnimator->HasState(stateName, layer)) return _myAnimator->Play(stateName, layer, 0);
    Log::Warning(this, "Animation state " + std::string(stateName) + " not found on " + _myAnimator->Object().Name());
}

void GamePieceEffectController::StopEffect() {
    // The end state is asked for before the base class does its own stopping.
    PlayEndAnimation();
    EffectController::StopEffect();
}

void GamePieceEffectController::DestroyEffect(float delay) { engine::DestroyAfter(&Object(), delay); }

float GamePieceEffectController::getRemainingPlayBackTime(int layer, std::string_view stateName) const {
    // The position counts rounds and its fraction is the progress of the present one: at 2.25,
    // with a length of 2 s, (3 - 2.25) * 2 = 1.5 s remain. On a whole number the answer is 0.
    if (!_myAnimator || _myAnimator->State(layer) != stateName) return 0;
    float rounds = _myAnimator->StatePosition(layer);
    return (std::ceil(rounds) - rounds) * _myAnimator->StateLength(layer);
}
