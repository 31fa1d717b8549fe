// The companion walks its path by the shoes that break, the rival by the player's moves.
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/level/level_definition.h"
#include "board/level/spawner_model.h"
#include "board/model/board_config.h"
#include "board/model/dropdown_manager.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/layered_blocks.h"
#include "board/obstacles/waypoints.h"
#include "board/rules/board_model.h"

namespace {
// An empty path gives -1, so no index is below it and no one walks.
int Last(const BoardModel::Path& path) { return int(path.size()) - 1; }
Vector2Int CellAt(const BoardModel::Path& path, int index) {
    return index >= 0 && index <= Last(path) ? path[std::size_t(index)] : Vector2Int();
}
template <class Area> BoardModel::Path PartIn(const BoardModel::Path& path, const Area& area) {
    BoardModel::Path part;
    // The order of the path is kept. The walkers' indexes start at 0 in this part, not in the
    // whole path.
    std::copy_if(path.begin(), path.end(), std::back_inserter(part),
                 [&](auto cell) { return area.IsActiveRange(cell.x, cell.y); });
    return part;
}
// Another walker in the way counts too, so companion and rival can hold each other up.
bool IsWayBlocked(const TileModel& next) { return next.HasStationaryBlock() || next.HasCompanionBlock(); }
}

void BoardModel::SetupCompanionModeForActiveArea(bool lastFocal) {
    CurrentPathForFocalPoint = PartIn(CompanionPath, *this);
    CurrentRivalPathForFocalPoint = PartIn(RivalPath, *this);
    InitCompanionMode(lastFocal);
}

void BoardModel::InitCompanionMode(bool lastFocal) {
    CompanionIndex = RivalIndex = 0;
    CompanionExitReached = RivalExitReached = CompanionModeActive = RivalModeActive = false;
    auto start = [&](const Path& path, const char* prototype, bool openEnd) {
        auto* first = GetTile(path.front());
        if (auto block = NewBlock(prototype)) first->SetCompanionBlock(block);
        first->RemoveBlock();
        if (!lastFocal) return;
        // Only in the last area is the end of this part treated as the trophy. The cell before it
        // loses its brick.
        if (path.size() >= 2) GetTile(path[path.size() - 2])->RemoveInvisibleBrick();
        auto* trophy = GetTile(path.back());
        // An endless path keeps its last cell open; otherwise the trophy cell loses its piece and
        // becomes a brick.
        if (openEnd) return trophy->RemoveInvisibleBrick();
        trophy->RemoveBlock();
        // nothing falls onto it
        trophy->AddInvisibleBrick();
    };
    if (!CurrentPathForFocalPoint.empty()) {
        MyCompanionMode = CompanionMode::PATH;
        CompanionModeActive = true;
        start(CurrentPathForFocalPoint, "companion", IsInfinitePath);
    }
    if (!CurrentRivalPathForFocalPoint.empty()) {
        // Comes after the companion's part, so a board with both paths ends up as a race.
        MyCompanionMode = CompanionMode::RACE;
        RivalModeActive = true;
        start(CurrentRivalPathForFocalPoint, "rival", false);
    }
    if (!CompanionModeActive) actionOnSpawners([](SpawnerModel& spawner) { spawner.ShoeMgr = nullptr; });
}

// ---------------------------------------------------------------------- Steps that are earned

void BoardModel::SetRivalMovePattern(std::string_view pattern) {
    RivalStepPattern.clear();
    // One number for each swap: "102" gives 1, 0 and 2 steps and then starts over. An empty
    // pattern means one step per swap, and a character that is no digit counts as 1.
    for (char c : pattern.empty() ? "1" : pattern) RivalStepPattern.push_back(c >= '0' && c <= '9' ? c - '0' : 1);
    RivalSwapsUntilMoveChangedEvent.Invoke(ExtraMoveCount, GetSwapsUntilRivalMove());
}

void BoardModel::NotifyRivalOfSwap() {
    auto tell = [this] { RivalSwapsUntilMoveChangedEvent.Invoke(ExtraMoveCount, GetSwapsUntilRivalMove()); };
    if (IsInExtraMovesMode) {
        // With 3 extra moves, two swaps only count down. The third ends the mode and goes on to
        // the step pattern below.
        if (--ExtraMoveCount != 0) return tell();
        IsInExtraMovesMode = false;
        RivalStepAddedEvent.Invoke();
        // A listener of the event may have granted more moves meanwhile.
        if (IsInExtraMovesMode) return tell();
    }
    // While SwapsMade is negative the rival earns nothing; the count just moves up towards 0.
    if (SwapsMade >= 0 && !RivalStepPattern.empty()) {
        RivalStepsLeft += RivalStepPattern[std::size_t(SwapsMade) % RivalStepPattern.size()];
        RivalStepAddedEvent.Invoke();
    }
    SwapsMade++;
    tell();
}

void BoardModel::BreakShoe() {
    StepsLeft++;
    if (ShoeMgr) ShoeMgr->OnBoard--;
}
bool BoardModel::CompanionCanWalk() const {
    return StepsLeft > 0 && CompanionModeActive && CompanionIndex < Last(CurrentPathForFocalPoint);
}
bool BoardModel::RivalCanWalk() const {
    return RivalStepsLeft > 0 && RivalModeActive && RivalIndex < Last(CurrentRivalPathForFocalPoint);
}

// ---------------------------------------------------------------------- Walking

void BoardModel::StartSteppingCompanionAndRival() {
    // Kept apart because StepsLeft falls while walking, and the pace has to stay the same for the
    // whole walk.
    TotalCompanionSteps = StepsLeft;
    StepCompanionAndRival();
}

// Moves a character on; what stood there changes places with it.
void BoardModel::WalkTo(TileModel& from, TileModel& to) {
    to.SetCompanionBlock(from.RemoveBlockFromLayer(TileModel::COMPANION_LAYER));
    // The piece moves to the cell that was left, so the walk neither loses a piece nor leaves a
    // gap.
    if (auto piece = to.RemoveBlock()) from.SetSwappableBlock(piece);
}
void BoardModel::HitObstacle(TileModel& next) {
    if (next.HasBlockBreaksFromRaceChar()) BreakBlock(next.X(), next.Y(), 0.5f, {});
}

void BoardModel::StepCompanionAndRival() {
    auto& config = BoardConfig::instance();
    // A walk of several steps is quicker per step; a single step waits for the slower of the two
    // walkers.
    float wait = TotalCompanionSteps > 1 ? config.CompanionMoveSeconds / 1.5f
                                         : std::max(config.RivalMoveSeconds, config.CompanionMoveSeconds);
    // The companion goes first in each round, so on a cell that both want it then blocks the
    // rival.
    bool goOn = StepCompanion();
    // A stun is spent only when the rival has steps to lose; until then it waits and the rival
    // stands still.
    if (RivalStuns > 0 && RivalStepsLeft >= 1) {
        RivalStuns--;
        RivalStepsLeft = 0;
        // Going back by one, say from 4 to 3, makes the next swap meet the same entry of the
        // pattern again.
        SwapsMade--;
        RivalSwapsUntilMoveChangedEvent.Invoke(ExtraMoveCount, GetSwapsUntilRivalMove());
    } else if (RivalStuns <= 0) {
        goOn |= StepRival();
    }
    NextStep(wait, goOn ? &BoardModel::StepCompanionAndRival : &BoardModel::ReduceAgain);
}

bool BoardModel::StepCompanion() {
    auto& path = CurrentPathForFocalPoint;
    if (StepsLeft < 1 || CompanionIndex >= Last(path)) return false;
    auto cell = CellAt(path, CompanionIndex), ahead = CellAt(path, CompanionIndex + 1);
    auto *from = GetActiveTile(cell), *to = GetActiveTile(ahead);
    if (!from || !to) {
        // its path is broken here: without this it would try for ever
        StepsLeft = 0;
        return false;
    }
    // Getting out of a pit costs a step without moving: with 2 steps left, one frees the companion
    // and one walks.
    if (std::exchange(_stuckInPitfall, false)) {
        PitfallEvent.Invoke(false);
        return --StepsLeft > 0;
    }
    if (IsWayBlocked(*to)) {
        // An obstacle costs one step and ends this try; of 3 steps, 2 are kept.
        StepsLeft--;
        AdvanceCompanionEvent.Invoke(path, cell.x, cell.y, ahead.x, ahead.y, 0, true);
        HitObstacle(*to);
        return false;
    }
    WalkTo(*from, *to);
    if (auto* level = BoardUtil::InGameModel(); level && level->MyInfinitePathTracker)
        level->MyInfinitePathTracker->IncrementSteps();
    _companionMoved = true;
    CompanionIndex++;
    StepsLeft--;
    if (CompanionIndex >= Last(path)) {
        StepsLeft = 0;
        CompanionExitReached = true;
        // Only the last cell of the whole path completes the goal; the end of an earlier part is
        // just an exit.
        if (ahead == CompanionPath.back()) {
            CompanionGoalComplete = true;
            RivalBubbleGoalReachedEvent.Invoke();
        }
    }
    AdvanceCompanionEvent.Invoke(path, cell.x, cell.y, ahead.x, ahead.y, StepsLeft, false);
    return StepsLeft > 0;
}

bool BoardModel::StepRival() {
    auto& path = CurrentRivalPathForFocalPoint;
    if (RivalStepsLeft < 1 || RivalIndex >= Last(path)) return false;
    auto cell = CellAt(path, RivalIndex), ahead = CellAt(path, RivalIndex + 1);
    auto *from = GetActiveTile(cell), *to = GetActiveTile(ahead);
    if (!from || !to) {
        RivalStepsLeft = 0;
        return false;
    }
    // it never steps onto its trophy
    bool blocked = IsWayBlocked(*to), atExit = RivalIndex + 1 == Last(path);
    if (blocked || atExit) {
        // Unlike the companion, the rival loses all its steps at an obstacle.
        RivalStepsLeft = 0;
        // On a path of 5 cells it stops at index 3 and has reached its exit, unless something
        // blocks the trophy cell.
        if (!blocked) RivalExitReached = true;
        AdvanceRivalEvent.Invoke(path, cell.x, cell.y, ahead.x, ahead.y, 0, true);
        if (blocked) HitObstacle(*to);
        return false;
    }
    WalkTo(*from, *to);
    RivalIndex++;
    RivalStepsLeft--;
    AdvanceRivalEvent.Invoke(path, cell.x, cell.y, ahead.x, ahead.y, RivalStepsLeft, false);
    return RivalStepsLeft > 0;
}

void BoardModel::CheckPitfalls() {
    // A pit springs only under a companion that did not move; StepCompanion sets the flag that is
    // asked here.
    auto* tile = _companionMoved ? nullptr : GetActiveTile(GetCompanionLocation());
    auto pit = tile ? tile->MyPitFall() : nullptr;
    if (!pit || pit->MyState() != PitfallModel::PitState::TRAP_SET) return;
    PitfallEvent.Invoke(true);
    pit->SetMyState(PitfallModel::PitState::OPEN);
    // The next StepCompanion pays for this with a step.
    _stuckInPitfall = true;
}

void BoardModel::UpdateRival() {
    if (RivalExitReached && ExtraMoveCount < 1)
        RivalBubbleGoalReachedEvent.Invoke();
    else
        RivalPostCascadeActionEvent.Invoke(GetSwapsUntilRivalMove() == 1);
}

void BoardModel::SetRivalExtraMoves(int moves) {
    RivalStepPattern = {1};
    RivalExitReached = false;
    IsInExtraMovesMode = true;
    ExtraMoveCount = moves;
    RivalAddExtraMovesEvent.Invoke(moves, 0);
}
void BoardModel::FinishRival() {
    auto& path = CurrentRivalPathForFocalPoint;
    if (RivalIndex >= Last(path)) return;
    auto cell = CellAt(path, RivalIndex), ahead = CellAt(path, RivalIndex + 1);
    // Only tells listeners of the last step; RivalIndex and the tiles stay as they are.
    AdvanceRivalEvent.Invoke(path, cell.x, cell.y, ahead.x, ahead.y, 0, false);
}

// ---------------------------------------------------------------------- Questions

int BoardModel::GetSwapsUntilRivalMove() const {
    int length = int(RivalStepPattern.size());
    // Looks ahead from the next swap: with the pattern 0, 0, 1 and SwapsMade at 1 the answer is 2.
    // If no entry is 1, it is the length of the pattern, and an empty pattern gives 0.
    for (int k = 1; k <= length; k++)
        if (RivalStepPattern[std::size_t(std::max(SwapsMade, 0) + k - 1) % RivalStepPattern.size()] == 1) return k;
    return length;
}
int BoardModel::RivalTurnsFromGoal() const {
    int last = Last(CurrentRivalPathForFocalPoint), count = 0;
    // Without a positive entry the loop below would never end.
    if (SwapsMade < 0 || RivalIndex >= last ||
        std::none_of(RivalStepPattern.begin(), RivalStepPattern.end(), [](int steps) { return steps > 0; }))
        return 0;
    // Plays the pattern forward: with the pattern 0, 2, SwapsMade at 0 and four cells to go, it
    // adds 0, 2, 0, 2 and answers 4.
    for (int i = RivalIndex; i < last; count++)
        i += RivalStepPattern[std::size_t(SwapsMade + count) % RivalStepPattern.size()];
    return count;
}
int BoardModel::CompanionStepsFromGoal() const {
    int steps = 0;
    for (int i = CompanionIndex; i < Last(CurrentPathForFocalPoint); i++) {
        auto* tile = GetTile(CellAt(CurrentPathForFocalPoint, i));
        auto* block = tile ? tile->GetStationaryBlock() : nullptr;
        // Each try at a blocked cell costs a step, so a block adds its Breaks: three cells to go
        // and one block with 2 Breaks make 5.
        steps += 1 + (block ? block->Breaks : 0);
    }
    return steps;
}
int BoardModel::PathStepsRemaining() const { return Last(CompanionPath) - CompanionIndex; }
int BoardModel::GetRivalTilesFromGoal() const { return Last(CurrentRivalPathForFocalPoint) - RivalIndex; }
Vector2Int BoardModel::GetCompanionLocation() const { return CellAt(CurrentPathForFocalPoint, CompanionIndex); }
Vector2Int BoardModel::GetRivalLocation() const { return CellAt(CurrentRivalPathForFocalPoint, RivalIndex); }
Vector2Int BoardModel::GetCompanionTrophyLocation() const {
    return CellAt(CurrentPathForFocalPoint, Last(CurrentPathForFocalPoint));
}
Vector2Int BoardModel::GetRivalTrophyLocation() const {
    return CellAt(CurrentRivalPathForFocalPoint, Last(CurrentRivalPathForFocalPoint));
}
bool BoardModel::IsRivalFacingVertical() const {
    return RivalIndex < Last(RivalPath) && CellAt(RivalPath, RivalIndex).x == CellAt(RivalPath, RivalIndex + 1).x;
}

BoardModel::Path BoardModel::GetPathForFocalPoint(const BoardFocalPointModel& area) const {
    return PartIn(CompanionPath, area);
}
BoardModel::Path BoardModel::GetRivalPathForFocalPoint(const BoardFocalPointModel& area) const {
    return PartIn(RivalPath, area);
}

void BoardModel::PlayCompanionAnimation(std::string animName) {
    if (CompanionModeActive) CompanionPlayAnimation.Invoke(animName);
}
void BoardModel::PlayRivalAnimation(std::string animName) {
    if (RivalModeActive) RivalPlayAnimation.Invoke(animName);
}

// ---------------------------------------------------------------------- Paths in the editor

void BoardModel::AddTileToPath(TileModel& tile, Path& path) {
    if (std::find(path.begin(), path.end(), tile.BoardPos) == path.end()) path.push_back(tile.BoardPos);
}
void BoardModel::RemoveTileFromPath(TileModel& tile, Path& path) {
    if (path.empty()) return;
    if (tile.BoardPos == path.front()) {
        // The first cell holds the walker, so that goes with it. The rest of the path stays and
        // starts one cell later.
        tile.RemoveCompanionBlock();
        tile.RemoveInvisibleBrick();
        path.erase(path.begin());
    } else if (tile.BoardPos == path.back()) {
        tile.RemoveInvisibleBrick();
        path.pop_back();
    } else {
        // Taking out a middle cell cuts off everything after it: without the third of 5 cells, two
        // are left. The old end is no trophy any more, so its brick goes.
        if (auto* last = GetActiveTile(path.back())) last->RemoveInvisibleBrick();
        path.erase(std::find(path.begin(), path.end(), tile.BoardPos), path.end());
    }
}
void BoardModel::AddTileCompanionToPath(TileModel& tile) { AddTileToPath(tile, CompanionPath); }
void BoardModel::AddTileRivalToPath(TileModel& tile) { AddTileToPath(tile, RivalPath); }
void BoardModel::RemoveTileFromCompanionPath(TileModel& tile) { RemoveTileFromPath(tile, CompanionPath); }
void BoardModel::RemoveTileFromRivalPath(TileModel& tile) { RemoveTileFromPath(tile, RivalPath); }
