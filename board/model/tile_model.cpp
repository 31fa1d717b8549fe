#include "board/model/tile_model.h"
#include "board/level/spawner_model.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/containers.h"
#include "board/obstacles/conveyors.h"
#include "board/obstacles/cover_cannons.h"
#include "board/obstacles/generators.h"
#include "board/obstacles/hiders.h"
#include "board/obstacles/large_obstacles.h"
#include "board/obstacles/timed_blocks.h"
#include "board/obstacles/vines.h"
#include "board/obstacles/waypoints.h"
#include "board/rules/board_model.h"
#include "board/rules/hints/hint.h"
#include "board/rules/specials/rainbows.h"
#include "board/rules/specials/rockets.h"
#include "board/rules/specials/special_pieces.h"
#include "core/constants/sprite_names.h"
#include "core/events/global_event.h"
#include "engine/base/clock.h"

using enum BlockTypes;

TileModel::TileModel(const TileModel& tile)
    : Owner(tile), BoardPos(tile.BoardPos), Active(tile.Active), InvisibleBrick(tile.InvisibleBrick), DarkTile(false),
      IsCompanionPathTile(tile.IsCompanionPathTile), IsRivalPathTile(tile.IsRivalPathTile), _blocks(tile._blocks) {}

// ---------------------------------------------------------------------- Blocks

void TileModel::Take(const BlockPtr& block, int layer) {
    if (_blocks[std::size_t(layer)] != block) RemoveBlockFromLayer(layer);
    _blocks[std::size_t(layer)] = block;
    block->BoardPos = BoardPos;
    block->SetMyBoardModel(MyBoardModel);
    block->SetMyTileModel(this);
    if (layer == SWAP_LAYER) block->_lock = _lock;
    if (layer == CONTAINER_LAYER || layer == OBSTACLE_BUILDER_LAYER) UpdateLock();
}

BlockPtr TileModel::RemoveBlockFromLayer(int layer) {
    auto block = std::move(_blocks[std::size_t(layer)]);
    _blocks[std::size_t(layer)] = nullptr;
    if (!block) return block;
    // else another cell has taken it already
    if (layer == SWAP_LAYER && block->_myTileModel == this) block->_lock = CellLock::None;
    if (layer == CONTAINER_LAYER || layer == OBSTACLE_BUILDER_LAYER) UpdateLock();
    return block;
}

void TileModel::UpdateLock() {
    _lock = CellLock::None;
    for (int layer : {CONTAINER_LAYER, OBSTACLE_BUILDER_LAYER})
        if (auto* container = On<ContainerModel>(layer)) _lock = std::min(_lock, container->MyLockType());
    if (auto& piece = _blocks[SWAP_LAYER]; piece && piece->_myTileModel == this) piece->_lock = _lock;
}

bool TileModel::hasGoldBlockingTile(const BlockModel& block) const {
    return HasGold() && block.Type() != SPREADABLE && block.Type() != CONVEYOR_BELT && block.Type() != OBSTACLE_BUILDER;
}

void TileModel::AddBlock(BlockPtr block, bool tempPlacement, bool force) {
    if (!block || (!force && hasGoldBlockingTile(*block))) return;
    int layer = block->TileLayer;
    Take(block, layer);
    if (tempPlacement) return;
    if (layer == SWAP_LAYER) RemoveBlockFromLayer(STATIONARY_LAYER);
    if (layer == STATIONARY_LAYER) RemoveBlockFromLayer(SWAP_LAYER);
}

void TileModel::SetBlockOnLayer(BlockPtr block, int layer) {
    if (!block || layer < 0 || layer >= LAYERS || hasGoldBlockingTile(*block)) return;
    Take(block, layer);
    block->LastMove = int(engine::Time->Frame());
}

void TileModel::SetSwappableBlock(BlockPtr block) {
    if (HasGold()) return;
    RemoveBlock();
    if (!block) return;
    Take(block, SWAP_LAYER);
    block->LastMove = int(engine::Time->Frame());
}

void TileModel::SwapPieces(TileModel& a, TileModel& b) {
    std::swap(a._blocks[SWAP_LAYER], b._blocks[SWAP_LAYER]);
    for (auto* tile : {&a, &b})
        if (auto& piece = tile->_blocks[SWAP_LAYER]) {
            piece->BoardPos = tile->BoardPos;
            piece->_myTileModel = tile;
            piece->_lock = tile->_lock;
            piece->LastMove = int(engine::Time->Frame());
        }
}

void TileModel::SetCompanionBlock(BlockPtr block) {
    if (block) block->BoardPos = BoardPos;
    _blocks[COMPANION_LAYER] = std::move(block);
}

void TileModel::SetPopsicleBlock(std::shared_ptr<PopsicleModel> block) {
    if (block) block->BoardPos = BoardPos, block->LastMove = int(engine::Time->Frame());
    _blocks[POPSICLE_LAYER] = std::move(block);
}

void TileModel::SetTransportableBlock(BlockPtr block) {
    if (!block) return RemoveTransportableBlock();
    if (block->Swappable || block->Transportable)
        Take(block, block->Swappable ? int(SWAP_LAYER) : block->TileLayer);
    else
        block->BoardPos = BoardPos, block->SetMyBoardModel(MyBoardModel), block->SetMyTileModel(this);
    block->LastMove = int(engine::Time->Frame());
}

void TileModel::RemoveTransportableBlock() {
    for (int layer : {SWAP_LAYER, STATIONARY_LAYER, TRANSPORT_LAYER}) RemoveBlockFromLayer(layer);
}

BlockModel* TileModel::TransportableBlock() const {
    if (auto* piece = SwappableBlock()) return piece;
    auto* stationary = GetStationaryBlock();
    return stationary && stationary->Transportable ? stationary : GetBlockFromLayer(TRANSPORT_LAYER);
}

void TileModel::ReplaceBlock(int layer, BlockPtr block, float delay) {
    RemoveBlockFromLayer(layer);
    AddBlock(block);
    ReplaceBlockEvent.Invoke(layer, block.get(), delay);
}

void TileModel::RemoveAllBlocks(std::span<const int> keep) {
    for (int layer = 0; layer < LAYERS; layer++)
        if (std::find(keep.begin(), keep.end(), layer) == keep.end()) RemoveBlockFromLayer(layer);
    _myGold = _myFlower = nullptr;
}

void TileModel::RemoveFromLayer(int layer, BlockTypes type) {
    if (auto& block = _blocks[std::size_t(layer)]; block && block->Type() == type) RemoveBlockFromLayer(layer);
}

bool TileModel::IsOccupied() const {
    return std::any_of(_blocks.begin(), _blocks.end(), [](auto& block) { return block != nullptr; });
}

template <class T> T* TileModel::On(int layer) const {
    auto* block = _blocks[std::size_t(layer)].get();
    return block ? dynamic_cast<T*>(block) : nullptr;
}

namespace {
template <class T> T* OfType(T* block, BlockTypes type) { return block && block->Type() == type ? block : nullptr; }
}

// Plain pieces are by far the most, and are none of these.
FlanModel* TileModel::GetFlanBlock() const {
    return SwappableBlock() && SwappableBlock()->IsLayered() ? On<FlanModel>(SWAP_LAYER) : nullptr;
}
BlockHiderModel* TileModel::GetBlockHider() const {
    return SwappableBlock() && SwappableBlock()->IsLayered() ? On<BlockHiderModel>(SWAP_LAYER) : nullptr;
}
WildboxModel* TileModel::GetWildBox() const {
    return SwappableBlock() && SwappableBlock()->IsLayered() ? On<WildboxModel>(SWAP_LAYER) : nullptr;
}
MysteryBoxModel* TileModel::GetMysterBox() const { return On<MysteryBoxModel>(SWAP_LAYER); }
DropModel* TileModel::GetDropBlock() const {
    return OfType(SwappableBlock(), DROP) ? On<DropModel>(SWAP_LAYER) : nullptr;
}
bool TileModel::HasMobileMetalRock() const { return dynamic_cast<MobileMetalRockModel*>(GetFlanBlock()); }
bool TileModel::HasShoe() const { return OfType(SwappableBlock(), SHOE); }

bool TileModel::IsSingleUseWayPoint() const {
    auto* way = On<WayPointModel>(WAY_POINT_LAYER);
    return way && way->SingleUse;
}
bool TileModel::IsPermanentWayPoint() const {
    auto* way = On<WayPointModel>(WAY_POINT_LAYER);
    return way && !way->SingleUse;
}
bool TileModel::HasConveyor() const { return On<ConveyorModel>(CONVEYOR_LAYER); }

LayeredBlockModel* TileModel::GetStationaryBlock() const {
    auto* block = GetBlockFromLayer(STATIONARY_LAYER);
    return block && block->IsLayered() ? static_cast<LayeredBlockModel*>(block) : nullptr;
}
LayeredBlockModel* TileModel::GetRocksBlock() const {
    auto* block = GetStationaryBlock();
    return OfType(block, ROCK) ? block : OfType(block, METAL_ROCK);
}
LayeredBlockModel* TileModel::GetStationaryColorBlocksBlock() const {
    return OfType(GetStationaryBlock(), STATIONARY_COLOR_BLOCK);
}
RockModel* TileModel::GetRockBlock() const { return On<RockModel>(STATIONARY_LAYER); }
MetalRockModel* TileModel::GetMetalRock() const { return On<MetalRockModel>(STATIONARY_LAYER); }
BoxModel* TileModel::GetBox() const { return On<BoxModel>(STATIONARY_LAYER); }
StatueModel* TileModel::GetStatue() const { return On<StatueModel>(STATIONARY_LAYER); }
MagicHatModel* TileModel::GetMagicHat() const { return On<MagicHatModel>(STATIONARY_LAYER); }
GeneratorModel* TileModel::GetGenerator() const { return On<GeneratorModel>(STATIONARY_LAYER); }
ColoredPieModel* TileModel::GetColoredPie() const { return On<ColoredPieModel>(STATIONARY_LAYER); }
MiniAmuletModel* TileModel::GetMiniAmulet() const { return On<MiniAmuletModel>(STATIONARY_LAYER); }
CoverCannonModel* TileModel::GetCoverCannon() const { return On<CoverCannonModel>(STATIONARY_LAYER); }
ConveyorBlockerModel* TileModel::GetConveyorBlocker() const { return On<ConveyorBlockerModel>(STATIONARY_LAYER); }
bool TileModel::HasLargeObstacle() const {
    auto* block = GetBlockFromLayer(STATIONARY_LAYER);
    return block &&
           (BlockModel::IsAnimalType(block->Type()) || block->Type() == FRUIT_BASKET || block->Type() == LARGE_AMULET);
}

IceModel* TileModel::GetIceBlock() const { return On<IceModel>(ICE_LAYER); }
WaffleModel* TileModel::WaffleBlock() const { return On<WaffleModel>(WAFFLE_LAYER); }
BlockModel* TileModel::GetCage() const {
    auto* block = OfType(ContainerBlock(), CAGE);
    return block && block->IsContainer() ? block : nullptr;
}
IceCageModel* TileModel::IceCage() const { return OfType(On<IceCageModel>(CONTAINER_LAYER), ICE_CAGE); }
VineModel* TileModel::GetVine() const { return On<VineModel>(CONTAINER_LAYER); }
bool TileModel::HasSpreadable() const { return OfType(ContainerBlock(), SPREADABLE); }
PopsicleModel* TileModel::PopsicleBlock() const { return On<PopsicleModel>(POPSICLE_LAYER); }
bool TileModel::HasObstacleCarrier() const { return OfType(BuilderBlock(), OBSTACLE_CARRIER); }
GrassModel* TileModel::GrassBlock() const { return On<GrassModel>(GRASS_LAYER); }
ConveyorLilyModel* TileModel::GetConveyorLily() const { return On<ConveyorLilyModel>(LILY_LAYER); }

// ---------------------------------------------------------------------- The spawner above

void TileModel::SetSpawner(std::shared_ptr<SpawnerModel> spawner) {
    if (!spawner || spawner->MyLocation == SpawnerModel::SpawnerLocation::TOP) _spawnerTop = std::move(spawner);
}
SpawnerModel* TileModel::GetActiveSpawner() const {
    return _spawnerTop && _spawnerTop->Active ? _spawnerTop.get() : nullptr;
}

bool TileModel::SpawnBlockAt(int stepCount, float balanceTime) {
    // what gold refuses would be counted, and lost
    auto* spawner = Active && !HasGold() ? GetActiveSpawner() : nullptr;
    auto block = spawner ? spawner->SpawnBlock(DropBlocksOnBoard(), DropBlocksOnColumn()) : nullptr;
    if (!block) return false;
    block->StepCount = stepCount;
    block->BalanceTime = balanceTime;
    SetSwappableBlock(block);
    block->FinalizeSpawn(*spawner->ColorRatios);
    return true;
}

int TileModel::DropBlocksOnBoard() const {
    int count = 0;
    if (MyBoardModel)
        MyBoardModel->ForAllTiles([&](TileModel& tile) { count += OfType(tile.SwappableBlock(), DROP) != nullptr; });
    return count;
}
int TileModel::DropBlocksOnColumn() const {
    int count = 0;
    for (int y = Y(); MyBoardModel && y >= 0; y--)
        if (auto* tile = MyBoardModel->GetTile(X(), y)) count += OfType(tile->SwappableBlock(), DROP) != nullptr;
    return count;
}

// ---------------------------------------------------------------------- Damage

void TileModel::Break(float delay, const Hit& hit) {
    if (_hasBlanket) return;
    if (hit.source && !InvisibleBrick) switch (hit.source->Type()) {
        case ROW_BREAKER:
        case COLUMN_BREAKER:
        case BOMB_BREAKER:
        case RAINBOW:
        case ROCKET: TileLightUpEvent.Invoke(delay);
        default:;
        }
    if (BlockPtr builder = _blocks[OBSTACLE_BUILDER_LAYER]) {
        builder->Break(delay, hit.ignoreEffect);
        return;
    }
    if (BlockPtr container = _blocks[CONTAINER_LAYER];
        container && container->IsContainer() && _lock != CellLock::Exposed) {
        container->Break(delay, hit.ignoreEffect);
        if (container->Broken) RemoveContainerBlock();
        return;
    }

    BlockPtr piece = _blocks[SWAP_LAYER];
    // as it is before anything here breaks
    bool open = !HasStationaryBlock() && !HasFlanBlock() && !HasBlockHider();
    if ((hit.source && hit.source->CanSpreadGrass()) || (piece && piece->CanSpreadGrass())) AddGrass(delay);

    if (piece && piece->Type() == ROCKET && !piece->IsContained())
        QueueRocket(*piece, delay, hit.ignoreEffect);
    else if (piece &&
             (!piece->IsRainbow() || BlockModel::IsBreakableRainbow(piece.get(), hit.source, hit.ignoreEffect)))
        BreakPiece(piece, delay, hit);
    else
        BreakStationary(delay, hit);

    if (!open) return;
    for (int layer : {WAFFLE_LAYER, ICE_LAYER})
        if (BlockPtr under = _blocks[std::size_t(layer)]) under->Break(delay, hit.ignoreEffect);
}

void TileModel::QueueRocket(BlockModel& piece, float delay, bool ignoreEffect) {
    auto rocket = std::dynamic_pointer_cast<RocketBreakerModel>(piece.Keep());
    if (rocket && !rocket->Triggered && rocket->Breakable() && MyBoardModel)
        MyBoardModel->Rockets.AddRocketsToFire({rocket, delay, ignoreEffect});
}

void TileModel::BreakPiece(const BlockPtr& piece, float delay, const Hit& hit) {
    if (!piece->Breakable()) return;
    if (auto* layered = piece->IsLayered() ? static_cast<LayeredBlockModel*>(piece.get()) : nullptr) {
        // which finishes it, and what it hides
        if (hit.source && BlockModel::IsAnimalType(hit.source->Type())) {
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
        auto nothing = std::make_shared<BlockModel>();
        MyBoardModel->Rainbows.BreakRainbow(this, nothing.get(), piece.get(), 0);
    }
}

void TileModel::BreakStationary(float delay, const Hit& hit) {
    BlockPtr keep = _blocks[STATIONARY_LAYER];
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
    auto block = std::dynamic_pointer_cast<LayeredBlockModel>(_blocks[std::size_t(layer)]);
    if (!block || (!block->Broken && block->LayerRemoved)) return;
    if (!block->Broken) block->Break(delay, false);
    if (block->Broken) RemoveBlockFromLayer(layer);
}

void TileModel::RemoveObstacles() {
    for (int layer : {WAFFLE_LAYER, ICE_LAYER, STATIONARY_LAYER, POPSICLE_LAYER}) RemoveBlockFromLayer(layer);
    InvisibleBrick = false;
    _myGold = _myFlower = nullptr;
}
void TileModel::SetEmpty() {
    RemoveObstacles();
    RemoveBlock();
    RemoveSpawners();
    Active = false;
}
void TileModel::SetActive() {
    SetEmpty();
    Active = true;
}

void TileModel::WarpInBlockFromGateway(BlockPtr block) {
    if (!block) return;
    AddBlock(block);
    GatewayWarpInEvent.Invoke(block.get());
}

void TileModel::AddCoverFromCannon(int distance) {
    if (auto* ice = GetIceBlock()) {
        if (ice->Breaks > 2) return;
        ice->Breaks++;
    } else {
        AddBlock(NewBlock(SpriteNames::ICE_1));
    }
    AddCoverFromCannonEvent.Invoke(float(distance) * 0.1f);
}

void TileModel::AddIceFromZoomCloud(int distance) {
    float delay = float(distance) * 0.1f;
    bool isFirst = !HasSpreadable();
    bool added = SpreadingObstacleModel::Wrap(*this, delay);
    if (isFirst && added) AddIceFromZoomEvent.Invoke(delay);
}

void TileModel::AddGrass(float delay) {
    if (HasGrassLayer() || HasGold() || _hasBlanket || !CanHaveGrass() || !IsSwapLayerExposed()) return;
    auto grass = NewBlock(SpriteNames::GRASS);
    if (!grass) return;
    AddBlock(grass);
    GlobalEvent->GrassGoalCompletedEvent.Invoke(this, grass, delay);
    AddGrassEvent.Invoke(delay);
}

// ---------------------------------------------------------------------- What the rules ask of a cell

bool TileModel::IsSwapLayerExposed() const {
    return !HasStationaryBlock() && !HasFlanBlock() && !HasBlockHider() && !HasCage();
}
bool TileModel::CanHaveGrass() const { return Active && !InvisibleBrick && !HasConveyor() && !GetMagicHat(); }
bool TileModel::CanHaveVine() const {
    return HasWaffleLayer() && !ContainerBlock() && !HasStationaryBlock() && !HasBlockHider() && !HasFlanBlock();
}
bool TileModel::CanHaveRandomShade() const {
    auto* piece = SwappableBlock();
    auto* amulet = GetMiniAmulet();
    return (piece && piece->Matchable() && piece->Color == BlockColors::NONE) ||
           (amulet && amulet->Color == BlockColors::NONE);
}

// A piece comes in from above when the cell can take one, or will be able to because something below is still to fall.
bool TileModel::IsOpenForFallIn() const {
    if (HasGold()) return false;
    if (Active && !InvisibleBrick && !HasCompanionBlock() && !GetBlockFromLayer(STATIONARY_LAYER) &&
        !HasSwappableBlock() && !_hasBlanket)
        return true;
    for (int y = Y() - 1; MyBoardModel && y >= 0; y--) {
        auto* below = MyBoardModel->GetTile(X(), y);
        if (below && below->Active && !below->HasSwappableBlock()) return true;
    }
    return false;
}
bool TileModel::IsOpenForWarpIn() const { return !HasStationaryBlock() && !SwappableBlock() && !HasGold(); }
bool TileModel::IsBlocked() const {
    return InvisibleBrick || _hasBlanket || ContainerBlock() || HasStationaryBlock() || HasLargeObstacle() ||
           !IsOpenForFallIn();
}
bool TileModel::CanHoldSwappableBlock() const {
    return Active && !InvisibleBrick && !HasCompanionBlock() && !HasStationaryBlock() && !HasGold();
}
bool TileModel::IsSwappable() const {
    if (IsInteractionDisabled || !Active || InvisibleBrick || HasGold()) return false;
    return HasSwappableBlock() ||
           (!SwappableBlock() && !HasStationaryBlock() && !ContainerBlock() && !BuilderBlock() && !HasCompanionBlock());
}
bool TileModel::IsPenetrable() const {
    return std::all_of(_blocks.begin(), _blocks.end(), [](auto& block) { return !block || block->IsPenetrable(); });
}
bool TileModel::CanShuffleTile(const TileModel& tile) {
    return tile.Active && tile.CanShuffle && !tile._hasBlanket && !tile.HasGold();
}
bool TileModel::IsValidBuildTile(const TileModel* tile) {
    return tile && tile->Active && !tile->InvisibleBrick && !tile->HasCage() && !tile->HasStationaryBlock() &&
           !OfType(tile->SwappableBlock(), FLAN) && !OfType(tile->SwappableBlock(), BLOCK_HIDER);
}
bool TileModel::HasWaffleWithObstacle() const {
    return HasWaffleLayer() && (GetRocksBlock() || HasFlanBlock() || HasCage());
}
bool TileModel::HasCoverWithObstacle() const {
    return HasIceLayer() && (GetRocksBlock() || HasFlanBlock() || HasCage() || GetCoverCannon());
}

bool TileModel::IsTargetableByRocket() const {
    if (!Active || _hasBlanket) return false;
    if (HasGenerator() || GetMagicHat() || HasDropBlock()) return true;
    auto open = [](const BlockModel* block) { return block && !block->Broken; };
    auto* piece = SwappableBlock();
    if (open(piece) && piece->Breakable()) return true;
    if (open(GetRocksBlock()) || open(GetIceBlock()) || open(WaffleBlock()) || open(ContainerBlock()) ||
        open(GetBox()) || open(GetStatue()))
        return true;
    return HasLargeObstacle() && GetBlockFromLayer(STATIONARY_LAYER)->Type() != LARGE_AMULET;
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
    bool grass = HasGrassLayer() && MyBoardModel && MyBoardModel->HasGrassAsGoal();
    if (std::any_of(tiles.begin(), tiles.end(), [&](auto* tile) {
            return tile->HasFlower() || (grass && !tile->HasGrassLayer() && tile->CanHaveGrass());
        }))
        return true;
    for (auto* tile : tiles)
        for (auto& block : tile->_blocks)
            if (block && block->Type() != GRASS && BlockModel::IsGoalBlock(*block, MyBoardModel->MyGoalTrackers.get()))
                return true;
    return false;
}

bool TileModel::HasMatch() const {
    if (!MyBoardModel) return false;
    auto& hints = MyBoardModel->FindAllActiveHints();
    return std::any_of(hints.begin(), hints.end(), [this](auto& hint) {
        return BoardPos == Vector2Int(hint->SourceX, hint->SourceY) ||
               BoardPos == Vector2Int(hint->DestinationX, hint->DestinationY);
    });
}

// ---------------------------------------------------------------------- Neighbours

namespace {
std::vector<TileModel*> ActiveAt(const TileModel& tile, std::initializer_list<Vector2Int> offsets) {
    std::vector<TileModel*> tiles;
    for (auto offset : offsets)
        if (auto* other = tile.MyBoardModel ? tile.MyBoardModel->GetActiveTile(tile.BoardPos + offset) : nullptr;
            other && other->Active)
            tiles.push_back(other);
    return tiles;
}
}
std::vector<TileModel*> TileModel::GetAdjacentTiles() const {
    return ActiveAt(*this, {{1, 0}, {0, 1}, {-1, 0}, {0, -1}});
}
std::vector<TileModel*> TileModel::GetSurroundingTiles() const {
    return ActiveAt(*this, {{-1, -1}, {-1, 0}, {-1, 1}, {0, -1}, {0, 1}, {1, -1}, {1, 0}, {1, 1}});
}
bool TileModel::IsAdjacent(const TileModel& a, const TileModel& b) {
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
    return MyBoardModel ? MyBoardModel->GetTile(BoardPos + offset) : nullptr;
}
TileModel* TileModel::GetWaypointDestination() const {
    auto* way = MyBoardModel ? On<WayPointModel>(WAY_POINT_LAYER) : nullptr;
    return way ? GetAdjacentTileByDirection(way->MyDirection) : nullptr;
}
Direction TileModel::GetWayPointDirection() const {
    auto* way = MyBoardModel ? On<WayPointModel>(WAY_POINT_LAYER) : nullptr;
    return way ? way->MyDirection : Direction::RIGHT;
}

bool TileModel::HasSameBlocks(const TileModel* tile) const {
    return tile && std::equal(_blocks.begin(), _blocks.end(), tile->_blocks.begin(),
                              [](auto& a, auto& b) { return a ? a->Equals(b.get()) : !b; });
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
