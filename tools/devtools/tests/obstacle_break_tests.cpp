// How obstacles break, spread and act, each on a board of its own.
#include "board/obstacles/cover_cannons.h"
#include "board/obstacles/generators.h"
#include "board/obstacles/hiders.h"
#include "board/obstacles/large_obstacles.h"
#include "board/obstacles/popsicles.h"
#include "board/obstacles/vines.h"
#include "board/rules/areas/loot.h"
#include "core/events/global_event.h"
#include "tools/devtools/tests/block_break_test_base.h"

using enum BlockTypes;

namespace {

// ---------------------------------------------------------------------- Around and under the piece

class CageBreakTest : public BlockBreakTestBase {
    void setupTest() override {
        // Two yellow pieces lie in row 0 and the third one row up, at (2, 1). Brought down to (2,
        // 0) it makes a three from x 0 to 2, which includes the caged piece.
        Place("yellow", {{0, 0}, {1, 0}, {2, 1}});
        Place("cage_1", {{0, 0}});
        // The caged piece can't move, so the match comes to it.
        if (!Swap({0, 0}, {0, 1})) Swap({2, 1}, {2, 0});
    }
    bool checkIfTestPassed() override { return Broken(CAGE); }
};
const Register<CageBreakTest> cage("CageBreakTest");

class IceAndPopsicleTest : public BlockBreakTestBase {
    void setupTest() override {
        _ice = CountHits(*Place("ice_1", {{1, 1}}));
        auto popsicle = std::make_shared<PopsicleModel>();
        popsicle->CollectEvent.Register(this, [this] { _isCollected = true; });
        At(1, 1).SetPopsicleBlock(popsicle);
        // The popsicle must lie in its tile by now, as this call takes stock of those on the
        // board.
        _board->Popsicles.PopulatePopsicles();
        GlobalEvent->PopsicleCollected.Register(this, &IceAndPopsicleTest::OnPopsicle);
        ForceBreak({1, 1});
    }
    // The global event outlives this test, so the handler has to go before the test does.
    // Otherwise the next popsicle would call into a dead object.
    void OnDestroyed() override {
        GlobalEvent->PopsicleCollected.UnRegister(this, &IceAndPopsicleTest::OnPopsicle);
        BlockBreakTestBase::OnDestroyed();
    }
    void OnPopsicle(const std::shared_ptr<BlockModel>&) { _isKnown = true; }
    // Four signs are needed: the ice is on record as broken and was hit itself, and the popsicle
    // was reported both by its own event and by the global one.
    bool checkIfTestPassed() override { return Broken(ICE) && *_ice && _isCollected && _isKnown; }
    HitCount _ice;
    bool _isCollected = false, _isKnown = false;
};
const Register<IceAndPopsicleTest> iceAndPopsicle("IceAndPopsicleTest");

// Of two mats under a match, the thick one keeps a layer.
class WaffleBreakTest : public BlockBreakTestBase {
    void setupTest() override {
        _thin = CountHits(*Place("waffle_1", {{1, 1}}));
        _thick = Place<WaffleModel>("waffle_2", {2, 1});
        // The swap brings the yellow piece from x 4 to 3, which makes a three from x 1 to 3. Its
        // first two cells have the mats, so each gets one hit: that ends the thin one and takes
        // the thick one from 2 layers to 1.
        Place("yellow", {{1, 1}, {2, 1}, {4, 1}});
        Swap({4, 1}, {3, 1});
    }
    bool checkIfTestPassed() override { return Broken(WAFFLE) && *_thin && _thick->Breaks == 1; }
    HitCount _thin;
    std::shared_ptr<WaffleModel> _thick;
};
const Register<WaffleBreakTest> waffle("WaffleBreakTest");

// ---------------------------------------------------------------------- Beside a match

// A match in the row above hits what lies below its left end.
class HitFromAboveTest : public BlockBreakTestBase {
protected:
    HitFromAboveTest(const char* obstacle, BlockTypes type) : _obstacle(obstacle), _type(type) {}
    void setupTest() override {
        _hits = CountHits(*PlaceAsStored(_obstacle, {1, 1}));
        Place("yellow", {{2, 1}, {2, 2}, {2, 4}});
        Swap({2, 3}, {2, 2});
    }
    // The type tells that such an obstacle broke somewhere, and the count that this very one was
    // hit.
    bool checkIfTestPassed() override { return Broken(_type) && *_hits; }

private:
    // Only the pointer is kept, so the name must live as long as the test. The classes below pass
    // literals.
    const char* _obstacle;
    BlockTypes _type;
    HitCount _hits;
};
struct CocoonBreakTest : HitFromAboveTest {
    // A cocoon is on record as SPREADABLE when it breaks, so that is the type to look for.
    CocoonBreakTest() : HitFromAboveTest("cocoon_1", SPREADABLE) {}
};
struct RockBreakTest : HitFromAboveTest {
    RockBreakTest() : HitFromAboveTest("rocks_1", ROCK) {}
};
const Register<CocoonBreakTest> cocoon("CocoonBreakTest");
const Register<RockBreakTest> rock("RockBreakTest");

// Only the panel of the colour that matches breaks.
class StationaryColorBlockBreakTest : public BlockBreakTestBase {
    void setupTest() override {
        _red = CountHits(*PlaceAsStored("red_stationary_color_block_1", {1, 1}));
        _yellow = CountHits(*PlaceAsStored("yellow_stationary_color_block_1", {3, 1}));
        Place("red", {{2, 1}, {2, 2}, {2, 4}});
        Swap({2, 3}, {2, 2});
    }
    // Both panels have the same type, so the record of breaks can't tell them apart. Each has a
    // count of its own, and that of the yellow one must still be 0.
    bool checkIfTestPassed() override { return Broken(STATIONARY_COLOR_BLOCK) && *_red && !*_yellow; }
    HitCount _red, _yellow;
};
const Register<StationaryColorBlockBreakTest> stationaryColor("StationaryColorBlockBreakTest");

class LayeredFlanTest : public BlockBreakTestBase {
    void setupTest() override {
        for (int x : {0, 1, 3}) {
            At(x, 0).RemoveAllBlocks();
            PlaceAsStored("red", {x, 0});
        }
        PlaceAsStored("blue", {2, 0});
        At(1, 1).RemoveAllBlocks();
        _hits = CountHits(*PlaceAsStored("flan_1", {1, 1}));
        // Red at x 0, 1 and 3 becomes 0, 1 and 2 when the blue piece moves out of the way. The
        // flan at (1, 1) lies next to the middle one.
        Swap({2, 0}, {3, 0});
    }
    bool checkIfTestPassed() override { return Broken(FLAN) && *_hits; }
    HitCount _hits;
};
const Register<LayeredFlanTest> flan("LayeredFlanTest");

// The line stops at the first of the two.
class MetalRockBreakTest : public BlockBreakTestBase {
    void setupTest() override {
        Place("metal_rock_1", {{0, 0}, {1, 0}});
        Place("yellow_row_breaker", {{5, 0}});
        ForceBreak({5, 0});
    }
    // The line comes from x 5 and meets the rock at x 1 first. A count of 2 would mean that it
    // went on to the one at x 0.
    bool checkIfTestPassed() override { return Broken(METAL_ROCK) == 1; }
};
const Register<MetalRockBreakTest> metalRock("MetalRockBreakTest");

class HippoBreakTest : public BlockBreakTestBase {
    void setupTest() override {
        auto hippo = std::make_shared<HippoModel>();
        hippo->SetFacing(Direction::DOWN);
        hippo->Breaks = 2;
        _board->LargeObstacles.AddLargeObstacleAt(0, 0, hippo, true);
        Place("red", {{3, 2}, {2, 2}, {1, 3}});
        Place("yellow", {{2, 3}, {0, 2}, {1, 2}});
        // The swap brings yellow down to (2, 2), beside those at (0, 2) and (1, 2). This row of
        // three lies right on top of the hippo.
        Swap({2, 2}, {2, 3});
    }
    bool checkIfTestPassed() override {
        bool isGone = true;
        // One stationary block left in the range is enough to make this false, so a hippo that is
        // gone from only part of its ground doesn't pass.
        _board->forTilesInRange(0, 0, 2, 2, [&](TileModel& tile) { isGone &= !tile.HasStationaryBlock(); });
        return isGone && Broken(HIPPO) == 2;
    }
};
const Register<HippoBreakTest> hippo("HippoBreakTest");

// ---------------------------------------------------------------------- What goes off

// A colour fills one slice only, and the last slice blows up the board.
class ColoredPieTest : public BlockBreakTestBase {
    void setupTest() override {
        auto pie = Place<ColoredPieModel>("colored_pie", {0, 0});
        // These three lie in a row already, so ReduceMatches finds them without a swap. The first
        // is next to the pie and brings the third colour.
        Place("blue", {{1, 0}, {2, 0}, {3, 0}});
        auto fill = [&](BlockColors color) {
            pie->BreakForColor(color, {}, 0);
            return pie->FilledColors.size();
        };
        using enum BlockColors;
        // `&&` goes from left to right, and each call changes the pie, so the order is part of the
        // test. The sizes must run 0, 1, 1, 2, 2: a colour that is there already adds nothing.
        _fillsRight =
            pie->FilledColors.empty() && fill(RED) == 1 && fill(RED) == 1 && fill(GREEN) == 2 && fill(GREEN) == 2;
        _board->ReduceMatches(nullptr, false);
        _fillsRight &= pie->FilledColors.size() == 3;
    }
    bool checkIfTestPassed() override { return _fillsRight && Broken(COLORED_PIE) && _broken.size() >= 81; }
    bool _fillsRight = false;
};
const Register<ColoredPieTest> coloredPie("ColoredPieTest");

// It bursts into its own colour.
class MiniAmuletTest : public BlockBreakTestBase {
    void setupTest() override {
        // With one break left, the match beside it is enough to burst it.
        Place<MiniAmuletModel>("yellow_mini_amulet", {0, 0})->Breaks = 1;
        // Two pieces alone are no match, and they lie far from the blue one. That both break is
        // the sign of the burst.
        Place("yellow", {{6, 6}, {6, 7}});
        Place("blue", {{1, 0}, {2, 0}, {3, 0}});
        _board->ReduceMatches(nullptr, false);
    }
    bool checkIfTestPassed() override {
        auto isYellowPiece = [](auto& block) { return block.Type == MATCH && block.Color == BlockColors::YELLOW; };
        return Broken(MINI_AMULET) && std::ranges::count_if(_broken, isYellowPiece) > 1;
    }
};
const Register<MiniAmuletTest> miniAmulet("MiniAmuletTest");

// The third hit makes it throw three bombs.
class GeneratorTest : public BlockBreakTestBase {
    void setupTest() override {
        _board->SpawnLoots.Register(this, [this](TileModel*, const BlockQueue& loots, auto&, float, bool) {
            // A queue of loot may have empty places, so each is asked for null before its type.
            // Other loot adds 0.
            for (auto& loot : loots) _bombs += loot && loot->Type() == BOMB_BREAKER;
        });
        _board->Loot.SetUp();
        auto generator = Place<GeneratorModel>("generator_bomb_breaker", {0, 0});
        // TakeUp gets the tile, so the generator must lie in it by now.
        _board->Generators.TakeUp(At(0, 0));
        Place("yellow", {{1, 0}, {2, 0}, {4, 0}});
        // Two hits are given by hand. The swap then makes a yellow three from x 1 to 3, beside the
        // generator at x 0, and that is the third.
        generator->Break(0, false);
        generator->Break(0, false);
        Swap({4, 0}, {3, 0});
    }
    bool checkIfTestPassed() override { return _bombs == 3; }
    int _bombs = 0;
};
const Register<GeneratorTest> generator("GeneratorTest");

// ---------------------------------------------------------------------- What acts after the move

// Both fire at once: the first row is covered to its end, the second up to the rock in its way.
class CoverCannonTest : public BlockBreakTestBase {
    void setupTest() override {
        for (int y : {0, 1}) {
            auto cannon = Place<CoverCannonModel>("covercannon_right", {0, y});
            // The test makes a single move, so each cannon must be down to its last tick to fire
            // after it.
            cannon->Ticks = 1;
            cannon->FireEvent.Register(this, [this] { _shots++; });
            _board->CoverCannons.TakeUp(At(0, y));
        }
        PlaceOnRow("metal_rock_5", 2);
        Place("metal_rock_5", {{4, 1}});
        Swap({7, 0}, {7, 1});
    }
    bool checkIfTestPassed() override {
        int covered = 0;
        _board->ForAllTiles([&](TileModel& tile) { covered += tile.Y() < 2 && tile.HasIceLayer(); });
        // In the second row the cells at x 1, 2 and 3 lie between the cannon and the rock at x 4.
        // These 3 and the 8 beyond the cannon in the first row make 11.
        return _shots == 2 && covered == 11;
    }
    int _shots = 0;
};
const Register<CoverCannonTest> coverCannon("CoverCannonTest");

// Of its neighbours only one is a mat without a rock.
class VineSpreadTest : public BlockBreakTestBase {
    void setupTest() override {
        // The vine at (0, 0) has mats at (1, 0) and (0, 1) beside it, but a rock lies on the
        // latter. The mat at (2, 0) is two cells away, so (1, 0) is the only place to go.
        Place("waffle_1", {{0, 0}, {1, 0}, {2, 0}, {0, 1}});
        Place("metal_rock_5", {{0, 1}});
        Place("vine", {{0, 0}});
        _board->Vines.TakeUp(At(0, 0));
        Place("yellow", {{2, 0}, {3, 1}, {4, 0}});
        PlaceOnRow("metal_rock_5", 2);
        // The move makes a green three from x 5 to 7, well away from the vine, so that the match
        // doesn't hit it.
        Place("green", {{5, 0}, {6, 0}, {7, 1}});
        Swap({7, 0}, {7, 1});
    }
    // The size shows that the vine has grown and not just moved, and the tile shows where to.
    bool checkIfTestPassed() override { return _board->Vines.OnBoard.size() > 1 && At(1, 0).GetVine(); }
};
const Register<VineSpreadTest> vine("VineSpreadTest");
}
