/*
 * Checks how belts carry pieces round after a move: how far they go, what holds a loop up, and how
 * the shape of a belt follows the board and its next belt. The fixture lays two loops on a board
 * of 5 by 2 and enters their belts in the list of board->Conveyors. A typical test fills the
 * loops, calls InitBoardInGame and StepAfterMove, and reads each loop back as a short string. In
 * that string a step shifts the letters one place to the right, and the last one comes round to
 * the front.
 */
#include "board/obstacles/collectibles.h"
#include "board/obstacles/conveyors.h"
#include "tests/support/board_test.h"

namespace {

// Two belts of four cells each, with a cell between them. They turn clockwise.
class ConveyorsTest : public BoardTest {
protected:
    std::shared_ptr<BoardModel> board = std::make_shared<BoardModel>(5, 2);

    // left is the left column of a loop, so columns 0, 1, 3 and 4 get belts and column 2 gets
    // none. With left = 3 the way is (3, 0), (3, 1), (4, 1), (4, 0) and back to (3, 0).
    ConveyorsTest() {
        for (int left : {0, 3}) {
            AddBelt({left, 0}, ConveyorModel::ConveyorType::LEFT_UP, {left, 1});
            AddBelt({left, 1}, ConveyorModel::ConveyorType::UP_RIGHT, {left + 1, 1});
            AddBelt({left + 1, 1}, ConveyorModel::ConveyorType::RIGHT_DOWN, {left + 1, 0});
            AddBelt({left + 1, 0}, ConveyorModel::ConveyorType::DOWN_LEFT, {left, 0});
        }
    }
    // A belt is entered twice: on the conveyor layer of its tile and in the list. Some tests rely
    // on the order of the list, so the calls above can't be swapped freely.
    void AddBelt(Vector2Int cell, ConveyorModel::ConveyorType type, Vector2Int next) {
        auto belt = std::make_shared<ConveyorModel>(type, next.x, next.y);
        board->GetTile(cell)->SetBlockOnLayer(belt, TileModel::CONVEYOR_LAYER);
        board->Conveyors.ConveyorBelts.push_back(belt);
    }
    // Reads the pieces of a belt from its lower left cell on.
    std::string Pieces(int left) {
        std::string text;
        // The cells come in the order in which the loop runs, which is why a step shows as a plain
        // rotation of the text.
        for (auto cell : {Vector2Int(left, 0), {left, 1}, {left + 1, 1}, {left + 1, 0}}) {
            auto* piece = board->GetTile(cell)->SwappableBlock();
            text += piece ? piece->ToString().substr(0, 1) : "-";
        }
        return text;
    }
    // The fourth cell of each loop stays free, so that Pieces gives "rgb-". The gap makes a shift
    // visible and travels along like a piece.
    void Fill() {
        for (int left : {0, 3}) {
            board->GetTile(left, 0)->AddBlock(NewBlock("red"));
            board->GetTile(left, 1)->AddBlock(NewBlock("green"));
            board->GetTile(left + 1, 1)->AddBlock(NewBlock("blue"));
        }
    }
};

TEST_F(ConveyorsTest, EachPieceStandsOneCellFurtherOn) {
    Fill();
    board->InitBoardInGame();
    std::vector<BoardModel::Path> shifts;
    board->ConveyorShiftEvent.Register(this, [&](const BoardModel::Path& cells) { shifts.push_back(cells); });
    EXPECT_EQ(board->Conveyors.StepAfterMove(), 0.25f);
    EXPECT_EQ(Pieces(0), "-rgb");
    EXPECT_EQ(Pieces(3), "-rgb");
    // The last belt of the list comes first.
    EXPECT_EQ(shifts,
              (std::vector<BoardModel::Path>{{{4, 0}, {3, 0}, {3, 1}, {4, 1}}, {{1, 0}, {0, 0}, {0, 1}, {1, 1}}}));
}

TEST_F(ConveyorsTest, LilyPadsLieOnFreeBeltsAndRideAlong) {
    // A blocker holds up the left loop for good, the egg holds up the right one until it is taken
    // away.
    board->GetTile(0, 0)->AddBlock(NewBlock("conveyor_blocker"));
    board->GetTile(3, 0)->SetGold(std::make_shared<GoldModel>());
    board->InitBoardInGame();
    auto lilies = [&] {
        std::string text;
        for (int y : {1, 0})
            for (int x = 0; x < 5; x++) text += board->GetTile(x, y)->GetConveyorLily() ? 'o' : '.';
        return text;
    };
    EXPECT_EQ(lilies(), "oo.oo"
                        ".o..o");
    // The right loop now turns and takes its gap along: the free cell goes from (3, 0) to (3, 1).
    // The left loop still has its blocker, so its gap stays at (0, 0).
    board->GetTile(3, 0)->SetGold(nullptr);
    board->Conveyors.StepAfterMove();
    EXPECT_EQ(lilies(), "oo..o"
                        ".o.oo");
}

// As long as it lies on one of its cells.
TEST_F(ConveyorsTest, WhatStopsABeltStopsNoOther) {
    struct {
        const char* name;
        std::function<void(TileModel&tile)> stop, free;
    } cases[] = {
        {"a cage", [](TileModel& tile) { tile.AddBlock(NewBlock("cage")); },
         [](TileModel& tile) { tile.RemoveContainerBlock(); }},
        {"a blanket", [](TileModel& tile) { tile.SetBlanket(true); }, [](TileModel& tile) { tile.SetBlanket(false); }},
        {"a box", [](TileModel& tile) { tile.AddBlock(NewBlock("box_1")); },
         [](TileModel& tile) { tile.RemoveStationaryBlock(); }},
        {"an egg", [](TileModel& tile) { tile.SetGold(std::make_shared<GoldModel>()); },
         [](TileModel& tile) { tile.SetGold(nullptr); }},
        {"the tortoise", [](TileModel& tile) { tile.SetCompanionBlock(NewBlock("companion")); },
         [](TileModel& tile) { tile.RemoveCompanionBlock(); }},
    };
    board->InitBoardInGame();
    for (auto& [name, stop, free] : cases) {
        board->ForAllTiles([](TileModel& tile) { tile.RemoveBlock(); });
        Fill();
        // The fourth cell of the left loop, where Fill puts no piece. What stands there stops the
        // belt even though nothing is on it to be carried.
        auto& tile = *board->GetTile(1, 0);
        stop(tile);
        // The right loop still runs, so the step takes time and isn't zero.
        EXPECT_TRUE(board->Conveyors.StepAfterMove());
        EXPECT_EQ(Pieces(0), "rgb-") << name;
        EXPECT_EQ(Pieces(3), "-rgb") << name;
        free(tile);
        board->Conveyors.StepAfterMove();
        // The left loop makes its first shift here and the right one its second: "-rgb" becomes
        // "b-rg", as blue passes from (4, 0) to (3, 0).
        EXPECT_EQ(Pieces(0), "-rgb") << name;
        EXPECT_EQ(Pieces(3), "b-rg") << name;
    }
}

TEST_F(ConveyorsTest, ABeltRunsWhileItsAreaIsPlayed) {
    Fill();
    board->InitBoardInGame();
    // This area holds the left loop, the next one the right loop. Each loop moves once in all, in
    // the step made while its own area is active.
    board->SetActiveBoardArea(0, 2, 0, 2);
    board->Conveyors.StepAfterMove();
    EXPECT_EQ(Pieces(0), "-rgb");
    EXPECT_EQ(Pieces(3), "rgb-");
    board->SetActiveBoardArea(3, 5, 0, 2);
    board->Conveyors.StepAfterMove();
    EXPECT_EQ(Pieces(0), "-rgb");
    EXPECT_EQ(Pieces(3), "-rgb");
    EXPECT_EQ(Logged(), "");
}

TEST_F(ConveyorsTest, BeltsThatAreNoLoopStandStill) {
    board->GetTile(1, 1)->RemoveBlockFromLayer(TileModel::CONVEYOR_LAYER);
    // Belts 0 to 3 are the left loop, and entry 2 is the one at (1, 1), whose tile has just lost
    // it. The left loop is open there and must stand still, while the whole one on the right goes
    // on.
    board->Conveyors.ConveyorBelts[2] = nullptr;
    board->Conveyors.ConveyorLinks.push_back({0, 0, 2, 0});
    Fill();
    board->InitBoardInGame();
    board->Conveyors.StepAfterMove();
    EXPECT_EQ(Pieces(0), "rgb-");
    EXPECT_EQ(Pieces(3), "-rgb");
}

TEST_F(ConveyorsTest, BeltsTurnWithTheBoardAndTowardsTheirNext) {
    using enum ConveyorModel::ConveyorType;
    struct {
        ConveyorModel::ConveyorType from, clockwise, counterClockwise, half;
    } turns[] = {{UP, RIGHT, LEFT, DOWN},
                 {DOWN, LEFT, RIGHT, UP},
                 {UP_RIGHT, RIGHT_DOWN, LEFT_UP, DOWN_LEFT},
                 {LEFT_DOWN, UP_LEFT, DOWN_RIGHT, RIGHT_UP}};
    // A bent belt turns in both of its halves: UP_RIGHT turned clockwise is RIGHT_DOWN, and turned
    // by half it is DOWN_LEFT.
    for (auto& turn : turns)
        for (auto [direction, expected] : {std::pair(Direction::RIGHT, turn.clockwise),
                                           {Direction::LEFT, turn.counterClockwise},
                                           {Direction::UP, turn.half}}) {
            ConveyorModel belt(turn.from, 0, 0);
            belt.RotateWithBoard(direction);
            EXPECT_EQ(belt.MyConveyorType(), int(expected)) << belt.FullString();
        }
    ConveyorModel belt(RIGHT, 0, 0);
    belt.RedirectToNext(Direction::UP);
    EXPECT_EQ(belt.FullString(), "conveyor_belt_right_up");
    // A belt that comes from the right-hand way can bend up but not straight back, so it becomes a
    // straight one to the left.
    belt.RedirectToNext(Direction::LEFT);
    EXPECT_EQ(belt.FullString(), "conveyor_belt_left");
    EXPECT_EQ(belt.Direction(), Direction::LEFT);
}
}
