/*
 * Turns what happens on the board into what the companion's figure does. The board's events, the
 * count of moves and touches come in here, and each ends in a call on _view. A step passes through
 * onStep, which starts the walk; onStepAnimationComplete then settles the figure in its column and
 * lets it celebrate if the goal is reached. IsDetermined, IsScaredToLose and IsDefeated work out
 * the mood from the board and the moves whenever they are asked, so no mood is stored here.
 */
#include "board/view/creatures/board_friend.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/model/board_config.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/view/board_character_utils.h"
#include "board/view/board_startup_manager.h"
#include "board/view/board_view.h"
#include "board/view/mode_input_utils.h"
#include "board/view/tile_view.h"
#include "core/constants/sfx_names.h"
#include "core/events/global_event.h"

static const Register<BoardFriend> registered("BoardFriend");

void BoardFriend::Introduce(BoardModel& board) {
    auto& walkers = board.Walkers;
    _view->Init(board.IsInfinitePath ? BoardCharacterView::Flock : BoardCharacterView::Tortoise,
                walkers.GetCompanionLocation().x, walkers.GetCompanionTrophyLocation().x);
}

const BoardModel::Path& BoardFriend::Way() const { return _board->Walkers.CurrentPathForFocalPoint; }

// ---------------------------------------------------------------------- What it hears

void BoardFriend::onSpawned() {
    constexpr float untilItComes = 0.5f;
    Hear(_board->AdvanceCompanionEvent, &BoardFriend::onStep);
    Hear(_board->AdvanceRivalEvent, &BoardFriend::onRivalAdvance);
    Hear(_board->ShoeReceivedEvent, &BoardFriend::onShoeCollected);
    Hear(_board->RivalStepAddedEvent, &BoardFriend::onMatchMade);
    Hear(_board->PitfallEvent, &BoardFriend::onPitfall);
    Hear(_board->CompanionPlayAnimation, &BoardFriend::onPlayAnimation);
    // These two registrations, and the one with the level below, are made directly, so onDespawned
    // has to take each of them back.
    GlobalEvent->LevelIntroReady.Register(this, &BoardFriend::onIntroReady);
    GlobalEvent->MovesPurchased.Register(this, &BoardFriend::onMovesPurchased);
    // Later boards and areas have no intro.
    if (BoardStartupManager::IsPlayable()) After(untilItComes, [this] { onIntroReady(); });
    auto* level = BoardUtil::InGameModel();
    // Without a tracker _endlessLevel stays null, which tells onDespawned that there is nothing to
    // take back from the level.
    if (!level || !level->MyInfinitePathTracker) return;
    _endlessLevel = *level;
    level->InfinitePathGoalCompletedEvent.Register(this, &BoardFriend::onInfinitePathGoalCompleted);
}

void BoardFriend::onDespawned() {
    GlobalEvent->LevelIntroReady.UnRegister(this, &BoardFriend::onIntroReady);
    GlobalEvent->MovesPurchased.UnRegister(this, &BoardFriend::onMovesPurchased);
    // The field is emptied before the registration goes, so a second call finds null and does
    // nothing.
    if (auto level = std::exchange(_endlessLevel, nullptr))
        level->InfinitePathGoalCompletedEvent.UnRegister(this, &BoardFriend::onInfinitePathGoalCompleted);
}

// Some levels tell it twice.
void BoardFriend::onIntroReady() {
    // Taking the registration back first keeps another LevelIntroReady from playing the intro
    // again, also when the delayed call from onSpawned came first.
    GlobalEvent->LevelIntroReady.UnRegister(this, &BoardFriend::onIntroReady);
    _view->PlayIntro();
}
void BoardFriend::onMovesPurchased() {
    // Fear is dropped without asking IsScaredToLose. The next step or change in the moves judges
    // it anew.
    _view->SetScaredToLose(false);
    _view->PlayMovesPurchased();
}
void BoardFriend::onShoeCollected() { _view->PlayShoeCollected(); }
void BoardFriend::onRivalAdvance(const BoardModel::Path&, const BoardModel::WalkerStep&) {
    _view->PlayRivalAdvance(IsScaredToLose());
}
void BoardFriend::onMatchMade() { _view->WakeUp(); }

// They may run out without a single step. Who isn't scared may doze.
void BoardFriend::onMovesLeft(int, int, float) {
    // This can only switch the fear on. Switching it off is left to onStep and onMovesPurchased.
    if (IsScaredToLose()) _view->SetScaredToLose(true);
}
void BoardFriend::onPitfall(bool hasFallenIn) { hasFallenIn ? _view->PitfallIn() : _view->PitfallOut(); }
void BoardFriend::onPlayAnimation(const std::string& name) { _view->PlayInBetween(name); }
void BoardFriend::onInfinitePathGoalCompleted() { _view->JumpOffBoard(); }

void BoardFriend::OnUpdate() {
    if (!_board) return;
    if (ModeInputUtils::IsTouchUp(&Object())) _view->Poke(SFXNames::TURTLE_TAP);
    // GAMEOVER alone doesn't mean a loss, so IsDefeated has to agree. Both are asked on each
    // update, so DeclareDefeat is called repeatedly while this lasts.
    if (_board->TopState() == BoardModel::TopBoardState::GAMEOVER && IsDefeated()) _view->DeclareDefeat();
}

// ---------------------------------------------------------------------- Its way

void BoardFriend::onStep(const BoardModel::Path& path, const BoardModel::WalkerStep& step) {
    auto& walkers = _board->Walkers;
    // The straight stretch ahead is capped by the steps that remain: with 5 cells in line but 2
    // steps left, the figure is told 2. Who is blocked has none ahead.
    int ahead = step.IsBlocked ? 0 : BoardCharacterUtils::GetStepsLeftInDirectionOnPath(path, step.From, step.To);
    Walk(step.From, step.To, std::min(ahead, step.StepsLeft), step.StepsLeft, step.IsBlocked,
         walkers.GetCompanionLocation().x <= walkers.GetCompanionTrophyLocation().x,
         Hurried(BoardConfig::instance().CompanionMoveSeconds));
    _view->SetDetermined(IsDetermined());
    _view->SetScaredToLose(IsScaredToLose());
}

void BoardFriend::onStepAnimationComplete() {
    if (!_board) return;
    // The walk is ended before the celebration starts, with the column in which the board now has
    // the companion.
    _view->EndAnim(_board->Walkers.GetCompanionLocation().x);
    if (_board->Walkers.CompanionGoalComplete) _view->Celebrate();
}

// ---------------------------------------------------------------------- Its moods

bool BoardFriend::IsDetermined() const { return _board && _board->Walkers.CompanionStepsFromGoal() == 1; }

// Determination outweighs fear, so one step before the goal this is false. In a race 3 cells left
// for the rival are frightening and 4 are not; on a path 5 moves left are and 6 are not. In other
// modes it is false, as it is without a count of moves.
bool BoardFriend::IsScaredToLose() const {
    constexpr int fewCells = 4, fewMoves = 6;
    if (!_board || !_moves || IsDetermined()) return false;
    auto& walkers = _board->Walkers;
    if (walkers.MyCompanionMode == BoardModel::CompanionMode::RACE) return walkers.GetRivalTilesFromGoal() < fewCells;
    return walkers.MyCompanionMode == BoardModel::CompanionMode::PATH && _moves->MovesLeft() < fewMoves;
}

bool BoardFriend::IsDefeated() const {
    // Without a board or a count of moves nothing counts as lost.
    if (!_board || !_moves) return false;
    auto& walkers = _board->Walkers;
    // Whoever arrives together with the hare has won.
    return !walkers.CompanionGoalComplete && (walkers.RivalExitReached || _moves->MovesLeft() <= 0);
}
