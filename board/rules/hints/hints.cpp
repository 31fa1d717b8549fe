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

// For moving a piece onto another one. The two have changed places on the grid already. None for what ranks below the
// least that is wanted.
std::shared_ptr<Hint> HintForMove(MatchFinder& finder, const SimpleBoardModel& grid, int from, int to,
                                  Hint::HintPriority least) {
    auto wanted = [&](Hint::HintPriority priority) { return Hint::Compare(priority, least) >= 0; };
    auto source = grid.PlaceOf(from), destination = grid.PlaceOf(to);
    auto moved = grid.PieceAt(to)->Type(), other = grid.PieceAt(from)->Type();
    if (MatchFinder::IsSpecialMatch(moved, other)) {
        if (!wanted(Hint::POWERUP_COMBINE)) return nullptr;
        return std::make_shared<Hint>(std::vector{source, destination}, std::vector{moved, other},
                                      Hint::POWERUP_COMBINE, source, destination);
    }
    auto* match = finder.GetMatch(finder.GetConnectedObjects(to));
    if (!match || !wanted(Hint::PriorityOf(match->type, match->pieces))) return nullptr;
    std::vector<Vector2Int> cells(match->cells.size());
    std::transform(match->cells.begin(), match->cells.end(), cells.begin(),
                   [&](int cell) { return grid.PlaceOf(cell); });
    return std::make_shared<Hint>(match->type, match->pieces, std::move(cells), source, destination);
}

// For a special piece that goes off wherever it is moved, without a match.
std::shared_ptr<Hint> HintForSpecialPiece(const SimpleBoardModel& grid, int from, int to) {
    auto* moved = grid.PieceAt(to);
    if (!moved->IsPowerUp()) return nullptr;
    auto source = grid.PlaceOf(from);
    return std::make_shared<Hint>(std::vector{source}, std::vector{moved->Type()}, Hint::POWERUP_TRIGGER, source,
                                  grid.PlaceOf(to));
}

// Offer gets the grid with the two in each other's places, and answers whether it wants the way back, too.
template <class Offer> void TryMoves(const BoardModel& board, MatchFinder& finder, Offer offer) {
    auto& grid = finder.LookAt(board);
    finder.AnyMove([&](int from, int to) {
        grid.SimpleSwap(from, to);
        if (offer(grid, from, to)) offer(grid, to, from);
        grid.SimpleSwap(from, to);
        return false;
    });
}
}

const std::vector<std::shared_ptr<Hint>>& Hints::FindAllActiveHints() {
    _activeHints.clear();
    auto best = Hint::INVALID;
    TryMoves(Board, _finder, [&](const SimpleBoardModel& grid, int from, int to) {
        auto hint = HintForMove(_finder, grid, from, to, best);
        if (!hint) return true;
        if (hint->Priority != best) {
            _activeHints.clear();
            best = hint->Priority;
        }
        _activeHints.push_back(std::move(hint));
        return best != Hint::POWERUP_COMBINE;
    });
    if (_activeHints.empty())
        TryMoves(Board, _finder, [&](const SimpleBoardModel& grid, int from, int to) {
            if (auto hint = HintForSpecialPiece(grid, from, to)) _activeHints.push_back(std::move(hint));
            return true;
        });
    return _activeHints;
}

std::vector<std::shared_ptr<Hint>> Hints::FindAllActiveHintsExternal() {
    std::vector<std::shared_ptr<Hint>> hints;
    TryMoves(Board, _finder, [&](const SimpleBoardModel& grid, int from, int to) {
        auto hint = HintForMove(_finder, grid, from, to, Hint::INVALID);
        if (hint) hints.push_back(hint);
        return !hint;
    });
    return hints;
}

Hint* Hints::ActiveHint() const {
    return _activeHintIndex >= 0 && std::size_t(_activeHintIndex) < _activeHints.size()
               ? _activeHints[std::size_t(_activeHintIndex)].get()
               : nullptr;
}
void Hints::RollHint() {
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
    if (std::exchange(_state, state) == state) return;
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
        if (!_activeHints.empty())
            _between = BoardUtil::After(Board, BetweenHints, [this] { SetState(HintState::HINT_CYCLING); });
        break;
    case HintState::HINT_CYCLING:
        if (std::size_t(++_activeHintIndex) >= _activeHints.size()) _activeHintIndex = 0;
        SetState(HintState::HINT_IN_PROGRESS);
        break;
    }
}

void Hints::AnimateActiveHint() {
    auto* hint = ActiveHint();
    if (!hint || Board.TopState() == BoardModel::TopBoardState::GAMEOVER || !BoardUtil::BoardRoot()) return;
    IBoardFeedback::Get().PlaySound(SFXNames::MATCH_HINT);
    Board.HintSwapEvent.Invoke(hint);
    _showing = BoardUtil::After(Board, Duration, [this] { SetState(HintState::BETWEEN_HINTS); });
}

void Hints::OverrideHintSystem(std::shared_ptr<Hint> hint, float showDelay) {
    if (!hint) return;
    _isOverridden = true;
    PauseHintLoop();
    _activeHints.clear();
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
    _isOverridden = true;
}
void Hints::EnableHintSystem() {
    PauseHintLoop();
    _isOverridden = false;
    _state = HintState::HINT_WAITING;
    if (IBoardGame::Get().HintsWanted()) EnterState();
}
void Hints::PauseHintLoop() {
    for (auto* timer : {&_waiting, &_showing, &_between, &_beforeOverride}) timer->Cancel();
}
