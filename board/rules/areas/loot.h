#pragma once
#include "board/level/files/weights.h"
#include "board/model/mechanic.h"
#include <deque>

// What generators throw and mystery boxes hold: pieces that are drawn from the loot pools of the level.
class Loot : public Mechanic {
public:
    using Mechanic::Mechanic;

    std::vector<std::shared_ptr<BlockTable>> LootPools;

    // The level names them, even if there are none.
    bool HasLootPools = false;
    std::shared_ptr<BlockTable> RewardLoots;
    std::shared_ptr<BlockTable> PenaltyLoots;

    // Which pool is for what. There is none at -1.
    int RewardPoolId = -1;
    int PenaltyPoolId = -1;
    int DualAltLootPoolId = -1;
    int LargeLootPoolId = -1;
    static BlockPtr SelectRandomLoot(const BlockTable* pool, const ColorRatio& colorRatios, BlockColors setColor);

    // Throws pieces from a cell. They wait for ProcessLootQueue, which places them all. Without selections they come from
    // the pool of what throws them.
    void DropLoot(int x, int y, int count, BlockModel& spawner, bool isReward, std::shared_ptr<BlockTable> selections,
                  float delay);

    // Answers whether some came into gaps, from where they may fall on.
    bool ProcessLootQueue();

    // Puts a piece in place of a mystery box: a reward for who opened it in time, or a penalty.
    // It is seen after the delay.
    void UnboxMystery(BlockModel& box, bool reward, float delay);

    // Where only such pieces match, nothing would ever break them: they thaw before the turn is over.
    void ThawMatches(std::span<const std::shared_ptr<MatchCombo>> matches);

    void SetUp() override;
    void TurnEnded() override;
    void Remove(const BlockModel& gone) override;

private:
    struct LootDrop {
        engine::Ref<TileModel> Origin;
        int Count = 0;
        BlockPtr Spawner;
        std::shared_ptr<BlockTable> LootPool;
        float Delay = 0;
    };
    std::shared_ptr<BlockTable> getPool(const BlockModel* block, bool isReward) const;

    // Rather one of the cells with plain pieces than an empty one.
    TileModel* GetLootDestination(const TileModel::Tiles& plain, std::span<TileModel* const> excludes) const;

    // There is none on a board that isn't played, which takes no loot.
    std::unique_ptr<std::deque<LootDrop>> _lootSpawnQueue;

    // They came out of mystery boxes in this turn, whose cascades can't break them.
    BlockQueue _frozenBlocks;
};
