/*
 * Shows the number of moves left and follows the model's changes. A lower number is written at
 * once, while added moves are counted up on the label tick by tick, each with a sound and a pulse.
 * Further additions wait in a queue until the running count ends. The label's text holds the
 * running value: each tick reads it back and adds one.
 */
#include "board/screens/hud/moves_view.h"
#include "board/level/board_util.h"
#include "board/level/moves_model.h"
#include "board/rules/board_model.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/screens/in_game_menu_controller.h"
#include "core/constants/sfx_names.h"
#include "core/log/assert.h"
#include "core/util/objects.h"
#include "engine/base/text.h"
#include "engine/render/text/label.h"
#include "services/sound_manager.h"

static const Register<MovesView> registered("MovesView");

void MovesView::Describe(Fields& fields) { ENGINE_FIELDS(MovesLabel, StandardMovesUI, MyRaceMovesUI); }

static bool IsRace() {
    auto* board = BoardUtil::BoardModel();
    return board && board->Walkers.RivalModeActive;
}

void MovesView::InitFromMovesModel(MovesModel& moves) {
    bool showsRace = IsRace() && MyRaceMovesUI;
    CGUtil::SetActive(MyRaceMovesUI, showsRace);
    CGUtil::SetActive(StandardMovesUI, !showsRace);
    if (showsRace) MyRaceMovesUI->Send("Init");
    if (!showsRace) CGUtil::SetText(MovesLabel, std::to_string(moves.MovesLeft()));
    _ticks.clear();
    _movesTicking = false;
    _movesModel = moves;
    moves.MovesLeftChangedEvent.Register(this, &MovesView::OnMovesLeftChanged);
}

void MovesView::OnDestroyed() {
    if (_movesModel) _movesModel->MovesLeftChangedEvent.UnRegister(this, &MovesView::OnMovesLeftChanged);
}

void MovesView::OnMovesLeftChanged(int oldValue, int newValue, float delay) {
    if (DisableAutoUpdate) return;
    // Changes are numbered as they are heard, not as they are shown. If change 1 waits two seconds
    // and change 2 not at all, 2 shows first and 1 is then dropped, as 1 < 2.
    int change = ++_heard;
    After(delay, [=, this] {
        // Moves won in play show late. Who has made the next one meanwhile has seen them counted.
        if (change < _shown) return;
        _shown = change;
        ChangeMovesLeft(oldValue, newValue, 0);
    });
}

void MovesView::ChangeMovesLeft(int oldValue, int newValue, float delay) {
    constexpr float secondsForAll = 1.2f;
    int added = newValue - oldValue;
    if (added >= 1) {
        if (_movesTicking) return _ticks.push_back(added);
        _movesTicking = true;
        // The moves of this batch share 1.2 seconds: 5 added moves tick 0.24 seconds apart.
        After(delay, [=, this] { TickMoves(added, secondsForAll / float(added)); });
        return;
    }
    if (!MovesLabel || (MyRaceMovesUI && IsRace())) return;
    CGUtil::SetText(MovesLabel, std::to_string(newValue));
    auto* hud = InGameMenuController::instance();
    // On a path without end there may be many again.
    if (hud) hud->ShowLowMoves(newValue <= InGameMenuController::FewMoves);
}

void MovesView::TickMoves(int add, float tickTime) {
    if (add >= 1) {
        ShowNextMove();
        After(tickTime, [=, this] { TickMoves(add - 1, tickTime); });
    } else if (_ticks.empty()) {
        // Reached only when no batch waits, so the model's changes stay shut out until the whole
        // queue has been counted.
        DisableAutoUpdate = _movesTicking = false;
    } else {
        int next = _ticks.front();
        _ticks.pop_front();
        // A batch from the queue has a tick time of 0 instead of a share of the 1.2 seconds.
        After(0, [=, this] { TickMoves(next, 0); });
    }
}

void MovesView::ShowNextMove() {
    if (!MovesLabel) return;
    auto shown = engine::ToInteger(MovesLabel->Text());
    Assert::That(shown.has_value(), "TextLabel corrupted!");
    SoundManager::PlaySFX(SFXNames::ADD_MOVE);
    auto& label = MovesLabel->Object();
    // A quick tick may come while the last pulse still runs. Cancelling it and going back to scale
    // 1 keeps the label from growing with each tick.
    engine::CancelTweens(&label);
    label.SetLocalScale(1);
    engine::Scale(&label, 1.3f, 0.05f).With(Ease::InOutQuad).PingPong(4);
    MovesLabel->SetText(std::to_string(int(shown.value_or(0)) + 1));
}
