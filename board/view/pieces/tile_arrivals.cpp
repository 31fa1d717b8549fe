// Pieces and covers that come to a cell otherwise than by a fall.
#include "board/model/board_config.h"
#include "board/view/board_view.h"
#include "board/view/obstacles/cover_views.h"
#include "board/view/obstacles/rock_view.h"
#include "board/view/tile_view.h"
#include "core/constants/placement.h"
#include "effects/particle_manager.h"
#include "engine/render/tweens.h"

static float EitherSide(float amount) { return engine::Chance->Share() < 0.5f ? -amount : amount; }

// The view gets its model before the cell takes it as its swappable block. It starts one cell's
// height above its place.
void TileView::OnSpawn(BlockModel& block) {
    auto view = SpawnView(block);
    if (!view) return;
    view->InitFromBlockModel(block);
    SetSwappableBlock(view);
    if (_board) view->SetFallCount(_board->Falls);
    view->Object().SetLocalPosition({0, 1, 0});
}

Ref<BlockView> TileView::CreateAndAnimateBlock(bool ignoreAttachment) {
    auto view = SpawnSwappableBlock(ignoreAttachment);
    if (view) view->Jiggle(1.2f, 0.2f, 0.7f, 0);
    return view;
}

// The old piece stays until the rainbow has reached it.
void TileView::SpawnBlockFromRainbow(float delay) {
    // Fetched before the cell gets its new piece, for afterwards the same question would be
    // answered with the new one.
    auto old = GetSwappableBlock();
    RemoveSwappableBlock(delay);
    auto view = SpawnSwappableBlock(false);
    if (view) {
        view->SetSpriteSortingLayer("GamePieceOver");
        // At scale 0 the picture cannot be seen until Jiggle makes it grow when the delay is over.
        // The idle effect is held back for the same time.
        view->SetChildScale({});
        view->SetIdleEffectsActive(false);
        engine::After(&view->Object(), delay, [view] { view->SetIdleEffectsActive(true); });
        view->Jiggle(1.2f, 0.2f, 0.5f, delay);
        engine::TurnZ(&view->Object(), EitherSide(20), 0.75f)
            .Delay(delay)
            .With(BoardConfig::instance().BlockRainbowImpactRotateAnimationCurve);
    }
    // Shrinks in the last 0.1 before the new piece appears: a delay of 0.5 starts it at 0.4. A
    // delay below 0.1 would give a negative start, so it begins at once.
    if (old) engine::Scale(&old->Object(), 0, 0.1f).Delay(std::max(0.f, delay - 0.1f));
}

void TileView::SpawnBlockFromBoosterRainbow(float delay) {
    if (auto old = GetSwappableBlock()) old->SetSpriteSortingLayer("Booster");
    RemoveSwappableBlock(delay);
    auto view = SpawnSwappableBlock(false);
    if (!view) return;
    view->SetSpriteSortingLayer("Booster");
    view->SetIdleEffectsActive(false);
    view->Jiggle(1.2f, 0.1f, 0.7f, delay);
    // Here the object is at 0 and not the picture. Its growth therefore multiplies with the
    // scaling that Jiggle does on the picture, and neither tween overwrites the other.
    view->Object().SetLocalScale(0);
    engine::Scale(&view->Object(), 1, 0.1f).Delay(delay);
}

void TileView::SpawnBlockFromFlyingBonus(float delay) {
    // Takes away the piece that is here now, timed to the landing. The call inside the callback is
    // for one that came later.
    RemoveSwappableBlock(delay);
    engine::After(&Object(), delay, [this] {
        // Another one may have landed here meanwhile.
        RemoveSwappableBlock(0);
        auto view = CreateAndAnimateBlock(true);
        if (!view) return;
        auto effect = ParticleManager::Play(EffectId::FlyingBonusLandEffect, view->Object().Position(), {}, -1,
                                            view->GetChildTransform());
        if (effect) effect->Object().SetLocalPosition({0, 0, -85});
    });
}

// Gives the cell its new view at once but leaves it unseen, with its idle effect off. Whoever
// calls this must show it again, as ShowUncoveredBlock does. Empty if nothing was spawned.
Ref<BlockView> TileView::AwaitBlock() {
    auto view = SpawnSwappableBlock(false);
    if (!view) return {};
    view->SetAlpha(0);
    view->SetIdleEffectsActive(false);
    return view;
}

void TileView::ShowUncoveredBlock(float delay) {
    auto view = AwaitBlock();
    if (!view) return;
    // Set while it is still invisible, so that it springs from 0.8 to 1 from the moment it is
    // shown.
    view->Object().SetLocalScale(0.8f);
    engine::After(&view->Object(), delay, [view] {
        view->SetAlpha(1);
        view->SetIdleEffectsActive(true);
    });
    engine::Scale(&view->Object(), 1, 0.5f).Delay(delay).With(Ease::OutElastic);
}

// Without a delay the old view goes and the new one is made at once. With one, a swappable block
// is put in place unseen while the old view is told to go later; for other layers the whole call
// is repeated after the delay. The layer emptied and the layer of the new block may differ.
void TileView::OnReplaceBlock(int layer, BlockModel* block, float delay) {
    if (!block) return;
    if (delay > 0 && block->TileLayer == TileModel::SWAP_LAYER) {
        if (auto old = GetBlockForLayer(layer)) old->GoAfter(delay);
        return ShowUncoveredBlock(delay);
    }
    if (delay > 0) {
        // The callback holds on to the model, as a bare pointer might outlive it. The delay of 0
        // in the second call leads past this branch, so it does not wait again.
        engine::After(&Object(), delay, [this, layer, keep = block->Keep()] { OnReplaceBlock(layer, keep.get(), 0); });
        return;
    }
    RemoveBlockFromLayer(layer);
    if (block->TileLayer == TileModel::SWAP_LAYER)
        UpdateTileWithSwappableBlock();
    else
        UpdateTileForLayer(block->TileLayer);
    auto view = GetBlockForLayer(block->TileLayer);
    // The cast gives null for another kind of view and for no view at all, so one test covers
    // both.
    if (auto* moss = dynamic_cast<RockView*>(view.Get())) moss->UpdateSurroundingTiles();
}

void TileView::onGatewayWarpIn(BlockModel* block) {
    if (!block) return;
    UpdateTileForLayer(block->TileLayer);
    auto view = GetBlockForLayer(block->TileLayer);
    if (!view) return;
    constexpr float time = 0.5f;
    view->Object().SetLocalScale(0);
    view->SetAlpha(0);
    // Grows to the scale for gateways, not to 1, and fades in over the same half second.
    engine::Scale(&view->Object(), GameConst::GATEWAY_BLOCK_SCALE, time).With(Ease::InOutExpo);
    engine::Fade(Ref<SceneObject>(view->Object()), 1, time);
}

void TileView::onCoverAddedFromCannon(float delay) {
    // Cover and view wait together: nothing is added to the cell before the delay is over, so the
    // growth itself needs none.
    engine::After(&Object(), delay, [this] {
        UpdateTileForLayer(TileModel::ICE_LAYER);
        if (auto cover = GetBlockForLayer(TileModel::ICE_LAYER)) cover->GrowAfter(0, 0.1f);
    });
}

void TileView::onIceFromZoomCloud(float delay) {
    // Unlike the cover from a cannon, the view is made at once and only its growth waits.
    UpdateTileWithContainers();
    if (auto snow = GetBlockForLayer(TileModel::CONTAINER_LAYER)) snow->GrowAfter(delay, 0.1f);
}

void TileView::OnAddGrass(float delay) {
    engine::After(&Object(), delay, [this] {
        UpdateTileForLayer(TileModel::GRASS_LAYER);
        auto grass = GetBlockForLayer(TileModel::GRASS_LAYER);
        // The growth is for a GrassView alone. Any other view in this layer is simply there.
        if (auto* view = dynamic_cast<GrassView*>(grass.Get())) view->AnimateGrassGrow();
    });
}
