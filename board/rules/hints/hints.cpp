// The search for moves, and the loop that shows them to an idle player.
#include "board/level/board_util.h"
#include "board/model/board_game.h"
#include "board/rules/board_model.h"
#include "board/rules/hints/hint.h"
#include "board/rules/turn/match_finder.h"
#include "core/constants/sfx_names.h"
#include "engine/base/random.h"

namespace {
constexpr float InitialDelay = 3.5f, Duration = 3, BetweenHints = 3;

// For moving a piece onto another one. None for what ranks below the least that is wanted.
std::shared_ptr<Hint> HintForSwap(MatchFinder& finder, SimpleBoardModel& grid, int from, int to,
                                  Hint::HintPriority least) {
    auto wanted = [&](Hint::HintPriority priority) { return Hint::Compare(priority, least) >= 0; };
    auto source = grid.PlaceOf(from), destination = grid.PlaceOf(to);
    auto moved = grid.PieceAt(from)->Type(), other = grid.PieceAt(to)->Type();
    if (MatchFinder::IsSpecialMatch(moved, other)) {
        if (!wanted(Hint::POWERUP_COMBINE)) return nullptr;
        return std::make_shared<Hint>(std::vector{source, destination}, std::vector{moved, other},
                                      Hint::POWERUP_COMBINE, source, destination);
    }
    std::shared_ptr<Hint> hint;
    grid.SimpleSwap(from, to);
    auto* match = finder.GetMatch(finder.GetConnectedObjects(to));
    if (match && wanted(Hint::PriorityOf(match->type, match->pieces))) {
        std::vector<Vector2Int> cells(match->cells.size());
        std::transform(match->cells.begin(), match->cells.end(), cells.begin(),
                       [&](int cell) { return grid.PlaceOf(cell); });
        hint = std::make_shared<Hint>(match->type, match->pieces, std::move(cells), source, destination);
    }
    grid.SimpleSwap(from, to);
    return hint;
}

// Tries every pair of neighbours, column by column. What the offer answers says whether the way back is tried too.
template <class Offer>
void SearchHints(const BoardModel& board, MatchFinder& finder, const Hint::HintPriority& least, Offer offer) {
    auto& grid = finder.LookAt(board);
    for (int x = grid.ActiveMinX; x < grid.ActiveMaxX; x++)
        for (int y = grid.ActiveMinY; y < grid.ActiveMaxY; y++)
            for (int step : {1, grid.Row()}) {
                int from = grid.CellAt(x, y), to = from + step;
                if (!grid.IsFree(from) || !grid.IsFree(to)) continue;
                if (offer(HintForSwap(finder, grid, from, to, least)))
                    offer(HintForSwap(finder, grid, to, from, least));
            }
}
}

const std::vector<std::shared_ptr<Hint>>& BoardModel::FindAllActiveHints() {
    _activeHints.clear();
    auto best = Hint::INVALID;
    SearchHints(*this, *_finder, best, [&](std::shared_ptr<Hint> hint) {
        if (!hint) return true;
        if (hint->Priority != best) _activeHints.clear(), best = hint->Priority;
        _activeHints.push_back(std::move(hint));
        return best != Hint::POWERUP_COMBINE;
    });
    return _activeHints;
}

std::vector<std::shared_ptr<Hint>> BoardModel::FindAllActiveHintsExternal() {
    std::vector<std::shared_ptr<Hint>> hints;
    SearchHints(*this, *_finder, Hint::INVALID, [&](std::shared_ptr<Hint> hint) {
        if (hint) hints.push_back(hint);
        return !hint;
    });
    return hints;
}

Hint* BoardModel::ActiveHint() const {
    return _activeHintIndex >= 0 && std::size_t(_activeHintIndex) < _activeHints.size()
               ? _activeHints[std::size_t(_activeHintIndex)].get()
               : nullptr;
}
void BoardModel::RollHint() {
    if (_isOverridden) return;
    FindAllActiveHints();
    PickRandomHint();
}
void BoardModel::PickRandomHint() {
    if (!_activeHints.empty()) _activeHintIndex = engine::Random->Range(0, int(_activeHints.size()));
}

// ---------------------------------------------------------------------- The loop

void BoardModel::updateHintState() {
    bool idle = _topState == TopBoardState::PLAYABLE && _myState == BoardState::AWAITING_MOVE;
    SetCurrentHintState(idle ? HintState::HINT_WAITING : HintState::HINT_PAUSED);
}

void BoardModel::SetCurrentHintState(HintState state) {
    if (std::exchange(_myHintState, state) == state) return;
    if (IBoardGame::Get().HintsWanted()) EnterHintState();
    HintStateChangeEvent.Invoke(_myHintState);
}

void BoardModel::EnterHintState() {
    switch (_myHintState) {
    case HintState::HINT_PAUSED: PauseHintLoop(); break;
    case HintState::HINT_WAITING:
        _hintWaitingTween = BoardUtil::After(*this, InitialDelay, [this] {
            RollHint();
            SetCurrentHintState(HintState::HINT_IN_PROGRESS);
        });
        break;
    case HintState::HINT_IN_PROGRESS: AnimateActiveHint(); break;
    case HintState::BETWEEN_HINTS:
        if (!_activeHints.empty())
            _betweenHintsTween =
                BoardUtil::After(*this, BetweenHints, [this] { SetCurrentHintState(HintState::HINT_CYCLING); });
        break;
    case HintState::HINT_CYCLING:
        if (std::size_t(++_activeHintIndex) >= _activeHints.size()) _activeHintIndex = 0;
        SetCurrentHintState(HintState::HINT_IN_PROGRESS);
        break;
    }
}

void BoardModel::AnimateActiveHint() {
    auto* hint = ActiveHint();
    if (!hint || _topState == TopBoardState::GAMEOVER || !BoardUtil::BoardRoot()) return;
    IBoardFeedback::Get().PlaySound(SFXNames::MATCH_HINT);
    HintSwapEvent.Invoke(hint);
    _hintInProgressTween = BoardUtil::After(*this, Duration, [this] { SetCurrentHintState(HintState::BETWEEN_HINTS); });
}

void BoardModel::OverrideHintSystem(std::shared_ptr<Hint> hint, float showDelay) {
    if (!hint) return;
    _isOverridden = true;
    PauseHintLoop();
    _activeHints.clear();
    auto show = [this, hint] {
        _activeHints.push_back(hint);
        _activeHintIndex = 0;
        AnimateActiveHint();
    };
    if (showDelay <= 0)
        show();
    else
        _hintOverrideDelayTween = BoardUtil::After(*this, showDelay, show);
}
void BoardModel::DisableHintSystem() {
    PauseHintLoop();
    _activeHints.clear();
    _activeHintIndex = 0;
    _isOverridden = true;
}
void BoardModel::EnableHintSystem() {
    PauseHintLoop();
    _isOverridden = false;
    _myHintState = HintState::HINT_WAITING;
    if (IBoardGame::Get().HintsWanted()) EnterHintState();
}
void BoardModel::PauseHintLoop() {
    for (auto* timer : {&_hintWaitingTween, &_hintInProgressTween, &_betweenHintsTween, &_hintOverrideDelayTween})
        timer->Cancel();
}
