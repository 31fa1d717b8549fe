// How a level comes to its one result.
#include "app/config/soak_test.h"
#include "app/game/game_manager.h"
#include "app/game/level_flow.h"
#include "app/game/level_selection.h"
#include "app/game/play_test_metrics.h"
#include "app/player/player_state.h"
#include "board/level/level_player.h"
#include "board/powers/animals/animal_hi_res.h"
#include "board/powers/animals/board_animal_animations.h"
#include "board/powers/boosters/animal_booster_meter.h"
#include "board/rules/areas/areas.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/rules/turn/swap_switch.h"
#include "board/screens/fanfare_controller.h"
#include "board/screens/in_game_menu_controller.h"
#include "board/screens/in_game_root.h"
#include "board/screens/in_game_view.h"
#include "board/screens/infinity_background.h"
#include "board/screens/level_reward_util.h"
#include "board/screens/out_of_moves_controller.h"
#include "board/view/board_view.h"
#include "board/view/shows/companion_path.h"
#include "core/constants/menus.h"
#include "core/constants/object_names.h"
#include "core/constants/sfx_names.h"
#include "core/constants/state_keys.h"
#include "core/constants/times.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "services/analytics.h"
#include "services/service_manager.h"
#include "services/social/chat_service.h"
#include "services/social/social_events_manager.h"
#include "services/sound_manager.h"
#include "ui/menu_manager.h"
#include "ui/steps/common_steps.h"
#include "ui/steps/transition_steps.h"

using TopBoardState = BoardModel::TopBoardState;

static void CloseSmallMenus() {
    MenuManager->PopNow(GameConst::Menu_SettingsInGameMenu);
    MenuManager->PopNow(GameConst::Menu_QuitMenu);
    MenuManager->PopNow(GameConst::Menu_WarnEventInProgressPopup);
    auto& chat = ServiceManager::ChatService();
    if (chat.IsOverBoard()) chat.ShowInGameChat(false);
}

// In rival mode the rival is told of the same amount before the player's own moves grow. The
// level's UI is switched on again at the end, whatever the mode.
void InGameView::AddMoreMoves(int amount) {
    if (!MyInGameModel) return;
    auto& walkers = MyInGameModel->MyBoardModel->Walkers;
    if (walkers.RivalModeActive) walkers.SetRivalExtraMoves(amount);
    MyInGameModel->MyMovesModel->AddBonusMoves(amount, 0);
    CGUtil::SetActive(InGameUI, true);
}

// ---------------------------------------------------------------------- Won

void InGameView::RecordWin() {
    ServiceManager::LevelFlow().RecordWin(MyInGameModel->MyScoreModel->Score(),
                                          MyInGameModel->MyMovesModel->MovesLeft());
}

// Marks and pays the win at once, but the level ends later: after 2.5 seconds DoFanFare plays the
// bonus moves, and their callback calls CompleteGame.
void InGameView::handleGoalsComplete() {
    constexpr float untilTheFanfare = 2.5f;
    // The flag is set in the same step that tests it, so a second call can't pay the board or
    // start the fanfare again.
    if (_hasEnded || std::exchange(_gameWon, true)) return;
    LevelRewardUtil::PayBoard();
    FanfareController::AddFanfareRewardVisual(nullptr);
    if (auto* meter = AnimalBoosterMeter::instance()) meter->GameComplete();
    if (_board) _board->SetTopState(TopBoardState::GAMEOVER);
    SoundManager::PlaySting(SFXNames::STING_LEVEL_COMPLETE, false);
    if (InGameMenu) InGameMenu->AnimateWinPopup();
    After(untilTheFanfare, [this] { DoFanFare(); });
    auto animal = InGameMenu ? InGameMenu->GetBoardAnimal() : nullptr;
    if (auto mood = animal ? animal->FindBelow<BoardAnimalAnimations>() : nullptr) mood->Victory();
}

void InGameView::DoFanFare() {
    // Whoever was quitting sees the win screen already.
    if (_hasEnded) return;
    logGameOverBeforeFanfare();
    // Set before the bonus moves begin, so that it is in place however soon they finish. The view
    // may be gone by then, hence the test of the reference.
    FanfareController::SetFanFareCompleteCb([self = Ref<InGameView>(this)] {
        if (self) self->CompleteGame(true, true);
    });
    FanfareController::PlayBonusMoves();
}

// A win, a loss and quitting after a win all pass through here, and the flag lets only the first
// of them report. The moves are saved before the fanfare starts, because CompleteGame hands on the
// saved count and not the current one. Without a model the flag stays unset.
void InGameView::logGameOverBeforeFanfare() {
    if (!MyInGameModel || std::exchange(_isLogged, true)) return;
    auto& moves = *MyInGameModel->MyMovesModel;
    ServiceManager::Analytics().BonusTime(moves.MovesLeft());
    IPlayTestMetrics::Get().MovesAreOver(moves.MovesLeft());
    moves.SaveMovesLeftBeforeFanfare();
}

// ---------------------------------------------------------------------- Lost

void InGameView::onOutOfMoves() {
    if (_hasEnded || _gameWon || IsQuitting) return;
    // When the level plays itself nobody could answer the menu, so the loss goes straight to its
    // end and the counters of losses stay as they are.
    if (SoakTest::Active() || *LevelPlayer::PlaysAll) return onCloseOutOfMoves();
    PlayerState::IncrementInt(GameConst::CONSECUTIVE_LOSSES, 1);
    PlayerState::IncrementInt(GameConst::CONSECUTIVE_REAL_LOSSES, 1);
    SoundManager::PlaySFX(SFXNames::LEVEL_LOSS);
    // They were opened during the last cascade. Who buys moves finds the board free.
    CloseSmallMenus();
    if (InGameMenu) InGameMenu->SetPauseButtonInteractable(true);
    MenuManager->PushMenuState(std::make_shared<ActionOutOfMovesMenu>(this));
}

// Ends a level that was lost. A win marked in the meantime takes precedence, and a rival at its
// exit gets time to celebrate before the result is given.
void InGameView::onCloseOutOfMoves() {
    if (_hasEnded || _gameWon) return;
    logGameOverBeforeFanfare();
    if (!_board) return;
    _board->SetTopState(TopBoardState::GAMEOVER);
    float dance = LetRivalWin();
    // Zero means there is no celebration, and the level ends within this call. Otherwise
    // CompleteGame waits, and its own flag covers an end that comes in between.
    if (dance <= 0) return CompleteGame(false, true);
    After(dance, [this] { CompleteGame(false, true); });
}

// Answers how many seconds the celebration takes, or 0 if there is none. The flag is exchanged
// last in the condition, so it is set only when the rival has really reached its exit, and a
// second call answers 0.
float InGameView::LetRivalWin() {
    if (!_board || !_board->Walkers.RivalExitReached || std::exchange(_hasRivalWon, true)) return 0;
    if (InGameMenu) InGameMenu->SetPauseButtonInteractable(false);
    _board->SetTopState(TopBoardState::GAMEOVER);
    _board->Walkers.FinishRival();
    return GameConst::HARE_CELEB_TIME_SECONDS;
}

// The time of a path without end is over.
void InGameView::onTick() {
    auto& machine = GameManager->ActionFSM;
    if (!machine || _hasEnded || _gameWon || IsQuitting) return;
    if (!ServiceManager::SocialEventsManager().IsEndOfContentTimeOver()) return;
    // Set before the steps are chained, so later ticks return early and the transition is queued
    // once. It also keeps onOutOfMoves from opening its menu in the meantime.
    IsQuitting = true;
    machine->Chain(std::make_shared<ActionTransitionIntro>(TransitionType::LEAVES));
    machine->Chain(std::make_shared<ActionFunction>([self = Ref<InGameView>(this)] {
        if (self) self->CompleteGame(false, false);
    }));
    machine->PushChain();
}

// ---------------------------------------------------------------------- The result

void InGameView::CompleteGame(bool gameWon, bool showPost) {
    // The first result counts. The flag is set here or by QuitLevel, and whoever comes later, such
    // as a delayed call or a chained step, changes nothing.
    if (!MyInGameModel || std::exchange(_hasEnded, true)) return;
    CloseSmallMenus();
    SwapSwitch::Set(false);
    // Time may run out while the player thinks about more moves or a booster.
    MenuManager->PopNow(GameConst::Menu_OutOfMovesMenu);
    MenuManager->PopNow(GameConst::Menu_PowerupPurchaseMenu);
    auto& level = *MyInGameModel;
    // A marked win outweighs the argument. If the goals are met after onTick has chained its
    // steps, its call with false still gives a win.
    auto result = gameWon || _gameWon ? RoundResultType::win : RoundResultType::lose;
    IPlayTestMetrics::Get().LevelCompleted(level, result == RoundResultType::win);
    ServiceManager::LevelFlow().OnGameFinished(
        result, level.MyScoreModel->Score(), level.MyMovesModel->GetMovesLeftBeforeFanfare(),
        level.MyBoardModel->PathStepsRemaining(), showPost, level.ResourceTrackers);
}

void InGameView::OnOutOfShuffles() {
    // Looks the view up when it runs and does nothing if there is none by then.
    auto lose = [] {
        if (auto* level = InGameView::instance()) level->CompleteGame(false, true);
    };
    // Another message must not take its place, since nobody else would end the level.
    MenuManager->ShowWarningNM(Localizer::Key("out_of_shuffles_title"), Localizer::Key("out_of_shuffles"),
                               MenuStack::Buttons::Okay, lose, {});
}

// Giving up a level whose goals are already met still counts as a win. Otherwise the quit is
// reported without CompleteGame, and setting _hasEnded keeps any waiting call from adding a
// result.
void InGameView::QuitLevel() {
    bool hasWon = _gameWon || (MyInGameModel && MyInGameModel->IsWon());
    if (!hasWon) {
        if (!std::exchange(_hasEnded, true)) ServiceManager::LevelFlow().OnQuit();
        return;
    }
    // The board may still be settling.
    if (!_gameWon) MyInGameModel->CountWhatIsLeft();
    logGameOverBeforeFanfare();
    // The feast comes out from behind the leaves that were to hide the way back.
    if (GameManager->ActionFSM) GameManager->ActionFSM->Chain(std::make_shared<ActionTransitionOutro>(false));
    CompleteGame(true, true);
}

// ---------------------------------------------------------------------- A path without end

// They float above the board, which slides away, and belong to the animal, which stays.
static void ShowWhatAnimalHolds(bool show) {
    auto* animal = AnimalHiRes::OnBoard();
    if (auto moves = animal ? animal->BoardAnimation() : nullptr) moves->ShowHeld(show);
}

// The pivot moves 20 units onward while the old board leaves, then jumps to -20 and moves to 0 for
// the new one, so the two halves look like one motion in the same direction.
static constexpr float boardWidth = 20, slideSeconds = 0.8f;

// Leaves a finished board and moves on to the next. The background and the pivot start separately,
// and ShowNextBoard runs when the pivot arrives, or at once if there is no pivot.
void InGameView::onInfinitePathTrophyReached() {
    constexpr float untilItSlides = 0.65f;
    if (!_board) return;
    _board->SetTopState(TopBoardState::GAMEOVER);
    // Whoever tries a level out has no event with more boards, and looks at this one.
    if (GameManager->IsTestBoard) return CompleteGame(false, false);
    if (auto land = InGameMenu ? InGameMenu->Object().FindBelow<InfinityBackground>() : nullptr) land->Shift();
    auto pivot = engine::FindObject(GameConst::UO_BoardCameraMove);
    if (!pivot) return ShowNextBoard();
    // Waits as long as the slide does, so the held things vanish as the board starts to move.
    // InitInfinitePathBoard shows them again when its own slide ends.
    After(untilItSlides, [] { ShowWhatAnimalHolds(false); });
    engine::MoveLocalX(pivot, pivot->LocalPosition().x + boardWidth, slideSeconds)
        .Delay(untilItSlides)
        .Then(this, [this] { ShowNextBoard(); });
}

void InGameView::ShowNextBoard() {
    // The next board is read before the old one is taken down, so if there is none the level ends
    // with the old board still in place.
    auto name = ServiceManager::SocialEventsManager().EndOfContentLevel();
    auto next = name.empty() ? nullptr : InGameRoot::Read(ResourceLevel(name));
    // The event is over, or was none, or names a board that nobody could walk over.
    if (!next || !next->InfinitePath) return CompleteGame(false, false);
    _boardView->OnCleanUpBoard();
    engine::Destroy(_boardObj);
    InitInfinitePathBoard(next->BoardModel);
}

void InGameView::InitInfinitePathBoard(std::shared_ptr<BoardModel> board) {
    if (auto pivot = engine::FindObject(GameConst::UO_BoardCameraMove)) {
        auto place = pivot->LocalPosition();
        pivot->SetLocalPosition({-boardWidth, place.y, place.z});
        engine::MoveLocalX(pivot, 0, slideSeconds).With(Ease::OutCubic).Then(this, [] { ShowWhatAnimalHolds(true); });
    }
    // Without a tracker the level has no count of boards to carry on, and nothing is built.
    if (!MyInGameModel || !MyInGameModel->MyInfinitePathTracker) return;
    MyInGameModel->MyInfinitePathTracker->BoardsCleared++;
    // The model outlives its boards: it takes over the new one here, and only then are the board's
    // objects made, positioned and filled. ShowNextBoard has destroyed the old ones, so the view
    // can't be used before MakeBoard.
    MyInGameModel->InitFromNewBoard(std::move(board));
    MakeBoard();
    PositionBoard(false, false);
    _boardView->PopulateBoard();
    _boardView->CompanionPath.AnimateCheckeredFlag();
    _board->Areas.StartNewInfinitePathBoard();
    PlayByItself();
    if (!InGameMenu) return;
    InGameMenu->Register();
    CGUtil::SetActive(InGameMenu->TurtleTracksUILandscape, false);
    if (InGameMenu->PathTrack) InGameMenu->PathTrack->Send("AddRivalFriendsMarkersOnBoard");
}
