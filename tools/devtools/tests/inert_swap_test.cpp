#include "tools/devtools/tests/sub_test.h"

// Pieces that must not trade places.

namespace {

using Names = std::vector<std::string>;

// Two pieces lie side by side where a swap gives no match. Nothing breaks. What can't move at all isn't even tried: the
// board tells of no invalid swap.
class InertSwapSubTest : public IIntegrationSubTest, public engine::Owner {
public:
    InertSwapSubTest(std::string first, std::string second, bool invalidSwapOK)
        : _firstBlockname(std::move(first)), _secondBlockname(std::move(second)),
          _invalidSwapOK(invalidSwapOK || IsFlan(_firstBlockname) || IsFlan(_secondBlockname)) {}

    std::string SubTestName() const override {
        return "InertSwapSubTest {first block = " + _firstBlockname + ", second block = " + _secondBlockname + "}";
    }
    void SetupTest() override {
        _board = BoardModel::CreateSimpleBoard(9);
        _board->BlockBreakEvent.Register(this, [this](auto*, auto*, bool, float) { _hasBroken = true; });
        _board->InvalidSwapEvent.Register(this, [this](int, int, int, int) { _wasInvalid = true; });
        TestUtil::CreateBlockFromName(_board.get(), 0, 1, _firstBlockname);
        TestUtil::CreateBlockFromName(_board.get(), 1, 1, _secondBlockname);
        _hasSwapped = _board->Swap(0, 1, 1, 1);
    }
    SubTestStatus GetStatus() const override {
        // A breaker can be fired by a swap with anything that moves. It goes off later.
        bool shallSwap = Fires(_firstBlockname, _secondBlockname) || Fires(_secondBlockname, _firstBlockname);
        bool isRight = _hasSwapped == shallSwap && !_hasBroken && (!_wasInvalid || _invalidSwapOK);
        return isRight ? SubTestStatus::passed : SubTestStatus::failed;
    }
    void DestroySubTest() override { _board = nullptr; }

private:
    static bool IsFlan(std::string_view name) { return name.starts_with("flan"); }
    static bool Fires(std::string_view breaker, std::string_view other) {
        return (breaker.ends_with("_breaker") || breaker.ends_with("_rocket")) &&
               (IsFlan(other) || other == "green" || other == "green_shoe");
    }

    std::string _firstBlockname, _secondBlockname;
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
        SubTests tests;
        AddPairs(tests, inert, inert, false);
        AddPairs(tests, inert, greenOrRainbow, false);
        AddPairs(tests, yellowOrRainbow, inert, false);
        AddPairs(tests, {"green", "green_shoe"}, yellow, true);
        return tests;
    }
    static Names Swappable(const std::string& color) {
        Names names{color};
        for (auto kind : {"shoe", "bomb_breaker", "column_breaker", "row_breaker", "rocket", "x_breaker", "mystery_box",
                          "plus2", "stun"})
            names.push_back(color + "_" + kind);
        return names;
    }
    static void AddPairs(SubTests& tests, const Names& firsts, const Names& seconds, bool invalidSwapOK) {
        for (auto& first : firsts)
            for (auto& second : seconds)
                tests.push_back(std::make_unique<InertSwapSubTest>(first, second, invalidSwapOK));
    }
};
const Register<InertBlockSwapTest> registered("InertBlockSwapTest");
}
