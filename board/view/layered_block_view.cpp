/*
 * Shows a block's layers with a lag behind its model. Break and GainLayer update _modelLayers at
 * once, but _currentLayer only in a step queued through After, so overlapping hits each take off
 * their own share. A step that finds no layers left ends the view if the block is broken or has
 * left its cell. DestroyAfter ends it regardless of layers.
 */
#include "board/view/layered_block_view.h"
#include "board/obstacles/layered_blocks.h"
#include "board/view/tile_view.h"
#include "effects/particle_manager.h"
#include "engine/input/picks.h"

static const Register<LayeredBlockView> registered("LayeredBlockView");

LayeredBlockModel* LayeredBlockView::LayeredBlock() const { return ModelAs<LayeredBlockModel>(); }

void LayeredBlockView::InitFromBlockModel(BlockModel& model) {
    if (auto collider = Object().Find<engine::BoxCollider>()) collider->SetEnabled(false);
    _isGoing = false;
    BlockView::InitFromBlockModel(model);
    auto* layered = LayeredBlock();
    _currentLayer = _modelLayers = layered ? layered->Breaks : 0;
    SetSpriteForBreaks(false);
    SetSortingOrderByPosition();
}

// Layers count from 1 and pictures from 0. At 0 layers the index is -1, and the picture stays as
// it is.
void LayeredBlockView::SetSpriteForBreaks(bool) { SetSpriteForLayers(_currentLayer - 1); }

void LayeredBlockView::SetSpriteForLayers(int layers) {
    auto& pictures = Pictures();
    // What has more layers than pictures looks whole until they differ.
    if (layers >= 0 && !pictures.empty()) SetSprite(pictures[std::min(std::size_t(layers), pictures.size() - 1)]);
}

// One hit may take all layers at once, and what is charged by hits begins anew.
void LayeredBlockView::Break(float delay) {
    auto* layered = LayeredBlock();
    int left = layered ? layered->Breaks : 0;
    // From 3 layers to 1, lost is 2. If Breaks has gone up instead, say from 0 to 3, lost is -3
    // and LoseLayers adds them.
    int lost = std::exchange(_modelLayers, left) - left;
    After(delay, [this, lost] { LoseLayers(lost); });
}

void LayeredBlockView::After(float delay, std::function<void()> step) {
    _pendingBreaks++;
    engine::After(&Object(), delay, [this, step = std::move(step)] {
        _pendingBreaks--;
        // The model may be gone by now. Steps use _model without a check of their own and rely on
        // this one.
        if (_model) step();
    });
}

void LayeredBlockView::GainLayer(float delay) {
    _modelLayers++;
    After(delay, [this] {
        _currentLayer++;
        SetSpriteForBreaks(true);
    });
}

Vector3 LayeredBlockView::PlaceOfBreak(int) const { return (_childTransform ? *_childTransform : Object()).Position(); }

void LayeredBlockView::LoseLayers(int lost) {
    _currentLayer -= lost;
    auto* cell = _model->MyTileModel();
    bool hasLeft = cell && cell->GetBlockFromLayer(_model->TileLayer) != _model.get();
    // A block at 0 layers that is neither broken nor gone from its cell keeps its view, as it may
    // be charged anew.
    if (_currentLayer <= 0 && (_model->Broken || hasLeft)) return DestroyBlock();
    SetSpriteForBreaks(true);
    if (lost <= 0) return;
    if (auto effects = ParticleManager::instance())
        effects->CreateLayerBreakEffect(PlaceOfBreak(_currentLayer), _currentLayer, _model->Type());
    breakLayer();
}

bool LayeredBlockView::DestroyAfter(float delay) {
    // InitFromBlockModel resets the flag, so a view that is used again can go again.
    if (std::exchange(_isGoing, true)) return false;
    if (_myTileView) _myTileView->Release(_model->TileLayer, *this);
    // The qualified call runs this class's version even where a subclass overrides DestroyBlock.
    After(delay, [this] { LayeredBlockView::DestroyBlock(); });
    return true;
}

void LayeredBlockView::DestroyBlock() {
    if (_myTileView && _model) _myTileView->Release(_model->TileLayer, *this);
    BlockView::DestroyBlock();
}
