/*
 * Keeps the count of moves in a level, from the number it starts with to the kind of finish. Each
 * swap on the board arrives in OnSwap, which counts it as made, takes it off those left and lets
 * the spawners adjust their colours. InitFromInGameModel has to run before the counts mean
 * anything, and SaveMovesLeftBeforeFanfare before a win is rated.
 */
#include "board/level/moves_model.h"
#include "board/level/in_game_model.h"
#include "board/model/board_config.h"
#include "board/model/board_game.h"
#include "board/rules/areas/goals.h"
#include "board/rules/areas/spawners.h"
#include "board/rules/companion/companion_and_rival.h"
#include "core/log/assert.h"

static const engine::Register<MovesModel> registered("MovesModel");

void MovesModel::InitFromInGameModel(InGameModel* level) {
    if (!level || !level->MyLevelDefinition || !level->MyBoardModel)
        return Log::Error(this, "No InGameModel passed to MoveModel.Init");
    auto& board = *level->MyBoardModel;
    int eventMoves = board.IsInfinitePath ? IBoardGame::Get().EndOfContentMoves() : 0;
    bool race = !board.IsInfinitePath && board.Walkers.MyCompanionMode == BoardModel::CompanionMode::RACE;
    // The level's own number is the default. A positive number from the game replaces it on an
    // infinite path, and in a race the rival's turns to the goal do.
    _totalMovesInLevel = eventMoves > 0 ? eventMoves : level->MyLevelDefinition->Moves;
    if (race) _totalMovesInLevel = board.Walkers.RivalTurnsFromGoal();
    _movesLeft = _totalMovesInLevel;
    _movesMade = 0;
    _bonusMovesReceived = 0;
    _usingFanfareMove = false;
    ReRegister(board);
}
void MovesModel::ReRegister(BoardModel& board) {
    // Only the board changes here; the counts go on as they are.
    _board = board;
    board.SwapEvent.RegisterOnce(this, &MovesModel::OnSwap);
}

void MovesModel::UseMove() {
    // The field changes before the event goes out: with 5 left, listeners are told 5 and 4 and
    // already read 4.
    int before = _movesLeft--;
    TriggerMovesLeftChanged(before, _movesLeft);
}
void MovesModel::OnSwap(int, int, int, int) {
    // With the cheat on, a swap costs nothing and doesn't advance the colours either.
    if (!_board || _board->GodModeCheat) return;
    _movesMade++;
    UseMove();
    _board->Spawners.UpdateColorRatios(_movesMade);
}

void MovesModel::AddBonusMoves(int movesToAdd, float delay) {
    Assert::That(movesToAdd > 0, "Moves to add is {0}", movesToAdd);
    _movesLeft += movesToAdd;
    _bonusMovesReceived += movesToAdd;
    MovesLeftChangedEvent.Invoke(_movesLeft + 1, _movesLeft, delay);
    MovesAddedEvent.Invoke();
}
void MovesModel::DebugSetMovesLeft(int moves) {
    TriggerMovesLeftChanged(_movesLeft, moves);
    _movesLeft = moves;
}

bool MovesModel::IsOutOfMoves() const {
    // Against a rival the number of moves doesn't matter, only whether the rival has reached the
    // exit.
    if (_board && _board->Walkers.RivalModeActive) return _board->Walkers.RivalExitReached;
    return _movesLeft < 1 && !IBoardGame::Get().NeverEnd();
}

MovesModel::FinishType MovesModel::GetFinishType(bool won) const {
    using enum FinishType;
    if (!_board) return NONE;
    if (won) {
        // Uses the number saved before the fanfare, which spends the rest. 0 is a last move win, 1
        // to 3 a close one, 4 to 7 nothing special, and 8 or more a big one.
        if (_moveLeftBeforeFanfare <= 0)
            return _board->Walkers.MyCompanionMode == BoardModel::CompanionMode::RACE ? TIED_HARE_WIN : LAST_MOVE_WIN;
        if (_moveLeftBeforeFanfare <= 3) return CLOSE_WIN;
        return _moveLeftBeforeFanfare >= 8 ? BIG_WIN : NONE;
    }
    if (_board->Walkers.MyCompanionMode != BoardModel::CompanionMode::NONE)
        return _board->Walkers.CompanionStepsFromGoal() < 3 ? CLOSE_FAIL : NONE;
    auto* first = _board->Goals.MyGoalTrackers && !_board->Goals.MyGoalTrackers->empty()
                      ? _board->Goals.MyGoalTrackers->front().get()
                      : nullptr;
    // Only the first goal is rated. A value of zero stops here, before the division; 9 of 12 would
    // give 75 percent.
    if (!first || first->MyGoal.Value <= 0) return NONE;
    float percent = float(first->Progress()) / float(first->MyGoal.Value) * 100;
    return percent >= BoardConfig::instance().SoClosePercentageRequirement ? CLOSE_FAIL : NONE;
}
