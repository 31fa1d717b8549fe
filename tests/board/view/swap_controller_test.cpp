#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/rules/hints/hints.h"
#include "board/view/board_view.h"
#include "board/view/swap_controller.h"
#include "engine/input/input.h"
#include "engine/render/camera.h"
#include "tests/support/game_test.h"

namespace {

// A person plays the first level with a finger.
class FingerTest : public GameTest {
protected:
    FingerTest() {
        ReachWorld();
        engine::RunSeconds(1);
        PlayNextLevel();
        EXPECT_TRUE(engine::RunUntil([] { return IsAwaitingMove(); }, 30));
    }
    static BoardModel& Board() { return *BoardUtil::BoardModel(); }
    static bool IsAwaitingMove() {
        auto* board = BoardUtil::BoardModel();
        return board && board->TopState() == BoardModel::TopBoardState::PLAYABLE &&
               board->MyState() == BoardModel::BoardState::AWAITING_MOVE;
    }
    static int MovesLeft() { return BoardUtil::InGameModel()->MyMovesModel->MovesLeft(); }

    // In pixels from the lower left.
    static std::string PlaceOf(Vector2Int cell) {
        auto tile = engine::FindComponent<BoardView>()->GetTile(cell.x, cell.y, true);
        Vector3 place = BoardUtil::BoardCamera()->WorldToScreen(tile->Object().Position());
        return std::to_string(int(place.x)) + " " + std::to_string(int(place.y));
    }
    static void Drag(Vector2Int from, Vector2Int to) {
        engine::Input->Play("drag " + PlaceOf(from) + " " + PlaceOf(to) + " 0.2");
        engine::RunSeconds(0.3f);
    }
};

TEST_F(FingerTest, ADragSwapsNeighboursAndNothingElse) {
    auto hints = Board().Hints.FindAllActiveHints();
    ASSERT_FALSE(hints.empty());
    Vector2Int from(hints[0]->SourceX, hints[0]->SourceY), to(hints[0]->DestinationX, hints[0]->DestinationY);
    int moves = MovesLeft();

    // Over a corner the finger goes on until it reaches a neighbour; back at its own cell it has done nothing.
    Drag(from, from);
    EXPECT_EQ(SwapController::LastSwap(), 0);
    EXPECT_EQ(MovesLeft(), moves);

    Drag(from, to);
    EXPECT_GT(SwapController::LastSwap(), 0);
    EXPECT_EQ(MovesLeft(), moves - 1);

    // One that comes too early is dropped when the board takes long.
    auto controller = engine::FindComponent<SwapController>();
    controller->CacheSwap(0, 0, 1, 0);
    ASSERT_FALSE(IsAwaitingMove());
    ASSERT_TRUE(engine::RunUntil([] { return IsAwaitingMove(); }, 30));
    EXPECT_EQ(MovesLeft(), moves - 1);
}
}
