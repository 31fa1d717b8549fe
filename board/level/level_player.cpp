/*
 * Plays a level without a person, driven by the events of the board and by delayed calls. When the
 * board waits for a move, OnBoardState arranges for Choose after the pause; Choose draws one swap
 * out of Moves and makes it in a further delayed call, and when the board waits again the round
 * repeats. Play stops once the result is no longer PLAYING, since OnBoardState and Choose both
 * test that first. Each delayed call checks that the player still exists before it touches it.
 */
#include "board/level/level_player.h"
#include "board/level/board_util.h"
#include "board/rules/areas/areas.h"
#include "board/rules/hints/hints.h"
#include "core/events/global_event.h"
#include "core/util/random.h"

using BoardState = BoardModel::BoardState;
using TopBoardState = BoardModel::TopBoardState;

LevelPlayer::LevelPlayer(InGameModel& running, Style style) : _level(running), _style(style) {
    _isPlayable = Board().TopState() == TopBoardState::PLAYABLE;
    Join();
    // The board may already be waiting, with its event for that gone by, so OnPlayable passes the
    // present state on.
    if (_isPlayable)
        OnPlayable();
    else
        GlobalEvent->BoardPlayable.Register(this, &LevelPlayer::OnPlayable);
}

LevelPlayer::LevelPlayer(std::shared_ptr<LevelDefinition> level, Style style)
    : _own(std::make_shared<InGameModel>()), _level(*_own), _style(style) {
    // Taken out first, because the level itself is moved away in the next line.
    auto board = level->BoardModel;
    _own->InitFromBoardModel(board, std::move(level));
    Join();
    _level->GoToFocalPointEvent.Register(this, &LevelPlayer::OnNextArea);
    // The next board of such a path comes from the game.
    _level->InfinitePathGoalCompletedEvent.Register(this, &LevelPlayer::OnGoalsMet);
    // Comes last: the handlers have to be in place before the board first changes its state.
    board->StartBoard();
}

LevelPlayer::~LevelPlayer() {
    GlobalEvent->BoardPlayable.UnRegister(this, &LevelPlayer::OnPlayable);
    // The level may be gone before its player, and all that follows is reached through it.
    if (!_level) return;
    auto& board = Board();
    board.BoardStateChangeEvent.UnRegister(this, &LevelPlayer::OnBoardState);
    board.CascadeFinishedEvent.UnRegister(this, &LevelPlayer::OnCascadeFinished);
    board.ShuffleBoardEvent.UnRegister(this, &LevelPlayer::OnShuffle);
    _level->GoalCompletedEvent.UnRegister(this, &LevelPlayer::OnGoalsMet);
    _level->GoToFocalPointEvent.UnRegister(this, &LevelPlayer::OnNextArea);
    _level->InfinitePathGoalCompletedEvent.UnRegister(this, &LevelPlayer::OnGoalsMet);
    _level->MyMovesModel->OutOfMovesEvent.UnRegister(this, &LevelPlayer::OnOutOfMoves);
}

void LevelPlayer::Join() {
    auto& board = Board();
    board.BoardStateChangeEvent.Register(this, &LevelPlayer::OnBoardState);
    board.CascadeFinishedEvent.Register(this, &LevelPlayer::OnCascadeFinished);
    board.ShuffleBoardEvent.Register(this, &LevelPlayer::OnShuffle);
    _level->GoalCompletedEvent.Register(this, &LevelPlayer::OnGoalsMet);
    _level->MyMovesModel->OutOfMovesEvent.Register(this, &LevelPlayer::OnOutOfMoves);
}

void LevelPlayer::OnPlayable() {
    _isPlayable = true;
    if (_level) OnBoardState(Board().MyState());
}

void LevelPlayer::OnCascadeFinished(int) {
    // Clears the mark as it reads it, so a cascade with no swap of this player before it ends no
    // turn.
    if (std::exchange(_moved, false)) TurnEndedEvent.Invoke();
}

void LevelPlayer::OnShuffle(const BoardModel::Tiles* tiles) {
    if (!tiles) _result = Result::NO_MOVE;
}

// Waits as long as a view would take to get there. Of a level that it has joined, the view begins the area.
void LevelPlayer::OnNextArea() {
    if (!_own) return;
    BoardUtil::After(Board(), InGameModel::SHIFT_BOARD_TIME, [self = engine::Ref<LevelPlayer>(this)] {
        if (self) self->Board().Areas.StartArea();
    });
}

void LevelPlayer::OnBoardState(BoardState state) {
    if (state != BoardState::AWAITING_MOVE || !Playing() || !_isPlayable) return;
    BoardUtil::After(Board(), PauseBeforeMove, [self = engine::Ref<LevelPlayer>(this)] {
        if (self) self->Choose();
    });
}

void LevelPlayer::Choose() {
    auto& board = Board();
    // Tested again, because the level may have ended or the board moved on during the pause.
    if (!Playing() || board.MyState() != BoardState::AWAITING_MOVE) return;
    // The first fill is done.
    if (board.TopState() == TopBoardState::LOADING) {
        board.SetTopState(TopBoardState::PLAYABLE);
        if (!board.HasValidMove()) board.Shuffle();
        // Then it shuffles, and waits again after that.
        if (board.MyState() != BoardState::AWAITING_MOVE) return;
    }
    auto moves = Moves();
    if (moves.empty()) {
        _result = Result::NO_MOVE;
        return;
    }
    auto [from, to] = CGUtil::PickRandom(moves);
    // The tests above have stamped pieces as moved in this frame; the move comes in the next one.
    BoardUtil::After(board, 0, [self = engine::Ref<LevelPlayer>(this), from = from, to = to] {
        if (!self) return;
        // Set before the swap, so that the cascade it starts counts as this turn. Listeners hear
        // of the move while the board is still as it was.
        self->_moved = true;
        self->MovedEvent.Invoke(from, to);
        if (!self->Board().Swap(from.x, from.y, to.x, to.y)) self->_result = Result::MOVE_REFUSED;
    });
}

engine::RecycledVector<LevelPlayer::Swap> LevelPlayer::Moves() {
    auto& board = Board();
    engine::RecycledVector<Swap> moves;
    // If there are no hints, HINT goes on to the full scan below, like RANDOM.
    if (_style == Style::HINT)
        for (auto& [from, to] : board.Hints.FindBestMoves()) moves.push_back({from, to});
    if (!moves.empty()) return moves;
    // Steps go only right and up, so each pair of neighbours comes up once. In an area of 2 by 2
    // that gives its 4 pairs. Steps over the edge are left to IsValidSwap.
    for (int x = board.ActiveMinX; x < board.ActiveMaxX; x++)
        for (int y = board.ActiveMinY; y < board.ActiveMaxY; y++)
            for (auto step : {Vector2Int::Right, Vector2Int::Up})
                if (Vector2Int from(x, y), to = from + step; board.IsValidSwap(from.x, from.y, to.x, to.y))
                    moves.push_back({from, to});
    return moves;
}
