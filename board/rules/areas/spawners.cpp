/*
 * Keeps the spawners in step with the level's tables, the move and the pieces on the board.
 * UpdateDefaultSpawners enters those of the area in play in SpawnersOnBoard, and actionOnSpawners
 * reaches them through that list even when another area is in play; ForSpawners instead reads the
 * tiles of the present area. ShoeMgr and WildboxMgr are shared with the spawners, so a count that
 * changes here is seen by them too. The last methods fill ForcedQueue with pieces that lie beyond
 * or behind a spawner.
 */
#include "board/rules/areas/spawners.h"
#include "board/level/level_definition.h"
#include "board/level/spawner_model.h"
#include "board/model/dropdown_manager.h"
#include "board/rules/areas/goals.h"
#include "board/rules/board_model.h"

namespace {
// Of the part that is played, row by row.
template <class F> void ForSpawners(const BoardModel& board, F&& op) {
    // The upper bounds are one past the last cell. Cells without a top spawner are skipped, so op
    // never gets null.
    for (int y = board.ActiveMinY; y < board.ActiveMaxY; y++)
        for (int x = board.ActiveMinX; x < board.ActiveMaxX; x++)
            if (auto& tile = board.TileAt(x, y); auto& spawner = tile.GetSpawnerTop()) op(tile, spawner);
}
}

void Spawners::UpdateDefaultSpawners() {
    ForSpawners(Board, [this](TileModel&, const std::shared_ptr<SpawnerModel>& spawner) {
        // Spawners of this name take the board's own tables, and hold the same ForcedQueue object
        // rather than a copy. Others keep what they came with.
        if (spawner->Name == "default") {
            spawner->DColorRatioMap = ColorRatioMap;
            spawner->SpawnTable = SpawnTable;
            spawner->ForcedQueue = ForcedQueue;
            spawner->DropBlocksColumnLimit = DropBlocksColumnLimit;
            spawner->DropBlocksBoardLimit = DropBlocksBoardLimit;
        }
        spawner->ShoeMgr = ShoeMgr;
        spawner->WildboxMgr = WildboxMgr;
        spawner->DynamicBalanceMode = SpawnerModel::ColorBalanceMode::MOVE;
        // Nothing checks for duplicates: a second call for the same area would list its spawners
        // twice, and actionOnSpawners would then run twice on each.
        SpawnersOnBoard.push_back(spawner);
        spawner->InitColorRatio(ColorRatios);
    });
}

void Spawners::SetInitialColorRatio() {
    if (!InitialColorRatio) {
        auto* start = ColorRatioMap ? ColorRatioMap->Find("0") : nullptr;
        // An entry "0" whose weights are all missing counts as no entry, so the equal balance is
        // used instead.
        if (start && !(*start)->HasWeight()) start = nullptr;
        if (!start) Log::Warning(&Board, "Initial Color Ratio is not set up! Using equal color balance");
        InitialColorRatio = start ? *start : LevelDefinition::DefaultColorRatios();
    }
    if (!ColorRatioMap)
        ColorRatioMap =
            std::make_shared<ColorRatioTable>(std::initializer_list<ColorRatioTable::Entry>{{"0", InitialColorRatio}});
}
std::shared_ptr<ColorRatio> Spawners::GetBoardColorRatio() const {
    if (!ColorRatioMap) return LevelDefinition::DefaultColorRatios();
    auto* start = ColorRatioMap->Find("0");
    // Without a map the equal balance comes back, but a map that lacks "0" gives null, which
    // callers have to expect.
    return start ? *start : nullptr;
}

void Spawners::RecountOnBoardForSpecialSpawners() {
    if (ShoeMgr) ShoeMgr->OnBoard = Board.Goals.NumShoesOnBoard();
    if (WildboxMgr) WildboxMgr->OnBoard = Board.Goals.NumSwappableTypeOnBoard(BlockTypes::WILDBOX);
}
void Spawners::FixSpecialDropSpawners() {
    RecountOnBoardForSpecialSpawners();
    // Needs the fresh count from above: with 5 in total and 2 on the board, 3 are still to come.
    for (auto* manager : {ShoeMgr.get(), WildboxMgr.get()})
        if (manager) manager->NotSpawned = manager->TotalDropdowns - manager->OnBoard;
}

void Spawners::UpdateColorRatios(int move) {
    auto key = std::to_string(move);
    // In later areas, too: their spawners go on from there.
    actionOnSpawners([&](SpawnerModel& spawner) {
        // Without an entry for this move the spawner keeps its present ratio. An entry that is
        // empty brings back the board's ratio. The spawn table is updated in either case.
        if (spawner.DColorRatioMap && spawner.DColorRatioMap->Has(key)) {
            if (spawner.HasEmptyColorRatio(key))
                spawner.ColorRatios = ColorRatios;
            else
                spawner.UpdateMoveColorRatio(key);
        }
        spawner.UpdateMoveSpawnTable(key);
    });
}

void Spawners::IncrementMovesSinceLastCollected() {
    for (auto* manager : {ShoeMgr.get(), WildboxMgr.get()})
        if (manager) manager->MovesSinceLastCollect++;
}

void Spawners::Remove(const BlockModel& gone) {
    if (gone.Type() == BlockTypes::SHOE && ShoeMgr) ShoeMgr->OnBoard--;
    if (gone.Type() == BlockTypes::WILDBOX && WildboxMgr) WildboxMgr->OnBoard--;
}

void Spawners::NormalizeSpawners() {
    auto alike = LevelDefinition::DefaultColorRatios();
    actionOnSpawners([&](SpawnerModel& spawner) {
        spawner.DColorRatioMap = nullptr;
        spawner.ColorRatios = alike;
        spawner.DynamicSpawnTable.Clear();
        // Empties the table itself, so whoever else holds it loses the entries too. The colour map
        // above is only let go, and stays whole for other holders.
        if (spawner.SpawnTable) spawner.SpawnTable->clear();
        if (spawner.ForcedQueue) spawner.ForcedQueue->clear();
        // Nobody needs another shoe or chest.
        spawner.ShoeMgr = nullptr;
        spawner.WildboxMgr = nullptr;
        spawner.Restricted.clear();
        spawner.RestrictedEntries.clear();
    });
}

void Spawners::CreateDefaultSpawners() {
    // Goes down each column and puts a spawner on the topmost active cell; a column without one
    // gets none. The spawners aren't entered in SpawnersOnBoard here, so UpdateDefaultSpawners has
    // to follow before actionOnSpawners can reach them.
    for (int x = Board.ActiveMinX; x < Board.ActiveMaxX; x++)
        for (int y = Board.ActiveMaxY - 1; y >= Board.ActiveMinY; y--)
            if (auto* tile = Board.GetTile(x, y); tile->Active) {
                auto spawner =
                    std::make_shared<SpawnerModel>(ColorRatioMap, SpawnTable, ForcedQueue, BlockQueue(),
                                                   engine::OrderedMap<std::shared_ptr<BlockTable>>(), 100, 100);
                spawner->Name = "default";
                tile->SetSpawner(spawner);
                break;
            }
}

void Spawners::actionOnSpawners(const std::function<void(SpawnerModel&)>& operation) {
    // Goes by index and holds its own reference, so an operation may add to the list without
    // breaking the loop.
    for (std::size_t i = 0; i < SpawnersOnBoard.size(); i++)
        if (auto spawner = SpawnersOnBoard[i]) operation(*spawner);
}

// ---------------------------------------------------------------------- Questions

std::shared_ptr<ColorRatio> Spawners::GetCurrentColorBalance() const {
    engine::OrderedMap<int> counts;
    std::string name = "default";
    int most = 0;
    for (auto& spawner : SpawnersOnBoard)
        if (int count = ++counts[spawner->Name]; count > most) {
            // A tie goes to the name that reached the count first: for default, ice, ice, default
            // the answer is ice.
            most = count;
            name = spawner->Name;
        }
    auto first = std::find_if(SpawnersOnBoard.begin(), SpawnersOnBoard.end(),
                              [&](auto& spawner) { return spawner->Name == name; });
    // Spawners of one name are taken to share a balance, so the first speaks for all of them.
    return name == "default" || first == SpawnersOnBoard.end() ? ColorRatios : (*first)->ColorRatios;
}
BlockColors Spawners::GetLowestColorBalance() const {
    auto lowest = BlockColors::NONE;
    float least = 0;
    auto balance = GetCurrentColorBalance();
    // Zero weights are passed over, as such a colour isn't given at all: red 3, blue 0 and green 1
    // answer green. With no balance or only zeros the answer is NONE.
    if (balance)
        for (auto& [color, weight] : *balance)
            if (weight != 0 && (lowest == BlockColors::NONE || weight < least)) {
                lowest = color;
                least = weight;
            }
    return lowest;
}
std::vector<std::shared_ptr<SpawnerModel>> Spawners::GetActiveSpawners() const {
    std::vector<std::shared_ptr<SpawnerModel>> spawners;
    ForSpawners(Board, [&](TileModel&, const std::shared_ptr<SpawnerModel>& spawner) { spawners.push_back(spawner); });
    return spawners;
}
std::vector<std::shared_ptr<SpawnerModel>> Spawners::GetSpawnersForPassive() const {
    auto all = GetActiveSpawners(), idle = all;
    std::erase_if(idle, [](auto& spawner) { return spawner->ForcedQueue && !spawner->ForcedQueue->empty(); });
    // When every spawner has pieces waiting, all of them are returned, so the list is empty only
    // if the area has no spawners.
    return idle.empty() ? all : idle;
}
std::vector<Vector2Int> Spawners::WeirdSpawners() const {
    std::vector<Vector2Int> cells;
    ForSpawners(Board, [&](TileModel& tile, const std::shared_ptr<SpawnerModel>&) {
        // A spawner normally stands at the top of its column; an active cell above it, within the
        // area, is what makes it odd.
        auto* above = Board.GetActiveTile(tile.X(), tile.Y() + 1);
        if (!above || !above->Active) return;
        cells.emplace_back(tile.X(), tile.Y());
        Log::Info(&Board, "Possible weird spawner at [{0},{1}]", tile.X(), tile.Y());
    });
    return cells;
}
bool Spawners::HasSpawners() const {
    bool any = false;
    ForSpawners(Board, [&](TileModel& tile, const std::shared_ptr<SpawnerModel>&) { any |= tile.HasSpawner(); });
    return any;
}
void Spawners::RemoveSpawners() {
    // Only the tiles are changed. SpawnersOnBoard keeps its entries, so actionOnSpawners still
    // reaches them.
    Board.ForAllActiveTiles([](TileModel& tile) { tile.RemoveSpawners(); });
}

// ---------------------------------------------------------------------- Pieces that wait behind a spawner

namespace {
// It gets one of its own, unless it has one that holds something.
BlockQueue& QueueOf(SpawnerModel& spawner) {
    // Default spawners may all hold the same empty queue. Filling that one would mix the pieces of
    // different columns.
    if (!spawner.ForcedQueue || spawner.ForcedQueue->empty()) spawner.ForcedQueue = std::make_shared<BlockQueue>();
    return *spawner.ForcedQueue;
}
}
void Spawners::QueueSpawnersWithOffScreenBlocks() {
    ForSpawners(Board, [this](TileModel& tile, const std::shared_ptr<SpawnerModel>& spawner) {
        if (!spawner->Active) return;
        auto& queue = QueueOf(*spawner);
        // Climbs from the cell above the spawner to the first one without a piece, so the lowest
        // piece is queued first: with pieces at 9 and 10 and a gap at 11, the queue gets 9, then
        // 10.
        for (int y = tile.Y() + 1; auto* piece = Board.GetSwappableBlock(tile.X(), y); y++)
            queue.push_back(piece->Keep());
    });
}
void Spawners::fillSpawnerWithPrevBlocks(Vector2Int start, Vector2Int end, Vector2Int endOrtho, Vector2Int dir,
                                         Vector2Int dirOrtho) {
    for (;;) {
        // Looks along the lane from start for the first spawner, as far as endOrtho. The steps are
        // of dirOrtho, which must not be zero.
        auto cell = start;
        while (cell != endOrtho && Board.GetTile(cell) && !Board.GetTile(cell)->HasSpawner()) cell += dirOrtho;
        if (auto* tile = Board.GetTile(cell); tile && tile->HasSpawner()) {
            auto& spawner = *tile->GetActiveSpawner();
            if (!spawner.ForcedQueue) spawner.ForcedQueue = std::make_shared<BlockQueue>();
            // Goes back from the spawner, so the nearest piece is queued first. With dirOrtho
            // (0,1) and a spawner at (0,3) it takes (0,2), (0,1), (0,0) and may go on past start.
            // Inactive cells are skipped; an active one without a piece ends the run.
            for (cell = cell - dirOrtho; auto* behind = Board.GetTile(cell); cell = cell - dirOrtho) {
                if (!behind->Active) continue;
                if (!behind->SwappableBlock()) break;
                spawner.ForcedQueue->push_back(behind->SwappableBlock()->Keep());
            }
        }
        // Tested after the lane is done, so the lane at end is filled too. A dir of zero means a
        // single lane, which would otherwise repeat forever.
        if (start == end || dir == Vector2Int::Zero || !Board.IsBoardRange(start.x, start.y)) return;
        start += dir;
        endOrtho += dir;
    }
}
