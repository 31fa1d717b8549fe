/*
 * Builds pairs of piece names, lays each pair side by side on a board of its own and tries one
 * swap. The group makes the pairs from lists of names, and each sub-test does its swap during
 * setup. Events of the board set flags meanwhile, and the status is worked out from these and the
 * result of the swap. A few pairs with a breaker or rocket are expected to swap, yet even there no
 * break may have been reported.
 */
#include "tools/devtools/tests/sub_test.h"

// Pieces that must not trade places.

namespace {

using Names = std::vector<std::string>;

struct Pair {
    std::string First, Second;
    bool InvalidSwapOK;
};

// Two pieces lie side by side where a swap gives no match. Nothing breaks. What can't move at all isn't even tried: the
// board tells of no invalid swap.
class InertSwapSubTest : public IIntegrationSubTest, public engine::Owner {
public:
    // Reads the member _pair, since the parameter has been moved from. This works because _pair is
    // declared before _invalidSwapOK, and members are built in that order. A flan on either side
    // allows the invalid swap even if the pair says false, as for flan_1 with rocks_1.
    InertSwapSubTest(std::size_t testOrdinal, std::size_t subTestCount, Pair pair)
        : _testOrdinal(testOrdinal), _subTestCount(subTestCount), _pair(std::move(pair)),
          _invalidSwapOK(_pair.InvalidSwapOK || IsFlan(_pair.First) || IsFlan(_pair.Second)) {}

    std::string SubTestName() const override {
        return "InertSwapSubTest(" + std::to_string(_testOrdinal) + " of " + std::to_string(_subTestCount) +
               ") {first block = " + _pair.First + ", second block = " + _pair.Second + "}";
    }
    // The handlers are registered before the swap, so that events raised within it are counted
    // too.
    void SetupTest() override {
        _board = BoardModel::CreateSimpleBoard(9);
        _board->BlockBreakEvent.Register(this, &InertSwapSubTest::onBlockBreak);
        _board->InvalidSwapEvent.Register(this, &InertSwapSubTest::onInvalidSwapDetected);
        TestUtil::CreateBlockFromName(_board.get(), 0, 1, _pair.First);
        TestUtil::CreateBlockFromName(_board.get(), 1, 1, _pair.Second);
        _hasSwapped = _board->Swap(0, 1, 1, 1);
    }
    // Worked out afresh at each call. For yellow_rocket and flan_1 the swap must have succeeded;
    // for rainbow and flan_1 it must have been refused, as a rainbow does not count as firing
    // here.
    SubTestStatus GetStatus() const override {
        // A breaker can be fired by a swap with anything that moves. It goes off later.
        bool shallSwap = Fires(_pair.First, _pair.Second) || Fires(_pair.Second, _pair.First);
        bool isRight = _hasSwapped == shallSwap && !_hasBroken && !_wasInvalid;
        return isRight ? SubTestStatus::passed : SubTestStatus::failed;
    }
    void DestroySubTest() override { _board = nullptr; }

private:
    void onBlockBreak(TileModel* tile, BlockModel*, bool, float) {
        _hasBroken = true;
        Log::Warning("SubTest", "{0}: Invalid break detected at {1}", SubTestName(), tile->BoardPos.ToString());
    }
    void onInvalidSwapDetected(int x1, int y1, int x2, int y2) {
        if (_invalidSwapOK) return;
        _wasInvalid = true;
        Log::Warning("SubTest", "{0}: Invalid swap when no swap is expected. firstPosition = {1}, secondPosition = {2}",
                     SubTestName(), Vector2Int(x1, y1).ToString(), Vector2Int(x2, y2).ToString());
    }

    static bool IsFlan(std::string_view name) { return name.starts_with("flan"); }
    // Looks one way only, so GetStatus asks twice with the names exchanged. Green and green_shoe
    // are matched as whole names because they are the first pieces of the last list of pairs;
    // another mover added there must be added here.
    static bool Fires(std::string_view breaker, std::string_view other) {
        return (breaker.ends_with("_breaker") || breaker.ends_with("_rocket")) &&
               (IsFlan(other) || other == "green" || other == "green_shoe");
    }

    std::size_t _testOrdinal, _subTestCount;
    Pair _pair;
    bool _invalidSwapOK, _hasSwapped = false, _hasBroken = false, _wasInvalid = false;
    std::shared_ptr<BoardModel> _board;
};

class InertBlockSwapTest : public BaseIntegrationTestGroup {
    SubTests MakeSubTests() const override {
        const Names inert{"rocks_1", "rocks_6", "metal_rock_1", "metal_rock_6", "green_mini_amulet", "colored_pie",
                          "flan_1",  "flan_3",  "cage_1",       "cocoon_1",     "cocoon_6"};
        Names green = Swappable("green"), yellow = Swappable("yellow");
        Names greenOrRainbow = green, yellowOrRainbow = yellow;
        greenOrRainbow.push_back("rainbow");
        yellowOrRainbow.push_back("rainbow");
        // With 11 inert names and 11 in each list with the rainbow, the first three calls give 121
        // pairs each. The last gives 2 times 10, so there are 383 in all.
        std::vector<Pair> pairs;
        AddPairs(pairs, inert, inert, false);
        AddPairs(pairs, inert, greenOrRainbow, false);
        AddPairs(pairs, yellowOrRainbow, inert, false);
        AddPairs(pairs, {"green", "green_shoe"}, yellow, true);
        Log::Info(this, "Generated sub-test list of size = {0}", pairs.size());
        SubTests tests;
        for (auto& pair : pairs)
            tests.push_back(std::make_unique<InertSwapSubTest>(tests.size() + 1, pairs.size(), pair));
        return tests;
    }
    static Names Swappable(const std::string& color) {
        Names names{color};
        for (auto kind : {"shoe", "bomb_breaker", "column_breaker", "row_breaker", "rocket", "x_breaker", "mystery_box",
                          "plus2", "stun"})
            names.push_back(color + "_" + kind);
        return names;
    }
    static void AddPairs(std::vector<Pair>& pairs, const Names& firsts, const Names& seconds, bool invalidSwapOK) {
        for (auto& first : firsts)
            for (auto& second : seconds) pairs.push_back({first, second, invalidSwapOK});
    }
};
const Register<InertBlockSwapTest> registered("InertBlockSwapTest");
}
