#pragma once
#include "board/model/tile_rules.h"

class SpawnerModel;

// One cell of the board. What it holds stands in tile_layers.h and tile_contents.h, what the rules ask of it in
// tile_rules.h. Every hit on the board comes through Break, which decides what on the cell takes it.
//     if (tile->HasSwappableBlock() && !tile->GetBlanket()) tile->Break(0, {.source = rocket});
// They lie in recycled memory, since boards come and go with a few hundred cells each.
class TileModel : public TileRules, public engine::InRecycledMemory {
public:
    TileModel() : TileModel(0, 0) {}
    TileModel(int x, int y) : TileRules(Vector2Int(x, y)), DarkTile((x + y) & 1) {}

    // The same blocks on the same cell. Nothing else of it is copied but the paths.
    explicit TileModel(const TileModel& tile);

    // Of the checkerboard.
    bool DarkTile;
    bool IsCompanionPathTile = false;
    bool IsRivalPathTile = false;
    bool IsCarrierPathTile = false;

    // ------------------------------------------------------------------ Hits, and what the rules put on the cell
    struct Hit {
        bool fromMatch = false;
        bool ignoreEffect = false;
        MatchCombo* combo = nullptr;
        std::span<const BlockColors> colors = {};

        // The special piece, booster or animal that causes it. There is none for a match.
        BlockModel* source = nullptr;
    };
    void Break(float delay, const Hit& hit);
    void BreakObstacleOnLayer(int layer, float delay);
    void AddGrass(float delay);
    void AddCoverFromCannon(int distance);
    void AddIceFromZoomCloud(int distance);
    void WarpInBlockFromGateway(BlockPtr block);
    void RemoveObstacles();
    void SetEmpty();
    void SetActive();

    // ------------------------------------------------------------------ The spawner above it
    // Takes only one that feeds from the top, or none.
    void SetSpawner(std::shared_ptr<SpawnerModel> spawner);
    void SetSpawnerTop(std::shared_ptr<SpawnerModel> spawner) { _spawnerTop = std::move(spawner); }
    const std::shared_ptr<SpawnerModel>& GetSpawnerTop() const { return _spawnerTop; }
    SpawnerModel* GetActiveSpawner() const;
    bool HasSpawner() const { return _spawnerTop && GetActiveSpawner(); }
    void RemoveSpawners() { _spawnerTop = nullptr; }

    // Answers false if the spawner had nothing to give.
    bool SpawnBlockAt(int stepCount, float balanceTime);

    // ------------------------------------------------------------------ Its neighbours. Lists of them hold only active ones
    using Tiles = engine::RecycledVector<TileModel*>;

    // Right, up, left, down.
    Tiles GetAdjacentTiles() const;

    // The eight around it, column by column.
    Tiles GetSurroundingTiles() const;
    static bool IsAdjacent(const TileModel& a, const TileModel& b);
    TileModel* GetAdjacentTileByDirection(Direction direction) const;
    TileModel* GetAdjacentTileByOffset(Vector2Int offset) const;
    TileModel* GetWaypointDestination() const;
    bool HasAdjacentBreaker() const;
    bool HasAdjacentGoal() const;

    // Whether a move that is left begins or ends here.
    bool HasMatch() const;
    bool Equals(const TileModel* tile) const { return tile && tile->BoardPos == BoardPos; }

    void ToJson(JsonWriter& writer) const;
    static std::unique_ptr<TileModel> FromJsonData(const engine::Json& json, BoardModel& board, int x, int y);

    // For example "[Tile: X={3}, Y={5}]".
    std::string ToString() const;
    void PrintTile() const;
    std::string SimpleTileString() const;

private:
    void QueueRocket(BlockModel& piece, float delay, bool ignoreEffect);
    void BreakPiece(const BlockPtr& piece, float delay, const Hit& hit);
    void BreakStationary(float delay, const Hit& hit);
    std::shared_ptr<SpawnerModel> _spawnerTop;
};
