/*
 * Takes a loot pool out of a level and renumbers what draws from the pools. RemovePool erases the
 * pool first, then mends the ids kept in the board's loot, and last those inside pieces. To reach
 * the pieces, PieceWalk goes through tiles, spawn tables, forced queues and the remaining pools,
 * and follows hiders into what they hide.
 */
#include "tools/editors/panels/loot_edits.h"
#include "board/level/spawner_model.h"
#include "board/obstacles/gateways.h"
#include "board/obstacles/hiders.h"
#include "board/rules/areas/loot.h"
#include "board/rules/areas/spawners.h"
#include "board/rules/board_model.h"
#include <functional>
#include <set>

namespace {

// Visits every piece of a level once: those on the board, what they hide, and what is still to come.
class PieceWalk {
public:
    explicit PieceWalk(std::function<void(BlockModel&)> visit) : _visit(std::move(visit)) {}

    void Level(const LevelDefinition& level) {
        auto& board = *level.BoardModel;
        board.ForAllTiles([this](TileModel& tile) {
            for (int layer = 0; layer < TileModel::LAYERS; layer++) Piece(tile.GetBlockFromLayer(layer));
        });
        Table(board.Spawners.SpawnTable.get());
        Queue(board.Spawners.ForcedQueue.get());
        for (auto& pool : board.Loot.LootPools) Table(pool.get());
        for (auto& [name, spawner] : level.LevelSpawners) {
            Table(spawner->SpawnTable.get());
            Queue(spawner->ForcedQueue.get());
            for (auto& [key, table] : spawner->DynamicSpawnTable) Table(table.get());
        }
    }

private:
    // Calls itself for what a hider holds, so a hider inside a hider is reached too. Null, as from
    // an empty layer, ends it.
    void Piece(BlockModel* piece) {
        // Spawners that are copies of each other share their pieces.
        if (!piece || !_seen.insert(piece).second) return;
        _visit(*piece);
        if (auto* hider = dynamic_cast<BlockHiderModel*>(piece)) Piece(hider->HiddenBlock.get());
    }
    void Table(const BlockTable* table) {
        if (!table) return;
        for (auto& pair : *table) Piece(pair.Block.get());
    }
    void Queue(const BlockQueue* queue) {
        if (!queue) return;
        for (auto& piece : *queue) Piece(piece.get());
    }
    std::function<void(BlockModel&)> _visit;
    std::set<BlockModel*> _seen;
};
}

void LootEdits::RemovePool(LevelDefinition& level, int pool) {
    auto& loot = level.BoardModel->Loot;
    auto& pools = loot.LootPools;
    if (pool < 0 || pool >= int(pools.size())) return;
    // The last pool stays as an empty one, so ids that name pool 0 still hold.
    if (pools.size() == 1) return pools[0]->clear();
    pools.erase(pools.begin() + pool);
    // With pool 1 removed, an id of 1 becomes -1, 3 becomes 2 and 0 stays.
    auto follow = [pool](int& used) {
        if (used == pool)
            used = -1;
        else if (used > pool)
            used--;
    };
    for (int* used : {&loot.RewardPoolId, &loot.PenaltyPoolId, &loot.DualAltLootPoolId, &loot.LargeLootPoolId})
        follow(*used);
    // Each piece may be visited only once here: a second visit would lower 3 to 2 and then to 1.
    PieceWalk([&](BlockModel& piece) {
        if (auto* gateway = dynamic_cast<GatewayModel*>(&piece)) follow(gateway->PowerupPoolId);
        if (auto* hider = dynamic_cast<BlockHiderModel*>(&piece)) follow(hider->BlockPoolId);
    }).Level(level);
}
