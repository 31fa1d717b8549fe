/*
 * Draws what surrounds a piece and keeps snow joined to the snow beside it. Breaks and destruction
 * go through the layered base first, then add sound, a shake or, for snow, a redraw of the
 * neighbours. A snow view chooses its picture from the model's cells, but finds other snow views
 * through the board view to learn whether they have grown. When snow comes or goes,
 * UpdateSurroundingTiles has to follow, or the edges beside it stay as they were.
 */
#include "board/view/obstacles/container_views.h"
#include "board/obstacles/containers.h"
#include "board/view/board_view.h"
#include "board/view/obstacles/joined_sides.h"
#include "board/view/tile_view.h"
#include "core/constants/sfx_names.h"
#include "engine/render/renderer.h"
#include "services/sound_manager.h"

static const Register<ContainerView> container("ContainerView");
static const Register<IceCageView> iceCage("IceCageView");
static const Register<GatewayView> gateway("GatewayView");
static const Register<MovingContainerView> movingContainer("MovingContainerView");
static const Register<SpreadingObstacleView> snow("SpreadingObstacleView");

ContainerModel* ContainerView::MyContainer() const { return ModelAs<ContainerModel>(); }
SpreadingObstacleModel* SpreadingObstacleView::MySpreadingObstacle() const { return ModelAs<SpreadingObstacleModel>(); }

void ContainerView::Break(float delay) {
    LayeredBlockView::Break(delay);
    auto* model = MyContainer();
    // Breaks is read now and only the sound waits, so the model must have taken its hit before
    // this is called.
    if (!model || model->Breaks > 0 || model->Type() != BlockTypes::CAGE) return;
    engine::After(&Object(), delay, [] { SoundManager::PlaySFX(SFXNames::CAGE_BREAK); });
}

void ContainerView::DestroyBlock() {
    constexpr float delay = 0.2f, scale = 1.1f, degrees = 5;
    if (!DestroyAfter(delay) || !_childTransform) return;
    engine::Scale(_childTransform, scale, delay).With(Ease::OutQuad);
    // Two turns of 0.1 s each end together with the swelling, which takes 0.2 s.
    engine::TurnAroundLocal(_childTransform, {0, 0, 1}, degrees, delay / 2).With(Ease::Shake).Repeat(2);
}

// ---------------------------------------------------------------------- Snow

void SpreadingObstacleView::Describe(Fields& fields) {
    ContainerView::Describe(fields);
    ENGINE_FIELDS(_directionalSpritesFromAtlas, _cornerSpritesFromAtlas, _cornerLayer, _topLayer);
}

void SpreadingObstacleView::InitFromBlockModel(BlockModel& model) {
    ContainerView::InitFromBlockModel(model);
    UpdateSurroundingTiles();
}

void SpreadingObstacleView::RegisterForEvents() {
    ContainerView::RegisterForEvents();
    if (auto* snow = MySpreadingObstacle()) Hear(snow->BuildUpEvent, &SpreadingObstacleView::BuildUpLayer);
}

void SpreadingObstacleView::BuildUpLayer(float delay) { GainLayer(delay); }

void SpreadingObstacleView::Break(float delay) {
    ContainerView::Break(delay);
    // The neighbours wait for the same delay as the break, so that their edges don't change before
    // the hit is seen.
    After(delay, [this] { UpdateSurroundingTiles(); });
}

void SpreadingObstacleView::DestroyBlock() {
    ContainerView::DestroyBlock();
    UpdateSurroundingTiles();
}
void SpreadingObstacleView::destroySFX() { SoundManager::PlaySFX(SFXNames::BREAK_SNOW); }

static bool IsSnow(TileModel* tile) {
    auto* container = tile ? tile->ContainerBlock() : nullptr;
    return container && container->Type() == BlockTypes::SPREADABLE;
}

void SpreadingObstacleView::SetSpreadingObstacleSprite() {
    auto& heaps = Pictures();
    // Thickness n uses heaps[n - 1]. Outside 1 to heaps.size() all pictures stay as they are.
    if (_currentLayer < 1 || std::size_t(_currentLayer) > heaps.size()) return;
    auto* tile = _model ? _model->MyTileModel() : nullptr;
    // What has yet to grow doesn't join.
    auto joins = [this](TileModel* near) {
        // The model decides first. A cell whose snow has no view yet still joins, while one that
        // GrowAfter has scaled to 0 counts as open.
        auto* snow = SnowAt(near);
        return IsSnow(near) && (!snow || snow->Object().LocalScale().x > 0);
    };
    int sides = tile ? JoinedSides::OpenSides(*tile, joins) : 0;
    int corners = tile ? JoinedSides::InnerCorners(*tile, sides, joins) : 0;
    // The mask itself is the index: open to the left and right gives 1 + 4 = 5. Without a tile it
    // is 0, which is joined on all sides.
    if (std::size_t(sides) < _directionalSpritesFromAtlas.size())
        SetSprite(_directionalSpritesFromAtlas[std::size_t(sides)]);
    if (_cornerLayer && std::size_t(corners) < _cornerSpritesFromAtlas.size())
        _cornerLayer->SetImage(_cornerSpritesFromAtlas[std::size_t(corners)]);
    if (!_topLayer) return;
    _topLayer->SetImage(heaps[std::size_t(_currentLayer - 1)]);
    _topLayer->Object().SetActive(_currentLayer > 1);
}

SpreadingObstacleView* SpreadingObstacleView::SnowAt(TileModel* tile) const {
    auto* board = _myTileView ? _myTileView->Board() : nullptr;
    // The model is asked before the view, so a view that still stands where the snow has gone
    // isn't returned.
    auto cell = board && IsSnow(tile) ? board->GetTile(tile) : nullptr;
    auto view = cell ? cell->GetBlockForLayer(TileModel::CONTAINER_LAYER) : nullptr;
    return dynamic_cast<SpreadingObstacleView*>(view.Get());
}

void SpreadingObstacleView::UpdateSurroundingTiles() {
    auto* tile = _myTileView ? _myTileView->MyTileModel() : nullptr;
    if (!tile) return;
    for (auto* near : tile->GetSurroundingTiles())
        if (auto* snow = SnowAt(near)) snow->SetSpreadingObstacleSprite();
}

void SpreadingObstacleView::GrowAfter(float delay, float seconds) {
    // The scale has to be 0 before the redraw, since that is how the neighbours tell that this
    // heap doesn't join yet. The second redraw closes their edges once it has grown.
    Object().SetLocalScale(0);
    UpdateSurroundingTiles();
    engine::Scale(&Object(), 1, seconds).Delay(delay).Then(this, [this] { UpdateSurroundingTiles(); });
}
