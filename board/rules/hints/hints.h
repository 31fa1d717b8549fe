#pragma once
#include "board/model/mechanic.h"
#include "board/rules/board_events.h"
#include "board/rules/hints/hint.h"
#include "board/rules/turn/match_finder.h"
#include "engine/base/scheduler.h"

// Finds the moves that are left, and shows the best of them one by one to a player who does nothing for a while. A
// tutorial puts its own hint in their place with OverrideHintSystem.
class Hints : public Mechanic {
public:
    using Mechanic::Mechanic;
    using HintState = BoardEvents::HintState;

    HintState CurrentHintState() const { return _state; }

    // Follows the board: the loop runs only while the player may move.
    void updateHintState();

    // Looks for the best moves and picks one of them.
    void RollHint();
    void OverrideHintSystem(std::shared_ptr<Hint> hint, float showDelay);
    void DisableHintSystem();
    void EnableHintSystem();

    // The hint that is shown or was the last. It may be none.
    Hint* ActiveHint() const;

    // The best moves that are left, column by column.
    struct Move {
        Vector2Int from, to;
    };
    const std::vector<Move>& FindBestMoves();

    // A hint for each of them. The loop goes on with these.
    const std::vector<std::shared_ptr<Hint>>& FindAllActiveHints();

    // Hints of all priorities. The loop keeps its own.
    std::vector<std::shared_ptr<Hint>> FindAllActiveHintsExternal();

private:
    void SetState(HintState state);
    void EnterState();
    void PickRandomHint();
    void AnimateActiveHint();
    void PauseHintLoop();

    std::vector<Move> _bestMoves;
    std::vector<std::shared_ptr<Hint>> _activeHints;
    int _activeHintIndex = 0;
    bool _isOverridden = false;
    HintState _state = HintState::HINT_PAUSED;

    // What the loop waits for.
    engine::Tween _waiting, _showing, _between, _beforeOverride;
};
