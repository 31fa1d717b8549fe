/*
 * Fills the buildup and combo effects with models of the pieces they stand for. Both Init methods
 * go through ShowModel, which clears the root before it adds a model, so a reused effect doesn't
 * keep its last piece. A null piece changes nothing at its root.
 */
#include "board/powers/effects/breaker_buildup.h"
#include "board/powers/effects/particle_manager.h"

static const Register<BreakerBuildupEffectController> buildup("BreakerBuildupEffectController");
static const Register<ComboGamepieceEffectController> combo("ComboGamepieceEffectController");

// Each use of a pooled effect has a model of its own.
static void ShowModel(const Ref<SceneObject>& root, const BlockModel& piece, bool withIdleEffect) {
    auto manager = ParticleManager::instance();
    if (!root || !manager) return;
    for (auto& old : root->Children()) engine::Destroy(old);
    if (auto model = manager->CreateGamePieceModel(piece)) model->SetParent(root, Keep::LocalValues);
    if (withIdleEffect) manager->CreateBlockIdleEffect(root->Position(), piece.Type(), root);
}

void BreakerBuildupEffectController::Describe(Fields& fields) {
    EffectController::Describe(fields);
    fields("GamePieceRoot", GamePieceRoot);
    fields("EffectsRoot", EffectsRoot);
}

void BreakerBuildupEffectController::Init(const BlockModel* piece) {
    if (!piece) return;
    ShowModel(GamePieceRoot, *piece, false);
    // The angle is also written when it is 0, because a reused effect may still be turned from a
    // row breaker.
    if (EffectsRoot) EffectsRoot->SetLocalAngles({0, 0, piece->Type() == BlockTypes::ROW_BREAKER ? 90.f : 0.f});
    // The special piece of a colour breaks like any other of it.
    auto& ofColor = ParticleManager::GetBlockBreakAnimationDataFromColor(piece->Color);
    auto look = Object().Find<EffectLook>();
    // Without colours for this piece the look keeps those it already wears.
    if (look && !ofColor.IsNull()) look->WearColors(EffectCatalogue::ColorsOf(ofColor.Colors));
}

void ComboGamepieceEffectController::Describe(Fields& fields) {
    EffectController::Describe(fields);
    fields("FirstRoot", FirstRoot);
    fields("SecondRoot", SecondRoot);
}

void ComboGamepieceEffectController::Init(const BlockModel* first, const BlockModel* second) {
    // The two sides are independent, so one piece is shown even if the other is null.
    if (first) ShowModel(FirstRoot, *first, true);
    if (second) ShowModel(SecondRoot, *second, true);
}
