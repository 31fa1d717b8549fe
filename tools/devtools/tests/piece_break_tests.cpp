// How special pieces and carriers break, each on a board of its own.
#include "board/level/in_game_model.h"
#include "board/obstacles/timed_blocks.h"
#include "board/obstacles/waypoints.h"
#include "board/rules/areas/loot.h"
#include "board/rules/companion/companion_and_rival.h"
#include "tools/devtools/tests/block_break_test_base.h"

using enum BlockTypes;

namespace {

class BoardBlockBreakTest : public BlockBreakTestBase {
    // On a board of two colours in turn, this one swap completes two rows at once: the piece that
    // reaches (1, 0) matches its neighbours in row 0, and the one that reaches (1, 1) matches
    // those in row 1. That makes six breaks, and more do no harm.
    void setupTest() override { Swap({1, 0}, {1, 1}); }
    bool checkIfTestPassed() override { return _broken.size() > 5; }
};
const Register<BoardBlockBreakTest> boardBlock("BoardBlockBreakTest");

// ---------------------------------------------------------------------- Breakers

class ColumnBreakerTest : public BlockBreakTestBase {
    // The breaker is set off directly, so no match adds breaks of its own.
    void setupTest() override {
        Place("yellow_column_breaker", {{0, 2}});
        ForceBreak({0, 2});
    }
    // Count and cells are enough only together: nine breaks could lie anywhere, and breaks in
    // column 0 alone could be too few.
    bool checkIfTestPassed() override {
        return _broken.size() == 9 && AllBrokeWhere([](int x, int) { return x == 0; });
    }
};
const Register<ColumnBreakerTest> columnBreaker("ColumnBreakerTest");

class RowBreakerTest : public BlockBreakTestBase {
    void setupTest() override {
        Place("yellow_row_breaker", {{2, 0}});
        ForceBreak({2, 0});
    }
    bool checkIfTestPassed() override {
        return _broken.size() == 9 && AllBrokeWhere([](int, int y) { return y == 0; });
    }
};
const Register<RowBreakerTest> rowBreaker("RowBreakerTest");

class XBreakerTest : public BlockBreakTestBase {
    void setupTest() override {
        Place("yellow_x_breaker", {{2, 2}});
        ForceBreak({2, 2});
    }
    bool checkIfTestPassed() override {
        // The two diagonals through (2, 2). On nine by nine cells, x == y has nine and x + y == 4
        // has five, from (0, 4) to (4, 0). They share (2, 2), so 9 + 5 - 1 = 13.
        return _broken.size() == 13 && AllBrokeWhere([](int x, int y) { return x == y || x + y == 4; });
    }
};
const Register<XBreakerTest> xBreaker("XBreakerTest");

// The rainbow takes all pieces of the colour that it is swapped with.
class RainbowBreakerTest : public BlockBreakTestBase {
    // The rainbow is placed before the count, as it may replace a red piece, and the count comes
    // before the swap, which starts the breaking. Each tile must hold a swappable piece here,
    // because its colour is read without a check for null.
    void setupTest() override {
        Place("rainbow", {{1, 0}});
        _board->ForAllTiles([this](TileModel& tile) { _expected += tile.SwappableBlock()->Color == BlockColors::RED; });
        Swap({0, 0}, {1, 0});
    }
    bool checkIfTestPassed() override {
        return std::ranges::count(_broken, BlockColors::RED, [](auto& block) { return block.Color; }) == _expected;
    }
    int _expected = 0;
};
const Register<RainbowBreakerTest> rainbowBreaker("RainbowBreakerTest");

// The rocket flies to the only obstacle there is.
class RocketBreakerTest : public BlockBreakTestBase {
    // The two yellow pieces and the rocket already form a column of three, so ReduceMatches is
    // called directly and no swap is needed.
    void setupTest() override {
        Place("yellow", {{2, 0}, {2, 1}});
        Place("yellow_rocket", {{2, 2}});
        Place("waffle_1", {{6, 7}});
        _board->ReduceMatches(nullptr, false);
    }
    bool checkIfTestPassed() override { return Broken(ROCKET) && Broken(WAFFLE); }
};
const Register<RocketBreakerTest> rocketBreaker("RocketBreakerTest");

// ---------------------------------------------------------------------- What pieces carry and hide

// Three of them give six moves, for the one that they cost.
class PlusMovesTest : public BlockBreakTestBase {
    // The level shares the test's board, so the match there changes the moves of _level. Blue at
    // (1, 0) keeps the row open until the swap puts a yellow piece there. From the 10 moves one
    // goes for the swap, and three pieces bring two each: 10 - 1 + 6 = 15.
    void setupTest() override {
        auto level = std::make_shared<LevelDefinition>();
        level->BoardModel = _board;
        _level = std::make_shared<InGameModel>();
        _level->InitFromBoardModel(_board, level);
        _level->MyMovesModel->DebugSetMovesLeft(10);
        Place("yellow_plus2", {{0, 0}, {2, 0}, {3, 0}});
        Place("blue", {{1, 0}});
        Swap({0, 0}, {1, 0});
    }
    bool checkIfTestPassed() override {
        bool hasBroken = std::ranges::any_of(_broken, [](auto& block) { return block.HadPlusTwo; });
        return hasBroken && _level->MyMovesModel->MovesLeft() == 15;
    }
    std::string Details() const override {
        return "with " + std::to_string(_level->MyMovesModel->MovesLeft()) + " moves left in place of 15";
    }
    std::shared_ptr<InGameModel> _level;
};
const Register<PlusMovesTest> plusMoves("PlusMovesTest");

// One box is opened in time and gives a reward. The time of the other is up with this move, and it gives a penalty.
class MysteryBoxTest : public BlockBreakTestBase {
    // Each pool holds a single kind of piece, so what appears shows where it came from: a rocket
    // means pool 0, the reward, and rocks mean pool 1, the penalty.
    void setupTest() override {
        auto pool = [](const char* piece) {
            return std::make_shared<BlockTable>(BlockTable{{TestUtil::CreateBlockFromName(nullptr, 0, 0, piece), 1}});
        };
        auto& loot = _board->Loot;
        loot.LootPools = {pool("yellow_rocket"), pool("rocks_1")};
        loot.HasLootPools = true;
        loot.RewardPoolId = 0;
        loot.PenaltyPoolId = 1;
        Place("yellow_mystery_box", {{0, 0}});
        // This box lies far from the match in column 0, so that its timer and not the match sets
        // it off.
        Place<TimedBlockModel>("yellow_mystery_box", {6, 7})->StepsToTrigger = 1;
        _board->TimedBlocks.StartArea();
        Place("yellow", {{0, 1}, {0, 3}});
        Place("blue", {{0, 2}});
        // Yellow moves from (0, 3) to (0, 2) and closes a column of three with the box at (0, 0)
        // and the piece at (0, 1).
        Swap({0, 2}, {0, 3});
    }
    // Both results are remembered once seen, because one piece can move or break before the other
    // appears. Both cells are looked at on each call, whatever the first one shows.
    bool checkIfTestPassed() override {
        auto *reward = At(0, 0).SwappableBlock(), *penalty = At(6, 7).SwappableBlock();
        _hasReward |= reward && reward->MyKind() == BlockModel::Kind{ROCKET, BlockColors::YELLOW};
        _hasPenalty |= At(6, 7).HasRockBlock() || (penalty && penalty->Type() == ROCK);
        return Broken(MYSTERY_BOX) && _hasReward && _hasPenalty;
    }
    std::string Details() const override {
        return std::string(_hasReward ? "with" : "without") + " a reward and " + (_hasPenalty ? "with" : "without") +
               " a penalty";
    }
    bool _hasReward = false, _hasPenalty = false;
};
const Register<MysteryBoxTest> mysteryBox("MysteryBoxTest");

// ---------------------------------------------------------------------- The companion and its rival

class ShoeAndTortoiseTest : public BlockBreakTestBase {
    // Two of the three yellow pieces in the match are shoes, and each is to move the companion by
    // one cell, from (0, 0) over (1, 0) to (2, 0). The path goes on to (3, 0), so its end isn't
    // what stops the companion.
    void setupTest() override {
        _board->AdvanceCompanionEvent.Register(this, [this](auto&, auto& step) {
            _steps++;
            _hasArrived |= step.To == Vector2Int(2, 0);
        });
        _board->Walkers.CompanionPath = {{0, 0}, {1, 0}, {2, 0}, {3, 0}};
        _board->Walkers.SetupCompanionModeForActiveArea(true);
        Place("yellow_shoe", {{0, 2}, {1, 2}});
        Place("yellow", {{2, 3}});
        Swap({2, 3}, {2, 2});
    }
    bool checkIfTestPassed() override { return Broken(SHOE) == 2 && _steps == 2 && _hasArrived; }
    int _steps = 0;
    bool _hasArrived = false;
};
const Register<ShoeAndTortoiseTest> shoeAndTortoise("ShoeAndTortoiseTest");

class HareTest : public BlockBreakTestBase {
    // The match is of plain green pieces, so the move itself has to drive the rival. With the
    // pattern "2", one swap is to take it two cells, from (0, 7) to (2, 7). The companion has a
    // path too, but the verdict looks only at the rival.
    void setupTest() override {
        _board->AdvanceRivalEvent.Register(this, [this](auto&, auto& step) {
            _steps++;
            _hasArrived |= step.To == Vector2Int(2, 7);
        });
        auto& walkers = _board->Walkers;
        walkers.CompanionPath = {{0, 6}, {1, 6}, {2, 6}};
        walkers.RivalPath = {{0, 7}, {1, 7}, {2, 7}, {3, 7}};
        walkers.SetRivalMovePattern("2");
        walkers.SetupCompanionModeForActiveArea(true);
        Place("green", {{0, 2}, {1, 2}, {3, 2}});
        Swap({3, 2}, {2, 2});
    }
    bool checkIfTestPassed() override { return _steps == 2 && _hasArrived; }
    int _steps = 0;
    bool _hasArrived = false;
};
const Register<HareTest> hare("HareTest");

// The tortoise stays where it is during the move, and falls into the pit under it.
class PitfallTest : public BlockBreakTestBase {
    void setupTest() override {
        _board->Walkers.CompanionPath = {{0, 0}, {1, 0}, {2, 0}, {3, 0}};
        _board->Walkers.SetupCompanionModeForActiveArea(true);
        Place("yellow", {{0, 2}, {1, 2}, {2, 3}});
        auto pit = std::make_shared<PitfallModel>();
        // Any change of state counts, as the handler ignores the new one. It is registered before
        // the pit goes on the board, so that no change after that is missed.
        pit->PitStateChanged.Register(this, [this](PitfallModel::PitState) { _hasChanged = true; });
        At(0, 0).SetPitFall(pit);
        Swap({2, 3}, {2, 2});
    }
    bool checkIfTestPassed() override { return _hasChanged; }
    bool _hasChanged = false;
};
const Register<PitfallTest> pitfall("PitfallTest");
}
