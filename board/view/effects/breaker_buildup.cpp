/*
 * Dresses effects with the pieces they stand for. ShowPieces leads to SetUpEffect, which makes a
 * model for each piece, hangs it under a root of the effect and colours the shards; a single piece
 * also plays a clip and turns the effect, while a pair gets an idle effect at each place. The
 * controllers own these models until the next use or their own end. Debug mode sends pieces made
 * from its fields down the same path. The burst of a broken piece merely starts the animation of
 * its shards.
 */
#include "board/view/effects/breaker_buildup.h"
#include "board/model/game_resource_manager.h"
#include "board/view/block_break_animation.h"
#include "board/view/block_view.h"
#include "board/view/effects/game_piece_model.h"
#include "core/constants/layers.h"
#include "core/util/objects.h"
#include "effects/particle_manager.h"
#include "engine/animation/animator.h"
#include "engine/render/renderer.h"

static const Register<BreakerBuildupEffectController> buildup("BreakerBuildupEffectController");
static const Register<LineLineComboBuildUpEffectController> lineLine("LineLineComboBuildUpEffectController");
static const Register<LineXBuildUpEffectController> lineX("LineXBuildUpEffectController");
static const Register<ComboGamepieceEffectController> combo("ComboGamepieceEffectController");
static const Register<BlockBreakEffectController> blockBreak("BlockBreakEffectController");

// Each use of a pooled effect has a model of its own.
static void Replace(Ref<SceneObject>& old, const Ref<SceneObject>& made, const Ref<SceneObject>& root) {
    // The old model goes even if no new one was made, so that a reused effect does not show the
    // last piece.
    if (old) engine::Destroy(old);
    old = made;
    if (!made) return;
    CGUtil::SetLayerAll(made, GameConst::UL_BOARD);
    // Keeps the local numbers under the new parent; the reset then clears them, so that the model
    // sits right at the root.
    made->SetParent(root, Keep::LocalValues);
    CGUtil::ResetTransformLocal(made);
}

static void WarnOfDebugMode(const Component& effect) {
    Log::Warning(&effect, "Debug mode activated for " + effect.Object().Name() + ". Needs to be deactivated.");
}

// ---------------------------------------------------------------------- One piece

void BreakerBuildupEffectController::Describe(Fields& fields) {
    EffectController::Describe(fields);
    ENGINE_FIELDS(EffectsRoot, GamePieceRoot, BreakPieces, _idleEffect, DebugMode, DebugBlockType, DebugBlockColor);
}

void BreakerBuildupEffectController::OnCreated() {
    if (DebugMode) WarnOfDebugMode(*this);
    EffectController::OnCreated();
}

void BreakerBuildupEffectController::SetUpEffect(const BlockModel* piece) {
    // Without a piece, the model, rotation and colours of the last use stay.
    if (!piece) return;
    auto manager = ParticleManager::instance();
    if (GamePieceRoot && manager) {
        Replace(_gamePieceModel, manager->CreateGamePieceModel(*piece), GamePieceRoot);
        auto animator = _gamePieceModel ? _gamePieceModel->Find<engine::Animator>() : nullptr;
        // Virtual: the line combos answer their one clip for whatever type the piece has. Here an
        // unknown type gives an empty name, which plays nothing.
        auto clip = getAnimationClipName(piece->Type());
        if (animator && animator->ActiveAndEnabled() && !clip.empty()) animator->Play(clip);
    }
    // Needs neither manager nor root, so the direction is set even when no model could be made.
    SetEffectsRotation(piece->Type());
    // A white piece leaves the shards as they are.
    if (BreakPieces && piece->Color != BlockColors::NONE) BreakPieces->SetEffectsColor(piece->Color);
}

std::string_view BreakerBuildupEffectController::getAnimationClipName(BlockTypes type) const {
    switch (type) {
    case BlockTypes::ROW_BREAKER: return "RowBreak";
    case BlockTypes::COLUMN_BREAKER: return "ColumnBreak";
    case BlockTypes::X_BREAKER: return "XBreak";
    case BlockTypes::BOMB_BREAKER: return "BombBreak";
    default: Log::Warning(this, "Invalid block type game piece " + std::string(engine::NameOf(type))); return {};
    }
}

void BreakerBuildupEffectController::SetEffectsRotation(BlockTypes type) {
    float angle = 0;
    switch (type) {
    // The effect lies as for a column, and a row turns it a quarter about z.
    case BlockTypes::ROW_BREAKER: angle = 90; break;
    case BlockTypes::COLUMN_BREAKER:
    case BlockTypes::X_BREAKER:
    case BlockTypes::BOMB_BREAKER:
    case BlockTypes::CROSS_BREAKER: break;
    default: Log::Warning(this, "Invalid block type game piece combo " + std::string(engine::NameOf(type)));
    }
    // Set for 0 too, since a reused effect may still be turned from a row.
    if (EffectsRoot) EffectsRoot->SetAngles({0, 0, angle});
}

void BreakerBuildupEffectController::OnEnabled() {
    if (!DebugMode) return;
    BlockModel piece(DebugBlockColor, DebugBlockType);
    SetUpEffect(&piece);
}
void BreakerBuildupEffectController::OnDisabled() {
    // The exchange leaves null behind, so that neither Replace nor OnDestroyed destroys the model
    // a second time. Outside debug mode the model stays while the effect is disabled.
    if (DebugMode && _gamePieceModel) engine::Destroy(std::exchange(_gamePieceModel, nullptr));
}
void BreakerBuildupEffectController::OnDestroyed() {
    if (_gamePieceModel) engine::Destroy(_gamePieceModel);
    // The idle effect goes with its whole object, not just the component.
    if (_idleEffect) engine::Destroy(&_idleEffect->Object());
}

// ---------------------------------------------------------------------- Two pieces

void ComboGamepieceEffectController::Describe(Fields& fields) {
    EffectController::Describe(fields);
    ENGINE_FIELDS(GamePiece1, GamePiece2, GamePiece1Effect, GamePiece2Effect, BreakPieces1, BreakPieces2, DebugMode,
                  DebugBlock1Type, DebugBlock1Color, DebugBlock2Type, DebugBlock2Color);
}

void ComboGamepieceEffectController::OnCreated() {
    if (DebugMode) WarnOfDebugMode(*this);
    EffectController::OnCreated();
}

// Only bombs have a model of their own. Of the others, the picture flies.
static Ref<SceneObject> ModelOf(ParticleManager& manager, const BlockModel& piece) {
    if (auto model = manager.CreateGamePieceModel(piece)) return model;
    auto* pieces = GameResourceManager::instance();
    auto picture = pieces ? pieces->GetSpriteWithBlockName(piece.BlockName()) : nullptr;
    // Without a picture Replace gets nothing, and the place stays empty.
    if (!picture) return {};
    // A new object for each call; Replace takes it over and puts it under its root.
    auto sprite = SceneObject::Make("Piece")->Add<engine::Sprite>();
    sprite->SetImage(picture);
    sprite->SetSortingLayer("Foreground");
    return &sprite->Object();
}

static void ShowIdleEffect(ParticleManager& manager, const BlockModel& piece, const Ref<SceneObject>& root) {
    if (!root) return;
    // Clears everything below the root, even if no new effect follows, so that glows do not pile
    // up with each use.
    for (auto& old : root->Children()) engine::Destroy(old);
    auto effect = manager.CreateBlockIdleEffect({}, piece.Type(), {});
    if (!effect) return;
    effect->Object().SetParent(root, Keep::LocalValues);
    CGUtil::ResetTransformLocal(&effect->Object());
}

void ComboGamepieceEffectController::SetUpEffect(const BlockModel* first, const BlockModel* second) {
    auto manager = ParticleManager::instance();
    // Both pieces or nothing: with one missing, the last pair stays untouched.
    if (!first || !second || !manager) return;
    // Each place is optional; without it, no model is made for that piece, and the other still
    // gets its own.
    if (GamePiece1) Replace(_gamePieceModel1, ModelOf(*manager, *first), GamePiece1);
    if (GamePiece2) Replace(_gamePieceModel2, ModelOf(*manager, *second), GamePiece2);
    ShowIdleEffect(*manager, *first, GamePiece1Effect);
    ShowIdleEffect(*manager, *second, GamePiece2Effect);
    if (BreakPieces1) BreakPieces1->SetEffectsColor(first->Color);
    if (BreakPieces2) BreakPieces2->SetEffectsColor(second->Color);
}

void ComboGamepieceEffectController::OnEnabled() {
    if (!DebugMode) return;
    BlockModel first(DebugBlock1Color, DebugBlock1Type), second(DebugBlock2Color, DebugBlock2Type);
    // Runs at each enabling; Replace removes the pair of the time before.
    SetUpEffect(&first, &second);
}
void ComboGamepieceEffectController::OnDestroyed() {
    // The list holds copies of the references, which still lead to the same models.
    for (auto& model : {_gamePieceModel1, _gamePieceModel2})
        if (model) engine::Destroy(model);
}

// ---------------------------------------------------------------------- A broken piece

void BlockBreakEffectController::Describe(Fields& fields) {
    EffectController::Describe(fields);
    ENGINE_FIELDS(PlayOnAwake);
}

void BlockBreakEffectController::OnCreated() {
    EffectController::OnCreated();
    if (!PlayOnAwake) return;
    _blockBreakAnimation = Object().FindBelow<BlockBreakAnimation>();
    // With no animation below, it does not start by itself.
    if (_blockBreakAnimation) PlayEffect();
}

void BlockBreakEffectController::PlayEffect() {
    // Shards are started if there are any; the base effect plays either way.
    if (_blockBreakAnimation) _blockBreakAnimation->StartEffect();
    EffectController::PlayEffect();
}
