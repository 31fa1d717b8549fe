/*
 * Lets the views follow obstacle changes that the model has already made. Where something moves,
 * the view is handed to its new tile first and travels afterwards, so that a further event finds
 * it in the right place. Where something grows or appears, the tile is brought up to date from its
 * model, and at most the appearance is delayed. Events whose tiles have no view are passed over.
 */
#include "board/view/shows/obstacle_moves.h"
#include "board/model/board_config.h"
#include "board/obstacles/adjacent_builders.h"
#include "board/view/board_view.h"
#include "board/view/obstacles/cloud_views.h"
#include "board/view/obstacles/gold_view.h"
#include "board/view/obstacles/rock_view.h"
#include "board/view/tile_view.h"
#include "core/log/assert.h"
#include "engine/animation/animator.h"
#include "services/sound_manager.h"

void ObstacleMoves::Listen() {
    Hear(_board->ContainerMoveEvent, &ObstacleMoves::onContainerMove);
    Hear(_board->VineSpreadEvent, &ObstacleMoves::onVineSpread);
    Hear(_board->AdjacentBuildEvent, &ObstacleMoves::onAdjacentBuild);
    Hear(_board->CarrierMoveEvent, &ObstacleMoves::onObstacleCarrierMove);
    Hear(_board->CarrierHatchEvent, &ObstacleMoves::onObstacleCarrierHatch);
    Hear(_board->HippoBreakEvent, &ObstacleMoves::OnHippoBreak);
}

void ObstacleMoves::onContainerMove(TileModel* origin, TileModel* dest) {
    auto from = TileOf(origin), to = TileOf(dest);
    auto cage = from && to ? from->GetBlockForLayer(TileModel::CONTAINER_LAYER) : nullptr;
    if (!cage) return;
    // Has to come before the flight, because land checks that the tile still expects this very
    // cage.
    to->ExpectBlockAtLayer(TileModel::CONTAINER_LAYER, cage);
    auto land = [to, cage = engine::SpawnRef<BlockView>(cage)] {
        // If the cage is sent on from B to C while it still flies to B, the landing at B no longer
        // finds it there and must not put it back.
        if (!to || !cage || to->GetBlockForLayer(TileModel::CONTAINER_LAYER) != Ref<BlockView>(cage)) return;
        to->SetBlockAtLayer(TileModel::CONTAINER_LAYER, cage);
        // Flights are nearer to the camera. The next one would begin behind it.
        cage->Object().SetLocalPosition({});
    };
    BoardFlights::FlyBlockOnBoard(&cage->Object(), cage->Object().Position(), to->Object().Position(), 1, 1,
                                  Ease::InOutQuad, land, false);
}

void ObstacleMoves::onVineSpread(TileModel* dest) {
    if (auto tile = TileOf(dest)) tile->UpdateTileWithContainers();
}

void ObstacleMoves::onAdjacentBuild(const std::vector<std::shared_ptr<AdjacentBuilderModel>>& adjacentBlocks) {
    if (adjacentBlocks.empty()) return;
    std::vector<Vector2Int> cells;
    // Only the positions are kept for the wait, so it doesn't matter what becomes of the builders
    // until then.
    for (auto& builder : adjacentBlocks) cells.push_back(builder->BoardPos);
    After(BoardConfig::instance().AdjacentBuilderBuildupDuration, [this, cells] {
        // What was built lies around the builders, so it is their neighbours that are updated. The
        // sound plays once, however many builders there are.
        for (auto cell : cells)
            if (auto tile = GetTile(cell.x, cell.y, true))
                for (auto& neighbour : tile->GetSurroundingTiles()) neighbour->UpdateTileWithContainers();
        SoundManager::PlaySFX("wishingwell_spread");
    });
}

// ---------------------------------------------------------------------- Clouds that walk

// Grows are seen only when whoever leaves the snow has come. Without anybody to wait for it is there at once.
static void GrowSnow(TileView& tile, float delay) {
    // The update comes first, as it brings the snow view that is then held back.
    tile.UpdateTileWithContainers();
    auto snow = tile.GetBlockForLayer(TileModel::CONTAINER_LAYER);
    if (snow && delay > 0) snow->GrowAfter(delay, 0.5f);
}

static void PlayStep(const BlockView& mover, Vector2Int step) {
    auto animator = mover.Object().FindBelow<engine::Animator>(Self::Include);
    if (!animator || !animator->Enabled() || step == Vector2Int()) return;
    const char* state = "WebBuilderRight";
    // Later lines win: a step of (-1, 1) plays left, while (1, 1) plays up. Right is what remains
    // when no other case fits.
    if (step.y > 0) state = "WebBuilderUp";
    if (step.y < 0) state = "WebBuilderDown";
    if (step.x < 0) state = "WebBuilderLeft";
    if (animator->HasState(state)) animator->Play(state);
}

void ObstacleMoves::onObstacleCarrierMove(TileModel* origin, TileModel* dest, int layer, bool layerAdded) {
    constexpr float walk = 0.5f;
    if (!origin || !dest) return;
    auto from = TileOf(origin), to = TileOf(dest);
    Assert::That(from && to, "FATAL: TileView should NOT be null when the model isn't!");
    if (!from || !to) return;
    auto mover = from->GetBlockForLayer(layer);
    // Done even without a mover, as the model holds the snow already. With one, the delay equals
    // the walk, so the snow grows when the mover arrives. Snow that was there before isn't
    // touched.
    if (!to->GetBlockForLayer(TileModel::CONTAINER_LAYER)) GrowSnow(*to, mover ? walk : 0);
    if (!mover) return;
    PlayStep(*mover, dest->BoardPos - origin->BoardPos);
    // The new tile takes the mover before the slide, so a move that follows within the half second
    // starts from here.
    to->ExpectBlockAtLayer(layer, mover);
    mover->SlideTo(to->Object().Position(), walk).With(Ease::InOutExpo).Then(mover, [mover, layerAdded] {
        SoundManager::PlaySFX("cloud_move");
        auto* builder = dynamic_cast<ObstacleBuilderView*>(mover.Get());
        // Building is shown after the arrival, and only by a view that can build and when a layer
        // was really added.
        if (builder && layerAdded) builder->ShowBuilding();
    });
}

void ObstacleMoves::onObstacleCarrierHatch(TileModel* tile) {
    auto cell = TileOf(tile);
    if (!cell) return;
    // Brings the view of the hatched carrier, which then grows from nothing.
    cell->UpdateTileForLayer(TileModel::OBSTACLE_BUILDER_LAYER);
    auto carrier = cell->GetBlockForLayer(TileModel::OBSTACLE_BUILDER_LAYER);
    if (!carrier) return;
    carrier->Object().SetLocalScale(0);
    engine::Scale(&carrier->Object(), 1, 0.5f);
}

// What the cell doesn't hold any more.
static void GoUnder(TileView& tile) {
    constexpr float seconds = 0.4f;
    for (int layer = 0; layer < TileModel::LAYERS; layer++) {
        auto view = tile.GetBlockForLayer(layer);
        // A view stays if its model is still the one in that layer. A different or missing model
        // means that what it shows is gone.
        if (!view || view->Model().get() == tile.MyTileModel()->GetBlockFromLayer(layer)) continue;
        // The tile lets go before the neighbours are updated, so they don't find the old view here
        // any more.
        tile.Release(layer, *view);
        if (auto* moss = dynamic_cast<RockView*>(view.Get())) moss->UpdateSurroundingTiles();
        if (auto* snow = dynamic_cast<SpreadingObstacleView*>(view.Get())) snow->UpdateSurroundingTiles();
        engine::Scale(&view->Object(), 0, seconds).With(Ease::InBack);
        // The view leaves just when it has shrunk to nothing.
        view->GoAfter(seconds);
    }
    // Gold and flowers aren't kept in the layers, so the loop above doesn't reach them.
    if (tile.MyGold && !tile.MyTileModel()->HasGold()) tile.MyGold->DespawnBlock();
    if (tile.MyFlower && !tile.MyTileModel()->HasFlower()) tile.MyFlower->DespawnBlock();
}

// The pieces over an animal that comes up bob one after the other, and go under with all else that lay there.
void ObstacleMoves::OnHippoBreak(const BoardModel::Tiles& tileModels) {
    float delay = 0;
    for (auto* model : tileModels) {
        auto tile = TileOf(model);
        if (!tile) continue;
        // This has to come before GoUnder, which may release the piece from the tile. Only pieces
        // move the delay on: three of them bob at 0, 0.1 and 0.2 seconds, even with empty cells
        // between.
        if (auto piece = tile->GetSwappableBlock()) {
            piece->PlayBobbingAnimation(2, 0.1f, delay);
            delay += 0.1f;
        }
        GoUnder(*tile);
    }
}
