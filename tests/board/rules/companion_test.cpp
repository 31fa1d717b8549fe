/*
 * Plays turns on a board seven cells wide, where a walker follows a path of cells, and checks how
 * far it gets. Begin lays the path for one of the two walkers and writes steps and falls into the
 * story. Turn breaks shoes, tells the rival of the swap and lets the board settle. The companion
 * moves by broken shoes, the rival by a pattern of digits. Walkers keep their place between turns,
 * so expected values build on the turns before.
 */
#include "board/level/spawner_model.h"
#include "board/obstacles/timed_blocks.h"
#include "board/obstacles/waypoints.h"
#include "board/rules/companion/companion_and_rival.h"
#include "gs/data/format.h"
#include "tests/support/play_test.h"

namespace {
// The companion and its rival walk along the lowest row, from the left.
class CompanionTest : public PlayTest {
protected:
    // The member pointer picks whose path is filled, so one setup serves both walkers.
    void Begin(BoardModel::Path CompanionAndRival::*path) {
        board = DrawnBoard("ygypygy gpgyoyg ypopgob yogypyg");
        for (int x = 0; x < 7; x++) (board->Walkers.*path).push_back({x, 0});
        PlayTest::Begin();
        auto tell = [this](const char* who) {
            return [this, who](const BoardModel::Path&, const BoardModel::WalkerStep& step) {
                // A step from 0 to 1 reads 0-1 when it is taken and 0|1 when something blocks it.
                // The number that follows it in the story is not written here.
                Tell(gs::data::Format("{0} {1}{2}{3}", who, step.From.x, step.IsBlocked ? "|" : "-", step.To.x));
            };
        };
        board->AdvanceCompanionEvent.Register(this, tell("tortoise"));
        board->AdvanceRivalEvent.Register(this, tell("hare"));
        board->PitfallEvent.Register(this, [this](bool in) { Tell(in ? "falls" : "climbs"); });
    }
    // A turn in which so many shoes broke.
    void Turn(int shoes) {
        // The shoes break before the board is reduced, so their steps belong to this turn. With 0
        // shoes the companion stands still.
        for (int i = 0; i < shoes; i++) board->Walkers.BreakShoe();
        board->Walkers.NotifyRivalOfSwap();
        Watch();
        board->ReduceMatches(nullptr, false);
        Settle();
    }
};

TEST_F(CompanionTest, EachShoeIsAStep) {
    Begin(&CompanionAndRival::CompanionPath);
    Turn(3);
    EXPECT_EQ(story, "tortoise 0-1 13, tortoise 1-2 47, tortoise 2-3 80");
    EXPECT_TRUE(At(3, 0).HasCompanionBlock());
}

TEST_F(CompanionTest, ShoesFallOnlyWhereThereIsAPath) {
    Begin(&CompanionAndRival::CompanionPath);
    auto& spawner = *At(0, 3).GetSpawnerTop();
    spawner.SpawnTable = std::make_shared<BlockTable>(BlockTable{{NewBlock("any_shoe"), 1}});
    for (int row : {1, 0}) {
        board->SetActiveBoardArea(0, 7, row, 4);
        // The setup follows the change of area because it works on the active one. From row 1 up
        // the path in row 0 lies outside, and the spawner gives no shoe although its table holds
        // nothing else.
        board->Walkers.SetupCompanionModeForActiveArea(false);
        EXPECT_EQ(spawner.SpawnBlock(0, 0)->Type() == BlockTypes::SHOE, row == 0);
    }
}

TEST_F(CompanionTest, ARockCostsAStepForEachHit) {
    Begin(&CompanionAndRival::CompanionPath);
    At(1, 0).AddBlock(NewBlock("rocks_2"));
    Turn(3);
    std::string steps;
    for (char c : story)
        if (c == '|' || c == '-') steps += c;
    // Two shoes are spent on the rock, and the third takes the companion to x = 1.
    EXPECT_EQ(steps, "||-");
    EXPECT_TRUE(At(1, 0).HasCompanionBlock());
}

TEST_F(CompanionTest, APitCatchesWhoeverStandsStill) {
    Begin(&CompanionAndRival::CompanionPath);
    At(1, 0).SetPitFall(std::make_shared<PitfallModel>());
    At(2, 0).SetPitFall(std::make_shared<PitfallModel>());
    // The first step ends on the pit at x = 1, the second on the one at x = 2. Only the turn
    // without a step lets it fall. Climbing out then uses up the next shoe, and the one after that
    // moves it on.
    Turn(1);
    Turn(1);
    EXPECT_EQ(story.find("falls"), story.npos) << "it went on at once";
    Turn(0);
    EXPECT_TRUE(story.starts_with("falls")) << story;
    Turn(1);
    EXPECT_TRUE(story.starts_with("climbs")) << story;
    EXPECT_TRUE(At(2, 0).HasCompanionBlock());
    Turn(1);
    EXPECT_TRUE(At(3, 0).HasCompanionBlock());
}

TEST_F(CompanionTest, TheRivalRunsByItsPattern) {
    Begin(&CompanionAndRival::RivalPath);
    auto& walkers = board->Walkers;
    walkers.SetRivalMovePattern("0101");
    auto cells = [&](int turns) {
        std::string text;
        for (int i = 0; i < turns; i++) {
            Turn(0);
            text += std::to_string(walkers.RivalIndex);
        }
        return text;
    };
    EXPECT_EQ(walkers.GetSwapsUntilRivalMove(), 2);
    // 0 stands and 1 steps: the second and the fourth turn move the rival, to cell 1 and to cell
    // 2.
    EXPECT_EQ(cells(4), "0112");
    // It takes the next step, and the pattern begins that one anew.
    walkers.StunRival(*NewBlock("red"));
    EXPECT_EQ(cells(3), "223");
    // The path ends at index 6, so 5 is the last cell the rival takes. The step that would follow
    // sets RivalExitReached instead.
    EXPECT_EQ(cells(6), "344555") << "it never stands on its trophy";
    EXPECT_TRUE(walkers.RivalExitReached);
    // Extra moves take the flag back, and it returns with the fifth turn.
    walkers.SetRivalExtraMoves(5);
    std::string exits;
    for (int i = 0; i < 5; i++) {
        Turn(0);
        exits += walkers.RivalExitReached ? "!" : ".";
    }
    EXPECT_EQ(exits, "....!");
}

// The hare runs, and what acts by itself has its step.
TEST_F(CompanionTest, ATapOnASpecialPieceIsAMoveLikeAnyOther) {
    Begin(&CompanionAndRival::RivalPath);
    board->Walkers.SetRivalMovePattern("1");
    auto box = std::static_pointer_cast<TimedBlockModel>(NewBlock("red_mystery_box"));
    At(6, 3).AddBlock(box);
    At(6, 3).AddBlock(NewBlock("cage_3"));
    // The first move lets its time begin.
    ASSERT_TRUE(Move(2));
    for (int x : {1, 2}) {
        // Both values are noted before the tap, so each round checks a change of exactly one.
        int steps = box->StepsToTrigger, cell = board->Walkers.RivalIndex;
        At(x, 3).AddBlock(NewBlock("any_x_breaker"));
        // Swapping a cell with itself is the tap.
        board->Swap(x, 3, x, 3);
        Settle();
        EXPECT_EQ(board->Walkers.RivalIndex, cell + 1);
        EXPECT_EQ(box->StepsToTrigger, steps - 1);
    }
}
}
