/*
 * Checks the animals that come up on the board by themselves: where and when they appear, how many
 * at once, and what becomes of things beneath them. The helper Animals builds a manager with
 * places for hippos, which a test gives to the board or to an area before Begin. StartBoard or
 * StartArea brings the first ones, and later ones follow after a move. Those that stand are found
 * in board->LargeObstacles.OnBoard. A hippo covers two by two cells from its lower left one and
 * takes six hits.
 */
#include "board/model/board_game.h"
#include "board/model/dropdown_manager.h"
#include "board/obstacles/cover_cannons.h"
#include "board/obstacles/hippo_mode.h"
#include "board/obstacles/large_obstacles.h"
#include "board/obstacles/popsicles.h"
#include "board/obstacles/timed_blocks.h"
#include "board/rules/areas/areas.h"
#include "board/rules/areas/spawners.h"
#include "board/rules/companion/companion_and_rival.h"
#include "tests/support/play_test.h"

namespace {
class HippoModeTest : public PlayTest {
protected:
    // onBoard limits all animals together and ofKind the hippos among them, so the smaller one
    // decides. total is how many hippos come in the whole game.
    static std::shared_ptr<HippoModeManager> Animals(int onBoard, int ofKind, int total,
                                                     std::initializer_list<Vector2Int> places) {
        auto animals = std::make_shared<HippoModeManager>();
        animals->MaxOnBoard = onBoard;
        HippoModeAnimalManager hippos(BlockTypes::HIPPO, ofKind, total);
        for (auto place : places) hippos.AddAnimalSpawn({place, BlockTypes::HIPPO, Direction::DOWN});
        animals->AddAnimalManager(hippos);
        return animals;
    }
};

class Counting : public IBoardReports {
public:
    std::string gone;
    // Cells are strung together as digits, so one animal gone from (0, 0) gives "00", and a second
    // report would make the text longer.
    void HippoDespawned(Vector2Int cell) override { gone += std::to_string(cell.x) + std::to_string(cell.y); }
};

TEST_F(HippoModeTest, WhatLiesUnderAnAnimalIsGoneForGood) {
    board = DrawnBoard("ygypyg gpgyoy ypopgo ...ypy ..=ogo ..=ypy");
    // Its corner lies behind bricks, so that no move reaches it.
    for (auto [x, y] : {std::pair(0, 2), {1, 2}, {2, 2}, {2, 1}, {2, 0}}) {
        At(x, y).SetEmpty();
        At(x, y).AddInvisibleBrick();
    }
    At(0, 0).AddBlock(NewBlock("covercannon_right_3"));
    auto box = std::static_pointer_cast<TimedBlockModel>(NewBlock("red_mystery_box"));
    // Would go off after a single move if the box were still counted once the animal stands on it.
    box->StepsToTrigger = 1;
    At(1, 0).AddBlock(box);
    At(1, 0).AddBlock(NewBlock("cage_2"));
    At(0, 1).AddBlock(NewBlock("red_wildbox"));
    At(1, 1).AddBlock(NewBlock("ice_2"));
    auto popsicle = std::static_pointer_cast<PopsicleModel>(NewBlock("popsicle"));
    At(1, 1).AddBlock(popsicle);
    // Called when both the ice and the popsicle are in place, and before the game begins.
    board->Popsicles.PopulatePopsicles();
    board->Spawners.WildboxMgr = std::make_shared<DropdownManager>();
    board->Spawners.WildboxMgr->TotalDropdowns = 1;
    board->HippoModeMgr = Animals(1, 1, 1, {{0, 0}});
    Begin();
    board->StartBoard();
    Settle();
    ASSERT_EQ(board->LargeObstacles.OnBoard.size(), 1u);
    auto hippo = board->LargeObstacles.OnBoard[0];
    // Three moves give the cannon and the box time to act. If one of them were still at work
    // beneath the animal, it could take a layer off it.
    for (int i = 0; i < 3; i++) ASSERT_TRUE(Move(3));
    for (auto [x, y] : {std::pair(0, 0), {1, 0}, {0, 1}, {1, 1}})
        EXPECT_EQ(At(x, y).GetBlockFromLayer(TileModel::STATIONARY_LAYER), hippo.get()) << x << " " << y;
    // Still all its layers, so nothing from below or from the moves has hit it.
    EXPECT_EQ(hippo->Breaks, 6);
    // The tiles alone wouldn't tell: a thing that was covered must also leave the list from which
    // it acts, and the count of its spawner.
    EXPECT_TRUE(board->CoverCannons.OnBoard.empty());
    EXPECT_TRUE(board->TimedBlocks.OnBoard.empty());
    EXPECT_EQ(board->Spawners.WildboxMgr->OnBoard, 0);
    // The popsicle isn't lost with its ice but counts as collected, so that its goal can still be
    // reached.
    EXPECT_TRUE(popsicle->Collected());

    auto reports = std::make_shared<Counting>();
    IBoardReports::Set(reports);
    while (!hippo->Broken) At(1, 1).Break(0, {});
    // The hits fell on (1, 1), yet the report names the lower left cell, and names it once.
    EXPECT_EQ(reports->gone, "00");
    EXPECT_EQ(board->HippoModeMgr->OnBoard, 0);
    // The receiver is shared by all tests, so the counting one is taken out again.
    IBoardReports::Set(nullptr);
}

TEST_F(HippoModeTest, TheFirstAnimalsEarnNoPoints) {
    board = DrawnBoard("ygypyg gpgyoy ypopgo gyoypy pgyogo");
    board->HippoModeMgr = Animals(1, 1, 1, {{0, 0}});
    Begin();
    int broken = 0;
    board->BlockBreakEvent.Register(engine::Nobody, [&](auto...) { broken++; });
    board->StartBoard();
    Settle();
    ASSERT_EQ(board->LargeObstacles.OnBoard.size(), 1u);
    // The pieces in its place are taken away without a break, which would have brought points and
    // effects before the first move.
    EXPECT_EQ(broken, 0);
    EXPECT_EQ(session->MyScoreModel->Score(), 0);
}

TEST_F(HippoModeTest, AnAreaBeginsWithItsOwnAnimalsAndBoxes) {
    struct {
        const char* name;
        bool wholeBoard;
        bool inTurn;
        // Read in order when the places are numbered, otherwise open to a draw.
        std::initializer_list<Vector2Int> places;
    } cases[] = {
        {"the board knows the places", true, false, {{0, 0}, {2, 0}, {4, 0}, {0, 6}}},
        {"only the area has animals", false, false, {{0, 0}, {2, 0}, {4, 0}, {0, 6}}},
        {"places off the board and in the other area are passed over", false, true, {{9, 9}, {0, 6}, {0, 0}, {2, 0}}},
    };
    for (auto& [name, wholeBoard, inTurn, places] : cases) {
        SCOPED_TRACE(name);
        board = DrawnBoard("ygypyg gpgyoy ypopgo yogypy ygypyg gpgyoy ypopgo yogypy");
        board->Areas.FocalPoints = std::make_shared<std::vector<std::shared_ptr<BoardFocalPointModel>>>();
        // The upper area comes first in the list, so the game moves down from rows 4 to 7 to rows
        // 0 to 3. The boxes lie at (5, 7) and (5, 3).
        for (int y : {4, 0}) {
            auto area = std::make_shared<BoardFocalPointModel>();
            area->Point = {0, y};
            area->Width = 6;
            area->Height = 4;
            // More than the test can collect, so the goal doesn't end the area.
            area->Goals = {{.Color = BlockColors::RED, .BlockType = BlockTypes::MATCH, .Value = 999}};
            board->Areas.FocalPoints->push_back(area);
            At(5, y + 3).AddBlock(NewBlock("red_mystery_box"));
        }
        auto& areas = *board->Areas.FocalPoints;
        // At most two at a time, though three of the kind would be allowed. In the third case (9,
        // 9) and (0, 6) are passed over, and (0, 0) and (2, 0) are taken.
        areas[1]->HippoModeMgr = Animals(2, 3, 5, places);
        areas[1]->HippoModeMgr->AnimalManagers[0].NumberedSpawnerMode = inTurn;
        if (wholeBoard) {
            areas[1]->HippoModeMgr->AnimalManagers[0].AnimalSpawns.clear();
            // The board lends its places alone. Its limits are all 0, so the two animals that come
            // must be owed to the limits of the area.
            board->HippoModeMgr = Animals(0, 0, 0, places);
        }
        board->Spawners.ShoeMgr = std::make_shared<DropdownManager>();
        Begin();
        // Set after Begin, as if two shoes had been left lying in the first area.
        board->Spawners.ShoeMgr->OnBoard = 2;
        // The row of each listed box, with "!" if its timer runs and "?" if not. A box of the
        // other area in the list would add its row to the text.
        auto boxes = [&] {
            std::string cells;
            for (auto& box : board->TimedBlocks.OnBoard)
                cells += std::to_string(box->Y()) + (box->TimerActive ? "!" : "?");
            return cells;
        };
        EXPECT_EQ(boxes(), "7!");
        session->InitNextFocalPoint();
        EXPECT_EQ(boxes(), "3!");
        EXPECT_EQ(board->Spawners.ShoeMgr->OnBoard, 0) << "none would come here while two lie in the first area";

        Watch();
        board->BoardStateChangeEvent.Register(this, [this](BoardModel::BoardState state) {
            // Tells of the first pass only while nothing else has been told, so the story would
            // begin differently if something came before it.
            if (state == BoardModel::BoardState::REDUCING && story.empty()) Tell("first pass");
        });
        board->Areas.StartArea();
        // Looked at before Settle: the animals stand as soon as the area starts, not after a first
        // pass or move.
        EXPECT_EQ(board->LargeObstacles.OnBoard.size(), 2u);
        for (auto& animal : board->LargeObstacles.OnBoard) EXPECT_LT(animal->Y(), 4);
        Settle();
        EXPECT_EQ(story, "first pass 260");
        EXPECT_EQ(board->LargeObstacles.OnBoard.size(), 2u);
    }
}

TEST_F(HippoModeTest, AnAnimalThatIsThereFromTheStartTakesItsPlace) {
    board = DrawnBoard("ygypyg gpgyoy ypopgo yogypy");
    // Put there by hand and not by the manager, yet it takes up the one place that MaxOnBoard
    // allows.
    board->LargeObstacles.AddLargeObstacleAt(0, 0, std::make_shared<HippoModel>(), false);
    board->HippoModeMgr = Animals(1, 1, 1, {{2, 0}});
    Begin();
    board->StartBoard();
    Settle();
    ASSERT_EQ(board->LargeObstacles.OnBoard.size(), 1u);
    auto first = board->LargeObstacles.OnBoard[0];
    while (!first->Broken) At(0, 0).Break(0, {});
    // A new animal comes with a move, not at the moment the old one goes. It is the one of the
    // manager's total, which the first animal hasn't used up.
    ASSERT_TRUE(Move());
    ASSERT_EQ(board->LargeObstacles.OnBoard.size(), 1u);
    EXPECT_EQ(board->LargeObstacles.OnBoard[0]->X(), 2);
}

TEST_F(HippoModeTest, NumberedPlacesHaveTheirTurnOneAfterAnother) {
    board = DrawnBoard("ygypyg gpgyoy ypopgo yogypy");
    board->HippoModeMgr = Animals(1, 1, 4, {{4, 0}, {0, 0}, {2, 0}});
    board->HippoModeMgr->AnimalManagers[0].NumberedSpawnerMode = true;
    Begin();
    board->StartBoard();
    Settle();
    // Three places for four animals: after the last place the turn goes back to the first, at
    // column 4.
    for (int x : {4, 0, 2, 4}) {
        ASSERT_EQ(board->LargeObstacles.OnBoard.size(), 1u);
        auto animal = board->LargeObstacles.OnBoard[0];
        EXPECT_EQ(animal->X(), x);
        while (!animal->Broken) At(animal->X(), 0).Break(0, {});
        ASSERT_TRUE(Move());
    }
}

TEST_F(HippoModeTest, NoneComesUpUnderTheTortoise) {
    board = DrawnBoard("ygypyg gpgyoy ypopgo yogypy");
    // The tortoise starts at (1, 1), the upper right cell of an animal at (0, 0). With no other
    // place to go, the animal stays away.
    board->Walkers.CompanionPath = {{1, 1}, {2, 1}, {3, 1}};
    board->HippoModeMgr = Animals(1, 1, 1, {{0, 0}});
    Begin();
    board->StartBoard();
    Settle();
    EXPECT_TRUE(At(1, 1).HasCompanionBlock());
    EXPECT_TRUE(board->LargeObstacles.OnBoard.empty());
}

TEST_F(HippoModeTest, BubblesAndGoals) {
    auto animals = Animals(2, 2, 2, {{0, 0}, {2, 0}});
    animals->AddAnimalManager({BlockTypes::SSNAKE, 1, 3});
    // A goal counts hits, not animals: two hippos with six layers each and three of the other kind
    // with three each make 21.
    EXPECT_EQ(animals->GetGoalCount(), 2 * 6 + 3 * 3);
    animals->AnimalManagers[0].TotalBubbles = 2;
    // Two bubbles in all but one at a time, so of the two hippos that come one goes without.
    animals->AnimalManagers[0].MaxBubblesOnBoard = 1;
    board = DrawnBoard("ygypyg gpgyoy ypopgo yogypy");
    board->HippoModeMgr = animals;
    Begin();
    board->StartBoard();
    Settle();
    auto bubbles = [&] {
        return std::count_if(board->LargeObstacles.OnBoard.begin(), board->LargeObstacles.OnBoard.end(),
                             [](auto& animal) { return animal->HasBubble(); });
    };
    EXPECT_EQ(bubbles(), 1);
    // The hit takes the bubble. That frees the place on the board, and one bubble is left to give.
    board->LargeObstacles.OnBoard[0]->Break(0, false);
    EXPECT_EQ(animals->AnimalManagers[0].CurrentBubblesOnBoard, 0);
    EXPECT_EQ(animals->AnimalManagers[0].TotalBubbles, 1);

    // Those that stayed behind in the last area get none.
    board->ActiveMinX = 5;
    animals->AnimalStep(*board);
    EXPECT_EQ(bubbles(), 0);
}
}
