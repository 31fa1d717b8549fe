// Every way to set a piece off, against every kind of obstacle and special piece. To add a target, add a line to the
// table at the end.
#include "tools/devtools/tests/hit_target_sub_tests.h"
#include "tools/devtools/tests/test_rows.h"
#include <variant>

namespace {

using Way = HitTargetSubTest::Way;
using Breaker = BreakerHitsTargetSubTest;

// ---------------------------------------------------------------------- Ways to hit a target

constexpr Way match{"MATCH", {2, 1}}, matchBeside{"ADJACENT", {3, 0}};
// The second value is the target's cell and the third the start, {0, 0} when left out. farBomb
// keeps the distance that bomb has: from {0, 4} to {1, 5} is again one step in x and one in y.
constexpr Way bomb{"yellow_bomb_breaker", {1, 1}}, farBomb{"yellow_bomb_breaker", {1, 5}, {0, 4}};
constexpr Way row{"yellow_row_breaker", {8, 0}}, column{"yellow_column_breaker", {0, 8}};
constexpr Way cross{"yellow_x_breaker", {6, 6}}, longCross{"yellow_x_breaker", {8, 8}};
constexpr Way rocketBeside{"yellow_rocket", {1, 0}}, rainbow{"rainbow", {8, 0}};
constexpr Way amulet{"yellow_mini_amulet", {8, 0}}, pie{"colored_pie", {8, 0}}, twoRainbows{"double_rainbow", {8, 0}};

// A breaker in a match is judged by all that it clears.
using Case = std::variant<Way, const Breaker::Kind*>;
using Cases = std::vector<Case>;
// Only the addresses of the Kinds are taken here, so these lines may run before the Kinds
// themselves are built.
const Case inBomb = &Breaker::Bomb, inColumn = &Breaker::Column, inRow = &Breaker::Row, inCross = &Breaker::X,
           inRocket = &Breaker::Butterfly, inRainbow = &Breaker::Rainbow;

// What stands in the way of pieces is hit by matches beside it.
const Cases onObstacle{matchBeside, bomb, cross, row, column, rainbow, amulet, pie, twoRainbows};
const Cases onPiece{match, bomb, longCross, row, column, rocketBeside, rainbow, amulet, pie, twoRainbows};
// Two sorts of case are mixed. The Kinds expect exact cells and so need the group's
// TargetFootprint, while the Ways only ask that the target breaks.
const Cases onBreaker{match, inBomb, inColumn, inRow, inCross, inRocket, inRainbow, amulet, pie, twoRainbows};
// Neither match nor matchBeside is in this list, and the rainbow is the Way rather than the Kind,
// so what else it clears is not judged.
const Cases onCover{inBomb, inColumn, inRow, inCross, inRocket, rainbow, amulet, pie, twoRainbows};

// ---------------------------------------------------------------------- Targets

struct Group {
    const char* Name;
    std::vector<const char*> Targets;
    Cases HitBy;
    // What the target clears in turn, for the breakers in a match.
    TestUtil::Cells TargetFootprint = {};
};

class AnyBreakerHitsTest : public BaseIntegrationTestGroup {
protected:
    explicit AnyBreakerHitsTest(const Group& group) : _group(group) {}
    // Pairs each target with each case of the group, target by target. With two targets and the
    // ten cases of onPiece, the group of yellow_stun and yellow_plus2 gives 20 sub-tests, the
    // first ten for yellow_stun. A Case holds one of two types, so what is not a Way must be a
    // Kind; a third type in the variant would need its own branch here, or std::get throws.
    SubTests MakeSubTests() const override {
        SubTests tests;
        for (auto* target : _group.Targets)
            for (auto& each : _group.HitBy)
                if (auto* way = std::get_if<Way>(&each))
                    tests.push_back(std::make_unique<HitTargetSubTest>(*way, target));
                else
                    tests.push_back(std::make_unique<Breaker>(*std::get<1>(each), target, _group.TargetFootprint));
        return tests;
    }

private:
    // Only refers to the row, which therefore has to outlive the test. The rows of groups last as
    // long as the program.
    const Group& _group;
};

// These footprints and the case lists must stay above groups, which copies them. Globals of one
// file are built from top to bottom, so a row would otherwise copy a list that is not there yet.
const auto itself = TestUtil::GenerateMatchObjectFootprint();
const auto columnOf = TestUtil::GenerateColumnFootprint(0), rowOf = TestUtil::GenerateRowFootprint(0),
           crossOf = TestUtil::GenerateXBreakerFootprint();

// A row may leave out the footprint only if its cases are all Ways, which don't use it. With a
// Kind in the list, an empty footprint would mean that the target clears nothing in turn.
const Group groups[] = {
    {"AnyBreakerHitsBombTest", {"yellow_bomb_breaker"}, onBreaker, BombFootprint(1)},
    {"AnyBreakerHitsColumnBreakerTest", {"yellow_column_breaker"}, onBreaker, columnOf},
    {"AnyBreakerHitsRowBreakerTest", {"yellow_row_breaker"}, onBreaker, rowOf},
    {"AnyBreakerHitsXTest", {"yellow_x_breaker"}, onBreaker, crossOf},
    {"AnyBreakerHitsShoeTest", {"yellow_shoe"}, onBreaker, itself},
    {"AnyBreakerHitsCageTest", {"cage_1"}, onCover, itself},
    {"AnyBreakerHitsCoverTest", {"ice_1"}, onCover, itself},
    {"AnyBreakerHitsWaffleTest", {"waffle_1"}, onCover, itself},
    {"AnyBreakerHitsButterflyTest",
     {"yellow_rocket"},
     {match, bomb, longCross, row, column, rainbow, amulet, pie, twoRainbows}},
    {"AnyBreakerHitsMysteryBoxTest", {"yellow_mystery_box"}, onPiece},
    {"AnyBreakerHitsStunPlusMovesTest", {"yellow_stun", "yellow_plus2"}, onPiece},
    {"AnyBreakerHitsCloudTest", {"web_builder_1"}, onObstacle},
    {"AnyBreakerHitsFlanTest", {"flan_1"}, onObstacle},
    {"AnyBreakerHitsIceTest", {"cocoon_1"}, onObstacle},
    {"AnyBreakerHitsRocksTest", {"rocks_1"}, onObstacle},
    {"AnyBreakerHitsMiniAmuletTest",
     {"yellow_mini_amulet"},
     {matchBeside, farBomb, cross, row, column, rainbow, amulet, pie, twoRainbows}},
    {"AnyBreakerHitsGeneratorTest",
     {"generator_bomb_breaker"},
     {matchBeside, bomb, longCross, row, column, rocketBeside, rainbow, amulet, pie, twoRainbows}},
    {"AnyBreakerHitsColoredPieTest", {"colored_pie"}, {matchBeside, rainbow, amulet}},
};
const TestRows<AnyBreakerHitsTest, groups> hitsTarget;

// ---------------------------------------------------------------------- Two breakers together

TestUtil::Cells Union(TestUtil::Cells first, const TestUtil::Cells& second) {
    // The first list is taken by value, so the caller's stays as it was. Duplicates are kept: a
    // cell in both lists is in the result twice.
    first.insert(first.end(), second.begin(), second.end());
    return first;
}

class ComboWithSpecialBreakerTest : public BaseIntegrationTestGroup {
    SubTests MakeSubTests() const override {
        constexpr const char *c = "yellow_column_breaker", *r = "yellow_row_breaker", *x = "yellow_x_breaker",
                             *b = "yellow_bomb_breaker";
        // The order counts, as star is built from plus.
        auto plus = Union(rowOf, columnOf), star = Union(plus, crossOf),
             wideCross = Union(TestUtil::GenerateColumnFootprint(1), TestUtil::GenerateRowFootprint(1));
        struct Combo {
            const char *first, *second;
            // Refers to one of the local lists above, which outlive the loop. The sub-test takes
            // its footprint by value, so it keeps nothing of this function.
            const TestUtil::Cells& footprint;
        };
        SubTests tests;
        auto largeBomb = BombFootprint(2);
        // Mixed pairs stand in both orders with the same footprint, so the result may not depend
        // on which breaker comes first.
        for (auto& combo : {Combo{c, c, plus},
                            {r, c, plus},
                            {c, r, plus},
                            {r, r, plus},
                            {c, x, star},
                            {r, x, star},
                            {x, c, star},
                            {x, r, star},
                            {x, x, star},
                            {c, b, wideCross},
                            {b, c, wideCross},
                            {r, b, wideCross},
                            {b, r, wideCross},
                            {b, b, largeBomb}})
            tests.push_back(
                std::make_unique<ComboWithSpecialBreakerSubTest>(combo.first, combo.second, combo.footprint));
        return tests;
    }
};
const Register<ComboWithSpecialBreakerTest> combos("ComboWithSpecialBreakerTest");
}
