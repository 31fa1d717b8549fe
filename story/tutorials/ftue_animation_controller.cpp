/*
 * Runs a loop over the demonstration boards with timers and one event. OnStart collects the child
 * boards and sets the first timer; a board that has finished raises its event, and after a pause
 * the controller fades it out, moves currentSet on and sets the timer for the next. _myAnimState
 * keeps a repeated report from moving the loop twice.
 */
#include "story/tutorials/ftue_animation_controller.h"
#include "core/log/log.h"
#include "engine/ui/image.h"
#include "story/tutorials/ftue_anim_board.h"

static const Register<FTUEAnimationController> registered("FTUEAnimationController");

void FTUEAnimationController::Describe(Fields& fields) {
    fields("RenderTexture", _renderTexture);
    ENGINE_FIELDS(ResetTime);
}

void FTUEAnimationController::OnStart() {
    ResetTime = std::max(ResetTime, MIN_RESET_TIME);
    Init();
    if (!AnimBoards.empty()) AnimBoards[0]->MakeBoardVisible(true);
    StartAnimationWithDelay(ResetTime);
}

void FTUEAnimationController::OnDestroyed() {
    for (auto& board : AnimBoards)
        if (board) board->BoardAnimationFinishedEvent.UnRegister(this, &FTUEAnimationController::OnAnimTransition);
}

void FTUEAnimationController::Init() {
    for (auto& child : Object().Children())
        if (auto board = child->Find<FTUEAnimBoard>()) AnimBoards.push_back(board);
    for (auto& board : AnimBoards) {
        board->Init(_renderTexture);
        board->BoardAnimationFinishedEvent.Register(this, &FTUEAnimationController::OnAnimTransition);
    }
}

void FTUEAnimationController::StartAnimationWithDelay(float delay) {
    // Reads currentSet when the time is up, so it plays the board that is chosen by then.
    engine::After(this, delay, [this] { PlayAnimation(currentSet); });
}

bool FTUEAnimationController::HasBoard(int board) const {
    bool isInRange = board >= 0 && std::size_t(board) < AnimBoards.size();
    if (!isInRange)
        Log::Error(this, "Accessing a anim board index that is out of range");
    else if (!AnimBoards[std::size_t(board)])
        Log::Error(this, "FTUEAnimBoard component not found");
    return isInRange && AnimBoards[std::size_t(board)];
}

void FTUEAnimationController::PlayAnimation(int board) {
    if (!HasBoard(board)) return;
    _myAnimState = AnimationState::PLAYING;
    AnimBoards[std::size_t(board)]->MakeBoardVisible(true);
    AnimBoards[std::size_t(board)]->AnimateBoard();
}

// At a ResetTime of 2, the board goes 2 seconds after its report, the next one shows at 2.35 and
// plays at 4. Even the least pause of 0.5 leaves 0.15 seconds between showing and playing.
void FTUEAnimationController::OnAnimTransition() {
    engine::After(this, ResetTime, [this] {
        // A board that reports twice ends only once.
        if (_myAnimState != AnimationState::PLAYING) return;
        resetAnimation(currentSet);
        StartAnimationWithDelay(ResetTime);
    });
}

// The next board is there as soon as the last one has gone, and stands still until it plays.
void FTUEAnimationController::resetAnimation(int board) {
    constexpr float blink = 0.05f;
    if (!HasBoard(board)) return;
    _myAnimState = AnimationState::TRANSITION;
    AnimBoards[std::size_t(board)]->MakeBoardVisible(false);
    // With three boards, currentSet goes from 2 to 3, which equals the size, and begins again at
    // 0.
    bool wasLast = std::size_t(++currentSet) == AnimBoards.size();
    if (wasLast) currentSet = 0;
    engine::After(this, FTUEAnimBoard::FADE_SECONDS + blink, [this, wasLast] {
        for (auto& each : AnimBoards)
            if (each && wasLast) each->ResetBoard();
        if (auto& next = AnimBoards[std::size_t(currentSet)]) next->MakeBoardVisible(true);
    });
    // Raised at once, while the last board is still fading; the boards are reset 0.35 seconds
    // later.
    if (wasLast) AnimationComplete.Invoke();
}
