#pragma once
#include "board/model/block_model.h"
#include "board/model/directions.h"
#include <span>

class AdjacentBuilderModel;
class BlockHiderModel;
class BoxModel;
class ColoredPieModel;
class ConveyorBlockerModel;
class ConveyorLilyModel;
class ConveyorModel;
class CoverCannonModel;
class DropModel;
class FlanModel;
class GeneratorModel;
class GoldModel;
class GrassModel;
class IceCageModel;
class IceModel;
class LayeredBlockModel;
class MagicHatModel;
class MetalRockModel;
class MiniAmuletModel;
class MysteryBoxModel;
class PitfallModel;
class PopsicleModel;
class RockModel;
class SpawnerModel;
class StatueModel;
class VineModel;
class WaffleModel;
class WayPointModel;
class WildboxModel;

// One cell of the board: sixteen layers with a block at most on each, and what belongs to the cell itself. Every hit on
// the board comes through Break, which decides what on the cell takes it.
//     if (tile->HasSwappableBlock() && !tile->GetBlanket()) tile->Break(0, {.source = rocket});
class TileModel : public engine::Owner {
public:
    enum Layer {
        // the piece: what matches, and what takes its place
        SWAP_LAYER = 0,
        COMPANION_LAYER = 1,
        TRANSPORT_LAYER = 3,
        WAY_POINT_LAYER = 4,
        CONVEYOR_LAYER = 5,
        // excludes a piece
        STATIONARY_LAYER = 6,
        ICE_LAYER = 8,
        WAFFLE_LAYER = 9,
        // around the piece
        CONTAINER_LAYER = 11,
        POPSICLE_LAYER = 12,
        OBSTACLE_BUILDER_LAYER = 13,
        GRASS_LAYER = 14,
        LILY_LAYER = 15,
        LAYERS = 16
    };

    TileModel() : TileModel(0, 0) {}
    TileModel(int x, int y) : BoardPos(x, y), DarkTile((x + y) & 1) {}
    // the same blocks on the same cell; nothing else of it but the paths
    explicit TileModel(const TileModel& tile);

    // Seen by the views
    OzmEvent<float> AddGrassEvent, AddCoverFromCannonEvent, AddIceFromZoomEvent, TileLightUpEvent;
    // its piece changed in place
    OzmEvent<> SwappableBlockChanged;
    // layer, the new block, delay
    OzmEvent<int, BlockModel*, float> ReplaceBlockEvent;
    OzmEvent<BlockModel*> GatewayWarpInEvent;
    // raised by who places the piece
    OzmEvent<float> SpawnBlockFromRainbowEvent, SpawnBlockFromBoosterRainbowEvent, SpawnBlockFromFlyingBonusEvent;

    Vector2Int BoardPos;
    int X() const { return BoardPos.x; }
    int Y() const { return BoardPos.y; }
    // false: a hole or a brick
    bool Active = true;
    // nothing falls into it or through it
    bool InvisibleBrick = false;
    bool CanShuffle = true, CanBeReplaced = true;
    // of the checkerboard
    bool DarkTile;
    bool IsInteractionDisabled = false;
    bool IsCompanionPathTile = false, IsRivalPathTile = false, IsCarrierPathTile = false;
    // which owns the tile
    BoardModel* MyBoardModel = nullptr;

    // Blocks. A cell that holds gold takes only what can lie with gold, unless forced.
    // to its own layer; a piece and a stationary block push each other out
    void AddBlock(BlockPtr block, bool tempPlacement = false, bool force = false);
    void SetBlockOnLayer(BlockPtr block, int layer);
    // none empties the layer
    void SetSwappableBlock(BlockPtr block);
    void SetCompanionBlock(BlockPtr block);
    void SetPopsicleBlock(std::shared_ptr<PopsicleModel> block);
    void SetTransportableBlock(BlockPtr block);
    void ReplaceBlock(int layer, BlockPtr block, float delay);
    // what lay there
    BlockPtr RemoveBlockFromLayer(int layer);
    BlockPtr RemoveBlock() { return RemoveBlockFromLayer(SWAP_LAYER); }
    void RemoveAllBlocks(std::span<const int> keep = {});
    void RemoveTransportableBlock();
    // the pieces change places, as for a trial: gold doesn't count, and both are stamped with the frame
    static void SwapPieces(TileModel& a, TileModel& b);
    BlockModel* GetBlockFromLayer(int layer) const { return _blocks[layer].get(); }
    bool IsOccupied() const;

    BlockModel* SwappableBlock() const { return _blocks[SWAP_LAYER].get(); }
    // for whoever goes on with it after a hit
    BlockPtr KeepPiece() const { return _blocks[SWAP_LAYER]; }
    // so that nothing matches here
    bool HidesPiece() const { return _lock == CellLock::Hidden; }
    // one that nothing contains
    bool HasSwappableBlock() const { return _blocks[SWAP_LAYER] && !_blocks[CONTAINER_LAYER]; }
    BlockModel* TransportableBlock() const;
    FlanModel* GetFlanBlock() const;
    BlockHiderModel* GetBlockHider() const;
    WildboxModel* GetWildBox() const;
    MysteryBoxModel* GetMysterBox() const;
    DropModel* GetDropBlock() const;
    bool HasFlanBlock() const { return GetFlanBlock(); }
    bool HasBlockHider() const { return GetBlockHider(); }
    bool HasMysteryBox() const { return GetMysterBox(); }
    bool HasDropBlock() const { return GetDropBlock(); }
    bool HasMobileMetalRock() const;
    bool HasShoe() const;

    BlockModel* GetCompanionBlock() const { return _blocks[COMPANION_LAYER].get(); }
    bool HasCompanionBlock() const { return GetCompanionBlock(); }
    void RemoveCompanionBlock() { RemoveBlockFromLayer(COMPANION_LAYER); }

    bool IsWayPoint() const { return _blocks[WAY_POINT_LAYER] != nullptr; }
    bool IsSingleUseWayPoint() const;
    bool IsPermanentWayPoint() const;
    TileModel* GetWaypointDestination() const;
    Direction GetWayPointDirection() const;
    void RemoveWayPoint() { RemoveBlockFromLayer(WAY_POINT_LAYER); }
    bool HasConveyor() const;

    LayeredBlockModel* GetStationaryBlock() const;
    // a rock or a metal rock
    LayeredBlockModel* GetRocksBlock() const;
    LayeredBlockModel* GetStationaryColorBlocksBlock() const;
    RockModel* GetRockBlock() const;
    MetalRockModel* GetMetalRock() const;
    BoxModel* GetBox() const;
    StatueModel* GetStatue() const;
    MagicHatModel* GetMagicHat() const;
    GeneratorModel* GetGenerator() const;
    ColoredPieModel* GetColoredPie() const;
    MiniAmuletModel* GetMiniAmulet() const;
    CoverCannonModel* GetCoverCannon() const;
    ConveyorBlockerModel* GetConveyorBlocker() const;
    bool HasStationaryBlock() const { return GetStationaryBlock(); }
    bool HasRockBlock() const { return GetRockBlock(); }
    bool HasMetalRock() const { return GetMetalRock(); }
    bool HasGenerator() const { return GetGenerator(); }
    bool HasColoredPie() const { return GetColoredPie(); }
    bool HasMiniAmulet() const { return GetMiniAmulet(); }
    bool HasLargeObstacle() const;
    void RemoveStationaryBlock() { RemoveBlockFromLayer(STATIONARY_LAYER); }
    void RemoveConveyorBlocker() { RemoveBlockFromLayer(STATIONARY_LAYER); }

    IceModel* GetIceBlock() const;
    WaffleModel* WaffleBlock() const;
    bool HasIceLayer() const { return _blocks[ICE_LAYER] != nullptr; }
    bool HasWaffleLayer() const { return _blocks[WAFFLE_LAYER] != nullptr; }
    void RemoveIceBlock() { RemoveBlockFromLayer(ICE_LAYER); }
    void RemoveWaffleBlock() { RemoveBlockFromLayer(WAFFLE_LAYER); }

    BlockModel* ContainerBlock() const { return _blocks[CONTAINER_LAYER].get(); }
    BlockModel* GetCage() const;
    IceCageModel* IceCage() const;
    VineModel* GetVine() const;
    bool HasCage() const { return GetCage(); }
    bool HasIceCage() const { return IceCage(); }
    bool HasSpreadable() const;
    void RemoveContainerBlock() { RemoveBlockFromLayer(CONTAINER_LAYER); }
    void RemoveCage() { RemoveFromLayer(CONTAINER_LAYER, BlockTypes::CAGE); }
    void RemoveIceCage() { RemoveFromLayer(CONTAINER_LAYER, BlockTypes::ICE_CAGE); }
    void RemoveSpreadable() { RemoveFromLayer(CONTAINER_LAYER, BlockTypes::SPREADABLE); }
    void RemoveGateway() { RemoveFromLayer(CONTAINER_LAYER, BlockTypes::GATEWAY); }

    PopsicleModel* PopsicleBlock() const;
    bool HasPopsicleLayer() const { return _blocks[POPSICLE_LAYER] != nullptr; }
    void RemovePopsicleBlock() { RemoveBlockFromLayer(POPSICLE_LAYER); }

    BlockModel* BuilderBlock() const { return _blocks[OBSTACLE_BUILDER_LAYER].get(); }
    bool HasObstacleCarrier() const;
    void RemoveBuilderBlock() { RemoveBlockFromLayer(OBSTACLE_BUILDER_LAYER); }
    void RemoveObstacleCarrier() { RemoveFromLayer(OBSTACLE_BUILDER_LAYER, BlockTypes::OBSTACLE_CARRIER); }

    GrassModel* GrassBlock() const;
    bool HasGrassLayer() const { return _blocks[GRASS_LAYER] != nullptr; }
    void RemoveGrassBlock() { RemoveBlockFromLayer(GRASS_LAYER); }
    ConveyorLilyModel* GetConveyorLily() const;
    void RemoveConveyorLily() { RemoveBlockFromLayer(LILY_LAYER); }

    // What lies on the cell beside its blocks
    void SetGold(std::shared_ptr<GoldModel> gold) { _myGold = std::move(gold); }
    void SetFlower(std::shared_ptr<GoldModel> flower) { _myFlower = std::move(flower); }
    void SetPitFall(std::shared_ptr<PitfallModel> pitfall) { _myPitfall = std::move(pitfall); }
    const std::shared_ptr<GoldModel>& MyGold() const { return _myGold; }
    const std::shared_ptr<GoldModel>& MyFlower() const { return _myFlower; }
    const std::shared_ptr<PitfallModel>& MyPitFall() const { return _myPitfall; }
    bool HasGold() const { return _myGold != nullptr; }
    bool HasFlower() const { return _myFlower != nullptr; }
    bool hasGoldBlockingTile(const BlockModel& block) const;
    void SetBlanket(bool blanket) { _hasBlanket = blanket; }
    bool GetBlanket() const { return _hasBlanket; }
    void AddInvisibleBrick() { InvisibleBrick = true; }
    void RemoveInvisibleBrick() { InvisibleBrick = false; }

    // The spawner above it
    // only one that feeds from the top, or none
    void SetSpawner(std::shared_ptr<SpawnerModel> spawner);
    void SetSpawnerTop(std::shared_ptr<SpawnerModel> spawner) { _spawnerTop = std::move(spawner); }
    const std::shared_ptr<SpawnerModel>& GetSpawnerTop() const { return _spawnerTop; }
    SpawnerModel* GetActiveSpawner() const;
    bool HasSpawner() const { return _spawnerTop && GetActiveSpawner(); }
    void RemoveSpawners() { _spawnerTop = nullptr; }
    // false: the spawner had nothing to give
    bool SpawnBlockAt(int stepCount, float balanceTime);
    int DropBlocksOnBoard() const;
    // from this row down
    int DropBlocksOnColumn() const;

    // Damage
    struct Hit {
        bool fromMatch = false, ignoreEffect = false;
        MatchCombo* combo = nullptr;
        std::span<const BlockColors> colors = {};
        // the special piece, booster or animal that causes it; none for a match
        BlockModel* source = nullptr;
    };
    void Break(float delay, const Hit& hit);
    void BreakObstacleOnLayer(int layer, float delay);
    void RemoveObstacles();
    void SetEmpty();
    void SetActive();
    void WarpInBlockFromGateway(BlockPtr block);
    void AddCoverFromCannon(int distance);
    void AddIceFromZoomCloud(int distance);
    void AddGrass(float delay);

    // What the rules ask of a cell
    bool IsSwapLayerExposed() const;
    bool CanHaveGrass() const;
    bool CanHaveVine() const;
    bool CanHaveRandomShade() const;
    bool IsOpenForFallIn() const;
    bool IsOpenForWarpIn() const;
    bool IsBlocked() const;
    static bool IsBlocked(const TileModel* tile) { return !tile || tile->IsBlocked(); }
    bool IsFallThroughBlock() const { return IsEmptyBlock() || HasCompanionBlock(); }
    bool IsEmptyBlock() const { return !Active && !InvisibleBrick; }
    bool CanHoldSwappableBlock() const;
    static bool CanHoldSwappableBlock(const TileModel* tile) { return tile && tile->CanHoldSwappableBlock(); }
    bool IsSwappable() const;
    bool IsPenetrable() const;
    static bool CanShuffleTile(const TileModel& tile);
    // its piece, by another one
    static bool CanReplaceTile(const TileModel& tile) { return tile.Active && tile.CanBeReplaced && !tile.HasGold(); }
    static bool IsValidBuildTile(const TileModel* tile);
    bool HasBlockBreaksFromRaceChar() const { return GetRocksBlock(); }
    bool HasWaffleWithObstacle() const;
    bool HasCoverWithObstacle() const;
    bool IsTargetableByRocket() const;
    bool HasAdjacentBreaker() const;
    bool HasAdjacentGoal() const;
    bool HasMatch() const;

    // Its neighbours. Lists of them hold only active ones.
    // right, up, left, down
    std::vector<TileModel*> GetAdjacentTiles() const;
    // the eight around it, column by column
    std::vector<TileModel*> GetSurroundingTiles() const;
    static bool IsAdjacent(const TileModel& a, const TileModel& b);
    TileModel* GetAdjacentTileByDirection(Direction direction) const;
    TileModel* GetAdjacentTileByOffset(Vector2Int offset) const;
    bool Equals(const TileModel* tile) const { return tile && tile->BoardPos == BoardPos; }
    bool HasSameBlocks(const TileModel* tile) const;

    void ToJson(JsonWriter& writer) const;
    static std::unique_ptr<TileModel> FromJsonData(const engine::Json& json, BoardModel& board, int x, int y);

    // [Tile: X={3}, Y={5}]
    std::string ToString() const;
    void PrintTile() const;
    std::string SimpleTileString() const;

private:
    // the block of a layer, when it is a T
    template <class T> T* On(int layer) const;
    void RemoveFromLayer(int layer, BlockTypes type);
    // puts it there and tells it so
    void Take(const BlockPtr& block, int layer);
    void UpdateLock();
    void QueueRocket(BlockModel& piece, float delay, bool ignoreEffect);
    void BreakPiece(const BlockPtr& piece, float delay, const Hit& hit);
    void BreakStationary(float delay, const Hit& hit);
    std::array<BlockPtr, LAYERS> _blocks;
    bool _hasBlanket = false;
    // the strictest of what lies around the piece
    CellLock _lock = CellLock::None;
    std::shared_ptr<GoldModel> _myGold, _myFlower;
    std::shared_ptr<PitfallModel> _myPitfall;
    std::shared_ptr<SpawnerModel> _spawnerTop;
};
