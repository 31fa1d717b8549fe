/*
 * Moves simulated fingers over the board, from whole drags down to single touch phases, and checks
 * which swap or use of a booster comes of them. FingerTest gets from the launch to a board that
 * awaits a move in its constructor; TouchTest adds a listener that collects the swaps. A swap that
 * can't be made yet waits in the controller's CachedMove. Some tests therefore forbid swapping and
 * read there which neighbour was chosen, with the board left as it was.
 */
#include "app/config/config_sections.h"
#include "app/config/game_config.h"
#include "app/player/player_state.h"
#include "app/store/inventory_boosters.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/model/board_config.h"
#include "board/model/game_resource_manager.h"
#include "board/powers/boosters/booster_controller.h"
#include "board/powers/boosters/swap_controller.h"
#include "board/rules/hints/hints.h"
#include "board/view/board_view.h"
#include "core/util/board_cameras.h"
#include "engine/input/input.h"
#include "engine/render/camera.h"
#include "services/input_controller.h"
#include "services/service_manager.h"
#include "services/social/chat_service.h"
#include "tests/support/game_test.h"

using engine::TouchPhase;

namespace {

// A person plays the first level with a finger.
class FingerTest : public GameTest {
protected:
    FingerTest() {
        Launch(0, true);
        // EXPECT and not ASSERT, since gtest's fatal assertions return from the function and so
        // don't compile in a constructor.
        EXPECT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
        EnterWorld();
        engine::RunSeconds(1);
        PlayNextLevel();
        EXPECT_TRUE(engine::RunUntil([] { return IsAwaitingMove(); }, 30));
    }
    static BoardModel& Board() { return *BoardUtil::BoardModel(); }
    // No board counts as not waiting, so this can be polled while the level still loads.
    static bool IsAwaitingMove() {
        auto* board = BoardUtil::BoardModel();
        return board && board->TopState() == BoardModel::TopBoardState::PLAYABLE &&
               board->MyState() == BoardModel::BoardState::AWAITING_MOVE;
    }
    static int MovesLeft() { return BoardUtil::InGameModel()->MyMovesModel->MovesLeft(); }

    // In pixels from the lower left.
    static std::string PlaceOf(Vector2Int cell) {
        auto tile = engine::FindComponent<BoardView>()->GetTile(cell.x, cell.y, true);
        Vector3 place = BoardCameras::Board()->WorldToScreen(tile->Object().Position());
        return std::to_string(int(place.x)) + " " + std::to_string(int(place.y));
    }
    static void Drag(Vector2Int from, Vector2Int to) {
        engine::Input->Play("drag " + PlaceOf(from) + " " + PlaceOf(to) + " 0.2");
        engine::RunSeconds(0.3f);
    }
};

TEST_F(FingerTest, ADragSwapsNeighboursAndNothingElse) {
    // A hint is a swap that makes a match, so dragging along it must cost exactly one move.
    auto hints = Board().Hints.FindAllActiveHints();
    ASSERT_FALSE(hints.empty());
    Vector2Int from(hints[0]->SourceX, hints[0]->SourceY), to(hints[0]->DestinationX, hints[0]->DestinationY);
    int moves = MovesLeft();

    // Over a corner the finger goes on until it reaches a neighbour; back at its own cell it has done nothing.
    Drag(from, from);
    // Stays 0 until a first swap has been made.
    EXPECT_EQ(SwapController::LastSwap(), 0);
    EXPECT_EQ(MovesLeft(), moves);

    Drag(from, to);
    EXPECT_GT(SwapController::LastSwap(), 0);
    EXPECT_EQ(MovesLeft(), moves - 1);

    // One that comes too early is dropped when the board takes long.
    auto controller = engine::FindComponent<SwapController>();
    controller->CacheSwap(0, 0, 1, 0);
    // The board must still be busy with the swap before. Otherwise the cached one could be played
    // at once, and the unchanged count of moves would prove nothing about dropping it.
    ASSERT_FALSE(IsAwaitingMove());
    ASSERT_TRUE(engine::RunUntil([] { return IsAwaitingMove(); }, 30));
    EXPECT_EQ(MovesLeft(), moves - 1);
}

// The player hears of it, and the level is lost when that is read.
TEST_F(FingerTest, ABoardThatNoShuffleSavesEndsTheLevel) {
    auto& config = BoardConfig::instance();
    Board().SetTopState(BoardModel::TopBoardState::GAMEOVER);
    Board().ShuffleBoardEvent.Invoke(nullptr);
    // The popup follows the sum of these four times. It is looked for 0.1 seconds before that
    // moment and again 0.2 seconds after it.
    float shakes = config.ShuffleAnimationSequenceDelay + config.ShuffleAnticipationDuration +
                   config.ShuffleAnimationDuration + config.BlockHighlightPulseDuration;
    engine::RunSeconds(shakes - 0.1f);
    EXPECT_FALSE(IsOpen(GameConst::Menu_WarningPopupNM));
    engine::RunSeconds(0.3f);
    // An empty name means that no result has been recorded, so the open popup alone doesn't end
    // the level.
    EXPECT_EQ(GameManager->PostGameInfo.levelName, "");
    Press(GameConst::Menu_WarningPopupNM, "Accept");
    ASSERT_TRUE(engine::RunUntil([] { return !GameManager->PostGameInfo.levelName.empty(); }, 5));
    EXPECT_FALSE(GameManager->PostGameInfo.wonGame);
}

// What the fingers do is set frame by frame.
class TouchTest : public FingerTest, public engine::Owner {
protected:
    TouchTest() {
        // The constructor of FingerTest has run by now, so the level and its controller are there.
        controller = engine::FindComponent<SwapController>();
        auto hear = [this](int x1, int y1, int x2, int y2) { swaps.push_back({{x1, y1}, {x2, y2}}); };
        // Valid and invalid swaps go into one list: an attempt counts whether or not it makes a
        // match.
        Board().SwapEvent.Register(this, hear);
        Board().InvalidSwapEvent.Register(this, hear);
    }
    // Gives a report a frame of its own, so that the phases of a finger are seen one after the
    // other.
    static void Touch(TouchPhase phase, Vector2 pixel, int finger = 0) {
        engine::Input->ReportTouch(finger, phase, pixel);
        engine::RunFrames(1);
    }

    // A whole number is the middle of a cell.
    static Vector2 PlaceOf(Vector2 cell) {
        // Hides the function of the same name in FingerTest, so {4, 4} is taken as a Vector2 here.
        // Fractions are allowed: 4.3 lies right of the middle of cell 4, whose edge is at 4.5.
        Vector3 place = BoardCameras::Board()->WorldToScreen(BoardView::BoardTransform({cell.x, cell.y, 0}));
        return {std::round(place.x), std::round(place.y)};
    }
    static void GoDown(Vector2 cell, int finger = 0) { Touch(TouchPhase::Began, PlaceOf(cell), finger); }
    static void Go(Vector2 cell, int finger = 0) { Touch(TouchPhase::Moved, PlaceOf(cell), finger); }
    static void GoUp(Vector2 cell, int finger = 0) { Touch(TouchPhase::Ended, PlaceOf(cell), finger); }

    using Swap = std::pair<Vector2Int, Vector2Int>;
    Ref<SwapController> controller;
    std::vector<Swap> swaps;
};

// Ways are in pixels of a screen of 1280 x 720.
TEST_F(TouchTest, TheWayOfTheFingerDecidesInTheClassicDrag) {
    GameConfig::instance().Mode->NewSwipingLogic = false;
    // The pairs fit a way measured in shares of the screen's width and height. Sideways 38 / 1280
    // = 0.0297 is too short and 39 / 1280 = 0.0305 is enough; downwards it is 21 / 720 = 0.0292
    // and 22 / 720 = 0.0306. In the last row 32 / 1280 and 18 / 720 are both 0.025, and such a tie
    // goes up, although there are more pixels sideways.
    struct {
        Vector2 tooShort, way;
        Vector2Int to;
    } drags[] = {{{38, 0}, {39, 0}, {5, 4}},
                 {{-30, 13}, {-31, 13}, {3, 4}},
                 {{0, -21}, {0, -22}, {4, 3}},
                 {{24, 13.5f}, {32, 18}, {4, 5}}};
    Vector2 start = PlaceOf({4, 4});
    for (auto& [tooShort, way, to] : drags) {
        GoDown({4, 4});
        Touch(TouchPhase::Moved, start + tooShort);
        EXPECT_EQ(controller->CachedMove.timeStamp, 0) << "too short a way";
        // From here on a swap goes into the cache instead of onto the board, where it would change
        // the cells for the next drag.
        SwapController::SetCanSwap(false);
        Touch(TouchPhase::Moved, start + way);
        EXPECT_EQ(controller->CachedMove.End, to) << way.x << " " << way.y;
        // Emptied before swapping is allowed again, or the kept move could still be played.
        controller->CachedMove = {};
        SwapController::SetCanSwap(true);
        GoUp({4, 4});
    }
    EXPECT_TRUE(swaps.empty());
}

TEST_F(TouchTest, TheCellBelowTheFingerDecidesInTheTrackingDrag) {
    GameConfig::instance().Mode->NewSwipingLogic = true;
    GoDown({4, 4});
    GoUp({4.3f, 4});
    EXPECT_TRUE(swaps.empty()) << "it ended in its own cell";

    GoDown({4, 4});
    // A diagonal cell is no neighbour, but the drag isn't over: the same finger moves on to {4,
    // 5}, and the swap starts from the cell where it went down.
    Go({5, 5});
    EXPECT_TRUE(swaps.empty()) << "over a corner";
    Go({4, 5});
    EXPECT_EQ(swaps, std::vector<Swap>({{{4, 4}, {4, 5}}}));
}

// Even if both cells hold what a double tap fires.
TEST_F(TouchTest, ATapBetweenTwoCellsMovesNothing) {
    Board().ForAllActiveTiles(
        [](TileModel& tile) { tile.ReplaceBlock(TileModel::SWAP_LAYER, NewBlock("any_bomb_breaker"), 0); });
    engine::RunSeconds(1);
    // The edges run from 1.5 to 6.5, six between columns in row 4 and six between rows in column
    // 4, which makes twelve taps.
    for (float edge = 1.5f; edge < 7; edge++)
        for (Vector2 place : {Vector2(edge, 4), Vector2(4, edge)}) {
            GoDown(place);
            GoUp(place);
            engine::RunSeconds(0.5f);
        }
    EXPECT_EQ(SwapController::LastSwap(), 0);
}

// On a slow phone no frame sees where it went.
TEST_F(TouchTest, AQuickSwipeCountsWhereverItEnds) {
    SwapController::SetCanSwap(false);
    // The larger part of the way gives the direction, and the swap goes one cell from the start.
    // From {4.3, 4.3} to {1.8, 4.8} is 2.5 to the left and 0.5 up, so the neighbour is {3, 4},
    // though the finger ends two cells away.
    struct {
        Vector2 from, to;
        Vector2Int neighbour;
    } swipes[] = {{{4, 4}, {5, 4}, {5, 4}}, {{4.3f, 4.3f}, {1.8f, 4.8f}, {3, 4}}, {{3.8f, 4}, {4.4f, 6.5f}, {4, 5}}};
    for (auto& [from, to, neighbour] : swipes) {
        GoDown(from);
        GoUp(to);
        EXPECT_EQ(controller->CachedMove.End, neighbour);
    }
}

TEST_F(TouchTest, AFingerThatRestsHoldsUpNoOther) {
    SwapController::SetCanSwap(false);
    // On the goals, on the landscape, beside the cells, on a piece.
    for (Vector2 place : {Vector2(40, 390), Vector2(40, 60), PlaceOf({-1, 4}), PlaceOf({1, 1})}) {
        SCOPED_TRACE(place.x);
        // All the places expect the same cell, so a move left over from the round before would
        // hide a failure.
        controller->CachedMove = {};
        Touch(TouchPhase::Began, place);
        GoDown({4, 4}, 1);
        // The resting finger trembles by three pixels, which must neither start a drag nor disturb
        // the second finger.
        Touch(TouchPhase::Moved, place + Vector2(3, 3));
        Go({4, 5}, 1);
        EXPECT_EQ(controller->CachedMove.End, Vector2Int(4, 5));
        GoUp({4, 5}, 1);
        // The device takes it away.
        Touch(TouchPhase::Cancelled, place + Vector2(100, 0));
        EXPECT_EQ(controller->CachedMove.End, Vector2Int(4, 5));
    }
}

TEST_F(TouchTest, WhatLiesOverTheBoardTakesTheTouches) {
    // Stands in for the chat window; the test holds on to it and opens or closes it while the game
    // asks.
    struct Chat : IChatService {
        bool IsOverBoard() const override { return isOpen; }
        bool isOpen = true;
    };
    auto chat = std::make_shared<Chat>();
    ServiceManager::SetChatService(chat);
    PlayerState::SetMaxLevelCompleted(30);
    InventoryManager::AddPowerups(BoosterType::BOMB, 1);
    int owned = InventoryManager::GetPowerups(BoosterType::BOMB);
    GoDown({4, 4});
    GoUp({4, 5});
    // It is closed at once.
    chat->isOpen = false;
    // The drag was made while the chat was open, and it must not be made up for after closing.
    engine::RunFrames(2);
    EXPECT_TRUE(swaps.empty());
    BoosterController::instance()->GetView(BoosterType::BOMB)->OnPressed();
    ASSERT_TRUE(BoosterController::instance()->CanUseBooster());
    // The open chat comes first because its tap leaves the bomb selected and owned. The second
    // tap, with the chat closed, then spends it.
    for (bool isOpen : {true, false}) {
        chat->isOpen = isOpen;
        GoDown({4, 4});
        GoUp({4, 4});
        EXPECT_EQ(InventoryManager::GetPowerups(BoosterType::BOMB), isOpen ? owned : owned - 1);
    }
}

TEST_F(TouchTest, ABoosterSwapsAnyTwoPiecesAndIsKeptWhenTheyAreAlike) {
    PlayerState::SetMaxLevelCompleted(30);
    InventoryManager::AddPowerups(BoosterType::SWAP_PIECE, 1);
    int owned = InventoryManager::GetPowerups(BoosterType::SWAP_PIECE);
    BoosterController::instance()->GetView(BoosterType::SWAP_PIECE)->OnPressed();
    ASSERT_TRUE(BoosterController::instance()->CanUseSwapBooster());
    auto* neighbour = Board().GetTile(4, 5);
    // Pieces that are alike come first: the booster is neither spent nor put away, so the second
    // round can use it without another press of the button.
    for (bool isAlike : {true, false}) {
        auto color = Board().GetTile(4, 4)->SwappableBlock()->Color;
        // The next colour in order, with the last one wrapping round to the first, so it is sure
        // to differ.
        neighbour->SwappableBlock()->ChangeColor(isAlike ? color : BlockColors((int(color) + 1) % BlockColorCount));
        GoDown({4, 4});
        Go({4, 5});
        GoUp({4, 5});
        EXPECT_EQ(InventoryManager::GetPowerups(BoosterType::SWAP_PIECE), isAlike ? owned : owned - 1);
    }
}

// The first one of a level, too.
TEST_F(TouchTest, AMoveThatComesALittleTooEarlyIsKept) {
    float kept = GameConfig::instance().Board->SwapCacheTime;
    for (bool isFirst : {false, true})
        for (float wait : {kept - 0.05f, kept + 0.05f}) {
            swaps.clear();
            // Before the first move the level is still loading; later on the board is busy with
            // falling pieces. Both ways of being unready have to keep a swap.
            if (isFirst)
                Board().SetTopState(BoardModel::TopBoardState::LOADING);
            else
                Board().SetMyState(BoardModel::BoardState::SHIFTING);
            controller->CacheSwap(0, 0, 1, 0);
            engine::RunSeconds(wait);
            EXPECT_TRUE(swaps.empty());
            Board().SetTopState(BoardModel::TopBoardState::PLAYABLE);
            Board().SetMyState(BoardModel::BoardState::AWAITING_MOVE);
            engine::RunFrames(2);
            EXPECT_EQ(swaps.size(), wait < kept ? 1u : 0u);
            // A swap that was made sets the board moving, and the next round has to start from
            // rest.
            ASSERT_TRUE(engine::RunUntil([] { return IsAwaitingMove(); }, 30));
        }

    // With a negative time no early swap could be kept, so the one below has to go straight to the
    // board.
    GameConfig::instance().Board->SwapCacheTime = -1;
    swaps.clear();
    GoDown({4, 4});
    Go({4, 5});
    EXPECT_EQ(swaps.size(), 1u) << "one that comes in time needn't be kept";
}
}
