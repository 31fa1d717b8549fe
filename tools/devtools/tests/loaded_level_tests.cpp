// One mechanic each, on a level of its own and on the board that players see.
#include "board/level/in_game_model.h"
#include "board/level/spawner_model.h"
#include "board/obstacles/containers.h"
#include "board/obstacles/generators.h"
#include "board/obstacles/hiders.h"
#include "board/obstacles/moving_locks.h"
#include "board/powers/boosters/booster_controller.h"
#include "board/rules/areas/spawners.h"
#include "board/rules/hints/hints.h"
#include "core/log/assert.h"
#include "tools/devtools/tests/loaded_level_test.h"

using enum BlockTypes;
using TopBoardState = BoardModel::TopBoardState;

namespace {

// An empty cell gives a default Kind, so callers can compare without asking for null first.
BlockModel::Kind KindAt(const BoardModel& board, int x, int y) {
    auto* piece = board.GetSwappableBlock(x, y);
    return piece ? piece->MyKind() : BlockModel::Kind();
}

// ---------------------------------------------------------------------- One move

// A test that makes one move and judges the board when it has come to rest.
class OneMoveTest : public BaseLoadedLevelTest {
protected:
    OneMoveTest(std::string_view levelFile, Vector2Int from, Vector2Int to)
        : BaseLoadedLevelTest(levelFile), _from(from), _to(to) {}
    // Asked once, on the first frame that finds the board at rest after the move. Its answer is
    // final, as the check then returns true either way.
    virtual bool IsRight(const BoardModel& board) const = 0;

    // The move is made before the polling opens, so the rest before it can't be taken for the end
    // of the test.
    void setupTest() override { Assert::That(Level.ForceSwap(_from, _to), "The board refuses the move"); }
    bool checkIfTestPassed() override {
        if (!Level.Board().IsAtRest()) return false;
        _result = IsRight(Level.Board());
        return true;
    }

private:
    Vector2Int _from, _to;
};

// The bomb that was hidden has come out and fallen.
class BlockHiderLevelTest : public OneMoveTest {
public:
    BlockHiderLevelTest() : OneMoveTest("BlockHiderLevelTest.json", {3, 1}, {4, 1}) {}

private:
    void setupTest() override {
        // The hidden piece is noted before the move, while the hider still has to be there.
        // Without a hider at (2, 2) it stays null, and IsRight is false.
        if (auto* hider = Level.Board().GetTile(2, 2)->GetBlockHider()) _hiddenBlock = hider->HiddenBlock;
        OneMoveTest::setupTest();
    }
    bool IsRight(const BoardModel& board) const override {
        // The piece has to lie one cell below the hider, at (2, 1). Kinds are compared and not
        // pointers, so a piece of the same kind will do.
        return _hiddenBlock && _hiddenBlock->Type() == BOMB_BREAKER && _hiddenBlock->MyKind() == KindAt(board, 2, 1);
    }
    BlockPtr _hiddenBlock;
};
const Register<BlockHiderLevelTest> blockHider("BlockHiderLevelTest");

// The match takes the pieces of both gateways, and new ones come through them.
class GatewayLevelTest : public OneMoveTest {
public:
    GatewayLevelTest() : OneMoveTest("GatewayLevelTest.json", {2, 2}, {2, 3}) {}

private:
    bool IsRight(const BoardModel& board) const override {
        // Only the colour counts, at the two cells on either side of (2, 2), where the swap
        // begins.
        return KindAt(board, 1, 2).Color == BlockColors::ORANGE && KindAt(board, 3, 2).Color == BlockColors::ORANGE;
    }
};
const Register<GatewayLevelTest> gateway("GatewayLevelTest");

// The last charge makes it throw three rainbows, and it begins anew.
class GeneratorLevelTest : public OneMoveTest {
public:
    GeneratorLevelTest() : OneMoveTest("GeneratorLevelTest.json", {3, 1}, {4, 1}) {}

private:
    bool IsRight(const BoardModel& board) const override {
        std::vector<std::string> rainbows;
        // Rainbows are counted over the whole board, wherever they have landed. Their texts are
        // kept for the log, which helps when the count is wrong.
        board.ForAllTiles([&](const TileModel& tile) {
            if (tile.SwappableBlock() && tile.SwappableBlock()->IsRainbow()) rainbows.push_back(tile.ToString());
        });
        auto* generator = board.GetTile(2, 2)->GetGenerator();
        if (!generator) return false;
        Log::Info(this, "Rainbows found {0} and generator currently have {1} breaks and {2} charges", rainbows.size(),
                  generator->Breaks, generator->Charges);
        for (auto& tile : rainbows) Log::Info(this, "Rainbow at: {0}", tile);
        Log::Info(this, "END GeneratorLevelTest output");
        // Breaks equal to Charges means that the count is full again. A generator left at 0 of 3
        // would fail here even with three rainbows on the board.
        return rainbows.size() == 3 && generator->Breaks == generator->Charges;
    }
};
const Register<GeneratorLevelTest> generator("GeneratorLevelTest");

// A line goes both ways. An iron ball stops it before one rock, and it breaks the other.
class SwappableMetalRockTest : public OneMoveTest {
public:
    SwappableMetalRockTest() : OneMoveTest("SwappableMetalRockTest.json", {1, 1}, {2, 1}) {}

private:
    bool IsRight(const BoardModel& board) const override {
        // Both ends of row 2 are needed. A line that passes the ball would take the rock at (0, 2)
        // as well, and one that never starts would leave the rock at (4, 2).
        return board.GetTile(0, 2)->GetRocksBlock() && !board.GetTile(4, 2)->GetRocksBlock();
    }
};
const Register<SwappableMetalRockTest> swappableMetalRock("SwappableMetalRockTest");

// Pieces fall through holes until every cell is full.
class WaterBlockFillTest : public OneMoveTest {
public:
    WaterBlockFillTest() : OneMoveTest("WaterBlockFillTest.json", {4, 6}, {4, 5}) {}

private:
    bool IsRight(const BoardModel& board) const override {
        bool isFull = true;
        board.ForAllTiles([&](const TileModel& tile) {
            // Cells that can't hold a swappable piece count as filled. One gap anywhere makes the
            // result false, since `&=` never turns it back.
            bool isFilled = !tile.CanHoldSwappableBlock() || tile.SwappableBlock();
            Assert::That(isFilled, "Found an unfilled tile on: {0}", tile.ToString());
            isFull &= isFilled;
        });
        return isFull;
    }
};
const Register<WaterBlockFillTest> waterBlockFill("WaterBlockFillTest");

// ---------------------------------------------------------------------- Cages

// A test in moves: each begins when the board has come to rest after the one before.
class CageMovesTest : public BaseLoadedLevelTest {
protected:
    using BaseLoadedLevelTest::BaseLoadedLevelTest;
    // Nothing happens here, because Move(0) makes the first move as soon as the polling finds the
    // board at rest.
    void setupTest() override {}
    // Makes the next move, and judges the last. True: that was the last.
    virtual bool Move(int number) = 0;

    // The number rises only when Move is called, as `&&` stops before it on a busy board. So the
    // moves come as 0, 1, 2 without gaps, however many frames lie between them.
    bool checkIfTestPassed() override { return Level.Board().IsAtRest() && Move(_moves++); }

    // The matches of the move break at once, and nothing falls yet.
    void SwapAtOnce(Vector2Int from, Vector2Int to) {
        // The answer of the swap isn't used. A refused move shows in what the caller checks next.
        Level.ForceSwap(from, to);
        Level.Board().FinishStep();
    }
    void CheckThatItStayed(const BlockPtr& piece, Vector2Int cell, std::string_view below) const {
        // Pointers are compared, so another piece of the same kind in that cell doesn't pass for
        // the old one. A null piece fails too, and is called "Nothing" in the message.
        Assert::That(piece && piece.get() == Level.Board().GetSwappableBlock(cell.x, cell.y),
                     "{0} at ( {1}, {2}) moved while there's {3} below!", piece ? piece->ToString() : "Nothing", cell.x,
                     cell.y, below);
    }
    // The piece that was caged is free, and nothing lies over it.
    bool IsOpen(Vector2Int cage) const {
        // To be asked straight after SwapAtOnce, because the cell above may fill again once pieces
        // fall. For a cage at (2, 2) that cell is (2, 3), which the match just made must have
        // emptied.
        auto* tile = Level.Board().GetTile(cage);
        bool isFree = !tile->ContainerBlock() && tile->SwappableBlock() && tile->SwappableBlock()->Swappable;
        Assert::That(isFree, "Cage did not break correctly at ({0}, {1})", cage.x, cage.y);
        bool isEmptyAbove = !Level.Board().GetSwappableBlock(cage.x, cage.y + 1);
        Assert::That(isEmptyAbove, "A random piece filled in above target cage");
        return isFree && isEmptyAbove;
    }

private:
    int _moves = 0;
};

class CageTest : public CageMovesTest {
public:
    CageTest() : CageMovesTest("CageTest.json") {}

private:
    bool Move(int number) override {
        if (number == 0) {
            // The piece over the cage is noted before anything moves. The first move then plays in
            // row 0, below the cage at (2, 2), to see whether the piece comes down through it.
            _above = Level.Board().GetTile(2, 3)->KeepPiece();
            Level.ForceSwap({2, 0}, {3, 0});
            return false;
        }
        // By now the board has come to rest again, so the piece has had its chance to fall.
        CheckThatItStayed(_above, {2, 3}, "a cage");
        SwapAtOnce({2, 3}, {3, 3});
        // Judged in the same call as the swap, since by the next frame new pieces could lie over
        // the cage.
        _result = IsOpen({2, 2});
        return true;
    }
    BlockPtr _above;
};
const Register<CageTest> cage("CageTest");

// Matches beside a cage of ice wear it down. One that is hit twice at once loses one layer only.
class IceCageTest : public CageMovesTest {
public:
    IceCageTest() : CageMovesTest("IceCageTest.json") {}

private:
    // Two matches follow each other in the second call, with no rest between them. The first must
    // open the cage at (2, 2) and take one of two layers at (1, 2), and the second is made with
    // the piece that was freed.
    bool Move(int number) override {
        auto& board = Level.Board();
        if (number == 0) {
            _above = board.GetTile(2, 3)->KeepPiece();
            _left = board.GetTile(1, 2)->KeepPiece();
            Level.ForceSwap({2, 0}, {3, 0});
            return false;
        }
        CheckThatItStayed(_above, {2, 3}, "an ice cage");
        SwapAtOnce({3, 3}, {4, 3});
        bool isOpen = IsOpen({2, 2});
        // From two layers one hit leaves Breaks at 1. A null here means that the cage is gone
        // altogether.
        auto* thick = board.GetTile(1, 2)->IceCage();
        Assert::That(thick && thick->Breaks == 1, "2 layer ice cage at (1, 2) did not break correctly");
        // This swap needs the piece at (2, 2) to be free, so it can only come after the first
        // match has opened that cage.
        SwapAtOnce({2, 2}, {2, 3});
        // The second match may take the last layer at (1, 2) but not the piece in it. If the hit
        // counted twice, the piece would go as well and the pointers would differ.
        bool isLeft = _left.get() == board.GetSwappableBlock(1, 2);
        Assert::That(isLeft, "Duplicated adjacent clear occurred at (1, 2)");
        _result = isOpen && isLeft;
        return true;
    }
    BlockPtr _above, _left;
};
const Register<IceCageTest> iceCage("IceCageTest");

// The cage jumps after the first move. The second one matches the piece that it went to.
class MovingContainerTest : public CageMovesTest {
public:
    MovingContainerTest() : CageMovesTest("MovingContainerTest.json") {}

private:
    // Call 0 notes the cage and makes the first move, call 1 checks the jump and plays the second,
    // and call 2 only judges.
    bool Move(int number) override {
        auto& board = Level.Board();
        if (number == 0) {
            // The level must have at least one moving lock, as `front()` needs one. The shared
            // pointer keeps the model readable after the board has let go of it, so that Broken
            // can still be asked at the end.
            _movingCage = board.MovingLocks.OnBoard.front();
            Level.ForceSwap({1, 5}, {2, 5});
            return false;
        }
        Log::Debug(this, "Stage {0} of Moving Container Test", number);
        if (number == 1) {
            Assert::That(_movingCage->X() && _movingCage->Y(),
                         "Cage did not move to a different location after one swap!");
            Level.ForceSwap({2, 0}, {3, 0});
            return false;
        }
        Assert::That(_movingCage->Broken, "Cage did not break correctly!");
        _result = _movingCage->Broken;
        return true;
    }
    std::shared_ptr<MovingContainerModel> _movingCage;
};
const Register<MovingContainerTest> movingContainer("MovingContainerTest");

// ---------------------------------------------------------------------- Whole levels

// A test that plays until the level is over.
class WholeLevelTest : public BaseLoadedLevelTest {
public:
    // A whole level takes many moves, each with its falls, so it gets four times the 30 seconds of
    // the base.
    float TimeLimit() const override { return 120; }

protected:
    using BaseLoadedLevelTest::BaseLoadedLevelTest;
    // A level can also end without its goals. The event leaves a mark, by which IsRight tells the
    // two endings apart.
    void setupTest() override {
        Level.Session().GoalCompletedEvent.Register(this, [this] { _areGoalsMet = true; });
    }
    // Plays the first hint that wins shoes, or else the first of all: with shoe counts of 0, 2 and
    // 1 it takes the second. Without hints it does nothing, and is asked again on the next frame
    // at rest.
    virtual void Move(BoardModel& board) {
        auto& hints = board.Hints.FindAllActiveHints();
        if (hints.empty()) return;
        auto withShoes = std::ranges::find_if(hints, [](auto& hint) { return hint->ShoeCount > 0; });
        auto& hint = withShoes == hints.end() ? *hints.front() : **withShoes;
        board.Swap(hint.SourceX, hint.SourceY, hint.DestinationX, hint.DestinationY);
    }
    virtual bool IsRight() const { return _areGoalsMet; }

    bool checkIfTestPassed() override {
        auto& board = Level.Board();
        // The end is looked for before the rest, so no move is tried on a level that is over. A
        // level that never ends is left to the time limit.
        if (board.TopState() == TopBoardState::GAMEOVER) {
            _result = IsRight();
            return true;
        }
        if (board.IsAtRest()) Move(board);
        return false;
    }
    bool _areGoalsMet = false;
};

// Adds only its level. The hints play it, and it passes if the goals were completed by the time
// the game is over.
class CompanionModeTest : public WholeLevelTest {
public:
    CompanionModeTest() : WholeLevelTest("CompanionModeTestLevel.json") {}
};
const Register<CompanionModeTest> companionMode("CompanionModeTest");

// One match brings the tortoise to its flag, while the hare takes a step.
class RaceModeTest : public WholeLevelTest {
public:
    RaceModeTest() : WholeLevelTest("RaceModeTestLevel.json") {}

private:
    void setupTest() override {
        // The base has to be called, or `_areGoalsMet` would stay false and the test could never
        // pass.
        WholeLevelTest::setupTest();
        auto& board = Level.Board();
        board.AdvanceCompanionEvent.Register(this, [this](auto&, auto&) { _steps++; });
        board.AdvanceRivalEvent.Register(this, [this](auto&, auto&) { _rivalSteps++; });
    }
    // Hints play no part here. Should the board rest again before the level is over, the same swap
    // is tried once more.
    void Move(BoardModel& board) override { board.Swap(2, 1, 2, 0); }
    // The companion must take three steps exactly, while for the rival any number from one up will
    // do.
    bool IsRight() const override { return _areGoalsMet && _steps == 3 && _rivalSteps > 0; }
    int _steps = 0, _rivalSteps = 0;
};
const Register<RaceModeTest> raceMode("RaceModeTest");

// In the course of the level the spawners stop pouring the colours that are no longer wanted.
class ObjectiveColorBalanceTest : public WholeLevelTest {
public:
    ObjectiveColorBalanceTest() : WholeLevelTest("ObjectiveColorBalanceTest.json") {}

private:
    // The base isn't called, since the goals don't count here: IsRight looks at the colours alone.
    void setupTest() override {
        Level.Board().BlockBreakEvent.Register(this, &ObjectiveColorBalanceTest::OnBlockBreak);
    }
    // Each break overwrites the answer, so the ratios at the last break before the end decide. It
    // isn't enough that they were right for a while.
    void OnBlockBreak(TileModel*, BlockModel*, bool, float) {
        using enum BlockColors;
        const ColorRatio final{{BLUE, 0}, {RED, 0}, {GREEN, 1}, {ORANGE, 1}, {PURPLE, 1}, {YELLOW, 1}};
        // Only the first spawner is looked at, so the level must have one. Without ratios of its
        // own the answer is false.
        auto& ratios = Level.Board().Spawners.SpawnersOnBoard.front()->ColorRatios;
        _colorUpdated = ratios && *ratios == final;
    }
    bool IsRight() const override { return _colorUpdated; }
    bool _colorUpdated = false;
};
const Register<ObjectiveColorBalanceTest> objectiveColorBalance("ObjectiveColorBalanceTest");

// ---------------------------------------------------------------------- What helps the player

// The rocket that the player throws is told of once, with its cell, and paid for once.
class BoosterEventTest : public BaseLoadedLevelTest {
public:
    BoosterEventTest() : BaseLoadedLevelTest("BoardTestLevel.json") {}

private:
    static constexpr Vector2Int TEST_POS{1, 1};

    void setupTest() override {
        auto boosters = BoosterController::instance();
        // The controller gets a pointer to the member. A local booster would be gone when
        // setupTest returns, while the rocket may still be under way.
        boosters->SelectedBooster = &_booster;
        // Both handlers are in place before the booster is used, so that events raised within that
        // call are counted too.
        boosters->BoosterActivatedEvent.Register(this, [this](BoosterType type, int x, int y) {
            _activated++;
            _isRightPlace = type == BoosterType::ROCKET && Vector2Int(x, y) == TEST_POS;
            Log::Debug(this, "Booster {0} activated at ({1})! Count: {2}", engine::NameOf(type),
                       Vector2Int(x, y).ToString(), _activated);
        });
        boosters->BoosterUsedEvent.Register(this, [this](BoosterType type) {
            // The comparison adds 1 for a rocket and 0 for another type.
            _used += type == BoosterType::ROCKET;
            Log::Debug(this, "Booster {0} used! Count: {1}", engine::NameOf(type), _used);
        });
        boosters->UseBoosterOnBlock(Level.Board().GetTile(TEST_POS));
    }
    bool checkIfTestPassed() override {
        // Rest alone isn't enough, as the board may be at rest before the rocket has done
        // anything. So the payment is awaited as well.
        if (!Level.Board().IsAtRest() || !_used) return false;
        _result = _activated == 1 && _used == 1 && _isRightPlace;
        return true;
    }
    BoosterGameModel _booster{{.Type = BoosterType::ROCKET}};
    int _activated = 0, _used = 0;
    bool _isRightPlace = false;
};
const Register<BoosterEventTest> boosterEvent("BoosterEventTest");

// Hints come one after the other while the board awaits a move, and only then.
class HintStateTest : public BaseLoadedLevelTest {
public:
    HintStateTest() : BaseLoadedLevelTest("BoardTestLevel.json") {}

private:
    // The handlers come first, so that the changes of state which the swap sets off are counted.
    // The swap is meant to be refused, and hints must be paused even then.
    void setupTest() override {
        auto& board = Level.Board();
        board.HintSwapEvent.Register(this, [this](Hint*) { _hintSwapEvents++; });
        board.HintStateChangeEvent.Register(this, &HintStateTest::OnHintStateChange);
        Assert::That(!Level.ForceSwap({0, 0}, {1, 0}), "The first move should be refused");
        Assert::That(board.CurrentHintState() == BoardModel::HintState::HINT_PAUSED,
                     "Hint is still enabled when pieces swap!");
    }
    // Exactly one of the two may hold at each change: the board awaits a move, or the hints are
    // paused. Both together fail the second assert, and neither fails the first.
    void OnHintStateChange(BoardModel::HintState state) {
        _hintStateChangeEvents++;
        bool awaitsMove = Level.Board().MyState() == BoardModel::BoardState::AWAITING_MOVE;
        bool isPaused = state == BoardModel::HintState::HINT_PAUSED;
        Assert::That(awaitsMove || isPaused, "Hint is trigger when Board is not in AWAITING_MOVE state!");
        Assert::That(!awaitsMove || !isPaused, "Hint is disabled when Board is in AWAITING_MOVE state!");
    }
    bool checkIfTestPassed() override {
        // Taken anew on each frame until seven changes of state have come, and the value of that
        // frame counts. A third hint swap by then makes the test fail just as a missing second one
        // does.
        _result = _hintSwapEvents == 2;
        return _hintStateChangeEvents >= 7;
    }
    int _hintSwapEvents = 0, _hintStateChangeEvents = 0;
};
const Register<HintStateTest> hintState("HintStateTest");
}
