/*
 * Shows an effect with the picture of a game piece and plays named animation states on the
 * animator of its own object. Without an animator a request to play is dropped silently; a state
 * that the animator lacks is logged instead.
 */
#include "board/powers/effects/game_piece_effect.h"
#include "core/log/log.h"
#include "engine/animation/animator.h"
#include "engine/render/renderer.h"

static const Register<GamePieceEffectController> registered("GamePieceEffectController");

void GamePieceEffectController::Describe(Fields& fields) {
    EffectController::Describe(fields);
    fields("GamePieceSprite", GamePieceSprite);
}

void GamePieceEffectController::OnCreated() { _myAnimator = Object().Find<engine::Animator>(); }

// A null picture leaves the present one in place, so this cannot clear the sprite.
void GamePieceEffectController::SetGamePieceSprite(const std::shared_ptr<engine::Picture>& picture) {
    if (picture && GamePieceSprite) GamePieceSprite->SetImage(picture);
}

void GamePieceEffectController::PlayAnimation(int layer, std::string_view stateName) {
    if (!_myAnimator) return;
    if (_myAnimator->HasState(stateName, layer)) return _myAnimator->Play(stateName, layer, 0);
    Log::Warning(this, "Animation state " + std::string(stateName) + " not found on " + _myAnimator->Object().Name());
}

void GamePieceEffectController::StopEffect() {
    PlayEndAnimation();
    EffectController::StopEffect();
}
