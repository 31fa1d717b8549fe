/*
 * Walks two characters, a companion and a rival, along paths of cells. Swaps earn the rival steps
 * from a repeating pattern, and broken shoes earn the companion's. StartSteppingCompanionAndRival
 * then lets both take a step per round, scheduling itself again until neither wants to go on, and
 * ends in ReduceMatches. Setup cuts the whole paths down to the active area, and the two indices
 * count within those parts. The rest answers how far the characters are from moving or from their
 * goals, and edits the whole paths.
 */
#include "board/rules/companion/companion_and_rival.h"
#include "board/level/in_game_model.h"
#include "board/level/level_definition.h"
#include "board/level/spawner_model.h"
#include "board/model/board_config.h"
#include "board/model/dropdown_manager.h"
#include "board/model/game_resource_manager.h"
#include "board/obstacles/layered_blocks.h"
#include "board/obstacles/waypoints.h"
#include "board/rules/areas/spawners.h"
#include "board/rules/board_model.h"

using Path = BoardEvents::Path;

namespace {
int Last(const Path& path) { return int(path.size()) - 1; }
Vector2Int CellAt(const Path& path, int index) {
    return index >= 0 && index <= Last(path) ? path[std::size_t(index)] : Vector2Int();
}
template <class Area> Path PartIn(const Path& path, const Area& area) {
    Path part;
    std::copy_if(path.begin(), path.end(), std::back_inserter(part),
                 [&](auto cell) { return area.IsActiveRange(cell.x, cell.y); });
    return part;
}
bool IsWayBlocked(const TileModel& next) { return next.HasStationaryBlock() || next.HasCompanionBlock(); }
// Moves a character on. What stood there changes places with it.
void WalkTo(TileModel& from, TileModel& to) {
    to.SetCompanionBlock(from.RemoveBlockFromLayer(TileModel::COMPANION_LAYER));
    if (auto piece = to.RemoveBlock()) from.SetSwappableBlock(piece);
}
}

void CompanionAndRival::SetupCompanionModeForActiveArea(bool lastFocal) {
    CurrentPathForFocalPoint = PartIn(CompanionPath, Board);
    CurrentRivalPathForFocalPoint = PartIn(RivalPath, Board);
    InitCompanionMode(lastFocal);
}

// Resets positions and exit flags for the new area; banked steps, stuns, the swap count and the
// pattern carry over.
void CompanionAndRival::InitCompanionMode(bool lastFocal) {
    CompanionIndex = 0;
    RivalIndex = 0;
    CompanionExitReached = false;
    RivalExitReached = false;
    CompanionModeActive = false;
    RivalModeActive = false;
    auto clear = [&](TileModel& tile) {
        if (auto piece = tile.RemoveBlock()) Board.Forget(*piece);
    };
    auto start = [&](const Path& path, const char* prototype, bool openEnd) {
        auto* first = Board.GetTile(path.front());
        if (auto block = NewBlock(prototype)) first->SetCompanionBlock(block);
        clear(*first);
        if (!lastFocal) return;
        if (path.size() >= 2) Board.GetTile(path[path.size() - 2])->RemoveInvisibleBrick();
        auto* trophy = Board.GetTile(path.back());
        if (openEnd) return trophy->RemoveInvisibleBrick();
        clear(*trophy);
        // Nothing falls onto it.
        trophy->AddInvisibleBrick();
    };
    if (!CurrentPathForFocalPoint.empty()) {
        MyCompanionMode = CompanionMode::PATH;
        CompanionModeActive = true;
        start(CurrentPathForFocalPoint, "companion", Board.IsInfinitePath);
    }
    if (!CurrentRivalPathForFocalPoint.empty()) {
        MyCompanionMode = CompanionMode::RACE;
        RivalModeActive = true;
        start(CurrentRivalPathForFocalPoint, "rival", false);
    }
    // Shoes fall only where there is a path.
    auto shoes = CompanionModeActive ? Board.Spawners.ShoeMgr : std::make_shared<DropdownManager>();
    Board.Spawners.actionOnSpawners([&](SpawnerModel& spawner) { spawner.ShoeMgr = shoes; });
}

// ---------------------------------------------------------------------- Steps that are earned

void CompanionAndRival::TellSwapsUntilRivalMove() {
    Board.RivalSwapsUntilMoveChangedEvent.Invoke(ExtraMoveCount, GetSwapsUntilRivalMove());
}

void CompanionAndRival::SetRivalMovePattern(std::string_view pattern) {
    _rivalStepPattern.clear();
    // Each digit is the number of steps that one swap earns, so "102" becomes 1, 0, 2. Other
    // characters count as 1, and an empty pattern becomes a single 1.
    for (char c : pattern.empty() ? "1" : pattern) _rivalStepPattern.push_back(c >= '0' && c <= '9' ? c - '0' : 1);
    TellSwapsUntilRivalMove();
}

void CompanionAndRival::NotifyRivalOfSwap() {
    _companionMoved = false;
    if (IsInExtraMovesMode) {
        // With three extra moves the first two swaps only count down. The third leaves the mode
        // and goes on below, so the same swap can earn a normal step.
        if (--ExtraMoveCount != 0) return TellSwapsUntilRivalMove();
        IsInExtraMovesMode = false;
        Board.RivalStepAddedEvent.Invoke();
        // Whoever listens may have given it more.
        if (IsInExtraMovesMode) return TellSwapsUntilRivalMove();
    }
    if (_swapsMade >= 0 && !_rivalStepPattern.empty()) {
        // The pattern repeats: with 1, 0, 2 the swaps numbered 0 to 3 earn 1, 0, 2 and 1 steps.
        // While _swapsMade is negative a swap earns nothing and just raises the count.
        _rivalStepsLeft += _rivalStepPattern[std::size_t(_swapsMade) % _rivalStepPattern.size()];
        Board.RivalStepAddedEvent.Invoke();
    }
    _swapsMade++;
    TellSwapsUntilRivalMove();
}

void CompanionAndRival::StunRival(const BlockModel& piece) {
    _rivalStuns++;
    TellSwapsUntilRivalMove();
    if (std::size_t(RivalIndex) >= CurrentRivalPathForFocalPoint.size()) return;
    auto rival = GetRivalLocation();
    Board.StunRivalEvent.Invoke(piece.X(), piece.Y(), rival.x, rival.y);
}

void CompanionAndRival::StunRivalFor(int turns) {
    _rivalStuns += turns;
    TellSwapsUntilRivalMove();
    Board.RivalAddExtraMovesEvent.Invoke(turns, GetSwapsUntilRivalMove());
}

void CompanionAndRival::BreakShoe() {
    _stepsLeft++;
    if (Board.Spawners.ShoeMgr) Board.Spawners.ShoeMgr->OnBoard--;
}
bool CompanionAndRival::CompanionCanWalk() const {
    return _stepsLeft > 0 && CompanionModeActive && CompanionIndex < Last(CurrentPathForFocalPoint);
}
bool CompanionAndRival::RivalCanWalk() const {
    return _rivalStepsLeft > 0 && RivalModeActive && RivalIndex < Last(CurrentRivalPathForFocalPoint);
}

// ---------------------------------------------------------------------- Walking

void CompanionAndRival::StartSteppingCompanionAndRival() {
    // Kept for the whole walk, because _stepsLeft shrinks while the pace must stay the same.
    _totalSteps = _stepsLeft;
    StepCompanionAndRival();
}

void CompanionAndRival::HitObstacle(TileModel& next) {
    if (next.HasBlockBreaksFromRaceChar()) Board.BreakBlock(next.X(), next.Y(), 0.5f, {});
}

void CompanionAndRival::StepCompanionAndRival() {
    auto& config = BoardConfig::instance();
    // Several companion steps go faster: at 0.6 seconds a move, each takes 0.4. Otherwise the wait
    // covers the slower of the two characters.
    float wait = _totalSteps > 1 ? config.CompanionMoveSeconds / 1.5f
                                 : std::max(config.RivalMoveSeconds, config.CompanionMoveSeconds);
    bool goOn = StepCompanion();
    // A stun is spent only when the rival has steps to run. Those steps are dropped, so the next
    // round of this walk can't spend another stun, and _swapsMade goes back by one so that the
    // same pattern entry is earned again.
    if (_rivalStuns > 0 && _rivalStepsLeft >= 1) {
        _rivalStuns--;
        _rivalStepsLeft = 0;
        _swapsMade--;
        TellSwapsUntilRivalMove();
    } else if (_rivalStuns <= 0) {
        // This does not short-circuit: the rival steps even when the companion already asked for
        // another round. It comes second, so a cell that both head for goes to the companion and
        // blocks the rival.
        goOn |= StepRival();
    }
    Board.NextStep(wait, [this, goOn] {
        if (goOn)
            StepCompanionAndRival();
        else
            Board.ReduceMatches(nullptr, false);
    });
    Board.ActedEvent.Invoke("CompanionAndRival", wait);
}

bool CompanionAndRival::StepCompanion() {
    auto& path = CurrentPathForFocalPoint;
    if (_stepsLeft < 1 || CompanionIndex >= Last(path)) return false;
    auto cell = CellAt(path, CompanionIndex), ahead = CellAt(path, CompanionIndex + 1);
    auto *from = Board.GetActiveTile(cell), *to = Board.GetActiveTile(ahead);
    if (!from || !to) {
        // Its path is broken here. Without this it would try for ever.
        _stepsLeft = 0;
        return false;
    }
    // Getting out costs one step: of two steps the first frees the companion and the second moves
    // it.
    if (std::exchange(_stuckInPitfall, false)) {
        Board.PitfallEvent.Invoke(false);
        return --_stepsLeft > 0;
    }
    // A try costs one step and the others stay banked, whereas a blocked rival loses all of its
    // steps.
    if (IsWayBlocked(*to)) {
        _stepsLeft--;
        Board.AdvanceCompanionEvent.Invoke(path, {cell, ahead, 0, true});
        HitObstacle(*to);
        return false;
    }
    WalkTo(*from, *to);
    if (auto& level = Board.Level; level && level->MyInfinitePathTracker)
        level->MyInfinitePathTracker->IncrementSteps();
    _companionMoved = true;
    CompanionIndex++;
    _stepsLeft--;
    // Steps left at the end of this area's part are dropped. The goal is complete only if the cell
    // also ends the whole path.
    if (CompanionIndex >= Last(path)) {
        _stepsLeft = 0;
        CompanionExitReached = true;
        if (ahead == CompanionPath.back()) {
            CompanionGoalComplete = true;
            Board.RivalBubbleGoalReachedEvent.Invoke();
        }
    }
    Board.AdvanceCompanionEvent.Invoke(path, {cell, ahead, _stepsLeft, false});
    return _stepsLeft > 0;
}

bool CompanionAndRival::StepRival() {
    auto& path = CurrentRivalPathForFocalPoint;
    if (_rivalStepsLeft < 1 || RivalIndex >= Last(path)) return false;
    auto cell = CellAt(path, RivalIndex), ahead = CellAt(path, RivalIndex + 1);
    auto *from = Board.GetActiveTile(cell), *to = Board.GetActiveTile(ahead);
    if (!from || !to) {
        _rivalStepsLeft = 0;
        return false;
    }
    // It never steps onto its trophy.
    bool blocked = IsWayBlocked(*to);
    // On a path of five cells the rival stops at index 3. RivalIndex stays there, and TurnEnded
    // acts on RivalExitReached.
    bool atExit = RivalIndex + 1 == Last(path);
    if (blocked || atExit) {
        _rivalStepsLeft = 0;
        if (!blocked) RivalExitReached = true;
        Board.AdvanceRivalEvent.Invoke(path, {cell, ahead, 0, true});
        if (blocked) HitObstacle(*to);
        return false;
    }
    WalkTo(*from, *to);
    RivalIndex++;
    _rivalStepsLeft--;
    Board.AdvanceRivalEvent.Invoke(path, {cell, ahead, _rivalStepsLeft, false});
    return _rivalStepsLeft > 0;
}

void CompanionAndRival::CheckPitfalls() {
    auto* tile = _companionMoved ? nullptr : Board.GetActiveTile(GetCompanionLocation());
    auto pit = tile ? tile->MyPitFall() : nullptr;
    // Only a set trap springs, and only if the companion has not moved since the last swap.
    // StepCompanion later clears _stuckInPitfall at the cost of a step.
    if (!pit || pit->MyState() != PitfallModel::PitState::TRAP_SET) return;
    Board.PitfallEvent.Invoke(true);
    pit->SetMyState(PitfallModel::PitState::OPEN);
    _stuckInPitfall = true;
}

void CompanionAndRival::TurnEnded() {
    if (RivalExitReached && ExtraMoveCount < 1)
        Board.RivalBubbleGoalReachedEvent.Invoke();
    else
        Board.RivalPostCascadeActionEvent.Invoke(GetSwapsUntilRivalRuns() == 1);
}

// A rival in front of its trophy keeps its place. With the pattern at a single 1, the swap that
// uses up the last extra move can earn the step that brings it to the exit again.
void CompanionAndRival::SetRivalExtraMoves(int moves) {
    _rivalStepPattern = {1};
    RivalExitReached = false;
    IsInExtraMovesMode = true;
    ExtraMoveCount = moves;
    Board.RivalAddExtraMovesEvent.Invoke(moves, 0);
}
void CompanionAndRival::FinishRival() {
    auto& path = CurrentRivalPathForFocalPoint;
    if (RivalIndex >= Last(path)) return;
    auto cell = CellAt(path, RivalIndex), ahead = CellAt(path, RivalIndex + 1);
    // Only the listeners learn of this last step; RivalIndex and the tiles stay as they are.
    Board.AdvanceRivalEvent.Invoke(path, {cell, ahead, 0, false});
}

// ---------------------------------------------------------------------- Questions

int CompanionAndRival::GetSwapsUntilRivalMove() const {
    int length = int(_rivalStepPattern.size());
    // Looks ahead from the next swap and wraps round. With 0, 0, 1 and one swap made, k = 1 reads
    // 0 and k = 2 reads 1, so the answer is 2.
    for (int k = 1; k <= length; k++)
        if (_rivalStepPattern[std::size_t(std::max(_swapsMade, 0) + k - 1) % _rivalStepPattern.size()] == 1) return k;
    return length;
}
int CompanionAndRival::GetSwapsUntilRivalRuns() const {
    // One of them is about to hold it in this turn.
    bool wantsToRun = _rivalStuns > 0 && _rivalStepsLeft > 0;
    // With two stuns and steps waiting, this turn spends one stun and the next swap the other, so
    // the rival runs on the second swap: 2. Without waiting steps both stuns are still to come,
    // and the swaps until a move are added.
    return wantsToRun ? _rivalStuns : _rivalStuns + GetSwapsUntilRivalMove();
}
int CompanionAndRival::RivalTurnsFromGoal() const {
    int last = Last(CurrentRivalPathForFocalPoint), count = 0;
    // A pattern without a positive entry would never bring i to the end, and an empty one would
    // divide by zero below.
    if (_swapsMade < 0 || RivalIndex >= last ||
        std::none_of(_rivalStepPattern.begin(), _rivalStepPattern.end(), [](int steps) { return steps > 0; }))
        return 0;
    // Stuns and obstacles are left out. Four cells from the trophy, with the pattern 1, 2 and no
    // swaps made, i goes 1, 3, 4, which makes 3 turns.
    for (int i = RivalIndex; i < last; count++)
        i += _rivalStepPattern[std::size_t(_swapsMade + count) % _rivalStepPattern.size()];
    return count;
}
int CompanionAndRival::CompanionStepsFromGoal() const {
    int steps = 0;
    for (int i = CompanionIndex; i < Last(CurrentPathForFocalPoint); i++) {
        auto* tile = Board.GetTile(CellAt(CurrentPathForFocalPoint, i));
        auto* block = tile ? tile->GetStationaryBlock() : nullptr;
        // Breaking a block costs steps as well, so three cells with one block of two Breaks make
        // 5.
        steps += 1 + (block ? block->Breaks : 0);
    }
    return steps;
}
int CompanionAndRival::PathStepsRemaining() const {
    int passed = CompanionIndex;
    // Its part on this area begins somewhere along the whole path.
    if (auto& part = CurrentPathForFocalPoint; !part.empty())
        passed += int(std::ranges::find(CompanionPath, part.front()) - CompanionPath.begin());
    // On a path of 12 cells whose part begins at index 5, a CompanionIndex of 2 means 7 passed and
    // 11 - 7 = 4 left.
    return Last(CompanionPath) - passed;
}
int CompanionAndRival::GetRivalTilesFromGoal() const { return Last(CurrentRivalPathForFocalPoint) - RivalIndex; }
Vector2Int CompanionAndRival::GetCompanionLocation() const { return CellAt(CurrentPathForFocalPoint, CompanionIndex); }
Vector2Int CompanionAndRival::GetRivalLocation() const { return CellAt(CurrentRivalPathForFocalPoint, RivalIndex); }
Vector2Int CompanionAndRival::GetCompanionTrophyLocation() const {
    return CellAt(CurrentPathForFocalPoint, Last(CurrentPathForFocalPoint));
}
Vector2Int CompanionAndRival::GetRivalTrophyLocation() const {
    return CellAt(CurrentRivalPathForFocalPoint, Last(CurrentRivalPathForFocalPoint));
}
bool CompanionAndRival::IsRivalFacingVertical() const {
    return RivalIndex < Last(RivalPath) && CellAt(RivalPath, RivalIndex).x == CellAt(RivalPath, RivalIndex + 1).x;
}

CompanionAndRival::Path CompanionAndRival::GetPathForFocalPoint(const BoardFocalPointModel& area) const {
    return PartIn(CompanionPath, area);
}
CompanionAndRival::Path CompanionAndRival::GetRivalPathForFocalPoint(const BoardFocalPointModel& area) const {
    return PartIn(RivalPath, area);
}

void CompanionAndRival::PlayCompanionAnimation(std::string animName) {
    if (CompanionModeActive) Board.CompanionPlayAnimation.Invoke(animName);
}
void CompanionAndRival::PlayRivalAnimation(std::string animName) {
    if (RivalModeActive) Board.RivalPlayAnimation.Invoke(animName);
}

// ---------------------------------------------------------------------- Paths in the editor

namespace {
void Add(TileModel& tile, Path& path) {
    if (std::find(path.begin(), path.end(), tile.BoardPos) == path.end()) path.push_back(tile.BoardPos);
}
// A path is cut off at a cell that is taken out of its middle.
void Remove(const BoardModel& board, TileModel& tile, Path& path) {
    if (path.empty()) return;
    // Checked before the back, so the only cell of a path loses both its character and its brick.
    if (tile.BoardPos == path.front()) {
        tile.RemoveCompanionBlock();
        tile.RemoveInvisibleBrick();
        path.erase(path.begin());
    } else if (tile.BoardPos == path.back()) {
        tile.RemoveInvisibleBrick();
        path.pop_back();
    } else {
        // Done before the erase, while back() still names the old end, which the cut drops from
        // the path.
        if (auto* last = board.GetActiveTile(path.back())) last->RemoveInvisibleBrick();
        path.erase(std::find(path.begin(), path.end(), tile.BoardPos), path.end());
    }
}
}
void CompanionAndRival::AddTileCompanionToPath(TileModel& tile) { Add(tile, CompanionPath); }
void CompanionAndRival::AddTileRivalToPath(TileModel& tile) { Add(tile, RivalPath); }
void CompanionAndRival::RemoveTileFromCompanionPath(TileModel& tile) { ::Remove(Board, tile, CompanionPath); }
void CompanionAndRival::RemoveTileFromRivalPath(TileModel& tile) { ::Remove(Board, tile, RivalPath); }
