/*
 * Looks for the best moves on the board and shows them as hints, one after another, while the
 * player is idle. Moves are tried on the match finder's grid, each swap being undone before the
 * next. The loop is a state machine driven by timers: wait, roll the hints, show one, pause, go on
 * to the next. Entering a state starts the timer that leads to the following one. An override puts
 * a given hint, or none, in place of the rolled ones until the system is enabled again.
 */
#include "board/rules/hints/hints.h"
#include "board/level/board_util.h"
#include "board/model/board_game.h"
#include "board/rules/board_model.h"
#include "core/constants/sfx_names.h"
#include "engine/base/random.h"

namespace {
// In seconds: until the player counts as idle, while a hint shows, and from one to the next.
constexpr float InitialDelay = 3.5f;
constexpr float Duration = 3;
constexpr float BetweenHints = 3;

// These are for moving a piece onto another one. The two have changed places on the grid already.

bool AreSpecial(const SimpleBoardModel& grid, int from, int to) {
    return MatchFinder::IsSpecialMatch(grid.PieceAt(to)->Type(), grid.PieceAt(from)->Type());
}

// Judges only the piece that has arrived at the second cell. A combination counts just from the
// lower cell to the higher, so that the same two pieces aren't offered twice.
Hint::HintPriority PriorityOf(MatchFinder& finder, const SimpleBoardModel& grid, int from, int to) {
    // They combine either way.
    if (AreSpecial(grid, from, to)) return from < to ? Hint::POWERUP_COMBINE : Hint::INVALID;
    if (finder.MakesPlainThree(to)) return Hint::RANDOM_MATCH;
    auto* match = finder.GetMatch(finder.GetConnectedObjects(to));
    return match ? Hint::PriorityOf(match->type, match->pieces) : Hint::INVALID;
}

std::shared_ptr<Hint> HintFor(MatchFinder& finder, const SimpleBoardModel& grid, int from, int to) {
    auto source = grid.PlaceOf(from), destination = grid.PlaceOf(to);
    // The two have changed places, so the piece that was moved is now at the destination.
    auto moved = grid.PieceAt(to)->Type(), other = grid.PieceAt(from)->Type();
    if (AreSpecial(grid, from, to))
        return std::make_shared<Hint>(std::vector{source, destination}, std::vector{moved, other},
                                      Hint::POWERUP_COMBINE, source, destination);
    if (auto* match = finder.GetMatch(finder.GetConnectedObjects(to))) {
        std::vector<Vector2Int> cells;
        for (int cell : match->cells) cells.push_back(grid.PlaceOf(cell));
        return std::make_shared<Hint>(match->type, match->pieces, std::move(cells), source, destination);
    }
    // Without a combination or a match, only a special piece that goes off by itself is worth a
    // hint. Otherwise there is none.
    if (!grid.PieceAt(to)->IsPowerUp()) return nullptr;
    return std::make_shared<Hint>(std::vector{source}, std::vector{moved}, Hint::POWERUP_TRIGGER, source, destination);
}

// Calls the operation with each move that may match or combine, while the two have changed places.
template <class Op> void TryMoves(MatchFinder& finder, SimpleBoardModel& grid, Op op) {
    finder.AnyMove([&](int from, int to, bool canMatch) {
        // AreSpecial gives the same answer before and after the swap, so it can be asked here
        // already and spare a useless swap.
        if (!canMatch && !AreSpecial(grid, from, to)) return false;
        grid.SimpleSwap(from, to);
        op(from, to);
        // The grid must be as it was before the next move is tried, so the operation may not leave
        // changes of its own.
        grid.SimpleSwap(from, to);
        return false;
    });
}
}

// Keeps only the moves of the highest rank found so far. If RANDOM_MATCH, SHOE, CREATE_5_MATCH and
// SHOE come in turn, the first shoe clears the list, the five is dropped and the second shoe is
// added: two moves remain.
const std::vector<Hints::Move>& Hints::FindBestMoves() {
    _bestMoves.clear();
    _bestMoves.reserve(std::size_t(Board.TileWidth * Board.TileHeight));
    auto& grid = Board.Matches().LookAt(Board);
    auto best = Hint::INVALID;
    TryMoves(Board.Matches(), grid, [&](int from, int to) {
        auto priority = PriorityOf(Board.Matches(), grid, from, to);
        if (priority == Hint::INVALID) return;
        if (priority != best) {
            if (Hint::Compare(priority, best) < 0) return;
            _bestMoves.clear();
            best = priority;
        }
        _bestMoves.push_back({grid.PlaceOf(from), grid.PlaceOf(to)});
    });
    // Special pieces go off wherever they are moved, without a match.
    if (_bestMoves.empty())
        Board.Matches().AnyMove([&](int from, int to, bool) {
            // Nothing has been swapped here, so the piece is still at its source.
            if (grid.PieceAt(from)->IsPowerUp()) _bestMoves.push_back({grid.PlaceOf(from), grid.PlaceOf(to)});
            return false;
        });
    return _bestMoves;
}

const std::vector<std::shared_ptr<Hint>>& Hints::FindAllActiveHints() {
    FindBestMoves();
    _activeHints.clear();
    auto& grid = Board.Matches().LookAt(Board);
    for (auto& move : _bestMoves) {
        int from = grid.CellAt(move.from), to = grid.CellAt(move.to);
        // HintFor reads the grid as it is after the move, so the swap is made once more for each
        // of the best moves.
        grid.SimpleSwap(from, to);
        _activeHints.push_back(HintFor(Board.Matches(), grid, from, to));
        grid.SimpleSwap(from, to);
    }
    return _activeHints;
}

// Takes moves of every valid rank, not just the best, and leaves the hints of the loop alone.
std::vector<std::shared_ptr<Hint>> Hints::FindAllActiveHintsExternal() {
    std::vector<std::shared_ptr<Hint>> hints;
    auto& grid = Board.Matches().LookAt(Board);
    // One for each two pieces: not the way back, too.
    std::pair<int, int> last;
    TryMoves(Board.Matches(), grid, [&](int from, int to) {
        // Only the move accepted last is compared, so this works if the way back follows directly.
        // At first both numbers are 0, which fits no move between two different cells.
        if (last == std::pair(to, from) || PriorityOf(Board.Matches(), grid, from, to) == Hint::INVALID) return;
        hints.push_back(HintFor(Board.Matches(), grid, from, to));
        last = {from, to};
    });
    return hints;
}

Hint* Hints::ActiveHint() const {
    return _activeHintIndex >= 0 && std::size_t(_activeHintIndex) < _activeHints.size()
               ? _activeHints[std::size_t(_activeHintIndex)].get()
               : nullptr;
}
void Hints::RollHint() {
    // An override keeps its own list, even when the wait runs out.
    if (_isOverridden) return;
    FindAllActiveHints();
    PickRandomHint();
}
void Hints::PickRandomHint() {
    if (!_activeHints.empty()) _activeHintIndex = engine::Random->Range(0, int(_activeHints.size()));
}

// ---------------------------------------------------------------------- The loop

void Hints::updateHintState() {
    bool idle = Board.TopState() == BoardModel::TopBoardState::PLAYABLE &&
                Board.MyState() == BoardModel::BoardState::AWAITING_MOVE;
    SetState(idle ? HintState::HINT_WAITING : HintState::HINT_PAUSED);
}

void Hints::SetState(HintState state) {
    // Asking for the present state changes nothing, so repeated updates while the player is idle
    // don't start the wait again.
    if (std::exchange(_state, state) == state) return;
    // The state is recorded and announced even if no hints are wanted; only its work is left out.
    // That work may itself set another state, and the event then passes the newer one.
    if (IBoardGame::Get().HintsWanted()) EnterState();
    Board.HintStateChangeEvent.Invoke(_state);
}

void Hints::EnterState() {
    switch (_state) {
    case HintState::HINT_PAUSED: PauseHintLoop(); break;
    case HintState::HINT_WAITING:
        _waiting = BoardUtil::After(Board, InitialDelay, [this] {
            RollHint();
            SetState(HintState::HINT_IN_PROGRESS);
        });
        break;
    case HintState::HINT_IN_PROGRESS: AnimateActiveHint(); break;
    case HintState::BETWEEN_HINTS:
        // Without hints the loop rests here until the state is set from outside.
        if (!_activeHints.empty())
            _between = BoardUtil::After(Board, BetweenHints, [this] { SetState(HintState::HINT_CYCLING); });
        break;
    case HintState::HINT_CYCLING:
        // Goes round in the list: with three hints, 2 becomes 3 and then 0.
        if (std::size_t(++_activeHintIndex) >= _activeHints.size()) _activeHintIndex = 0;
        SetState(HintState::HINT_IN_PROGRESS);
        break;
    }
}

void Hints::AnimateActiveHint() {
    auto* hint = ActiveHint();
    // Leaving here starts no timer, so the loop stops as well.
    if (!hint || Board.TopState() == BoardModel::TopBoardState::GAMEOVER || !BoardUtil::BoardRoot()) return;
    IBoardFeedback::Get().PlaySound(SFXNames::MATCH_HINT);
    Board.HintSwapEvent.Invoke(hint);
    _showing = BoardUtil::After(Board, Duration, [this] { SetState(HintState::BETWEEN_HINTS); });
}

// Shows the given hint instead of those of the loop, at once or after a delay. Without a hint,
// nothing changes. The timers are cancelled first, so that no earlier step breaks in.
void Hints::OverrideHintSystem(std::shared_ptr<Hint> hint, float showDelay) {
    if (!hint) return;
    _isOverridden = true;
    PauseHintLoop();
    _activeHints.clear();
    // The copy of the pointer keeps the hint alive until the delay is over.
    auto show = [this, hint] {
        _activeHints.push_back(hint);
        _activeHintIndex = 0;
        // Between two hints the loop would not see that this one ends.
        if (_state == HintState::BETWEEN_HINTS) _state = HintState::HINT_IN_PROGRESS;
        AnimateActiveHint();
    };
    if (showDelay <= 0)
        show();
    else
        _beforeOverride = BoardUtil::After(Board, showDelay, show);
}
void Hints::DisableHintSystem() {
    PauseHintLoop();
    _activeHints.clear();
    _activeHintIndex = 0;
    // With this set and the list empty, a wait that runs out finds nothing to show.
    _isOverridden = true;
}
void Hints::EnableHintSystem() {
    PauseHintLoop();
    _isOverridden = false;
    // Set directly, because SetState would do nothing if the state were HINT_WAITING already. No
    // event is sent for it.
    _state = HintState::HINT_WAITING;
    if (IBoardGame::Get().HintsWanted()) EnterState();
}
void Hints::PauseHintLoop() {
    // Stops what is still to come, but leaves the state and the list of hints as they are.
    for (auto* timer : {&_waiting, &_showing, &_between, &_beforeOverride}) timer->Cancel();
}
