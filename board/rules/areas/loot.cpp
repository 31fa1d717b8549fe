/*
 * Places loot on the board and swaps mystery boxes for pieces. DropLoot only queues a drop;
 * ProcessLootQueue later empties the queue, takes a cell from GetLootDestination and a piece from
 * SelectRandomLoot, and announces the drop through SpawnLoots. UnboxMystery works at once, without
 * the queue, but draws from the same LootPools. What it places is unbreakable and listed in
 * _frozenBlocks; TurnEnded, or ThawMatches before it, makes it breakable again. SetUp has to run
 * first, as DropLoot ignores drops while there is no queue.
 */
#include "board/rules/areas/loot.h"
#include "board/level/spawner_model.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/large_obstacles.h"
#include "board/obstacles/timed_blocks.h"
#include "board/rules/areas/random_tiles.h"
#include "board/rules/areas/spawners.h"
#include "board/rules/board_model.h"
#include "core/constants/sprite_names.h"
#include "core/util/random.h"

static const engine::Register<Loot> registeredLoot("Loot");

using enum BlockTypes;

void Loot::SetUp() { _lootSpawnQueue = std::make_unique<std::deque<LootDrop>>(); }

void Loot::DropLoot(int x, int y, int count, BlockModel& spawner, bool isReward, std::shared_ptr<BlockTable> selections,
                    float delay) {
    if (!_lootSpawnQueue) return;
    if (!selections) selections = getPool(&spawner, isReward);
    // A drop with no pool, neither given nor found by getPool, or with no tile at its cell is
    // discarded here, so what is queued has both.
    if (auto* origin = selections ? Board.GetTile(x, y) : nullptr)
        _lootSpawnQueue->push_back({origin, count, spawner.Keep(), selections, delay});
}

std::shared_ptr<BlockTable> Loot::getPool(const BlockModel* block, bool isReward) const {
    if (!block) return nullptr;
    int id = -1;
    // Without isReward the id stays -1 whatever the block is, so null comes back and the error is
    // logged, just as for a type that has no pool.
    if (isReward && block->Type() == DUAL_ALTERNATOR) id = DualAltLootPoolId;
    if (isReward && block->Type() == LARGE_LOOT) id = LargeLootPoolId;
    if (id >= 0 && std::size_t(id) < LootPools.size()) return LootPools[std::size_t(id)];
    Log::Error(this, "Loot pool is not set for block type: {0}", std::string(block->TypeString()));
    return nullptr;
}

// Lists of the last drop, whose memory the next one takes.
struct SpareTiles {
    BoardEvents::Tiles excludes, destinations;
};
static constinit engine::Global<SpareTiles> spare;

bool Loot::ProcessLootQueue() {
    bool hasFilledGap = false;
    while (_lootSpawnQueue && !_lootSpawnQueue->empty()) {
        // The drop leaves the queue before it is placed, so one that a listener of SpawnLoots adds
        // meanwhile is handled by this same loop.
        auto drop = std::move(_lootSpawnQueue->front());
        _lootSpawnQueue->pop_front();
        // Takes the spare list out and leaves an empty one, so a nested call can't write into the
        // list in use. The old contents are overwritten, and the memory is kept.
        BoardEvents::Tiles excludes = std::exchange(spare->excludes, {});
        excludes.assign(1, drop.Origin.Get());
        // A large spawner covers several cells, so its whole footprint is excluded in place of the
        // single origin.
        if (drop.Spawner->IsLarge()) {
            excludes.clear();
            for (auto cell :
                 LargeObstacleModel::GetLocationsForPos(LARGE_AMULET, drop.Spawner->BoardPos, Direction::DOWN))
                if (auto* tile = Board.GetTile(cell)) excludes.push_back(tile);
        }
        BlockQueue blocks(std::size_t(std::max(drop.Count, 0)));
        BoardEvents::Tiles destinations = std::exchange(spare->destinations, {});
        // A piece and its cell have the same index in both lists. Where no cell or no piece is
        // found, the slot stays null: if the second of three fails, listeners get piece, null,
        // piece.
        destinations.assign(blocks.size(), nullptr);
        TileModel::Tiles plain;
        for (std::size_t i = 0; i < blocks.size(); i++) {
            if (plain.empty()) plain = Board.RandomTiles.GetTilesToBuff(excludes);
            auto* tile = GetLootDestination(plain, excludes);
            if (!tile) continue;
            auto* piece = tile->SwappableBlock();
            auto block = SelectRandomLoot(drop.LootPool.get(), *Board.Spawners.ColorRatios,
                                          piece ? piece->Color : BlockColors::NONE);
            if (!block) continue;
            block->StepCount = 0;
            hasFilledGap |= !piece;
            tile->RemoveBlockFromLayer(block->TileLayer);
            tile->SetBlockOnLayer(block, block->TileLayer);
            if (!Board.RandomTiles.CanBuff(*tile)) std::erase(plain, tile);
            blocks[i] = block;
            destinations[i] = tile;
            Log::Debug(this, "--Dropping loot to {0}, {1}", tile->X(), tile->Y());
        }
        Board.Spawners.RecountOnBoardForSpecialSpawners();
        Board.SpawnLoots.Invoke(drop.Origin.Get(), blocks, destinations, drop.Delay, false);
        *spare = {std::move(excludes), std::move(destinations)};
    }
    return hasFilledGap;
}

TileModel* Loot::GetLootDestination(const TileModel::Tiles& plain, std::span<TileModel* const> excludes) const {
    if (!plain.empty()) return CGUtil::PickRandom(plain);
    BoardEvents::Tiles empty;
    Board.ForAllActiveTiles([&](TileModel& tile) {
        if (!tile.IsOccupied() && TileModel::CanReplaceTile(tile) &&
            std::find(excludes.begin(), excludes.end(), &tile) == excludes.end())
            empty.push_back(&tile);
    });
    return CGUtil::PickRandom(empty);
}

BlockPtr Loot::SelectRandomLoot(const BlockTable* pool, const ColorRatio& colorRatios, BlockColors setColor) {
    if (!pool || pool->empty()) return nullptr;
    engine::RecycledVector<float> weights;
    // An entry without a block weighs 0 but keeps its place, since the index that is drawn is used
    // on the pool: values 3, 2 and 1 with no block in the second become 3, 0, 1.
    for (auto& entry : *pool) weights.push_back(entry.Block ? entry.Value : 0);
    auto& chosen = (*pool)[std::size_t(CGUtil::ChooseFromWeight(weights))];
    auto block = chosen.Block ? chosen.Block->Copy() : nullptr;
    // A coloured piece takes over the colour that was passed in, which for a drop is that of the
    // piece it replaces. Only NONE lets the ratio decide.
    if (BlockModel::IsAnyColoredType(block.get()))
        block->ChangeColor(setColor != BlockColors::NONE ? setColor : SpawnerModel::GetColorFromRatio(colorRatios));
    return block;
}

// ---------------------------------------------------------------------- Mystery boxes

void Loot::UnboxMystery(BlockModel& box, bool reward, float delay) {
    auto keep = box.Keep();
    Board.TimedBlocks.Remove(box);
    auto* tile = HasLootPools ? Board.GetActiveTile(box.BoardPos) : nullptr;
    if (!tile) return;
    BlockPtr block;
    int id = reward ? RewardPoolId : PenaltyPoolId;
    // Without a valid pool id a reward still gives a piece, coloured by the ratio, while a penalty
    // gives none and the box stays. A valid id with an empty pool gives none in either case.
    if (id >= 0 && std::size_t(id) < LootPools.size()) {
        block = SelectRandomLoot(LootPools[std::size_t(id)].get(), *Board.Spawners.ColorRatios, BlockColors::NONE);
    } else if (reward) {
        block = NewBlock(SpriteNames::ANY);
        if (block) block->ChangeColor(SpawnerModel::GetColorFromRatio(*Board.Spawners.ColorRatios));
    }
    if (!block) return;
    tile->ReplaceBlock(TileModel::SWAP_LAYER, block, delay);
    // The cascades of this turn don't take it.
    block->SetBreakable(false);
    _frozenBlocks.push_back(block);
}
void Loot::ThawMatches(std::span<const std::shared_ptr<MatchCombo>> matches) {
    if (_frozenBlocks.empty()) return;
    auto isFrozen = [this](auto& piece) {
        return std::find(_frozenBlocks.begin(), _frozenBlocks.end(), piece) != _frozenBlocks.end();
    };
    auto isAllFrozen = [&](auto& combo) { return std::all_of(combo->matches.begin(), combo->matches.end(), isFrozen); };
    // One piece that isn't frozen, in any of the matches, is enough to leave them all as they are.
    // Thawed pieces stay in the list until TurnEnded clears it.
    if (!std::all_of(matches.begin(), matches.end(), isAllFrozen)) return;
    for (auto& combo : matches)
        for (auto& piece : combo->matches) piece->SetBreakable(true);
}
void Loot::Remove(const BlockModel& gone) {
    std::erase_if(_frozenBlocks, [&](auto& block) { return block.get() == &gone; });
}
void Loot::TurnEnded() {
    for (auto& block : _frozenBlocks) block->SetBreakable(true);
    _frozenBlocks.clear();
}
