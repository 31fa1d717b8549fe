#pragma once
#include "board/model/board_event.h"
#include "engine/base/enum.h"

class BoardModel;
class InGameModel;

// The player's moves.
class MovesModel : public engine::Owner {
public:
    ENGINE_INNER_ENUM(FinishType, NONE, LAST_MOVE_WIN, CLOSE_WIN, BIG_WIN, TIED_HARE_WIN, CLOSE_FAIL)
    BoardEvent<> OutOfMovesEvent, MovesAddedEvent;

    // Tells the old and the new number, and a delay. After bonus moves the old one is one more than the new.
    BoardEvent<int, int, float> MovesLeftChangedEvent;

    MovesModel() = default;
    explicit MovesModel(InGameModel& level) { InitFromInGameModel(&level); }
    void InitFromInGameModel(InGameModel* level);
    void ReRegister(BoardModel& board);
    int MovesMade() const { return _movesMade; }
    int TotalMovesInLevel() const { return _totalMovesInLevel; }
    int MovesLeft() const { return _movesLeft; }
    int BonusMovesReceived() const { return _bonusMovesReceived; }
    bool IsOutOfMoves() const;
    void TriggerOutOfMovesEvent() { OutOfMovesEvent.Invoke(); }
    void TriggerMovesLeftChanged(int from, int to) { MovesLeftChangedEvent.Invoke(from, to, 0); }
    void AddBonusMoves(int movesToAdd, float delay);
    FinishType GetFinishType(bool won) const;
    void DebugSetMovesLeft(int moves);

    // The moves that are left at a win are spent one by one.
    bool IsUsingFanfareMoves() const { return _usingFanfareMove; }
    void SetUsingFanfareMoves(bool use) { _usingFanfareMove = use; }
    void UseFanFareMove() { UseMove(); }
    void SaveMovesLeftBeforeFanfare() { _moveLeftBeforeFanfare = _movesLeft; }
    int GetMovesLeftBeforeFanfare() const { return _moveLeftBeforeFanfare; }

private:
    void OnSwap(int x1, int y1, int x2, int y2);
    void UseMove();
    int _movesMade = 0, _totalMovesInLevel = 0, _movesLeft = 0, _bonusMovesReceived = 0, _moveLeftBeforeFanfare = 0;
    bool _usingFanfareMove = false;
    engine::Ref<BoardModel> _board;
};
