/*
 * Takes play from one area of a long level to the next and along a path without end, and sets
 * which cells answer to a touch. SendBlocksToNextArea carries waiting pieces over in copied
 * spawners, StartArea lets the animals emerge before matches are resolved, and ResolveIce breaks
 * the cocoons in passes before the board is left. The list of areas is the only state kept here;
 * the rest is done on the board and its other mechanics.
 */
#include "board/rules/areas/areas.h"
#include "board/level/level_definition.h"
#include "board/level/spawner_model.h"
#include "board/model/board_game.h"
#include "board/model/dropdown_manager.h"
#include "board/obstacles/containers.h"
#include "board/obstacles/hippo_mode.h"
#include "board/obstacles/timed_blocks.h"
#include "board/rules/areas/goals.h"
#include "board/rules/areas/spawners.h"
#include "board/rules/board_model.h"
#include "board/rules/companion/companion_and_rival.h"

const BoardFocalPointModel* Areas::At(Vector2Int cell) const {
    // Where two areas overlap, the first in the list wins.
    if (FocalPoints)
        for (auto& area : *FocalPoints)
            if (area->IsActiveRange(cell.x, cell.y)) return area.get();
    return nullptr;
}

void Areas::SendBlocksToNextArea(int next) {
    // The number is that of the area to enter. The first area, 0, has none before it to take
    // pieces from.
    if (!FocalPoints || next < 1 || std::size_t(next) >= FocalPoints->size()) return;
    auto& from = *(*FocalPoints)[std::size_t(next - 1)];
    auto& to = *(*FocalPoints)[std::size_t(next)];
    auto& spawners = Board.Spawners;
    for (int y = to.ActiveMinY(); y < to.ActiveMaxY(); y++)
        for (int x = to.ActiveMinX(); x < to.ActiveMaxX(); x++)
            // Then it refills itself.
            if (auto* tile = Board.GetTile(x, y); tile && tile->HasSpawner()) return;
    for (int x = to.ActiveMinX(); x < to.ActiveMaxX(); x++) {
        auto* top = Board.GetTile(x, to.ActiveMaxY() - 1);
        if (!top || !top->Active) continue;
        BlockQueue pieces;
        // Rows count upwards and the upper limits are exclusive. If the new area ends at 9 and the
        // old one at 18, the top cell is in row 8 and rows 9 to 17 are searched. A gap ends the
        // column, and so does the first active spawner; without a spawner the column hands nothing
        // over.
        for (int y = to.ActiveMaxY(); y < from.ActiveMaxY(); y++) {
            auto* tile = Board.GetTile(x, y);
            if (!tile) break;
            if (tile->HasSwappableBlock()) pieces.push_back(tile->SwappableBlock()->Keep());
            auto* spawner = tile->GetActiveSpawner();
            if (!spawner) continue;
            auto copy = std::make_shared<SpawnerModel>(*spawner);
            if (!copy->ForcedQueue) copy->ForcedQueue = std::make_shared<BlockQueue>();
            // The pieces go in front of what was queued already, so they fall in the order in
            // which they stood.
            copy->ForcedQueue->insert(copy->ForcedQueue->begin(), pieces.begin(), pieces.end());
            // It feeds this board like the others.
            copy->ShoeMgr = spawners.ShoeMgr;
            copy->WildboxMgr = spawners.WildboxMgr;
            // It will count them as spawned once more.
            for (auto& piece : pieces) {
                if (piece->Type() == BlockTypes::SHOE && spawners.ShoeMgr) spawners.ShoeMgr->NotSpawned++;
                if (piece->Type() == BlockTypes::WILDBOX && spawners.WildboxMgr) spawners.WildboxMgr->NotSpawned++;
            }
            copy->ColorRatios = spawner->ColorRatios;
            copy->DynamicBalanceMode = spawner->DynamicBalanceMode;
            if (Board.Goals.MyGoalTrackers) copy->GoalTrackers = Board.Goals.MyGoalTrackers;
            copy->TimedBlockSpawnedEvent.Register(&Board.TimedBlocks, &TimedBlocks::OnTimedBlockSpawned);
            spawners.SpawnersOnBoard.push_back(copy);
            top->SetSpawnerTop(copy);
            break;
        }
    }
}

void Areas::StartArea() {
    auto animals = Board.HippoModeMgr;
    // Without animals there is nothing to wait for. Otherwise the pass is put off by the time they
    // need to emerge.
    if (!animals) return Board.ReduceMatches(nullptr, false);
    animals->AnimalStep(Board);
    Board.NextStep(HippoModeManager::HippoEmergeDelay(), [this] { Board.ReduceMatches(nullptr, false); });
}

void Areas::StartNewInfinitePathBoard() {
    Board.SetTopState(BoardModel::TopBoardState::PLAYABLE);
    IBoardGame::Get().InfinitePathBoardStarted();
    Board.StartSwapBalance();
}

void Areas::AddMoveForInfinitePathGoal() {
    Board.AddMovesEvent.Invoke(1);
    auto& path = Board.Walkers.CompanionPath;
    // The move is granted in either case. Only the break event needs a tile, and takes the last
    // one of the path.
    if (!path.empty()) Board.PlusMovesBreakEvent.Invoke(Board.GetTile(path.back()), 0, 1);
}

bool Areas::ResolveIce() {
    bool hit = false;
    Board.ForAllActiveTiles([&](TileModel& tile) {
        auto* cocoon = tile.HasSpreadable() && !tile.GetBlanket()
                           ? dynamic_cast<SpreadingObstacleModel*>(tile.ContainerBlock())
                           : nullptr;
        if (!cocoon) return;
        // What stands on a cocoon takes the hit in its place. Then the cocoon's turn comes after the next pass.
        auto* target = tile.BuilderBlock() ? dynamic_cast<LayeredBlockModel*>(tile.BuilderBlock()) : cocoon;
        // A piece on top that has no layers is not hit, and the cocoon beneath it is left alone in
        // this pass too.
        if (!target) return;
        // The break may take the block off its tile, yet its Broken flag is read afterwards. This
        // reference keeps it alive until then.
        BlockPtr keep = target->Keep();
        // With a single layer left one hit is enough, however many there were.
        target->Breaks = 1;
        tile.Break(0, {.fromMatch = true});
        hit |= target->Broken;
    });
    // A true answer means that the board is moving again and that cocoons may remain, so the
    // caller has to ask once more after it has settled.
    if (hit) Board.ReduceMatches(nullptr, false);
    return hit;
}

// ---------------------------------------------------------------------- What the player can touch

void Areas::DisableInteractionOnBlocks(const std::vector<Vector2Int>* except) {
    Board.ForAllActiveTiles([&](TileModel& tile) {
        // The flag is written both ways, so a new list replaces the one before. Null locks all
        // active cells, and so does an empty list.
        tile.IsInteractionDisabled =
            !except || std::find(except->begin(), except->end(), tile.BoardPos) == except->end();
    });
}
void Areas::EnableInteractionOnAllBlocks() {
    Board.ForAllActiveTiles([](TileModel& tile) { tile.IsInteractionDisabled = false; });
}
