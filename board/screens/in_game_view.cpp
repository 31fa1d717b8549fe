/*
 * Builds what the player sees of a level and links it to the session. InitFromInGameModel makes
 * the board, then the menu, fills the board and only then listens to the level. From there events
 * drive it: cascades, shuffles and changed goals are passed to the menu, and other events go to
 * the handlers for areas and for the end of the level. Listeners come in two groups, one for the
 * session and one for the present board, so that a board can be replaced while the session goes
 * on.
 */
#include "board/screens/in_game_view.h"
#include "board/level/board_util.h"
#include "board/level/level_player.h"
#include "board/model/game_resource_manager.h"
#include "board/screens/in_game_menu_controller.h"
#include "board/view/block_view.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/shows/hints_and_shuffles.h"
#include "core/constants/board_words.h"
#include "core/events/global_event.h"
#include "core/log/assert.h"
#include "engine/render/draw_ahead.h"
#include "engine/render/renderer.h"
#include "engine/ui/controls.h"
#include "services/sound_manager.h"
#include "ui/tutorials.h"
#include <set>

static const Register<InGameView> registered("InGameView");

// Searches anew at each call and also finds a view that is hidden.
InGameView* InGameView::instance() { return engine::FindComponent<InGameView>(Hidden::Include).Get(); }
void InGameView::Describe(Fields& fields) { ENGINE_FIELDS(InGameUIPrefab); }

// ---------------------------------------------------------------------- Set-up

void InGameView::InitFromInGameModel(InGameModel& level) {
    // Both directions are linked, and BoardUtil is told of the session, before anything is built
    // from it.
    MyInGameModel = level;
    level.View = *this;
    BoardUtil::SetInGameModel(level);
    calculateFocalPosition();
    MakeBoard();
    MakeMenu();
    PositionBoard(false, false);
    _boardView->OnCleanUpBoard();
    _boardView->PopulateBoard();
    // The first position belongs to the last area, so a board with several areas starts out there.
    // With a single area the list is empty and the board stays where PositionBoard put it.
    if (!_focalPos.empty()) _boardObj->SetPosition(_focalPos.front());
    // Listening starts after board and menu are complete, so the handlers don't run on a
    // half-built view.
    RegisterForLevel(true);
    SoundManager::PlayBoardMusic();
    PlayByItself();
}

void InGameView::PlayByItself() {
    // Without self-play _player stays empty and the moves are left to the player.
    if (!*LevelPlayer::PlaysAll) return;
    _player = std::make_unique<LevelPlayer>(*MyInGameModel, LevelPlayer::Style::HINT);
    _player->PauseBeforeMove = 0.5f;
}

// The plain pieces and the special ones, with their bursts, what stands on the board, and the banners that fall over it.
static std::vector<std::shared_ptr<engine::Asset>> WhatMayComeUp(const BoardModel& board) {
    // A set, so that a name is looked up once however many pieces share it: ten blue pieces give
    // one template. The special pieces and the six colours are listed outright because they may
    // appear during play without standing on the board at the start.
    std::set<std::string, std::less<>> names{"any_row_breaker", "any_column_breaker", "any_bomb_breaker", "any_rocket",
                                             "rainbow"};
    for (auto color : {"blue", "red", "green", "orange", "purple", "yellow"}) names.insert(color);
    // Looks through all layers of a tile, since pieces can lie above one another.
    board.ForAllTiles([&](TileModel& tile) {
        for (int layer = 0; layer < TileModel::LAYERS; layer++)
            if (auto* block = tile.GetBlockFromLayer(layer)) names.insert(GameResourceManager::ViewName(*block));
    });
    std::vector<std::shared_ptr<engine::Asset>> assets;
    for (auto* path : {"Effects/BreakPiece", "Menus/GoalsBanner", "Menus/GoalsCompleteBanner"})
        assets.push_back(engine::Resources->Load<Template>(path));
    // The bird that comes out of a birdhouse.
    if (names.contains(GameConst::MAGIC_HAT))
        assets.push_back(engine::Resources->Load<Template>("Board/Markers/magic_hat_goal"));
    if (auto* manager = GameResourceManager::instance())
        for (auto& name : names)
            if (auto from = manager->BlockTemplate(name)) assets.push_back(from);
    return assets;
}

void InGameView::MakeBoard() {
    // Has to run while _board and _boardView still point to the former board; later it would
    // unregister from the new one and leave the old listeners in place. On the first call there is
    // no board and it does nothing.
    RegisterForBoard(false);
    _board = MyInGameModel->MyBoardModel.get();
    _boardObj = SceneObject::Make("Board", BoardUtil::BoardRoot());
    BoardScene::SetGameBoard(_boardObj);
    _boardView = _boardObj->Add<BoardView>();
    _boardView->InitFromBoardModel(*_board);
    _boardView->SetupTiles();
    // Waits until _boardView is set, because the event for running out of shuffles belongs to the
    // view's ShuffleShow and would otherwise be skipped.
    RegisterForBoard(true);
    // The result is kept in a member, so it lasts beyond this method.
    _drawn = engine::DrawAhead(WhatMayComeUp(*_board));
    auto size = _boardView->GetMaxBoardDimensions();
    _boardView->CreateExternalBorders(size.x, size.y);
    _boardView->SetBoardTintForMode();
}

void InGameView::MakeMenu() {
    InGameUI = engine::Instantiate(InGameUIPrefab, BoardUtil::BoardRoot());
    Assert::That(bool(InGameUI), "could not create ui");
    InGameMenu = InGameUI ? InGameUI->Find<InGameMenuController>() : nullptr;
    // Without a menu the board still works: the handlers below test InGameMenu before they use it.
    if (!InGameMenu) return;
    auto& level = *MyInGameModel;
    InGameMenu->InitScore(level.MyScoreModel.get());
    InGameMenu->InitMoves(*level.MyMovesModel);
    InGameMenu->InitPhases(level.TotalFocalPoints);
    InGameMenu->InitResources(level.ResourceTrackers);
    InGameMenu->InitGoals(level.GoalTrackers);
    InGameMenu->InitPanel();
}

// ---------------------------------------------------------------------- What it hears of

void InGameView::RegisterForLevel(bool on) {
    auto* level = MyInGameModel.Get();
    if (!level) return;
    // One list serves for both registering and unregistering, so the two can't drift apart. A new
    // event of the level needs just one line below.
    auto listen = [&](auto& event, auto handler) {
        if (on)
            event.Register(this, handler);
        else
            event.UnRegister(this, handler);
    };
    listen(level->GoalsChangedEvent, &InGameView::OnGoalsChanged);
    listen(level->GoToFocalPointEvent, &InGameView::OnShiftToFocalPoint);
    listen(level->MyMovesModel->OutOfMovesEvent, &InGameView::onOutOfMoves);
    // A rival who finishes first ends the level in the same way as declining more moves.
    listen(level->RivalFinishedEvent, &InGameView::onCloseOutOfMoves);
    listen(level->ForceCoachingEvent, &InGameView::OnForceCoaching);
    listen(level->WonEvent, &InGameView::RecordWin);
    listen(level->GoalCompletedEvent, &InGameView::handleGoalsComplete);
    listen(level->InfinitePathGoalCompletedEvent, &InGameView::onInfinitePathTrophyReached);
    listen(GlobalEvent->Tick, &InGameView::onTick);
}

// Works on whatever _board and _boardView point to at the moment, so the caller has to mind when
// it changes them. Events registered here must also be unregistered in the other branch.
void InGameView::RegisterForBoard(bool on) {
    if (!_board) return;
    if (on) {
        _board->ShuffleBoardEvent.Register(this, &InGameView::OnShuffleBoard);
        _board->CascadeFinishedEvent.RegisterOnce(this, &InGameView::OnCascadeFinished);
        if (_boardView) _boardView->ShuffleShow.OutOfShufflesEvent.Register(this, &InGameView::OnOutOfShuffles);
    } else {
        _board->ShuffleBoardEvent.UnRegister(this, &InGameView::OnShuffleBoard);
        _board->CascadeFinishedEvent.UnRegister(this, &InGameView::OnCascadeFinished);
        if (_boardView) _boardView->ShuffleShow.OutOfShufflesEvent.UnRegister(this, &InGameView::OnOutOfShuffles);
    }
}

// Who leaves the level plays no more.
void InGameView::OnDisabled() { _player = nullptr; }

void InGameView::OnDestroyed() {
    RegisterForBoard(false);
    RegisterForLevel(false);
}

// Without cells no order of the pieces leaves a move: see OnOutOfShuffles.
void InGameView::OnShuffleBoard(const BoardModel::Tiles* tiles) {
    if (tiles && InGameMenu) InGameMenu->AnimateShufflePopup();
}

void InGameView::OnCascadeFinished(int cascades) {
    if (InGameMenu) InGameMenu->AnimateWordPopup(cascades);
}

void InGameView::OnGoalsChanged() {
    // The same call that filled the goals during set-up is used again, with the present trackers.
    if (InGameMenu && MyInGameModel) InGameMenu->InitGoals(MyInGameModel->GoalTrackers);
}

void InGameView::OnForceCoaching() {
    if (auto tutorials = Tutorials::instance()) tutorials->PlayTutorial("ForceTutSeq", false, true);
}

namespace {
// Stands in scenes whose level plays itself. With a seed it plays the same each time.
class SelfPlay : public Component {
    void Describe(Fields& fields) override { ENGINE_FIELDS(Seed); }
    void OnCreated() override {
        *LevelPlayer::PlaysAll = true;
        // Zero means no seed: the level still plays itself, but the generators are left as they
        // are.
        if (!Seed) return;
        // Both generators are seeded, as a run repeats only if each of them does. The cast accepts
        // negative seeds too: -1 becomes 18446744073709551615.
        engine::Random->Seed(std::uint64_t(Seed));
        engine::Chance->Seed(std::uint64_t(Seed));
    }
    int Seed = 0;
};
const Register<SelfPlay> selfPlay("SelfPlay");
}
