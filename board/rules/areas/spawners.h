#pragma once
#include "board/level/files/weights.h"
#include "board/model/mechanic.h"
#include <functional>

class DropdownManager;
class SpawnerModel;

// The spawners of a board, and what those named "default" share: their colours, their table and their queue. After each
// move they may get other colours.
class Spawners : public Mechanic {
public:
    using Mechanic::Mechanic;

    std::vector<std::shared_ptr<SpawnerModel>> SpawnersOnBoard;
    std::shared_ptr<BlockQueue> ForcedQueue;
    std::shared_ptr<BlockTable> SpawnTable;

    // By the move from which on they hold.
    std::shared_ptr<ColorRatioTable> ColorRatioMap;
    std::shared_ptr<ColorRatio> InitialColorRatio;

    // The plain weights of the board, where nothing else is said.
    std::shared_ptr<ColorRatio> ColorRatios;
    int DropBlocksColumnLimit = 0;
    int DropBlocksBoardLimit = 0;

    // They say when the next shoe or wildbox may come. There is none on levels without them.
    std::shared_ptr<DropdownManager> ShoeMgr;
    std::shared_ptr<DropdownManager> WildboxMgr;

    // ------------------------------------------------------------------ Set-up
    // One on top of each column.
    void CreateDefaultSpawners();

    // Hands them what they share.
    void UpdateDefaultSpawners();
    void SetInitialColorRatio();
    void RecountOnBoardForSpecialSpawners();
    void FixSpecialDropSpawners();
    void RemoveSpawners();

    // ------------------------------------------------------------------ During play
    void UpdateColorRatios(int move);
    void IncrementMovesSinceLastCollected();
    void Remove(const BlockModel& gone) override;

    // Shoes and wildboxes also come from elsewhere, such as gateways, and count when they break.
    void TurnEnded() override { RecountOnBoardForSpecialSpawners(); }

    // The level is won: plain pieces of all colours from now on.
    void NormalizeSpawners();
    void actionOnSpawners(const std::function<void(SpawnerModel&)>& operation);

    // ------------------------------------------------------------------ Questions, of the part that is played
    std::shared_ptr<ColorRatio> GetBoardColorRatio() const;
    std::shared_ptr<ColorRatio> GetCurrentColorBalance() const;
    BlockColors GetLowestColorBalance() const;
    std::vector<std::shared_ptr<SpawnerModel>> GetActiveSpawners() const;

    // Those that have nothing queued, or else all.
    std::vector<std::shared_ptr<SpawnerModel>> GetSpawnersForPassive() const;
    bool HasSpawners() const;

    // The cells of those that stand in the middle of a column.
    std::vector<Vector2Int> WeirdSpawners() const;

    // ------------------------------------------------------------------ Pieces that lie behind a spawner come next
    void QueueSpawnersWithOffScreenBlocks();
    void fillSpawnerWithPrevBlocks(Vector2Int start, Vector2Int end, Vector2Int endOrtho, Vector2Int dir,
                                   Vector2Int dirOrtho);
};
