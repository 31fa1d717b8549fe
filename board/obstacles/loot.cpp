// What generators, mystery boxes and freed eggs bring onto the board or take off it.
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/level/spawner_model.h"
#include "board/model/board_game.h"
#include "board/model/game_resource_manager.h"
#include "board/model/loot_drop.h"
#include "board/obstacles/generators.h"
#include "board/obstacles/large_obstacles.h"
#include "board/obstacles/timed_blocks.h"
#include "board/rules/areas/random_tiles.h"
#include "board/rules/board_model.h"
#include "core/constants/sprite_names.h"
#include "core/util/random.h"

using enum BlockTypes;

// Only queues the drop; the blocks are chosen and placed in ProcessLootQueue. Without a queue, a
// pool or a tile at x, y, nothing is queued.
void BoardModel::DropLoot(int x, int y, int count, BlockModel& spawner, bool isReward,
                          std::shared_ptr<BlockTable> selections, float delay) {
    if (!LootSpawnQueue) return;
    if (!selections) selections = getPool(&spawner, isReward);
    if (auto* origin = selections ? GetTile(x, y) : nullptr)
        LootSpawnQueue->push_back({origin, count, spawner.Keep(), selections, delay});
}

// Only rewards of these two types have a pool of their own. Everything else gets -1, which ends in
// the error below.
std::shared_ptr<BlockTable> BoardModel::getPool(const BlockModel* block, bool isReward) const {
    if (!block) return nullptr;
    int id = isReward && block->Type() == DUAL_ALTERNATOR ? DualAltLootPoolId
             : isReward && block->Type() == LARGE_LOOT    ? LargeLootPoolId
                                                          : -1;
    // The sign is checked first, because -1 cast to size_t would be a huge index.
    if (id >= 0 && std::size_t(id) < LootPools.size()) return LootPools[std::size_t(id)];
    Log::Error(this, "Loot pool is not set for block type: {0}", std::string(block->TypeString()));
    return nullptr;
}

// Each drop is moved out and popped before it is handled, so that drops queued meanwhile join the
// end and are handled by this same loop.
void BoardModel::ProcessLootQueue() {
    while (LootSpawnQueue && !LootSpawnQueue->empty()) {
        auto drop = std::move(LootSpawnQueue->front());
        LootSpawnQueue->pop_front();
        Tiles excludes{drop.Origin.Get()};
        // A large spawner covers more than its origin, so all cells of a large amulet's shape at
        // its position are ruled out as destinations.
        if (drop.Spawner->IsLarge()) {
            excludes.clear();
            for (auto cell :
                 LargeObstacleModel::GetLocationsForPos(LARGE_AMULET, drop.Spawner->BoardPos, Direction::DOWN))
                if (auto* tile = GetTile(cell)) excludes.push_back(tile);
        }
        // A negative count becomes 0 instead of wrapping to a huge size. Both lists start with
        // empty entries and share their index: if the second of three drops finds no tile or
        // block, entry 1 stays null in both and the third still goes to entry 2.
        BlockQueue blocks(std::size_t(std::max(drop.Count, 0)));
        Tiles destinations(blocks.size());
        for (std::size_t i = 0; i < blocks.size(); i++) {
            auto* tile = GetLootDestination(excludes);
            if (!tile) continue;
            auto* piece = tile->SwappableBlock();
            // Loot of any colour takes the colour of the piece that it lands on; without a piece
            // the colour ratios decide.
            auto block = SelectRandomLoot(drop.LootPool.get(), *ColorRatios, piece ? piece->Color : BlockColors::NONE);
            if (!block) continue;
            block->StepCount = 0;
            // Clears just the layer that the loot needs, so that the tile's other layers stay.
            tile->RemoveBlockFromLayer(block->TileLayer);
            tile->SetBlockOnLayer(block, block->TileLayer);
            blocks[i] = block, destinations[i] = tile;
            Log::Debug(this, "--Dropping loot: {0} to {1}", block->ToString(), tile->ToString());
        }
        SpawnLoots.Invoke(drop.Origin.Get(), blocks, destinations, drop.Delay, false);
    }
}

// Prefers the tile of a block picked by RandomTiles, and looks for an empty, replaceable tile only
// when there is none. Both ways respect the excluded tiles.
TileModel* BoardModel::GetLootDestination(std::span<TileModel* const> excludes) {
    if (auto* plain = RandomTiles.GetBlockToBuff(excludes)) return plain->MyTileModel();
    Tiles empty;
    ForAllActiveTiles([&](TileModel& tile) {
        if (!tile.IsOccupied() && TileModel::CanReplaceTile(tile) &&
            std::find(excludes.begin(), excludes.end(), &tile) == excludes.end())
            empty.push_back(&tile);
    });
    return CGUtil::PickRandom(empty);
}

BlockPtr BoardModel::SelectRandomLoot(const BlockTable* pool, const ColorRatio& colorRatios, BlockColors setColor) {
    if (!pool || pool->empty()) return nullptr;
    std::vector<float> weights;
    // An entry without a block weighs nothing: values of 3, 1 and 5 with the last block missing
    // give weights of 3, 1 and 0.
    for (auto& entry : *pool) weights.push_back(entry.Block ? entry.Value : 0);
    auto& chosen = (*pool)[std::size_t(CGUtil::ChooseFromWeight(weights))];
    // Copied, so that recolouring below doesn't touch the entry in the pool.
    auto block = chosen.Block ? chosen.Block->Copy() : nullptr;
    if (BlockModel::IsAnyColoredType(block.get()))
        block->ChangeColor(setColor != BlockColors::NONE ? setColor : SpawnerModel::GetColorFromRatio(colorRatios));
    return block;
}

// ---------------------------------------------------------------------- Pets, eggs and flowers

BoardModel::Tiles BoardModel::GetActiveBottomTiles() const {
    Tiles tiles;
    for (int x = 0; x < TileWidth; x++)
        for (int y = 0; y < TileHeight; y++)
            if (auto* below = GetActiveTile(x, y - 1); !below || below->InvisibleBrick)
                tiles.push_back(GetActiveTile(x, y));
    return tiles;
}

bool BoardModel::ClearDroppedPets() {
    bool any = false;
    for (int x = ActiveMinX; x < ActiveMaxX; x++)
        for (int y = ActiveMinY; y < ActiveMaxY; y++) {
            auto* tile = GetTile(x, y);
            auto* pet = tile->SwappableBlock();
            if (!pet || pet->Type() != DROP || tile->GetBlanket()) continue;
            // Down is y - 1. A pet leaves only where no active tile, or just an invisible brick,
            // lies below it; one under a blanket has been passed over already.
            if (auto* below = GetActiveTile(x, y - 1); below && !below->InvisibleBrick) continue;
            // Unlike ||, |= still calls Break once an earlier pet has left, so all that qualify
            // get their turn.
            any |= pet->Break(0, false);
        }
    return any;
}

void BoardModel::CollectEgg(TileModel& tile, float delay) {
    // Remembers the cell rather than the tile, whose reference need not last until the delay is
    // over.
    BoardUtil::After(*this, delay, [this, cell = tile.BoardPos, delay] {
        if (auto* level = BoardUtil::InGameModel(); level && level->MyScoreModel)
            level->MyScoreModel->AddPoints(4000, 0);
        // A stand-alone block that never goes onto a tile; it only tells the listeners where the
        // egg was.
        auto egg = std::make_shared<BlockModel>();
        egg->BoardPos = cell;
        GoldCollectedEvent.Invoke(egg.get(), delay);
        IBoardReports::Get().Collected("egg");
    });
}
void BoardModel::CollectFlower(TileModel& tile, float delay) {
    if (delay > 0)
        BoardUtil::After(*this, delay, [this, cell = tile.BoardPos] { CollectFlowerCallback(*GetTile(cell)); });
    else
        CollectFlowerCallback(tile);
}
void BoardModel::CollectFlowerCallback(TileModel& tile) {
    // Made for the event alone: it knows its tile, but isn't placed on it here.
    auto flower = std::make_shared<BlockModel>(BlockColors::NONE, FLOWER);
    flower->BoardPos = tile.BoardPos;
    flower->SetMyTileModel(tile);
    FlowerCollectedEvent.Invoke(flower.get(), 0);
    IBoardReports::Get().Collected("FLOWER");
}

// ---------------------------------------------------------------------- Mystery boxes

void BoardModel::UnboxMystery(BlockModel& box, bool reward) {
    // Leaving TimedBlocks or being replaced on the tile may release the box, whose position is
    // still needed.
    auto keep = box.Keep();
    TimedBlocks.Remove(box);
    auto* tile = HasLootPools ? GetActiveTile(box.BoardPos) : nullptr;
    if (!tile) return;
    BlockPtr block;
    int id = reward ? RewardPoolId : PenaltyPoolId;
    if (id >= 0 && std::size_t(id) < LootPools.size()) {
        // Without a usable pool, a reward falls back to an ordinary piece in a colour drawn from
        // the ratios, while a penalty brings nothing and the box stays on its tile.
        block = SelectRandomLoot(LootPools[std::size_t(id)].get(), *ColorRatios, BlockColors::NONE);
    } else if (reward) {
        block = NewBlock(SpriteNames::ANY);
        if (block) block->ChangeColor(SpawnerModel::GetColorFromRatio(*ColorRatios));
    }
    if (!block) return;
    tile->ReplaceBlock(TileModel::SWAP_LAYER, block, 0);
    // the cascade of this turn doesn't take it
    block->SetBreakable(false);
    // Remembered here because UnfreezeBlocks is what makes it breakable again; a block missing
    // from this list would stay unbreakable.
    FrozenBlocks.push_back(block);
}
// Has to run once the cascade is over. Clearing the list keeps a later call from touching the same
// blocks again.
void BoardModel::UnfreezeBlocks() {
    for (auto& block : FrozenBlocks) block->SetBreakable(true);
    FrozenBlocks.clear();
}
