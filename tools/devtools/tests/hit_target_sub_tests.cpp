/*
 * Sets up boards on which a special piece, a pair of them or a plain match hits a target, and in
 * most setups writes down which cells are expected to break. The swap or hit that a test is about
 * comes last, when all pieces lie in place. The order of the pieces matters, since a later one may
 * go onto an earlier one in the same cell. Rockets choose their own target, so the setups made for
 * them give the level a goal of yellow.
 */
#include "tools/devtools/tests/hit_target_sub_tests.h"
#include "board/level/goal_tracker_model.h"
#include "board/model/game_resource_manager.h"
#include "board/rules/areas/goals.h"
#include "board/rules/specials/rockets.h"

// Adds twelve cells to the generated footprint, three on each side, one step beyond the radius:
// for radius 1 these are (-1, 2), (0, 2), (1, 2) and their like on the other sides.
TestUtil::Cells BombFootprint(int radius) {
    auto cells = TestUtil::GenerateBombFootprint(radius);
    int beyond = radius + 1;
    for (int i = -1; i <= 1; i++) cells.insert(cells.end(), {{i, beyond}, {i, -beyond}, {beyond, i}, {-beyond, i}});
    return cells;
}

// Rockets choose their target, and what the level wants is the best.
static void WantYellow(BoardModel& board) {
    Goal yellow{.Color = BlockColors::YELLOW, .Value = 99};
    board.Goals.SetGoalTrackers(std::vector{std::make_shared<GoalTrackerModel>(yellow)});
}

// ---------------------------------------------------------------------- Any way

HitTargetSubTest::HitTargetSubTest(const Way& way, const char* target) : _way(way), _targetName(target) {
    _checkTargetBroken = true;
    _relaxedOutcome = true;
}
std::string HitTargetSubTest::SubTestName() const {
    return "HitTargetSubTest with target = " + _targetName + " by " + _way.Breaker;
}

bool HitTargetSubTest::IsTarget(std::initializer_list<const char*> names) const {
    return std::ranges::any_of(names, [&](auto* name) { return _targetName.find(name) != _targetName.npos; });
}

void HitTargetSubTest::setupIntegrationSubTest() {
    // Two words stand for plain matches. Anything else goes to SetOff, as the name of a piece or
    // as double_rainbow for two of them.
    std::string_view breaker = _way.Breaker;
    if (breaker == "MATCH")
        MatchTarget();
    else if (breaker == "ADJACENT")
        MatchBesideTarget();
    else
        SetOff();
}

void HitTargetSubTest::PlaceTarget() {
    _target = CreateBlock(_targetName, _way.Target);
    for (auto modifier : {BlockModel::BlockModifier::PLUS2, BlockModel::BlockModifier::STUN})
        if (_target->Has(modifier)) _targetCarries = modifier;
    // It takes several hits, of which the last is to come.
    if (IsTarget({"mini_amulet", "colored_pie"})) BreakAtLocation(_way.Target);
}

void HitTargetSubTest::MatchTarget() {
    CreateBlock("yellow", {0, 0});
    CreateBlock("yellow", {1, 0});
    PlaceTarget();
    // What lies at (2, 1) comes down to (2, 0), next to the yellow pieces at (0, 0) and (1, 0),
    // and makes three if it is yellow.
    SwapLocations({2, 0}, {2, 1});
}

void HitTargetSubTest::MatchBesideTarget() {
    for (auto cell : {Vector2Int(0, 0), Vector2Int(1, 0), Vector2Int(2, 1)}) CreateBlock("green", cell);
    PlaceTarget();
    // Brings the third green piece down to (2, 0), which makes three in the lowest row.
    SwapLocations({2, 1}, {2, 0});
}

void HitTargetSubTest::SetOff() {
    std::string_view breaker = _way.Breaker;
    auto from = _way.From, above = from + Vector2Int(0, 1);
    // A rainbow takes what is yellow: the piece under the target, or the one over it if the target is hit from beside.
    auto target = NewBlock(_targetName);
    // Asked of a trial piece, since the answer decides where the yellow one goes, and that is laid
    // before the target.
    bool isHitFromBeside = target && target->AdjacentlyBreakable();
    CreateBlock("yellow", _way.Target + Vector2Int(0, isHitFromBeside ? 1 : 0));

    bool isDouble = breaker == "double_rainbow";
    CreateBlock(isDouble ? "rainbow" : breaker, from);
    if (isDouble) CreateBlock("rainbow", above);
    PlaceTarget();
    if (isDouble) {
        SwapLocations(from, above);
    } else if (breaker == "rainbow") {
        CreateBlock("yellow", above);
        SwapLocations(from, above);
    } else if (breaker.find("mini_amulet") != breaker.npos || breaker.find("colored_pie") != breaker.npos) {
        // The last hit comes from a match over it.
        BreakAtLocation(from);
        // With from at (4, 2), yellow goes to (4, 3), (4, 4) and (5, 5). The swap of (4, 5) and
        // (5, 5) then completes the column from (4, 3) to (4, 5), right above the breaker.
        for (auto step : {Vector2Int(0, 1), Vector2Int(0, 2), Vector2Int(1, 3)}) CreateBlock("yellow", from + step);
        SwapLocations(from + Vector2Int(0, 3), from + Vector2Int(1, 3));
    } else {
        BreakAtLocation(from);
    }
}

// ---------------------------------------------------------------------- Breakers in a match

using Kind = BreakerHitsTargetSubTest::Kind;

// Lines up and across, and where in them the breaker lies.
const Kind BreakerHitsTargetSubTest::Bomb{
    .Name = "BombHitsTargetSubTest",
    .Breaker = "yellow_bomb_breaker",
    .Line = {{1, 0}, {1, 1}, {1, 2}},
    .Target = {1, 1},
    .Footprint = BombFootprint(1),
};
// The line lies across the column, so the cells above and below the middle break by the breaker
// and not by the match. The target is counted from the middle: (1, 1) + (0, 3) = (1, 4).
const Kind BreakerHitsTargetSubTest::Column{
    .Name = "ColmunBreakerHitsTargetSubTest",
    .Breaker = "yellow_column_breaker",
    .Line = {{0, 1}, {1, 1}, {2, 1}},
    .Target = {0, 3},
    .Footprint = TestUtil::GenerateColumnFootprint(0),
};
const Kind BreakerHitsTargetSubTest::Row{
    .Name = "RowBreakerHitsTargetSubTest",
    .Breaker = "yellow_row_breaker",
    .Line = {{1, 0}, {1, 1}, {1, 2}},
    .Target = {2, 0},
    .Footprint = TestUtil::GenerateRowFootprint(0),
};
const Kind BreakerHitsTargetSubTest::X{
    .Name = "XHitsTargetSubTest",
    .Breaker = "yellow_x_breaker",
    .Line = {{1, 0}, {1, 1}, {1, 2}},
    .Target = {2, 2},
    .Footprint = TestUtil::GenerateXBreakerFootprint(),
};
// It hits its neighbours, and then flies to the target.
const Kind BreakerHitsTargetSubTest::Butterfly{
    .Name = "ButterflyHitsTargetSubTest",
    .Breaker = "yellow_rocket",
    .Line = {{1, 0}, {1, 1}, {1, 2}},
    .Target = {2, 2},
    .Footprint = {{-1, 0}, {1, 0}, {2, 2}},
};
// It is swapped with the yellow piece beside it, and takes all that is yellow.
const Kind BreakerHitsTargetSubTest::Rainbow{
    .Name = "RainbowHitsTargetSubTest",
    .Breaker = "rainbow",
    .Line = {{1, 0}, {1, 0}, {0, 0}},
    .Target = {2, 2},
    .Footprint = {{2, 2}},
};

BreakerHitsTargetSubTest::BreakerHitsTargetSubTest(const Kind& kind, const char* target,
                                                   TestUtil::Cells targetFootprint, bool shouldTargetBreak,
                                                   TestUtil::Cells additionalLocations)
    : _kind(kind), _targetName(target), _targetFootprint(std::move(targetFootprint)),
      _additionalTargetLocations(std::move(additionalLocations)) {
    _checkTargetBroken = true;
    _expectedTargetBreakResult = shouldTargetBreak;
}
std::string BreakerHitsTargetSubTest::SubTestName() const {
    return std::string(_kind.Name) + " with target = " + _targetName;
}

void BreakerHitsTargetSubTest::setupIntegrationSubTest() {
    // The Rainbow has first and middle in the same cell, as its swap needs only two pieces: the
    // yellow one at (0, 0) and the rainbow at (1, 0).
    auto [first, middle, last] = _kind.Line;
    auto target = middle + _kind.Target;
    WantYellow(*_board);
    if (std::string_view(_targetName).starts_with("ice")) CreateBlock("yellow", target);

    CreateBlock("yellow", last);
    CreateBlock(_kind.Breaker, middle);
    CreateBlock("yellow", {0, 0});
    _target = CreateBlock(_targetName, target);
    _blockBreakOutcome->AddMultipleBreaks({first, middle, last});
    AddFootprintAt(middle, _kind.Footprint);
    // Comes after the footprint, which includes the target's cell: for the Butterfly that is (1,
    // 1) + (2, 2) = (3, 3). It is taken out again if the target is to withstand the hit.
    if (!_expectedTargetBreakResult) RemoveFootprintAt(target);
    _blockBreakOutcome->AddMultipleBreaks(_additionalTargetLocations);
    if (!_targetFootprint.empty()) AddFootprintAt(target, _targetFootprint);
    SwapLocations({0, 0}, first);
}

// ---------------------------------------------------------------------- Pairs of breakers

std::string ComboWithSpecialBreakerSubTest::SubTestName() const {
    return std::string("ComboWithSpecialBreakerSubTest with targets = {") + _first + ", " + _second + "}";
}
void ComboWithSpecialBreakerSubTest::setupIntegrationSubTest() {
    CreateBlockToBreak(_first, {1, 1});
    CreateBlockToBreak(_second, {2, 1});
    // The swap takes the first piece to (2, 1), and the expected cells are counted from there.
    AddFootprintAt({2, 1}, _footprint);
    SwapLocations({1, 1}, {2, 1});
}

// ---------------------------------------------------------------------- Rockets in a swap

// What a rocket hits where it starts.
static const TestUtil::Cells besideRocket{{1, 0}, {0, 1}, {-1, 0}, {0, -1}};

std::string RocketSwapSubTest::SubTestName() const {
    return std::string("RocketSwapSubTest with target = ") + _targetBlockName;
}
void RocketSwapSubTest::setupIntegrationSubTest() {
    constexpr Vector2Int cells[] = {{3, 5}, {6, 3}, {5, 8}, {8, 6}};
    WantYellow(*_board);
    CreateBlockToBreak("yellow_rocket", {1, 1});
    CreateBlockToBreak(_targetBlockName, {2, 1});
    AddFootprintAt({2, 1}, besideRocket);
    _board->Rockets.NumButterfliesSpawned = _rocketCount;
    // There are four cells for cocoons; a higher count still goes to NumButterfliesSpawned, but
    // adds no more of them.
    for (int i = 0; i < std::min(_rocketCount, int(std::size(cells))); i++) {
        // Yellow in the cocoon's cell makes it one that the level's goal wants, and so a target
        // for a rocket.
        CreateBlock("yellow", cells[i]);
        CreateBlockToBreak("cocoon_1", cells[i]);
        AddFootprintAt(cells[i], _targetBreakerFootprint);
    }
    SwapLocations({1, 1}, {2, 1});
}

void ComboRainbowRocketSwapSubTest::setupIntegrationSubTest() {
    WantYellow(*_board);
    CreateBlockToBreak("yellow_rocket", {0, 1});
    CreateBlockToBreak("rainbow", {1, 1});
    auto launch = [this](Vector2Int rocket, Vector2Int cocoon) {
        AddFootprintAt(rocket, besideRocket);
        CreateBlock("yellow", cocoon);
        CreateBlockToBreak("cocoon_1", cocoon);
    };
    // The one that is swapped flies, too.
    launch({1, 1}, {1, 7});
    // At most three yellow pieces, at x from 2 to 4. A count of 2 gives (2, 3) and (3, 3) with
    // cocoons at (2, 7) and (3, 7), besides the one at (1, 7).
    for (int x = 2; x < 2 + std::min(_rainbowTargetCount, 3); x++) {
        CreateBlockToBreak("yellow", {x, 3});
        launch({x, 3}, {x, 7});
    }
    SwapLocations({0, 1}, {1, 1});
}
