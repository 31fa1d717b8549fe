#include "board/level/moves_model.h"
#include "board/level/in_game_model.h"
#include "board/model/board_config.h"
#include "board/model/board_game.h"
#include "core/log/assert.h"

static const engine::Register<MovesModel> registered("MovesModel");

void MovesModel::InitFromInGameModel(InGameModel* level) {
    if (!level || !level->MyLevelDefinition || !level->MyBoardModel)
        return Log::Error(this, "No InGameModel passed to MoveModel.Init");
    auto& board = *level->MyBoardModel;
    int eventMoves = board.IsInfinitePath ? IBoardGame::Get().EndOfContentMoves() : 0;
    bool race = !board.IsInfinitePath && board.MyCompanionMode == BoardModel::CompanionMode::RACE;
    _movesLeft = _totalMovesInLevel = race             ? board.RivalTurnsFromGoal()
                                      : eventMoves > 0 ? eventMoves
                                                       : level->MyLevelDefinition->Moves;
    _movesMade = _bonusMovesReceived = 0;
    _usingFanfareMove = false;
    ReRegister(board);
}
void MovesModel::ReRegister(BoardModel& board) {
    _board = board;
    board.SwapEvent.RegisterOnce(this, &MovesModel::OnSwap);
}

void MovesModel::UseMove() {
    int before = _movesLeft--;
    TriggerMovesLeftChanged(before, _movesLeft);
}
void MovesModel::OnSwap(int, int, int, int) {
    if (!_board || _board->GodModeCheat) return;
    _movesMade++;
    UseMove();
    _board->UpdateColorRatios(_movesMade);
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
    if (_board && _board->RivalModeActive) return _board->RivalExitReached;
    return _movesLeft < 1 && !IBoardGame::Get().NeverEnd();
}

MovesModel::FinishType MovesModel::GetFinishType(bool won) const {
    using enum FinishType;
    if (!_board) return NONE;
    if (won) {
        if (_moveLeftBeforeFanfare <= 0)
            return _board->MyCompanionMode == BoardModel::CompanionMode::RACE ? TIED_HARE_WIN : LAST_MOVE_WIN;
        return _moveLeftBeforeFanfare <= 3 ? CLOSE_WIN : _moveLeftBeforeFanfare >= 8 ? BIG_WIN : NONE;
    }
    if (_board->MyCompanionMode != BoardModel::CompanionMode::NONE)
        return _board->CompanionStepsFromGoal() < 3 ? CLOSE_FAIL : NONE;
    auto* first =
        _board->MyGoalTrackers && !_board->MyGoalTrackers->empty() ? _board->MyGoalTrackers->front().get() : nullptr;
    if (!first || first->MyGoal.Value <= 0) return NONE;
    float percent = float(first->Progress()) / float(first->MyGoal.Value) * 100;
    return percent >= BoardConfig::instance().SoClosePercentageRequirement ? CLOSE_FAIL : NONE;
}
