/*
 * Plays the tutorial about leaving pets once the board is at rest. PlayIfReady hands the present
 * board to a shared listener, which waits for a state that allows a move and then drops the board
 * again.
 */
#include "board/view/obstacles/ftue_drop_finished.h"
#include "app/player/player_tutorials.h"
#include "board/level/board_util.h"
#include "board/rules/board_model.h"
#include "ui/tutorials.h"

static const Register<FTUEDropFinished> registered("FTUEDropFinished");
static constexpr auto _dropFinishTutorial = "drop_ftue_finish";

namespace {
// Waits for a board to rest.
struct RestingBoard : engine::Owner {
    // It can be gone before it rests. The next one is waited for anew.
    Ref<BoardModel> board;

    void RegisterBoardReadyEvent(BoardModel& present) {
        // Several pets can leave before the board rests. Registering for each of them would call
        // PlayTutorial more than once.
        if (board == &present) return;
        board = &present;
        present.BoardStateChangeEvent.Register(this, &RestingBoard::PlayTutorial);
    }
    void PlayTutorial(BoardModel::BoardState state) {
        auto tutorials = Tutorials::instance();
        bool isPlayed = board && board->TopState() == BoardModel::TopBoardState::PLAYABLE;
        if (state != BoardModel::BoardState::AWAITING_MOVE || !isPlayed || !tutorials) return;
        // The listener is taken off before the tutorial starts, so that later moves don't play it
        // again. Until all conditions hold it stays registered and tries at the next change of
        // state.
        std::exchange(board, nullptr)->BoardStateChangeEvent.UnRegister(this, &RestingBoard::PlayTutorial);
        tutorials->PlayTutorial(_dropFinishTutorial, false, true);
        PlayerState::TutorialCompleted(_dropFinishTutorial, true, false);
    }
};
constinit Global<RestingBoard> resting;
}

void FTUEDropFinished::OnCreated() { PlayerState::TutorialCompleted(_dropFinishTutorial, false, false); }

void FTUEDropFinished::PlayIfReady() {
    auto* board = BoardUtil::BoardModel();
    if (board && Tutorials::HelpsBeginners() && !PlayerState::IsTutorialCompleted(_dropFinishTutorial))
        resting->RegisterBoardReadyEvent(*board);
}
