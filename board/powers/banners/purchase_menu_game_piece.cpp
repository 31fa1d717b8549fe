/*
 * Turns a banner's requests into animator states that start after a delay. The clips in turn call
 * the operations named in Describe, which show the impact and switch the break effect on and off.
 * Banners therefore decide only when a piece changes, while the clips decide when its effects
 * appear.
 */
#include "board/powers/banners/purchase_menu_game_piece.h"
#include "board/view/effects/breaker_buildup.h"
#include "core/log/log.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/animation/animator.h"
#include "engine/ui/image.h"

static const Register<PurchaseMenuGamePieceController> registered("PurchaseMenuGamePieceController");

void PurchaseMenuGamePieceController::Describe(Fields& fields) {
    ENGINE_FIELDS(GamePiece, ImpactEffectData, BreakEffect, _animator);
    // Clips reach these operations by name, so renaming one here means changing the clips too.
    fields("PlayGamePieceAnimation", &PurchaseMenuGamePieceController::PlayGamePieceAnimation);
    fields("CreateImpactEffect", &PurchaseMenuGamePieceController::CreateImpactEffect);
    fields("EnableBreakEffect", &PurchaseMenuGamePieceController::EnableBreakEffect);
    fields("DisableBreakEffect", &PurchaseMenuGamePieceController::DisableBreakEffect);
}

void PurchaseMenuGamePieceController::OnCreated() {
    if (!_animator) _animator = Object().Find<engine::Animator>();
}

// Keeps only the pointer to the name until the delay is over, so the name has to live that long,
// as the literals passed here do. Requests do not cancel each other; callers have to put their
// delays in order.
void PurchaseMenuGamePieceController::PlayAfter(float delay, const char* animation) {
    After(delay, [this, animation] {
        if (GamePiece) PlayGamePieceAnimation(animation);
    });
}

float PurchaseMenuGamePieceController::BreakGamePiece(float delay) {
    PlayAfter(delay, "Break");
    return delay;
}

void PurchaseMenuGamePieceController::PlayGamePieceAnimation(const std::string& animationName) {
    // Starts the state from its beginning, even if it is already playing.
    if (_animator) return _animator->Play(animationName, 0, 0);
    Log::Warning(this, "No animator attached to booster purchase game piece " + Object().Name());
}

void PurchaseMenuGamePieceController::CreateImpactEffect() {
    // An empty prefab name means that this piece has no impact effect.
    if (ImpactEffectData.GetPrefabName().empty()) return;
    auto effect = ParticleManager::Play(ImpactEffectData, Object().Position());
    if (!effect) return;
    effect->Object().SetParent(&Object());
    // Over the window, where it stands in the tree.
    CGUtil::SetLayerAll(&effect->Object(), Object().Layer());
    CGUtil::SetRenderOrderAll(&effect->Object(), "Default");
}

void PurchaseMenuGamePieceController::EnableBreakEffect() {
    if (!BreakEffect) return;
    // DisableBreakEffect switches the object off, so it has to be on again before it plays.
    BreakEffect->Object().SetActive(true);
    BreakEffect->PlayEffect();
}
void PurchaseMenuGamePieceController::DisableBreakEffect() {
    if (BreakEffect) BreakEffect->Object().SetActive(false);
}
