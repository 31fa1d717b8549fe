// Falls, refills, and what happens before the board is at rest again.
#include "board/level/in_game_model.h"
#include "board/level/spawner_model.h"
#include "board/model/board_config.h"
#include "board/model/board_game.h"
#include "board/model/mechanic.h"
#include "board/obstacles/collectibles.h"
#include "board/obstacles/gateways.h"
#include "board/obstacles/generators.h"
#include "board/obstacles/hippo_mode.h"
#include "board/obstacles/large_obstacles.h"
#include "board/rules/areas/loot.h"
#include "board/rules/board_model.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/rules/turn/match_finder.h"
#include "core/events/global_event.h"
#include "engine/base/clock.h"
#include "engine/base/random.h"
#include "engine/base/registry.h"

using engine::Random;

// Of one move. A level that pours a single colour would go on for ever, and comes to rest with its matches.
static constexpr int MostPasses = 50;

void BoardModel::StartSwapBalance() {
    IBoardFeedback::Get().AllowRotation(false);
    SetMyState(BoardState::BALANCING_SWAP_LAYER);
    balanceStepCount = 0;
    balanceTime = float(engine::Time->GameTime());
    BalanceStep();
}

void BoardModel::BalanceStep() {
    while (MoveBlocksDown()) balanceStepCount++;
    // The view says when all have landed, unless it failed.
    if (!BlocksFallingEvent.Count() || !BlocksFallingEvent.Tell()) BalanceDone();
}

// ---------------------------------------------------------------------- Gravity

namespace {
// Through a hole in the column a piece falls only while there is more room below than pieces on their way to it. A cell
// that refills itself lets nothing in.
bool HasRoomBelow(const BoardModel& board, int x, int y) {
    int full = 0, free = 0;
    for (y--; y >= board.ActiveMinY; y--) {
        auto* tile = board.GetActiveTile(x, y);
        if (TileModel::IsBlocked(tile) || tile->HasSpawner()) break;
        if (tile->IsFallThroughBlock())
            full += tile->SwappableBlock() != nullptr;
        else if (tile->CanHoldSwappableBlock() && !tile->SwappableBlock())
            free++;
    }
    return free > full;
}

// Whether something higher in the column will still come down into a gap.
bool IsFedFromAbove(const BoardModel& board, int x, int y) {
    for (y++; y < board.ActiveMaxY; y++) {
        auto& tile = board.TileAt(x, y);
        if (tile.IsClosed()) return false;
        if (tile.HasSpawner() || tile.SwappableBlock()) return true;
    }
    return false;
}
}

bool BoardModel::SpawnInto(TileModel& tile) {
    if (!tile.SpawnBlockAt(balanceStepCount, balanceTime)) return false;
    auto* block = tile.SwappableBlock();
    // It is seen to come in from outside.
    block->StorePathPoint(tile.X(), tile.Y() + 1);
    block->StorePathPoint(tile.X(), tile.Y());
    _fallen.push_back(tile.KeepPiece());
    return true;
}

// Lets a piece come into the gap from above. A cell under a spawner waits until all others have had theirs.
bool BoardModel::FillGap(int x, int y) {
    auto& tile = TileAt(x, y);
    auto* above = y + 1 < ActiveMaxY ? &TileAt(x, y + 1) : nullptr;
    if (!tile.Active || tile.HasCompanionBlock()) return FallThrough(tile, above);
    if (tile.HasSpawner()) {
        _spawns.push_back({0, &tile});
        return false;
    }
    if (!above) return false;
    if (above->HasSwappableBlock() && !above->GetBlanket()) {
        MoveBlockAndStorePoint(*above, tile);
        return true;
    }
    return !IsFedFromAbove(*this, x, y) && SlideInto(tile);
}

// Pieces fall through a hole only while there is room for them below.
bool BoardModel::FallThrough(TileModel& hole, TileModel* above) {
    bool hasPieceAbove = above && above->HasSwappableBlock(), hasSpawner = hole.HasSpawner();
    if ((!hasPieceAbove && !hasSpawner) || hole.Y() == ActiveMinY) return false;
    if (!HasRoomBelow(*this, hole.X(), hole.Y())) return false;
    if (hasSpawner) return SpawnInto(hole);
    MoveBlockAndStorePoint(*above, hole);
    return true;
}

// From one side or the other.
bool BoardModel::SlideInto(TileModel& tile) {
    int side = Random->Share() > 0.5f ? 1 : -1;
    for (int x : {tile.X() + side, tile.X() - side})
        if (auto* slope = GetActiveTile(x, tile.Y() + 1); slope && slope->HasSwappableBlock() && !slope->GetBlanket()) {
            MoveBlockAndStorePoint(*slope, tile);
            return true;
        }
    return false;
}

bool BoardModel::MoveBlocksDown() {
    _spawns.clear();
    _spawns.reserve(std::size_t(TileWidth * TileHeight));
    bool moved = false;
    for (int y = ActiveMinY; y < ActiveMaxY; y++) {
        bool rightwards = Random->Share() > 0.5f;
        if (!Cells.HasGaps(y)) continue;
        Cells.ForGaps(y, ActiveMinX, ActiveMaxX, rightwards, [&](int x) { moved |= FillGap(x, y); });
    }

    // Queues come before plain pieces, spawners of the level before the common ones; within each the last found is the
    // first.
    auto order = [](const TileModel& tile) {
        auto* spawner = tile.GetActiveSpawner();
        bool common = spawner->Name == "default", queued = spawner->ForcedQueue && !spawner->ForcedQueue->empty();
        return (queued ? 0 : 2) + common;
    };
    for (auto& [rank, tile] : _spawns) rank = order(*tile);
    for (int rank = 0; rank < 4; rank++)
        for (std::size_t i = _spawns.size(); i-- > 0;)
            if (_spawns[i].first == rank) moved |= SpawnInto(*_spawns[i].second);
    return moved;
}

void BoardModel::MoveBlockAndStorePoint(TileModel& from, TileModel& to) {
    auto& piece = *from.SwappableBlock();
    if (piece.MovePath.empty()) {
        piece.StorePathPoint(from.X(), from.Y());
        _fallen.push_back(from.KeepPiece());
    }
    piece.StorePathPoint(to.X(), to.Y());
    TileModel::MovePiece(from, to);
}

// ---------------------------------------------------------------------- Back to rest

void BoardModel::BalanceDone() {
    // It was told before.
    if (_myState != BoardState::BALANCING_SWAP_LAYER || _nextStep.Alive()) return;
    NextStep(BoardConfig::instance().BalanceDelay / Speed(), &BoardModel::BalanceFinalize);
}

void BoardModel::BalanceFinalize() {
    ClearMovePaths();
    _foundMatches = finder->GetAllMatchesOnBoard(*this);
    if (CascadeCounter >= MostPasses) _foundMatches.clear();
    if (ExplodeQueue.empty()) Loot.ThawMatches(_foundMatches);
    if (!_foundMatches.empty() || !ExplodeQueue.empty() || !DoubleTapExplodeQueue.empty()) return ReduceAgain();
    if (Walkers.CompanionCanWalk() || Walkers.RivalCanWalk())
        return NextStep(BoardConfig::instance().CompanionMoveDelaySeconds,
                        [this] { Walkers.StartSteppingCompanionAndRival(); });
    Walkers.CheckPitfalls();
    if (Gateways.TriggerGatewayWarps()) return Show("Gateways", maxDelay, &BoardModel::ReduceAgain);
    if (std::exchange(NeedPostSwapActions, false)) return doPostSwapAction();
    if (HippoModeMgr && HippoModeMgr->AnimalStep(*this))
        return Show("HippoModeManager", HippoModeManager::HippoEmergeDelay(), &BoardModel::ReduceAgain);
    if (LargeObstacles.LargeAmuletActions() || LargeObstacles.MiniAmuletAction()) {
        ActedEvent.Invoke("LargeObstacles", 0);
        return ReduceAgain();
    }
    if (Collectibles.ClearDroppedPets()) return ReduceAgain();
    if (Generators.SpreadLootFromGenerators()) {
        bool canFall = Loot.ProcessLootQueue();
        return Show("Generators", 1.5f, canFall ? &BoardModel::ReduceAgain : &BoardModel::balanceDoneEvent);
    }
    balanceDoneEvent();
}

void BoardModel::Show(std::string_view who, float seconds, void (BoardModel::*next)()) {
    NextStep(seconds, next);
    ActedEvent.Invoke(who, seconds);
}

void BoardModel::ClearMovePaths() {
    for (auto& piece : _fallen) piece->ClearPath();
    _fallen.clear();
}

// Once per move, after its cascades: each obstacle that acts by itself has its step. One that acted is given time to
// show it.
void BoardModel::doPostSwapAction() {
    while (_mechanicsDone < _mechanics.size()) {
        auto& mechanic = *_mechanics[_mechanicsDone++];
        auto shows = mechanic.StepAfterMove();
        if (!shows) continue;
        // The name is sought only for whoever hears it.
        auto name = ActedEvent.Count() ? engine::ClassName(typeid(mechanic)) : "";
        if (*shows > 0) return Show(name, *shows, &BoardModel::doPostSwapAction);
        ActedEvent.Invoke(name, 0);
    }
    ReduceAgain();
}

void BoardModel::balanceDoneEvent() {
    balanceDoneUpdates();
    for (auto& mechanic : _mechanics) mechanic->TurnEnded();
    // Nothing asks about the turn before the last one.
    std::swap(_olderRemains, _remains);
    _remains.clear();
    IBoardReports::Get().TurnSettled();
    GlobalEvent->CollectFeedbackEvent.Tell();
    BalanceDoneEvent.Invoke();
    CascadeFinishedEvent.Invoke(CascadeCounter - 1);
    if (CascadeFromSwap) IBoardReports::Get().Cascades(CascadeCounter);
    CascadeFromSwap = false;
    CascadeCounter = 0;
    IBoardFeedback::Get().AllowRotation(true);
}

void BoardModel::balanceDoneUpdates() {
    if (!Level || Level->MyLevelDefinition->GetLevelType() != "monkey") return;
    ForAllActiveTiles([](TileModel& tile) {
        auto* block = tile.SwappableBlock();
        // Most count as one.
        if (!block || block->Count() == 1) return;
        if (!std::exchange(block->CountJustChanged, false)) block->SetCount(block->Count() - 1);
    });
}
