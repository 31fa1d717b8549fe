/*
 * Breaks down obstacles that cover a piece or collect colours. A cover loses its layers in Break,
 * and Uncover then puts HiddenBlock, which FinalizeSpawn may have drawn from a loot pool, on its
 * cell. A wildbox goes in two stages, with the board's ExplodeQueue between them. A pie gathers
 * colours in BreakForColor, then waits in BreakAllPieceQueue until LargeObstacles calls
 * ExplodeEvent.
 */
#include "board/obstacles/hiders.h"
#include "board/level/board_util.h"
#include "board/level/level_definition.h"
#include "board/model/board_config.h"
#include "board/model/dropdown_manager.h"
#include "board/obstacles/large_obstacles.h"
#include "board/rules/areas/loot.h"
#include "board/rules/areas/spawners.h"
#include "board/rules/board_model.h"
#include "board/rules/specials/rainbows.h"
#include "core/util/components/markers.h"
#include "engine/base/registry.h"
#include "engine/base/text.h"

static const engine::Register<BlockHiderModel> hider("BlockHiderModel");
static const engine::Register<WildboxModel> wildbox("WildboxModel");
static const engine::Register<ColoredPieModel> pie("ColoredPieModel");

// What its makers want to know of one: its piece, or the pool that it draws from.
static std::optional<std::string> HiddenPiece(const void* object) {
    // The cast is unchecked, so the pointer has to be a BlockHiderModel, the type that both
    // entries below are made for.
    auto& block = static_cast<const BlockHiderModel*>(object)->HiddenBlock;
    return block ? std::optional(block->ToString()) : std::nullopt;
}
static std::optional<std::string> LootPool(const void* object) {
    int pool = static_cast<const BlockHiderModel*>(object)->BlockPoolId;
    // Pools are shown counted from one: index 0 reads "Loot pool: 1", and -1 shows nothing.
    return pool >= 0 ? std::optional("Loot pool: " + std::to_string(pool + 1)) : std::nullopt;
}
static const LevelEditorVisible hiddenPiece(typeid(BlockHiderModel), "Hidden piece", HiddenPiece);
static const LevelEditorVisible lootPool(typeid(BlockHiderModel), "Loot pool", LootPool);

BlockHiderModel::BlockHiderModel() {
    _type = BlockTypes::BLOCK_HIDER;
    Breaks = DEFAULT_BREAKS;
}

// The piece is on the cell before the event fires, so listeners find it there. Without a cell or a
// hidden piece nothing happens, and no event is sent.
void BlockHiderModel::Uncover(float delay) {
    auto* tile = MyTileModel();
    if (!tile || !HiddenBlock) return;
    tile->AddBlock(HiddenBlock);
    BlockUncoveredEvent.Invoke(HiddenBlock.get(), delay);
}

bool BlockHiderModel::Break(float delay, bool ignoreEffect) {
    // Breaking can take it off the board, and HiddenBlock and Broken are still read afterwards.
    // This reference keeps it alive until the return.
    auto self = Keep();
    if (LayeredBlockModel::Break(delay, ignoreEffect)) Uncover(delay);
    return Broken;
}

void BlockHiderModel::FinalizeSpawn(const ColorRatio& colorRatios) {
    // With -1 the piece that was set beforehand stays as it is.
    if (BlockPoolId == -1) return;
    auto* board = MyBoardModel();
    // With two pools, ids 0 and 1 draw a piece, while 2 leaves HiddenBlock as it was.
    if (board && BlockPoolId >= 0 && std::size_t(BlockPoolId) < board->Loot.LootPools.size())
        HiddenBlock = Loot::SelectRandomLoot(board->Loot.LootPools[std::size_t(BlockPoolId)].get(), colorRatios,
                                             BlockColors::NONE);
    // This only logs. A piece that can't be matched or swapped stays hidden in it all the same.
    if (!HiddenBlock || !HiddenBlock->Matchable() || !HiddenBlock->Swappable)
        Log::Warning(this, "Block Hider unable to find anything to cover up!");
}

std::string WildboxModel::ShortName() const {
    return (Color == BlockColors::NONE ? "any" : engine::ToLower(ColorString())) + "_wildbox";
}

void WildboxModel::RaiseCounts(int by, float delay) {
    auto* board = MyBoardModel();
    auto* cell = board ? MyTileModel() : nullptr;
    if (!cell) return;
    // The callback holds the cell and not the wildbox, which may be gone by then. Neighbours are
    // looked up when the delay is over, so those that have moved in by that time are the ones
    // raised.
    BoardUtil::After(*board, delay, [cell = engine::Ref<TileModel>(cell), by] {
        for (auto* near : cell->GetSurroundingTiles()) {
            auto* piece = near->HasSwappableBlock() ? near->SwappableBlock() : nullptr;
            if (piece && !piece->IsRainbow() && piece->Type() != BlockTypes::WILDBOX)
                piece->SetCount(piece->Count() + by);
        }
    });
}

// Starting from 3 layers, two hits leave 2 and then 1 and raise the neighbours by 1 each time. The
// third leaves 0 and queues the wildbox, and the next call removes it and raises them by 2. The
// answer is already true at the third hit, while the wildbox is still on its cell.
bool WildboxModel::Break(float delay, bool ignoreEffect) {
    auto self = Keep();
    auto* board = MyBoardModel();
    // An animal's hit gives it its last layer once more.
    if (Breakable() && Breaks > 0 && !IsDelayingBreak) {
        if (--Breaks) {
            Events.Invoke(&PieceEvents::BreakEvent, delay);
            RaiseCounts(1, delay);
        } else if (!std::exchange(IsDelayingBreak, true) && board) {
            // The queue hits it once more.
            board->ExplodeQueue.push_back(self);
        }
    } else if (IsDelayingBreak && MyTileModel()) {
        // With the flag down and Breaks at 0, neither branch can run again, so a further hit
        // during the events below changes nothing.
        IsDelayingBreak = false;
        Breaks = 0;
        Events.Invoke(&PieceEvents::BreakEvent, delay);
        RaiseCounts(2, delay);
        if (board) {
            // It may wait there still, and what came out of it would be hit.
            std::erase(board->ExplodeQueue, self);
            board->BreakBlockEvent(*this, ignoreEffect, delay);
            if (board->Spawners.WildboxMgr) board->Spawners.WildboxMgr->OnBoard--;
        }
        // It goes, too, when an animal trampled what was in it.
        MyTileModel()->RemoveBlockFromLayer(TileLayer);
        // It comes after the removal, so that the hidden piece doesn't meet the wildbox in its
        // layer.
        Uncover(delay);
    }
    return Breaks == 0;
}

ColoredPieModel::ColoredPieModel(int breaks) : ColoredPieModel() {
    BeObstacle(BlockTypes::COLORED_PIE, TileModel::STATIONARY_LAYER);
    Breaks = breaks;
}

// Answers true only for the colour that completes the pie. With 3 slices, red and blue answer
// false, a second red is refused, and green brings Breaks to 0 and answers true.
bool ColoredPieModel::BreakForColor(BlockColors color, Vector2Int source, float delay) {
    bool isFilled = std::find(FilledColors.begin(), FilledColors.end(), color) != FilledColors.end();
    if (Broken || Breaks <= 0 || isFilled || color == BlockColors::NONE) return false;
    auto self = Keep();
    // A new colour adds one entry and takes one from Breaks, so the two together stay at the
    // number of slices, and this reserve is enough for all of them.
    if (FilledColors.empty()) FilledColors.reserve(std::size_t(Breaks));
    FilledColors.push_back(color);
    _lastBreakSource = source;
    if (--Breaks == 0) {
        Broken = true;
        // The full pie stays on its cell until the queue reaches it.
        if (auto* board = MyBoardModel(); board && MyTileModel()) {
            board->BreakBlockEvent(*this, false, delay);
            board->LargeObstacles.BreakAllPieceQueue.push_back(self);
        }
    }
    Events.Invoke(&PieceEvents::BreakEvent, delay);
    return Broken;
}

void ColoredPieModel::ExplodeEvent() {
    auto self = Keep();
    auto* board = MyBoardModel();
    if (auto* tile = board ? MyTileModel() : nullptr) {
        // It leaves the cell first, so the blast that starts from there doesn't find the pie
        // itself.
        tile->RemoveStationaryBlock();
        auto& config = BoardConfig::instance();
        board->Rainbows.BreakColorPie(*tile, config.ColorPieBuildupDuration, config.DoubleRainbowCascadeMultiplier,
                                      this);
    }
    // Sent even when it has no board or cell, so listeners hear of the end in that case, too.
    ExplodedEvent.Invoke();
}
