/*
 * Takes a level through the states of its start, one after another. Enter does the work of a
 * state, and AdvanceState leads on to the next, called by that work, by a delayed call, or by
 * OnUpdate where a condition has to be awaited. The steps share little and look up the board, its
 * view and the boosters each time, as these may not exist. Gifts are the longest path: Place
 * creates them, EndGifts judges what they did, and OnUpdate waits if the board has to settle.
 */
#include "board/screens/level_start.h"
#include "app/game/game_manager.h"
#include "app/game/streak_events.h"
#include "app/store/player_rewards.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/model/game_resource_manager.h"
#include "board/powers/boosters/booster_controller.h"
#include "board/rules/companion/companion_and_rival.h"
#include "board/rules/pregame/pregame.h"
#include "board/screens/in_game_root.h"
#include "board/screens/in_game_view.h"
#include "board/view/board_background.h"
#include "board/view/board_mask_view.h"
#include "board/view/board_reveal_effect.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/shows/cloud_show.h"
#include "board/view/shows/companion_path.h"
#include "board/view/shows/level_tutorial.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "services/analytics.h"
#include "services/asset_manager.h"
#include "services/service_manager.h"
#include "ui/menu_manager.h"
#include "ui/steps/transition_steps.h"
#include "ui/tutorials.h"

using enum BoardStartupState;
using BoardState = BoardModel::BoardState;

// Templates call it by the name of its base class, whose one form it is.
static const Register<LevelStart> registered("BoardStartupManager");

static bool AwaitsMove() {
    auto* board = BoardUtil::BoardModel();
    return board && board->MyState() == BoardState::AWAITING_MOVE;
}

// A later part of the start, which ends with the board.
static void Later(float seconds, std::function<void()> call) {
    engine::After(BoardUtil::BoardRoot(), seconds, std::move(call));
}

// Whoever leaves a level in the meantime sees no more of its banner.
void LevelStart::OnDestroyed() { MenuManager->PopMenu(GameConst::Menu_GoalsBanner); }

void LevelStart::Enter(BoardStartupState state) {
    switch (state) {
    case LOAD_AND_POPULATE: return LoadAndPopulate();
    case PREVIEW_BOARD: return PreviewBoard();
    case GOALS_BANNER: return OpenGoalsBanner();
    case PRE_TUTORIAL: return ShowClouds();
    case WAIT_SETTLE:
        // Only sets the board going. OnUpdate leaves this state once the board awaits a move.
        if (auto* board = BoardUtil::BoardModel()) board->StartBoard();
        return;
    case PRE_GAME_GIFTS: return PlacePregameItems();
    case WIN_STREAK_EVENT: return PlaceStreakItems();
    case SHOW_TUTORIAL: return ShowTutorial();
    case POST_TUTORIAL: return ShowPaths();
    case PLAY_BOARD: return PlayBoard();
    // WAIT_DEPENDENCIES and FINISH_LOADING end up here: they have no work on entry, and OnUpdate
    // watches for their end.
    default: return;
    }
}

// All of these must be there before the first step. LoadAndPopulate uses the level selection
// without testing it.
static bool CanLoad() {
    auto* pieces = GameResourceManager::instance();
    return InGameRoot::instance() && Tutorials::instance() && pieces && pieces->IsReady() &&
           InGameRoot::CurrentLevelSelection();
}
static bool IsLoaded() {
    auto* view = BoardScene::BoardView();
    auto boosters = BoosterController::instance();
    auto mask = BoardScene::Frame().Mask;
    // A mask that is still on its way holds the start back, but a board without a mask doesn't
    // wait for one.
    if (mask && mask->IsComing()) return false;
    return view && view->IsPopulated() && boosters && boosters->IsReady && !ServiceManager::AssetManager().IsBusy();
}

// The state is read again for each test, so one frame may pass through more than one state.
void LevelStart::OnUpdate() {
    if (GetState() == WAIT_DEPENDENCIES && CanLoad()) AdvanceState();
    if (GetState() == FINISH_LOADING && IsLoaded()) {
        // Reported just before the state is left, so the end of loading is told once for each
        // start.
        if (auto* level = BoardUtil::GetLevelDef()) ServiceManager::Analytics().AppItemLoadEnd(level->LevelNumber);
        AdvanceState();
    }
    if (GetState() == WAIT_SETTLE && AwaitsMove()) AdvanceState();
    if (_settles && AwaitsMove()) {
        // Cleared before the advance, so one round of gifts leads on only once.
        _settles = false;
        AdvanceState();
    }
}

// ---------------------------------------------------------------------- The board appears

void LevelStart::LoadAndPopulate() {
    if (auto root = InGameRoot::instance()) root->InitFromLevelName(*InGameRoot::CurrentLevelSelection());
}

void LevelStart::PreviewBoard() {
    auto* board = BoardUtil::BoardModel();
    if (auto tutorials = Tutorials::instance()) tutorials->MyBoardModel = board;
    if (auto boosters = BoosterController::instance()) {
        // The boosters get their board before they register for events.
        boosters->Board = board;
        boosters->RegisterForEvents();
    }
    auto* view = BoardScene::BoardView();
    // In a replay the clouds are left alone here, and ShowClouds doesn't highlight them either.
    if (view && !GameManager->IsReplay) view->CloudShow.HideActiveClouds();
    if (auto* background = BoardScene::BoardBackground()) background->FadeIn(false);
    auto root = InGameRoot::instance();
    if (auto stage = root ? root->GetInGameView() : nullptr) {
        GameManager->PushState(std::make_shared<ActionTransitionOutro>());
        BoardRevealEffect::DoReveal();
        stage->BoardPreview();
    }
}

void LevelStart::OpenGoalsBanner() {
    Later(1, [] {
        // The banner goes on when it goes away.
        if (!MenuManager->PushMenu(GameConst::Menu_GoalsBanner, true)) AdvanceState();
    });
}

void LevelStart::ShowClouds() {
    auto* view = BoardScene::BoardView();
    if (!view) return;
    // The view goes on when the clouds have been shown.
    if (GameManager->IsReplay || view->CloudShow.HighlightClouds(true) <= 0) AdvanceState();
    GlobalEvent->BoardStart.Invoke();
    // A path without end gets this event later, from ShowPaths, so each kind of level hears it at
    // one point of the start.
    if (!BoardUtil::IsInfinitePath()) GlobalEvent->LevelIntroReady.Invoke();
}

// ---------------------------------------------------------------------- Gifts

// Cells that pieces could fall into.
static int CountGaps(const BoardModel& board) {
    int gaps = 0;
    board.ForAllActiveTiles([&](const TileModel& tile) {
        gaps += !tile.SwappableBlock() && tile.CanHoldSwappableBlock() && !tile.IsBlocked();
    });
    return gaps;
}

// Places the items chosen before the level. If the level has a tutorial, the tiles it lights are
// listed anew before Place creates the pregame actions, and cells without a tile are skipped.
void LevelStart::PlacePregameItems() {
    constexpr float untilTheyLand = 0.65f;
    auto* board = BoardUtil::BoardModel();
    auto* level = BoardUtil::GetLevelDef();
    auto tutorials = Tutorials::instance();
    if (board && level && tutorials && !level->Tutorial.empty()) {
        board->Pregame.LightBoxedTiles.clear();
        for (auto cell : tutorials->LightCellsOf(level->Tutorial))
            if (auto* tile = board->GetTile(cell)) board->Pregame.LightBoxedTiles.push_back(tile);
    }
    if (auto boosters = BoosterController::instance()) boosters->DisableBoosters();
    Place(Gift::Chosen, untilTheyLand);
}

// At most one event gives its items: the win streak is asked first, and the other only if that has
// none. If both are empty the start goes on at once.
void LevelStart::PlaceStreakItems() {
    constexpr float untilWinsLand = 2.75f, untilSteadyOnesLand = 2.6f;
    if (auto boosters = BoosterController::instance()) boosters->DisableBoosters();
    auto bonuses = [](const Ref<IStreakEvent>& event) {
        return event ? event->GetInLevelBonuses() : std::vector<std::shared_ptr<RedeemableItem>>();
    };
    if (auto won = bonuses(StreakEvents->WinStreak); !won.empty()) {
        PlayerState::AddGameBonus(won, "WinStreakPregameItems", false);
        // Place takes its items from the PregameInventory and not from this list, so the bonus is
        // added before it is called.
        return Place(Gift::Won, untilWinsLand);
    }
    if (auto won = bonuses(StreakEvents->SlowAndSteady); !won.empty()) {
        PlayerState::AddGameBonus(won, "SlowAndSteadyPregameItems", false);
        return Place(Gift::Won, untilSteadyOnesLand);
    }
    AdvanceState();
}

// Creates the gifts and plans two later calls. With a delay of 0.65 seconds the inventory is
// cleared at 0.65, and EndGifts runs at 1.65, a second after they land.
void LevelStart::Place(Gift gift, float delay) {
    auto* board = BoardUtil::BoardModel();
    auto& items = GameManager->PregameInventory;
    if (!board || items.empty()) return Later(0, [] { AdvanceState(); });
    // Counted before the gifts are created, to compare with the count afterwards.
    int gaps = CountGaps(*board);
    auto placed = board->Pregame.CreatePregameActions(items, delay);
    Later(delay, [] { GameManager->PregameInventory.clear(); });
    // The second count is taken now, as the lambda is made, and not when it runs. With 3 gaps
    // before and 5 after, haveLeftGaps is true and EndGifts lets the board settle.
    Later(delay + 1, [this, haveLeftGaps = CountGaps(*board) > gaps] { EndGifts(haveLeftGaps); });
    auto& event = gift == Gift::Chosen ? board->PregamePassiveEvent : board->WinStreakBonusEvent;
    event.Invoke(placed, 0, 0);
}

// Goes straight on if the gifts left no new gaps, nothing waits to explode and there is no match.
// Otherwise the board has to settle first.
void LevelStart::EndGifts(bool haveLeftGaps) {
    auto* board = BoardUtil::BoardModel();
    // A chest that was hit opens in the next pass, and a freed piece may complete a match. Neither waits for a move.
    if (!board || (!haveLeftGaps && board->ExplodeQueue.empty() && !board->MatchExists())) return AdvanceState();
    // Hands over to OnUpdate, which advances when the board awaits a move.
    _settles = true;
    board->StartSwapBalance();
}

// ---------------------------------------------------------------------- Play begins

void LevelStart::ShowTutorial() {
    GlobalEvent->BoardTutorialState.Invoke();
    if (auto* view = BoardScene::BoardView()) view->LevelTutorial.StartTutorial();
}

// A path without end shows no highlights and goes on at once, as does a level without a companion.
// With a companion the highlights are started, and this method doesn't advance.
void LevelStart::ShowPaths() {
    auto* view = BoardScene::BoardView();
    auto* board = BoardUtil::BoardModel();
    if (!view || !board) return;
    if (BoardUtil::IsInfinitePath()) {
        GlobalEvent->LevelIntroReady.Invoke();
        AdvanceState();
    } else if (board->Walkers.CompanionModeActive) {
        view->CompanionPath.DoShoeAndPathHighlights();
    } else {
        AdvanceState();
    }
}

void LevelStart::PlayBoard() {
    if (auto boosters = BoosterController::instance()) boosters->SetAllBoardReady(true);
    auto* board = BoardUtil::BoardModel();
    if (!board) return;
    // Set before the search for a move, so that a shuffle happens on a board that is in play.
    board->SetTopState(BoardModel::TopBoardState::PLAYABLE);
    // The board has waited for a move since before it could be played, so it hasn't looked for one yet.
    if (AwaitsMove() && !board->HasValidMove()) board->Shuffle();
    // Comes last, so listeners find the board playable and a needed shuffle already asked for.
    GlobalEvent->BoardPlayable.Invoke();
}
