/*
 * Carries out what happens to a single cell: hits, spawning, clearing, and the grass or ice that
 * the rules put on it. Break passes a hit down from builder to container to piece to stationary
 * block, and its private helpers deal with the one that takes it. Blocks are held by a shared
 * pointer during a hit, because breaking can take them off the cell. The neighbour lookups go
 * through the board and answer null or an empty list without one.
 */
#include "board/model/tile_model.h"
#include "board/level/spawner_model.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/containers.h"
#include "board/obstacles/conveyors.h"
#include "board/obstacles/cover_cannons.h"
#include "board/obstacles/generators.h"
#include "board/obstacles/hiders.h"
#include "board/obstacles/large_obstacles.h"
#include "board/obstacles/popsicles.h"
#include "board/obstacles/timed_blocks.h"
#include "board/obstacles/vines.h"
#include "board/obstacles/waypoints.h"
#include "board/rules/areas/goals.h"
#include "board/rules/board_model.h"
#include "board/rules/hints/hints.h"
#include "board/rules/specials/rainbows.h"
#include "board/rules/specials/rockets.h"
#include "board/rules/specials/special_pieces.h"
#include "core/constants/sprite_names.h"
#include "core/events/global_event.h"
#include "engine/base/clock.h"

static const engine::Register<TileModel> registered("TileModel");

using enum BlockTypes;

// The board pointer and the spawner are not taken over, so neighbour lookups on the copy find
// nothing until it is given a board.
TileModel::TileModel(const TileModel& tile)
    : TileRules(tile.BoardPos), DarkTile(false), IsCompanionPathTile(tile.IsCompanionPathTile),
      IsRivalPathTile(tile.IsRivalPathTile) {
    Active = tile.Active;
    InvisibleBrick = tile.InvisibleBrick;
    _blocks = tile._blocks;
}

// ---------------------------------------------------------------------- The spawner above

void TileModel::SetSpawner(std::shared_ptr<SpawnerModel> spawner) {
    // A spawner for another location is ignored and the present one stays; null removes it.
    if (!spawner || spawner->MyLocation == SpawnerModel::SpawnerLocation::TOP) _spawnerTop = std::move(spawner);
}
SpawnerModel* TileModel::GetActiveSpawner() const {
    return _spawnerTop && _spawnerTop->Active ? _spawnerTop.get() : nullptr;
}

namespace {
// On the whole board, and from the cell down.
struct Drops {
    int onBoard = 0;
    int onColumn = 0;
};
// Seen from (2, 7), a drop at (2, 3) counts in both numbers, one at (2, 8) or (4, 3) only in
// onBoard.
Drops CountDrops(const TileModel& from) {
    Drops drops;
    if (!from.MyBoardModel) return drops;
    from.MyBoardModel->ForAllTiles([&](TileModel& tile) {
        auto* piece = tile.SwappableBlock();
        if (!piece || piece->Type() != DROP) return;
        drops.onBoard++;
        if (tile.X() == from.X() && tile.Y() <= from.Y()) drops.onColumn++;
    });
    return drops;
}
}

bool TileModel::SpawnBlockAt(int stepCount, float balanceTime) {
    // What gold refuses would be counted, and lost.
    auto* spawner = Active && !HasGold() ? GetActiveSpawner() : nullptr;
    if (!spawner) return false;
    spawner->MyBoardModel = MyBoardModel;
    // Counting walks the whole board, so it is done only for a spawner with a drop goal.
    auto drops = spawner->DropGoal() ? CountDrops(*this) : Drops();
    auto block = spawner->SpawnBlock(drops.onBoard, drops.onColumn);
    if (!block) return false;
    block->StepCount = stepCount;
    block->BalanceTime = balanceTime;
    SetSwappableBlock(block);
    // Comes last, when the block already has its cell, its board and its step count.
    block->FinalizeSpawn(*spawner->ColorRatios);
    return true;
}

// ---------------------------------------------------------------------- Damage

void TileModel::Break(float delay, const Hit& hit) {
    // A blanket swallows the hit whole, before any light or grass.
    if (_hasBlanket) return;
    if (hit.source && !InvisibleBrick) switch (hit.source->Type()) {
        case ROW_BREAKER:
        case COLUMN_BREAKER:
        case BOMB_BREAKER:
        case RAINBOW:
        case ROCKET: Events.Invoke(&TileEvents::TileLightUpEvent, delay);
        default:;
        }
    if (BlockPtr builder = _blocks.Keep(OBSTACLE_BUILDER_LAYER)) {
        builder->Break(delay, hit.ignoreEffect);
        return;
    }
    // An Exposed lock lets the hit pass the container and reach the piece.
    if (BlockPtr container = _blocks.Keep(CONTAINER_LAYER);
        container && container->IsContainer() && _lock != CellLock::Exposed) {
        container->Break(delay, hit.ignoreEffect);
        if (container->Broken) RemoveContainerBlock();
        return;
    }

    BlockPtr piece = KeepPiece();
    // Whether what lies under the piece breaks, too, by the cell as it is now.
    bool reachesGround =
        _blocks.HasAny(WAFFLE_LAYER, ICE_LAYER) && !HasStationaryBlock() && !HasFlanBlock() && !HasBlockHider();
    // Grass comes before the breaking, so a flan or cage that this very hit destroys still keeps
    // it off.
    if ((hit.source && hit.source->CanSpreadGrass()) || (piece && piece->CanSpreadGrass())) AddGrass(delay);

    // A free rocket is not broken here but queued on the board to fire. A contained one breaks
    // like other pieces, and a rainbow that this hit can't break leaves the hit to the stationary
    // layer.
    if (piece && piece->Type() == ROCKET && !piece->IsContained())
        QueueRocket(*piece, delay, hit.ignoreEffect);
    else if (piece &&
             (!piece->IsRainbow() || BlockModel::IsBreakableRainbow(piece.get(), hit.source, hit.ignoreEffect)))
        BreakPiece(piece, delay, hit);
    else
        BreakStationary(delay, hit);

    // Decided before anything broke: a stationary block over a waffle shields it from this hit
    // even if the hit destroys that block. Once reached, waffle and ice both break in the same
    // hit.
    if (!reachesGround) return;
    for (int layer : {WAFFLE_LAYER, ICE_LAYER})
        if (BlockPtr under = _blocks.Keep(layer)) under->Break(delay, hit.ignoreEffect);
}

void TileModel::QueueRocket(BlockModel& piece, float delay, bool ignoreEffect) {
    // The queue gets a shared pointer of its own. A rocket that is already triggered is not queued
    // again.
    auto rocket = std::dynamic_pointer_cast<RocketBreakerModel>(piece.Keep());
    if (rocket && !rocket->Triggered && rocket->Breakable() && MyBoardModel)
        MyBoardModel->Rockets.AddRocketsToFire({rocket, delay, ignoreEffect});
}

// The pointer has to be the caller's own, since RemoveBlock below drops the one in the cell.
// Layered blocks stay on the cell while they break; others leave first, so whatever their breaking
// sets off finds the place empty.
void TileModel::BreakPiece(const BlockPtr& piece, float delay, const Hit& hit) {
    if (!piece->Breakable()) return;
    if (auto* layered = piece->IsLayered() ? static_cast<LayeredBlockModel*>(piece.get()) : nullptr) {
        // An animal finishes it, and what it hides.
        if (hit.source && BlockModel::IsAnimalType(hit.source->Type())) {
            // With three breaks left, this drops the count to one before the Break below.
            layered->Breaks = 1;
            if (auto* hider = GetBlockHider()) hider->HiddenBlock = nullptr;
        }
    } else {
        RemoveBlock();
    }
    piece->SetDestroyCombo(hit.combo);
    piece->SetNumInCombo();
    piece->SetBreakerSource(hit.source);
    piece->Break(delay, hit.ignoreEffect);
    if (piece->IsRainbow() && !hit.ignoreEffect && MyBoardModel) {
        // The rainbow has no partner here, so a blank block stands in for one. It only has to live
        // through the call.
        auto nothing = std::make_shared<BlockModel>();
        MyBoardModel->Rainbows.BreakRainbow(this, nothing.get(), piece.get(), 0);
    }
}

void TileModel::BreakStationary(float delay, const Hit& hit) {
    BlockPtr keep = _blocks.Keep(STATIONARY_LAYER);
    if (!keep) return;
    // These three kinds break by their source, so they are asked for before the plain layered
    // case, which passes none on.
    if (auto* amulet = On<LargeAmuletModel>(STATIONARY_LAYER))
        amulet->BreakLargeAmuletFromSource(delay, hit.source);
    else if (auto* basket = On<FruitBasketModel>(STATIONARY_LAYER))
        basket->BreakFruitBasketModelFromSource(delay, hit.source);
    else if (auto* statue = GetStatue())
        statue->BreakFromSource(delay, hit.source);
    else if (auto* layered = GetStationaryBlock())
        layered->Break(delay, hit.ignoreEffect);
}

void TileModel::BreakObstacleOnLayer(int layer, float delay) {
    if (layer < 0 || layer >= LAYERS) return;
    auto block = std::dynamic_pointer_cast<LayeredBlockModel>(_blocks.Keep(layer));
    // A block that lost a layer but isn't broken is left alone, so it loses no second one until
    // LayerRemoved is cleared. One that is already broken skips Break and is only taken off the
    // cell.
    if (!block || (!block->Broken && block->LayerRemoved)) return;
    if (!block->Broken) block->Break(delay, false);
    if (block->Broken) RemoveBlockFromLayer(layer);
}

void TileModel::RemoveObstacles() {
    for (int layer : {WAFFLE_LAYER, ICE_LAYER, STATIONARY_LAYER, POPSICLE_LAYER}) RemoveBlockFromLayer(layer);
    RemoveInvisibleBrick();
    SetGold(nullptr);
    SetFlower(nullptr);
}
void TileModel::SetEmpty() {
    RemoveObstacles();
    RemoveBlock();
    RemoveSpawners();
    Active = false;
}
void TileModel::SetActive() {
    // Empties an already active cell, too. Active has to be set afterwards, since SetEmpty clears
    // it.
    SetEmpty();
    Active = true;
}

void TileModel::WarpInBlockFromGateway(BlockPtr block) {
    if (!block) return;
    AddBlock(block);
    // Goes out whether or not the block was placed, so the cell must be one that accepts it.
    Events.Invoke(&TileEvents::GatewayWarpInEvent, block.get());
}

void TileModel::AddCoverFromCannon(int distance) {
    if (auto* ice = GetIceBlock()) {
        // Ice grows to three at most: 1 becomes 2, 2 becomes 3, and at 3 the cannon changes
        // nothing and no event goes out.
        if (ice->Breaks > 2) return;
        ice->Breaks++;
    } else {
        AddBlock(NewBlock(SpriteNames::ICE_1));
        // An egg lies open, and stays so.
        if (!HasIceLayer()) return;
    }
    Events.Invoke(&TileEvents::AddCoverFromCannonEvent, float(distance) * 0.1f);
}

void TileModel::AddIceFromZoomCloud(int distance) {
    float delay = float(distance) * 0.1f;
    // Asked before Wrap, which may lay the first one; the event is for that first one only.
    bool isFirst = !HasSpreadable();
    bool added = SpreadingObstacleModel::Wrap(*this, delay);
    if (isFirst && added) Events.Invoke(&TileEvents::AddIceFromZoomEvent, delay);
}

void TileModel::AddGrass(float delay) {
    if (HasGrassLayer() || HasGold() || _hasBlanket || !CanHaveGrass() || !IsSwapLayerExposed()) return;
    auto grass = NewBlock(SpriteNames::GRASS);
    if (!grass) return;
    // Laid before the events, so listeners find it on the cell. The check for a grass layer above
    // keeps a second call from telling the goal again.
    AddBlock(grass);
    GlobalEvent->GrassGoalCompletedEvent.Tell(this, grass, delay);
    Events.Invoke(&TileEvents::AddGrassEvent, delay);
}

// ---------------------------------------------------------------------- Neighbours

namespace {
// The result follows the order of the offsets but skips missing and inactive cells, so an index
// doesn't stand for a direction. If the upper neighbour is inactive, GetAdjacentTiles has the left
// one at index 1.
TileModel::Tiles ActiveAt(const TileModel& tile, std::initializer_list<Vector2Int> offsets) {
    TileModel::Tiles tiles;
    tiles.reserve(offsets.size());
    for (auto offset : offsets)
        if (auto* other = tile.MyBoardModel ? tile.MyBoardModel->GetActiveTile(tile.BoardPos + offset) : nullptr;
            other && other->Active)
            tiles.push_back(other);
    return tiles;
}
}
TileModel::Tiles TileModel::GetAdjacentTiles() const { return ActiveAt(*this, {{1, 0}, {0, 1}, {-1, 0}, {0, -1}}); }
TileModel::Tiles TileModel::GetSurroundingTiles() const {
    return ActiveAt(*this, {{-1, -1}, {-1, 0}, {-1, 1}, {0, -1}, {0, 1}, {1, -1}, {1, 0}, {1, 1}});
}
bool TileModel::IsAdjacent(const TileModel& a, const TileModel& b) {
    // From (2, 3), the cell (2, 4) gives 1, the diagonal (3, 4) gives 2 and the cell itself 0.
    return (a.BoardPos - b.BoardPos).SqrMagnitude() == 1;
}

TileModel* TileModel::GetAdjacentTileByDirection(Direction direction) const {
    if (direction < Direction::UP || direction >= Direction::NONE) {
        Log::Error(this, "Unrecognized direction enum!");
        return nullptr;
    }
    return GetAdjacentTileByOffset(Step(direction));
}
TileModel* TileModel::GetAdjacentTileByOffset(Vector2Int offset) const {
    // Unlike the lists, this doesn't check whether the cell is active; the caller has to.
    return MyBoardModel ? MyBoardModel->GetTile(BoardPos + offset) : nullptr;
}
TileModel* TileModel::GetWaypointDestination() const {
    auto* way = MyBoardModel ? On<WayPointModel>(WAY_POINT_LAYER) : nullptr;
    return way ? GetAdjacentTileByDirection(way->MyDirection) : nullptr;
}

bool TileModel::HasAdjacentBreaker() const {
    auto tiles = GetAdjacentTiles();
    return std::any_of(tiles.begin(), tiles.end(), [](auto* tile) {
        auto* piece = tile->SwappableBlock();
        return piece && (BlockModel::IsPowerUpType(piece->Type()) || piece->IsRainbow());
    });
}

bool TileModel::HasAdjacentGoal() const {
    auto tiles = GetAdjacentTiles();
    // Grass counts only if this cell has some to spread and the level wants it.
    bool grass = HasGrassLayer() && MyBoardModel && MyBoardModel->Goals.HasGrassAsGoal();
    if (std::any_of(tiles.begin(), tiles.end(), [&](auto* tile) {
            return tile->HasFlower() || (grass && !tile->HasGrassLayer() && tile->CanHaveGrass());
        }))
        return true;
    // Without a board the list is empty, so the board pointer is valid inside the loop. Grass is
    // left out because a neighbour that already has it offers nothing more.
    for (auto* tile : tiles)
        for (int layer = 0; layer < LAYERS; layer++)
            if (auto* block = tile->GetBlockFromLayer(layer);
                block && block->Type() != GRASS &&
                BlockModel::IsGoalBlock(*block, MyBoardModel->Goals.MyGoalTrackers.get()))
                return true;
    return false;
}

bool TileModel::HasMatch() const {
    if (!MyBoardModel) return false;
    auto& hints = MyBoardModel->Hints.FindAllActiveHints();
    return std::any_of(hints.begin(), hints.end(), [this](auto& hint) {
        // For a hint from (2, 3) to (3, 3) both cells answer true; other cells of the resulting
        // match do not count.
        return BoardPos == Vector2Int(hint->SourceX, hint->SourceY) ||
               BoardPos == Vector2Int(hint->DestinationX, hint->DestinationY);
    });
}

// ---------------------------------------------------------------------- As text

std::string TileModel::ToString() const {
    return "[Tile: X={" + std::to_string(X()) + "}, Y={" + std::to_string(Y()) + "}]";
}
void TileModel::PrintTile() const {
    std::string text = "Tile : (" + std::to_string(X()) + ", " + std::to_string(Y()) + ")";
    if (auto* piece = SwappableBlock()) text += " : " + piece->ToString();
    Log::Debug(this, text);
}
std::string TileModel::SimpleTileString() const {
    if (auto* piece = SwappableBlock()) return piece->ToStringSymbol();
    if (auto* block = GetStationaryBlock()) return block->ToStringSymbol();
    return "   ";
}
