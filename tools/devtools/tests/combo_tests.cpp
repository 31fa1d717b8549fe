// How much two special pieces clear together, and where; and how much a bomb and the small breakers do.
#include "board/level/goal_tracker_model.h"
#include "board/rules/areas/goals.h"
#include "tools/devtools/tests/block_break_test_base.h"
#include "tools/devtools/tests/test_rows.h"

using enum BlockTypes;

namespace {

struct Breaks {
    const char* Name;
    const char *First, *Second;
    // Both are swapped. Without a second one, the first is hit where it lies.
    Vector2Int FirstCell, SecondCell;
    std::size_t Count;
    // Which cells it may clear.
    bool (*Clears)(int x, int y);
};

class BreaksTest : public BlockBreakTestBase {
protected:
    explicit BreaksTest(const Breaks& breaks) : _breaks(breaks) {}
    void setupTest() override {
        Place(_breaks.First, {_breaks.FirstCell});
        if (!_breaks.Second) return ForceBreak(_breaks.FirstCell);
        Place(_breaks.Second, {_breaks.SecondCell});
        Swap(_breaks.FirstCell, _breaks.SecondCell);
    }
    // The count is the number of cells on the board that Clears allows, so if each breaks once,
    // both together mean that the whole area broke and nothing else. A break too many or a cell
    // outside keeps the test from passing.
    bool checkIfTestPassed() override { return _broken.size() == _breaks.Count && AllBrokeWhere(_breaks.Clears); }

private:
    const Breaks& _breaks;
};

bool IsNear(int a, int b) { return std::abs(a - b) <= 1; }
bool IsAnywhere(int, int) { return true; }
bool IsOnCross(int x, int y) { return x == 2 || y == 1; }
// Three columns and three rows of nine, less the nine cells they share: 27 + 27 - 9 = 45.
bool IsOnWideCross(int x, int y) { return IsNear(x, 5) || IsNear(y, 4); }
// Each diagonal is three wide with 9 + 8 + 8 = 25 cells, and they share 5: 25 + 25 - 5 = 45.
bool IsOnWideX(int x, int y) { return IsNear(x, y) || IsNear(x + y, 8); }
// The others lie around (1, 1).
bool IsOnStar(int x, int y) { return x == 1 || y == 1 || x == y || x + y == 2; }
// Around (1, 1) and cut off by the edges of the board: 4 * 3 cells and 3 more in the row above
// them, so 15 in all. The corner (3, 3) stays out.
bool IsInBomb(int x, int y) { return (x <= 3 && y <= 2) || (x <= 2 && y == 3); }
bool IsInSmallBomb(int x, int y) { return std::abs(x - 1) + std::abs(y - 1) <= 1; }
// Without the limit on x, the arm would run on from (2, 2) to (3, 3) and beyond.
bool IsInSmallX(int x, int y) { return std::abs(x - 1) == std::abs(y - 1) && x <= 2; }

// Coloured pieces are yellow here, as the board has only red and blue ones, so they match none of
// their neighbours. Where a pair clears lines, these cross at the second cell, such as (2, 1) for
// IsOnCross.
const Breaks breaks[] = {
    {"ComboColumnXBreakTest", "yellow_column_breaker", "yellow_x_breaker", {0, 1}, {1, 1}, 27, IsOnStar},
    {"ComboRowXBreakTest", "yellow_row_breaker", "yellow_x_breaker", {0, 1}, {1, 1}, 27, IsOnStar},
    {"ComboRowColumnBreakTest", "yellow_column_breaker", "yellow_row_breaker", {1, 1}, {2, 1}, 17, IsOnCross},
    {"ComboRCBombBreakTest", "yellow_column_breaker", "yellow_bomb_breaker", {4, 4}, {5, 4}, 45, IsOnWideCross},
    {"ComboXBombBreakTest", "yellow_x_breaker", "yellow_bomb_breaker", {5, 4}, {4, 4}, 45, IsOnWideX},
    {"ComboDoubleRainbowBreakTest", "rainbow", "rainbow", {0, 0}, {0, 1}, 81, IsAnywhere},
    {"BombBreakerTest", "yellow_bomb_breaker", nullptr, {1, 1}, {}, 15, IsInBomb},
    {"SmallBombBreakerTest", "small_bomb_breaker", nullptr, {1, 1}, {}, 5, IsInSmallBomb},
    {"SmallXBreakerTest", "small_x_breaker", nullptr, {1, 1}, {}, 5, IsInSmallX},
};
const TestRows<BreaksTest, breaks> registered;

// The rockets fly to what the level wants.
class ComboDoubleRocketBreakTest : public BlockBreakTestBase {
    void setupTest() override {
        Goal flans{.Color = BlockColors::NONE, .BlockType = FLAN, .Value = 3};
        _board->Goals.SetGoalTrackers(std::vector{std::make_shared<GoalTrackerModel>(flans)});
        Place("yellow_rocket", {{0, 0}, {0, 1}});
        // Far from the start, so that what the rockets hit beside them doesn't reach the flans.
        Place("flan_1", {{8, 8}, {8, 7}, {8, 6}});
        Swap({0, 0}, {0, 1});
    }
    bool checkIfTestPassed() override { return Broken(FLAN) == 3 && Broken(ROCKET) == 2; }
};
const Register<ComboDoubleRocketBreakTest> doubleRocket("ComboDoubleRocketBreakTest");
}
