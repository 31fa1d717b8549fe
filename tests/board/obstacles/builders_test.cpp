/*
 * Plays the obstacles that act after a move on small boards drawn with letters. Make turns the
 * letters into blocks, sets up the board and ends a turn, so that a test starts with nothing
 * freshly destroyed. A test then calls StepAfterMove on the system it is about and reads a row
 * back with Snow or Ice, one character for each cell. Where a source has been destroyed, its
 * system rests until TurnEnded is called.
 */
#include "board/model/board_config.h"
#include "board/obstacles/adjacent_builders.h"
#include "board/obstacles/collectibles.h"
#include "board/obstacles/conveyors.h"
#include "board/obstacles/cover_cannons.h"
#include "board/obstacles/moving_locks.h"
#include "board/obstacles/vines.h"
#include "board/obstacles/zoom_clouds.h"
#include "board/rules/areas/areas.h"
#include "tests/support/board_test.h"

namespace {

// A board on which each cell has a piece, and what a test puts there. A letter stands for each cell, row by row.
class BuildersTest : public BoardTest {
protected:
    std::shared_ptr<BoardModel> board;

    // The first string is the top row, so y counts down: of two rows the first fills y 1. The
    // first row also sets the width, and the others must not be longer.
    void Make(std::initializer_list<std::string_view> rows) {
        board = std::make_shared<BoardModel>(int(rows.begin()->size()), int(rows.size()));
        // This limit is why Snow shows no digit above 2 in these tests.
        board->WebBuilders.MaxObstacleLayers = 2;
        int y = int(rows.size());
        for (auto row : rows) {
            y--;
            for (int x = 0; x < int(row.size()); x++)
                for (auto* name : BlocksOf(row[std::size_t(x)])) board->GetTile(x, y)->AddBlock(NewBlock(name));
        }
        board->InitBoardInGame();
        board->WebBuilders.TurnEnded();
    }
    // Most obstacles are laid on a red piece, which they lock or cover; gateway, flan, cannon, box
    // and rocket stand alone. A letter without a case, such as the dot, gives just the red piece.
    static std::vector<const char*> BlocksOf(char letter) {
        switch (letter) {
        case 'w': return {"red", "web_builder"};
        case 'n': return {"red", "spider"};
        case 'a': return {"red", "adjacent_builder"};
        case 'z': return {"red", "zoomcloud"};
        case 's': return {"red", "cocoon_1"};
        case 'c': return {"red", "cage"};
        case 'l': return {"red", "moving_cage"};
        case 'v': return {"red", "waffle_1", "vine"};
        case 'm': return {"red", "waffle_1"};
        case 'g': return {"gateway"};
        case 'f': return {"flan_1"};
        case '>': return {"covercannon_right"};
        case 'b': return {"box_1"};
        case '*': return {"any_rocket"};
        default: return {"red"};
        }
    }
    // The snow on each cell: its layers, or a dot.
    std::string Snow(int y) const {
        std::string text;
        for (int x = 0; x < board->TileWidth; x++) {
            // A container that isn't snow fails the cast and shows as a dot, just like a cell
            // without one.
            auto* cocoon = dynamic_cast<SpreadingObstacleModel*>(board->GetTile(x, y)->ContainerBlock());
            text += cocoon ? char('0' + cocoon->Breaks) : '.';
        }
        return text;
    }
    std::string Ice(int y) const {
        std::string text;
        for (int x = 0; x < board->TileWidth; x++) {
            auto* ice = board->GetTile(x, y)->GetIceBlock();
            text += ice ? char('0' + ice->Breaks) : '.';
        }
        return text;
    }
};

TEST_F(BuildersTest, ACloudFollowsItsWayRoundAndRound) {
    Make({"w..", "..."});
    for (auto& [cell, name] : {std::pair(Vector2Int(0, 1), "waypoint_right_loop"),
                               {{1, 1}, "waypoint_down_loop"},
                               {{1, 0}, "waypoint_left_loop"},
                               {{0, 0}, "waypoint_up_loop"}})
        board->GetTile(cell)->AddBlock(NewBlock(name));
    for (int round = 1; round <= 3; round++) {
        // These are the cells in the order of the way from (0, 1): right, down, left, and up to
        // the start again. An arrival lays one layer, so the top row reads "11." after one round
        // and "22." after two.
        for (auto cell : {Vector2Int(1, 1), {1, 0}, {0, 0}, {0, 1}}) {
            board->WebBuilders.StepAfterMove();
            EXPECT_TRUE(board->GetTile(cell)->BuilderBlock());
        }
        // It gets no thicker than the level allows.
        EXPECT_EQ(Snow(1), round == 1 ? "11." : "22.");
    }
}

TEST_F(BuildersTest, ASnailSleepsWhereItIsAndHoldsItsPiece) {
    Make({".n."});
    auto& tile = *board->GetTile(1, 0);
    auto piece = tile.SwappableBlock()->Keep();
    EXPECT_FALSE(board->WebBuilders.StepAfterMove());
    EXPECT_TRUE(tile.BuilderBlock());
    EXPECT_FALSE(piece->Matchable());
    // The hit takes the snail only. The very same piece is still there afterwards and can match
    // again.
    tile.Break(0, {});
    EXPECT_FALSE(tile.BuilderBlock());
    EXPECT_EQ(tile.SwappableBlock(), piece.get());
    EXPECT_TRUE(piece->Matchable());
}

// Cages, vines and gateways keep what they hold, and keep others out.
TEST_F(BuildersTest, SnowFallsOnlyWhereNothingElseLiesAroundAPiece) {
    struct {
        std::string_view row, snow;
    } walks[] = {{"cwv", ".1."}, {"gwl", ".1."}, {"fwc", ".1."}, {"cws", "..2"}, {"wwc", "11."}},
      storms[] = {{"cav", "..."}, {".as", "1.2"}, {"gab", "..."}, {"fal", "..."}};
    // In "cwv" a cage and a vine close both sides, so the cloud stays and snows on its own cell.
    // In "cws" it moves onto the snow, whose one layer becomes 2.
    for (auto& [row, snow] : walks) {
        Make({row});
        board->WebBuilders.StepAfterMove();
        EXPECT_EQ(Snow(0), snow) << row;
    }
    for (auto& [row, snow] : storms) {
        Make({row});
        // The storm comes with the third step, so the snow before each of the three must equal
        // what Make laid. In ".as" the row then goes from "..1" to "1.2": both neighbours gain a
        // layer and the builder's own cell none.
        auto before = Snow(0);
        for (int move = 1; move <= 3; move++) {
            EXPECT_EQ(Snow(0), before) << "too early";
            EXPECT_EQ(board->AdjacentBuilders.StepAfterMove(), move == 3 ? std::optional(1.5f) : std::nullopt);
        }
        EXPECT_EQ(Snow(0), snow) << row;
    }
}

TEST_F(BuildersTest, AZoomCloudDashesUntilSomethingEndsItsWay) {
    struct {
        std::string_view row, snow;
        int landing;
    } cases[] = {{"cz...", "..111", 4}, {"cz.s.", "..121", 4}, {"cz..c", "..11.", 3}, {"cz..w", "..11.", 3},
                 {"cz.f.", "..1..", 2}, {"cz.v.", "..1..", 2}, {"cz.g.", "..1..", 2}, {"czl..", ".....", 1}};
    // Snow lies from the cell after the start up to the landing. In "cz..c" the cloud leaves x 1,
    // covers 2 and 3 and stops on 3, before the cage. In "czl.." it has no way at all: it stays on
    // 1 and lays nothing, yet the third step still returns a value.
    for (auto& [row, snow, landing] : cases) {
        Make({row});
        for (int move = 1; move <= 3; move++) {
            // Snow laid by Make has one layer, so a 2 before the third step would mean that the
            // cloud came too early.
            EXPECT_EQ(Snow(0).find('2'), std::string::npos);
            EXPECT_EQ(board->ZoomClouds.StepAfterMove().has_value(), move == 3);
        }
        EXPECT_EQ(Snow(0), snow) << row;
        EXPECT_EQ(board->ZoomClouds.OnBoard.at(0)->X(), landing) << row;
        // The list of clouds and the tile each know where the cloud is, and both have to change
        // with a dash.
        EXPECT_EQ(board->GetTile(landing, 0)->BuilderBlock(), board->ZoomClouds.OnBoard.at(0).get());
    }
}

TEST_F(BuildersTest, NoSourceActsAfterAMoveThatDestroyedOne) {
    Make({"w.z", "...", "a.w"});
    board->GetTile(0, 2)->Break(0, {});
    EXPECT_FALSE(board->WebBuilders.StepAfterMove() || board->AdjacentBuilders.StepAfterMove() ||
                 board->ZoomClouds.StepAfterMove());
    // The loss at the top left held back all three systems. Ending the turn lets the web builders
    // go on with the one that is left of two.
    board->WebBuilders.TurnEnded();
    EXPECT_EQ(board->WebBuilders.StepAfterMove(), 0.5f);
    EXPECT_EQ(board->WebBuilders.OnBoard.size(), 1u);
}

TEST_F(BuildersTest, ACannonCoversItsLineButNoBelt) {
    Make({">...b."});
    auto belt = std::make_shared<ConveyorModel>();
    board->GetTile(2, 0)->SetBlockOnLayer(belt, TileModel::CONVEYOR_LAYER);
    std::vector<float> delays;
    for (int x = 0; x < 6; x++)
        board->GetTile(x, 0)->Events->AddCoverFromCannonEvent.Register(this,
                                                                       [&](float delay) { delays.push_back(delay); });
    // The cannon fires on each third move, so 15 moves make five shots. The first gives ".1.1..":
    // x 2 is passed over because of the belt, and the box at x 4 ends the line, so x 5 gets
    // nothing.
    for (int move = 1; move <= 15; move++) {
        EXPECT_EQ(board->CoverCannons.StepAfterMove(), move % 3 ? std::nullopt : std::optional(1.0f));
        if (move == 3) {
            EXPECT_EQ(Ice(0), ".1.1..");
        }
    }
    // Ice has three layers at most.
    EXPECT_EQ(Ice(0), ".3.3..");
    // Two entries for each shot that added ice: three shots make six. The last two shots find
    // three layers on both cells and raise no event.
    EXPECT_EQ(delays, (std::vector<float>{0, 0.2f, 0, 0.2f, 0, 0.2f}));
}

TEST_F(BuildersTest, VinesGrowOverOneWaffleUnlessOneWasCut) {
    Make({"mvm", ".m.", "vb."});
    auto count = [&] { return board->Vines.OnBoard.size(); };
    board->Vines.StepAfterMove();
    EXPECT_EQ(count(), 3u);
    // The hit takes the vine and leaves its waffle. The step after it grows nothing, so the count
    // stays at 2 until the turn has ended.
    board->GetTile(0, 0)->Break(0, {});
    board->Vines.StepAfterMove();
    EXPECT_EQ(count(), 2u);
    board->Vines.TurnEnded();
    // A step adds one vine at most, and the three waffles beside the top vine make four in all.
    // The cell cut at (0, 0) still has a waffle but no vine next to it, so it stays free however
    // many steps follow.
    for (int move = 0; move < 5; move++) board->Vines.StepAfterMove();
    // All that have a waffle beside them are grown over.
    EXPECT_EQ(count(), 4u);
    EXPECT_FALSE(board->GetTile(1, 2)->SwappableBlock()->Matchable());

    Make({"vm"});
    board->GetTile(1, 0)->RemoveBlock();
    board->GetTile(1, 0)->SetCompanionBlock(NewBlock("companion"));
    EXPECT_FALSE(board->Vines.StepAfterMove()) << "the tortoise stands there";
}

TEST_F(BuildersTest, ALockJumpsToAFreePieceInAnotherRowAndColumn) {
    Make({"l....", ".c.v.", "....*", ".....", "l...."});
    // The upper two rows aren't played.
    board->SetActiveBoardArea(0, 5, 0, 3);
    // An egg was buried under a piece.
    board->GetTile(2, 0)->SetGold(std::make_shared<GoldModel>(true));
    // A jump changes the row, so the lock can stand on the rocket after at most 100 of the 200
    // moves. An even choice among the eight cells at most that a jump can reach would land there
    // far less often than 60 times, so the count shows that rockets are preferred.
    int rockets = 0;
    for (int move = 0; move < 200; move++) {
        auto& lock = *board->MovingLocks.OnBoard.at(0);
        // Copied before the step, because the lock is a reference to the object that is about to
        // move.
        auto from = lock.BoardPos;
        EXPECT_EQ(board->MovingLocks.StepAfterMove(), 1.0f);
        EXPECT_NE(lock.X(), from.x);
        EXPECT_NE(lock.Y(), from.y);
        EXPECT_LT(lock.Y(), 3);
        auto* piece = board->GetTile(lock.BoardPos)->SwappableBlock();
        // A locked piece may match but not break, and the piece it left must be free again at
        // once.
        EXPECT_TRUE(piece->Matchable() && !piece->Breakable());
        EXPECT_TRUE(board->GetTile(from)->SwappableBlock()->Breakable());
        rockets += piece->Type() == BlockTypes::ROCKET;
    }
    // It can't stay there, and rarely takes another way round.
    EXPECT_GT(rockets, 60);
    EXPECT_TRUE(board->GetTile(0, 4)->ContainerBlock()) << "a lock beside the played part rests";
    EXPECT_TRUE(board->GetTile(1, 3)->HasCage() && board->GetTile(3, 3)->GetVine());
}

// The first hit takes what stands on it, the next one the snow.
TEST_F(BuildersTest, NoSnowIsLeftWhenALevelIsWon) {
    Make({"ws"});
    board->GetTile(0, 0)->AddBlock(NewBlock("cocoon_2"));
    EXPECT_TRUE(board->Areas.ResolveIce());
    EXPECT_EQ(Snow(0), "2.");
    // Both layers go in this one call. The result tells whether there was still something to
    // resolve, so the next call answers false.
    EXPECT_TRUE(board->Areas.ResolveIce());
    EXPECT_EQ(Snow(0), "..");
    EXPECT_FALSE(board->Areas.ResolveIce());
}

TEST_F(BuildersTest, AnEggUnderSnowIsCollectedOnce) {
    Make({"..."});
    int eggs = 0;
    board->GoldCollectedEvent.Register(this, [&](BlockModel*, float) { eggs++; });
    auto& tile = *board->GetTile(1, 0);
    tile.RemoveBlock();
    tile.SetGold(std::make_shared<GoldModel>());
    EXPECT_TRUE(SpreadingObstacleModel::Wrap(tile, 0));
    for (int i = 0; i < 2; i++) tile.Break(0, {});
    // Runs what the hits have scheduled until nothing is left, so that a second collection set off
    // by the second hit would be counted too.
    while (engine::Schedule->JumpToNext()) {
    }
    EXPECT_EQ(eggs, 1);
    EXPECT_FALSE(tile.HasGold());
}
}
