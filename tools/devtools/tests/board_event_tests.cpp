// What the board tells while a swap is played.
#include "board/level/in_game_model.h"
#include "core/log/assert.h"
#include "tools/devtools/tests/block_break_test_base.h"

using enum BlockColors;
using BoardState = BoardModel::BoardState;

namespace {

// Swaps the second piece of the lowest row with the one above it, which gives a match of three in both rows.
class SwapTest : public BlockBreakTestBase {
protected:
    // Listening comes first, as the swap may already tell things. With red at (0, 0), the swap
    // brings a red piece down to (1, 0) between two red ones, and a blue one up to (1, 1) between
    // two blue ones.
    void setupTest() override {
        Listen();
        Swap({1, 0}, {1, 1});
    }
    virtual void Listen() = 0;
};

// Both pieces that were swapped are hit at once.
class BlockBreakEventTest : public SwapTest {
    void Listen() override {
        // The listeners hang on the pieces and not on the cells, so they go along with the swap.
        for (int y : {0, 1})
            At(1, y).SwappableBlock()->Events->BreakEvent.Register(this, [this](float delay) {
                _events++;
                _delay = delay;
            });
    }
    // Exactly two breaks, of which the later has no delay; _delay starts at -1, so 0 can't be the
    // start value.
    bool checkIfTestPassed() override { return _events == 2 && _delay == 0; }
    int _events = 0;
    float _delay = -1;
};
const Register<BlockBreakEventTest> blockBreak("BlockBreakEventTest");

// A piece knows its way while it falls, and forgets it when it has landed.
class BoardBlocksClearMovePathsEventTest : public SwapTest {
    void Listen() override {
        // The top piece of a column that loses two, so it has to fall, from (1, 8) to (1, 6).
        // Holding it keeps it valid for the check in each frame.
        _piece = At(1, 8).KeepPiece();
        _piece->Events->ClearPathEvent.Register(this, [this] { _hasLanded = true; });
    }
    bool checkIfTestPassed() override {
        // Noted once seen, since the path is gone again after the landing.
        _hasFallen |= _piece->MovePath.size() > 1;
        return _hasFallen && _hasLanded;
    }
    BlockPtr _piece;
    bool _hasFallen = false, _hasLanded = false;
};
const Register<BoardBlocksClearMovePathsEventTest> clearMovePaths("BoardBlocksClearMovePathsEventTest");

class BoardBlocksFallingEventTest : public SwapTest {
    void Listen() override {
        _board->BlocksFallingEvent.Register(this, [this] { _isFalling = true; });
    }
    bool checkIfTestPassed() override { return _isFalling; }
    bool _isFalling = false;
};
const Register<BoardBlocksFallingEventTest> blocksFalling("BoardBlocksFallingEventTest");

// Four and five in a row earn a special piece.
class BoardSpawnBlockEventTest : public SwapTest {
protected:
    void Listen() override {
        // The lowest row becomes red four times and then orange: (0, 0) and (2, 0) are red
        // already, and (1, 0) gets its red piece from the swap. Without the orange one at (4, 0)
        // there would be five, which earn a rainbow.
        At(3, 0).SwappableBlock()->ChangeColor(RED);
        At(4, 0).SwappableBlock()->ChangeColor(ORANGE);
        ListenForSpecialPiece();
    }
    void ListenForSpecialPiece() {
        _board->SpawnBlockFromMatchEvent.Register(this, [this](BlockModel* block) { _earned = block->Type(); });
    }
    bool checkIfTestPassed() override { return _earned == BlockTypes::COLUMN_BREAKER; }
    BlockTypes _earned = BlockTypes::MATCH;
};
const Register<BoardSpawnBlockEventTest> spawnBlock("BoardSpawnBlockEventTest");

class BoardSpawnBlockFromMatchTest : public BoardSpawnBlockEventTest {
    void Listen() override {
        // With (4, 0), which is red from the start, this makes five. The swap exchanges red for
        // red.
        for (int x = 0; x < 4; x++) At(x, 0).SwappableBlock()->ChangeColor(RED);
        ListenForSpecialPiece();
    }
    bool checkIfTestPassed() override { return _earned == BlockTypes::RAINBOW; }
};
const Register<BoardSpawnBlockFromMatchTest> spawnBlockFromMatch("BoardSpawnBlockFromMatchTest");

class BoardSpecialMatchEventTest : public SwapTest {
    void Listen() override {
        // Takes whatever the events hand over, since all that counts is that one of them came.
        auto hear = [this](auto&&...) { _isCombo = true; };
        _board->AsteriskBreakEvent.Register(this, hear);
        _board->CrossBreakEvent.Register(this, hear);
        Place("any_column_breaker", {{1, 0}});
        Place("any_row_breaker", {{1, 1}});
    }
    bool checkIfTestPassed() override { return _isCombo; }
    bool _isCombo = false;
};
const Register<BoardSpecialMatchEventTest> specialMatch("BoardSpecialMatchEventTest");

// A swap in a level that wants red and blue pieces.
class LevelSwapTest : public SwapTest {
protected:
    explicit LevelSwapTest(int pieces) : _pieces(pieces) {}
    // The level comes before Listen, which may need its goal trackers. So does the state, which
    // could otherwise end up among those that BoardStateChangeTest records.
    void setupTest() override {
        auto level = std::make_shared<LevelDefinition>();
        level->BoardModel = _board;
        level->Goals = {{.Color = RED, .Value = _pieces}, {.Color = BLUE, .Value = _pieces}};
        _level = std::make_shared<InGameModel>();
        _level->InitFromBoardModel(_board, level);
        _board->SetMyState(BoardState::AWAITING_MOVE);
        SwapTest::setupTest();
    }
    std::shared_ptr<InGameModel> _level;

private:
    int _pieces;
};

class BoardStateChangeTest : public LevelSwapTest {
public:
    // 100 of each colour are more than the 81 cells hold, so no single clearing reaches the goals.
    BoardStateChangeTest() : LevelSwapTest(100) {}

private:
    void Listen() override {
        _board->BoardStateChangeEvent.Register(this, [this](BoardState state) {
            using enum BoardModel::BoardState;
            bool isExpected =
                state == AWAITING_MOVE || state == SWAPPING || state == REDUCING || state == BALANCING_SWAP_LAYER;
            Assert::That(isExpected, "Got unexpected state change");
            _states.push_back(state);
        });
    }
    // From the swap to the next move, whatever cascades there are in between.
    bool checkIfTestPassed() override {
        using enum BoardModel::BoardState;
        const std::vector<BoardState> first{SWAPPING, REDUCING, BALANCING_SWAP_LAYER};
        // SWAPPING, REDUCING, BALANCING_SWAP_LAYER, REDUCING, BALANCING_SWAP_LAYER, AWAITING_MOVE
        // passes, for example: only the first three and the last are compared.
        return _states.size() > first.size() && std::equal(first.begin(), first.end(), _states.begin()) &&
               _states.back() == AWAITING_MOVE;
    }
    std::vector<BoardState> _states;
};
const Register<BoardStateChangeTest> stateChange("BoardStateChangeTest");

class GoalProgressChangedEventTest : public LevelSwapTest {
public:
    GoalProgressChangedEventTest() : LevelSwapTest(3) {}

private:
    void Listen() override {
        for (std::size_t goal : {0, 1})
            _level->GoalTrackers[goal]->ProgressChangedEvent.Register(this,
                                                                      [this, goal](int, float) { _told[goal]++; });
    }
    // Each colour loses three pieces in the match, and each goal has to tell of progress at least
    // three times.
    bool checkIfTestPassed() override { return _told[0] > 2 && _told[1] > 2; }
    int _told[2] = {};
};
const Register<GoalProgressChangedEventTest> goalProgress("GoalProgressChangedEventTest");
}
