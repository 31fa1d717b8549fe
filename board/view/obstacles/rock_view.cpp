/*
 * Draws moss so that neighbouring cells grow together: the picture of a cell is picked by which of
 * its sides are open, and its corner pictures are switched on by what lies around them.
 * SetSpriteForGoop finds the neighbours through the views on the board, not the model, and then
 * sets the heap by thickness. When a block is destroyed, its neighbours are drawn again after the
 * same delay.
 */
#include "board/view/obstacles/rock_view.h"
#include "board/obstacles/layered_blocks.h"
#include "board/rules/areas/areas.h"
#include "board/view/board_view.h"
#include "board/view/obstacles/gold_view.h"
#include "board/view/obstacles/joined_sides.h"
#include "board/view/tile_view.h"
#include "core/constants/sfx_names.h"
#include "effects/particle_manager.h"
#include "engine/render/renderer.h"
#include "services/sound_manager.h"

static const Register<RockView> registered("RockView");

void RockView::Describe(Fields& fields) {
    LayeredBlockView::Describe(fields);
    ENGINE_FIELDS(_directionalSpritesFromAtlas, _cornerSpritesRenderers, _topLayer);
}

// A null tile, a missing board or a block of another class all give null, so callers can pass a
// neighbour unchecked.
static RockView* MossAt(const TileModel* tile, const BoardView* board) {
    auto cell = board && tile ? board->GetTile(tile->X(), tile->Y(), true) : nullptr;
    return cell ? dynamic_cast<RockView*>(cell->GetBlockForLayer(TileModel::STATIONARY_LAYER).Get()) : nullptr;
}
bool RockView::tileIsGoop(const TileModel* tile, const BoardView* board) { return MossAt(tile, board); }

// Moss ends with its area.
static auto* AreaOf(const TileModel& tile) { return tile.MyBoardModel->Areas.At(tile.BoardPos); }

void RockView::SetSpriteForGoop(bool animate) {
    auto& heaps = Pictures();
    if (_currentLayer < 1 || std::size_t(_currentLayer) > heaps.size()) return;
    auto* tile = _model->MyTileModel();
    auto* board = _myTileView ? _myTileView->Board() : nullptr;
    // tileIsGoop comes first, as it also rules out a null neighbour before AreaOf reads it.
    auto joins = [=](TileModel* near) { return tileIsGoop(near, board) && AreaOf(*near) == AreaOf(*tile); };
    int sides = tile ? JoinedSides::OpenSides(*tile, joins) : 0;
    int corners = tile ? JoinedSides::InnerCorners(*tile, sides, joins) : 0;
    if (std::size_t(sides) < _directionalSpritesFromAtlas.size())
        SetSprite(_directionalSpritesFromAtlas[std::size_t(sides)]);
    // Bit i belongs to corner i: a value of 5 shows the first and the third.
    for (std::size_t i = 0; i < _cornerSpritesRenderers.size(); i++)
        if (auto& corner = _cornerSpritesRenderers[i]) corner->Object().SetActive(corners >> i & 1);
    auto flower = _myTileView ? _myTileView->MyFlower : nullptr;
    if (_topLayer) _topLayer->SetImage(heaps[std::size_t(_currentLayer - 1)]);
    // Without a flower the heap shows from layer 2 on, with one from layer 3 on. At layer 1 it is
    // hidden in both cases.
    ShowTopLayer(_currentLayer > 1 && (!flower || _currentLayer > 2));
    if (flower) flower->SetBreaks(_currentLayer, animate);
}

void RockView::ShowTopLayer(bool show) {
    if (_topLayer) _topLayer->Object().SetActive(show);
}

void RockView::destroySFX() { SoundManager::PlaySFX(SFXNames::BREAK_GOO); }

// Its neighbours close the gap when it is gone, not before.
void RockView::DestroyBlock() {
    constexpr float delay = 0.2f;
    if (_childTransform) ParticleManager::Play(EffectId::BlockBreakGoopEffect, _childTransform->Position());
    if (!DestroyAfter(delay)) return;
    After(delay, [this] { UpdateSurroundingTiles(); });
}

void RockView::UpdateSurroundingTiles() {
    auto* board = _myTileView ? _myTileView->Board() : nullptr;
    auto* tile = board ? _myTileView->MyTileModel() : nullptr;
    if (!tile) return;
    for (auto* near : tile->GetSurroundingTiles())
        if (auto* moss = MossAt(near, board)) moss->SetSpriteForGoop(false);
}
