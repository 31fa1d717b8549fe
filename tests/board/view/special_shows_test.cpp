/*
 * Plays a shipped level offscreen and checks that the board's view keeps up with its model when
 * special pieces go off. The tests share one order: Begin loads the scene with a fixed seed and
 * fills in the board pointer, then most put pieces on chosen cells, and a swap, a drag or a
 * directly invoked event starts the show. One parametrised test films a table of such moments and
 * compares each shot with the one before. Single tests measure a drag, a rocket, a rainbow and a
 * fusion.
 */
#include "board/level/board_util.h"
#include "board/model/game_resource_manager.h"
#include "board/powers/animals/animal_hi_res.h"
#include "board/powers/animals/animal_power.h"
#include "board/powers/animals/board_animal_animations.h"
#include "board/rules/boosters/boosters.h"
#include "board/rules/hints/hints.h"
#include "board/screens/in_game_root.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/effects/game_piece_effect.h"
#include "board/view/tile_view.h"
#include "core/util/board_cameras.h"
#include "effects/tendril_effect.h"
#include "engine/input/input.h"
#include "engine/platform/device.h"
#include "engine/platform/window.h"
#include "engine/render/camera.h"
#include "engine/render/screen.h"
#include "engine/scene/scenes.h"
#include "tests/engine/platform/folders.h"
#include "tests/support/film_strip.h"
#include "tests/support/rounds.h"
#include <cmath>
#include <set>

namespace {

// What players see when special pieces go off, in a level as it ships.
class SpecialShowsTest : public FolderTest, public engine::Owner {
protected:
    SpecialShowsTest() {
        // SDL reads this variable when its video part starts, so it has to be set before the
        // window opens. The size comes first as well, since the rectangles filmed below are given
        // in pixels of a 640 by 360 screen.
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        engine::Device->ScreenWidth = 640;
        engine::Device->ScreenHeight = 360;
        engine::Window->Open("Test");
        // Only films are drawn.
        engine::Screen->SetShown(false);
    }
    void Begin(std::uint64_t seed) {
        // Stepped time and the seed come before the scene is loaded, so that what the level draws
        // from this generator while it is set up is the same in each run.
        engine::Time->SetStepped(true);
        engine::Random->Seed(seed);
        engine::LoadScene("SpecialPieces");
        engine::RunFrames(1);
        // Makers try their own levels in this scene.
        InGameRoot::instance()->Level = "sp_1";
        // The model is asked for only after these frames, when the level named above has had time
        // to start. Everything that follows uses the pointer without a check.
        engine::RunFrames(2);
        board = BoardUtil::BoardModel();
        engine::RunUntil(
            [&] {
                return board->MyState() == BoardModel::BoardState::AWAITING_MOVE &&
                       board->TopState() == BoardModel::TopBoardState::PLAYABLE;
            },
            20);
        // Nothing else shall go off.
        board->ForAllTiles([this](TileModel& tile) {
            // Tiles are handled one after the other, so a piece that has been replaced counts with
            // its new colour when a later neighbour chooses its own.
            if (tile.HasSwappableBlock() && tile.SwappableBlock()->Type() != BlockTypes::MATCH)
                Put(ColorThatFits(tile), tile.BoardPos);
        });
    }
    // None of its neighbours has it.
    static std::string_view ColorThatFits(const TileModel& tile) {
        // The first colour that no neighbour holds wins: with blue and green beside the tile, blue
        // is taken and red is returned. Purple is left for the case that all four are taken.
        for (auto color : {BlockColors::BLUE, BlockColors::RED, BlockColors::GREEN, BlockColors::ORANGE}) {
            bool isTaken = false;
            for (auto* beside : tile.GetAdjacentTiles())
                isTaken |= beside->SwappableBlock() && beside->SwappableBlock()->Color == color;
            if (isTaken) continue;
            if (color == BlockColors::BLUE) return "blue";
            if (color == BlockColors::RED) return "red";
            return color == BlockColors::GREEN ? "green" : "orange";
        }
        return "purple";
    }
    void Put(std::string_view name, Vector2Int cell) {
        // The old piece leaves before the new one is added. The view comes last, because the model
        // is changed here by hand and not by a move, and the cell has to be told to show what the
        // model now holds.
        auto* tile = board->GetTile(cell);
        tile->RemoveBlock();
        tile->AddBlock(NewBlock(name));
        BoardScene::BoardView()->GetTile(cell.x, cell.y, true)->UpdateTileWithSwappableBlock();
    }
    void Place(std::string_view first, std::string_view second) {
        // These two cells are neighbours in one row, the pair that the callers then swap with
        // Swap(4, 4, 5, 4).
        Put(first, {4, 4});
        Put(second, {5, 4});
        engine::RunFrames(10);
    }
    // The turn is over, and all that it has sent out has arrived.
    bool Rests() const {
        // Both are asked because the model may await the next move while the view still counts
        // blocks in motion.
        return board->MyState() == BoardModel::BoardState::AWAITING_MOVE &&
               !BoardScene::BoardView()->Falls.MovingBlockCount;
    }
    void ExpectEachCellShowsItsPiece() {
        engine::RunSeconds(1);
        // A failed ASSERT_TRUE leaves only the lambda, so the other tiles are still checked. A
        // tile without a piece is skipped. Otherwise the view must belong to this very block
        // object, stand within 0.001 of its cell and be opaque.
        board->ForAllActiveTiles([](TileModel& tile) {
            auto cell = BoardScene::BoardView()->GetTile(tile.X(), tile.Y(), true);
            auto view = cell->GetSwappableBlock();
            if (!tile.SwappableBlock()) return;
            ASSERT_TRUE(view) << tile.X() << " " << tile.Y();
            EXPECT_EQ(view->Model().get(), tile.SwappableBlock());
            EXPECT_LT(Length(view->Object().Position() - cell->Object().Position()), 0.001f);
            EXPECT_EQ(view->GetAlpha(), 1);
        });
    }
    // Null until Begin has run, so Put, Place and all that use them need Begin first.
    BoardModel* board = nullptr;
};

// Whoever makes a level tries it in this scene.
TEST_F(SpecialShowsTest, ADragSwapsPieces) {
    Begin(1);
    // A hinted move is one that the board accepts, so dragging along it has to cause a swap.
    // Without any hint, at(0) throws and the test fails.
    auto& hint = *board->Hints.FindAllActiveHints().at(0);
    auto placeOf = [](int x, int y) {
        Vector3 place =
            BoardCameras::Board()->WorldToScreen(BoardScene::BoardView()->GetTile(x, y, true)->Object().Position());
        // The space at the end lets two places and the last number join into one command, such as
        // "drag 300 180 340 180 0.2".
        return std::to_string(int(place.x)) + " " + std::to_string(int(place.y)) + " ";
    };
    int swaps = 0;
    board->SwapEvent.Register(this, [&](int, int, int, int) { swaps++; });
    engine::Input->Play("drag " + placeOf(hint.SourceX, hint.SourceY) + placeOf(hint.DestinationX, hint.DestinationY) +
                        "0.2");
    engine::RunSeconds(0.5f);
    EXPECT_EQ(swaps, 1);
}

// Moments that players wait for, each as a film strip.
struct Moment {
    // Becomes part of the test's name and of the picture's file name, so it has to be unique and
    // may hold only letters, digits and underscores.
    const char* name;
    // MomentTest is only declared here and defined further down, which is enough for a function
    // that takes it by reference.
    std::function<void(class MomentTest&)> begin;

    // 0: until the board is at rest.
    int shots = 0;

    // Somebody beside the board takes part.
    bool showsAll = false;

    // GoogleTest finds this by the argument's type and prints the name instead of the bytes of the
    // struct.
    friend void PrintTo(const Moment& moment, std::ostream* out) { *out << moment.name; }
};

class MomentTest : public SpecialShowsTest, public testing::WithParamInterface<Moment> {
public:
    void Swap(const char* first, const char* second) {
        Place(first, second);
        board->Swap(4, 4, 5, 4);
    }
    // Three or four beside each other, of which one still has to come down.
    void MakeRow(std::vector<int> columns) {
        // Green on odd and blue on even columns keep the row free of matches. With {2, 3} the swap
        // brings the red from (4, 5) down to column 4, which makes three in columns 2 to 4; with
        // {2, 3, 5} it closes the gap and makes four, 2 to 5.
        for (int x = 1; x < 8; x++) Put(x % 2 ? "green" : "blue", {x, 4});
        for (int x : columns) Put("red", {x, 4});
        Put("red", {4, 5});
        engine::RunFrames(10);
        board->Swap(4, 5, 4, 4);
    }
    void UseBooster(BoosterType type, const char* target) {
        Put(target, {4, 4});
        engine::RunFrames(10);
        board->Boosters.ApplyBoosterAt(*board->GetTile(4, 4), type);
    }
    void Shuffle() { board->Shuffle(); }
    void FirePower() {
        // The animal winds up for a second before the burst itself is shown, so the film starts
        // with the burst and not with the preparation.
        BoardScene::Animal()->Object().FindBelow<BoardAnimalAnimations>()->WindUpAdditiveRoarburst(true);
        engine::RunSeconds(1);
        BoardScene::BoardView()->Show<AnimalPower>().DoAdditiveRoarburst(-1, -1);
    }
    std::vector<BoardEvents::PregameTileData> Gifts(float first) {
        std::vector<BoardEvents::PregameTileData> gifts;
        // The second value grows by 0.15 from one tile to the next: a first of 0.65 gives 0.65,
        // 0.8 and 0.95 for columns 2, 4 and 6.
        for (int x : {2, 4, 6}) gifts.push_back({board->GetTile(x, 5), first + 0.075f * float(x - 2)});
        return gifts;
    }
    void ThrowGifts() { board->PregamePassiveEvent.Invoke(Gifts(0.65f), 0, 0); }
    void SendVisitor() { board->WinStreakBonusEvent.Invoke(Gifts(2.6f), 0, 0); }
    void WaitForHint() {
        int hints = 0;
        // The handler refers to a local counter, so it is unregistered before the method returns;
        // a later hint would otherwise write to a variable that is gone.
        auto handler = board->HintSwapEvent.Register(this, [&](Hint*) { hints++; });
        engine::RunUntil([&] { return hints > 0; }, 20);
        board->HintSwapEvent.UnRegister(handler);
    }
};

// The board answers a touch at once and never stands still while a turn goes on. Light doesn't wipe out its colours, and
// at the end every cell shows its piece. What no test can tell is whether the strip is fun: look at it.
TEST_P(MomentTest, KeepsMovingUntilTheBoardRests) {
    auto& [name, begin, shots, showsAll] = GetParam();
    Begin(37);
    begin(*this);
    // The film is made after the moment has begun, so the wait for a hint or the winding up isn't
    // on it.
    Film film(showsAll ? engine::Rect{0, 0, 640, 360} : engine::Rect{164, 12, 337, 337});
    int still = 0;
    // Without a fixed number, shooting ends as soon as Rests is true, and 90 is what Rounds gets
    // as the limit. Shot 0 is taken in any case, as shot 1 needs a picture to be compared with.
    for (int shot = 0; shot < Rounds(shots ? shots : 90) && (shots || shot == 0 || !Rests()); shot++) {
        ASSERT_TRUE(film.Shoot(1, 0.1f * Stride));
        EXPECT_LT(film.White(shot), 0.25f) << shot;
        if (shot == 0) continue;
        // Shot 1 must already differ from shot 0, since its limit is 1. Later on, four unchanged
        // shots in a row pass and the fifth fails; any change above 0.002 starts the count again.
        still = film.Changed(shot) > 0.002f ? 0 : still + 1;
        EXPECT_LT(still, shot == 1 ? 1 : 5) << "nothing happens before " << shot;
    }
    EXPECT_TRUE(film.Write(testing::TempDir() + name + ".png", showsAll ? 5 : 8));
    ExpectEachCellShowsItsPiece();
}

// A moment with a fixed number of shots doesn't look at Rests, so Hint, Power, Gifts and Visitor
// are filmed to their end even if the board awaits a move all the time.
INSTANTIATE_TEST_SUITE_P(
    , MomentTest,
    testing::Values(Moment{"Three",
                           [](auto& test) {
                               test.MakeRow({2, 3});
                           }},
                    Moment{"Birth",
                           [](auto& test) {
                               test.MakeRow({2, 3, 5});
                           }},
                    Moment{"Line", [](auto& test) { test.Swap("any_row_breaker", "red"); }},
                    Moment{"TwoLines", [](auto& test) { test.Swap("any_row_breaker", "any_column_breaker"); }},
                    Moment{"LineAndBomb", [](auto& test) { test.Swap("any_row_breaker", "any_bomb_breaker"); }},
                    Moment{"Bomb", [](auto& test) { test.Swap("any_bomb_breaker", "red"); }},
                    Moment{"TwoBombs", [](auto& test) { test.Swap("any_bomb_breaker", "any_bomb_breaker"); }},
                    Moment{"Rocket", [](auto& test) { test.Swap("any_rocket", "red"); }},
                    Moment{"RocketAndLine", [](auto& test) { test.Swap("any_rocket", "any_row_breaker"); }},
                    Moment{"RocketAndBomb", [](auto& test) { test.Swap("any_rocket", "any_bomb_breaker"); }},
                    Moment{"TwoRockets", [](auto& test) { test.Swap("any_rocket", "any_rocket"); }},
                    Moment{"Rainbow", [](auto& test) { test.Swap("rainbow", "red"); }},
                    Moment{"RainbowAndLine", [](auto& test) { test.Swap("rainbow", "any_row_breaker"); }},
                    Moment{"RainbowAndBomb", [](auto& test) { test.Swap("rainbow", "any_bomb_breaker"); }},
                    Moment{"TwoRainbows", [](auto& test) { test.Swap("rainbow", "rainbow"); }},
                    Moment{"Shuffle", [](auto& test) { test.Shuffle(); }},
                    Moment{"Hint", [](auto& test) { test.WaitForHint(); }, 32},
                    Moment{"Booster", [](auto& test) { test.UseBooster(BoosterType::ROCKET, "red"); }, 0, true},
                    Moment{"BombBooster", [](auto& test) { test.UseBooster(BoosterType::BOMB, "red"); }, 0, true},
                    Moment{"CrossBooster", [](auto& test) { test.UseBooster(BoosterType::CROSS, "red"); }, 0, true},
                    Moment{"RainbowBooster", [](auto& test) { test.UseBooster(BoosterType::RAINBOW, "red"); }, 0, true},
                    Moment{"BoosterOnRainbow", [](auto& test) { test.UseBooster(BoosterType::RAINBOW, "rainbow"); }, 0,
                           true},
                    Moment{"Power", [](auto& test) { test.FirePower(); }, 20, true},
                    Moment{"Gifts", [](auto& test) { test.ThrowGifts(); }, 14, true},
                    Moment{"Visitor", [](auto& test) { test.SendVisitor(); }, 45, true}),
    [](auto& info) { return info.param.name; });

TEST_F(SpecialShowsTest, ARocketLandsWhenItsTargetBreaks) {
    Begin(37);
    Place("any_rocket", "red");
    TileModel* target = nullptr;
    double breaksAt = 0;
    board->BlockBreakEvent.Register(this, [&](TileModel* tile, BlockModel*, bool, float delay) {
        // Its neighbours break at once.
        if (delay > 1) target = tile;
        // The delay counts from the event, so it is turned into a point in game time that the loop
        // below can wait for.
        if (delay > 1) breaksAt = engine::Time->GameTime() + double(delay);
    });
    board->Swap(4, 4, 5, 4);
    // The wait ends a millisecond early to allow for rounding in the sum of the frame times.
    ASSERT_TRUE(engine::RunUntil([&] { return target && engine::Time->GameTime() >= breaksAt - 0.001; }, 5));
    auto rocket = engine::FindObject("ButterflyScale");
    ASSERT_TRUE(rocket);
    auto cell = BoardScene::BoardView()->GetTile(target->X(), target->Y(), true);
    // Only x and y count, because the rocket may fly at another depth than the cell.
    Vector3 way = rocket->Position() - cell->Object().Position();
    EXPECT_LT(std::hypot(way.x, way.y), 0.25f) << "at most a frame away";
    engine::RunSeconds(0.6f);
    // The same handle is asked again: it turns false once its object has been destroyed.
    EXPECT_FALSE(rocket);
}

TEST_F(SpecialShowsTest, ARainbowReachesEachPieceAndTakesItsTendrilsBack) {
    Begin(37);
    Place("rainbow", "red");
    std::size_t targets = 0;
    float breaksAfter = 0;
    board->RainbowActivatedEvent.Register(
        this, [&](TileModel*, const std::vector<BoardEvents::RainbowBlockBreakData>& pieces, float) {
            targets = pieces.size();
            // The first piece's delay bounds the time in which tendrils are counted, so the list
            // must not be empty.
            breaksAfter = pieces.front().breakDelay;
        });
    board->Swap(4, 4, 5, 4);
    ASSERT_TRUE(engine::RunUntil([&] { return targets > 0; }, 1));
    std::set<int> seen;
    for (float time = 0; time < breaksAfter; time += 1 / 60.f) {
        // Tendrils may come and go at different times, so their ids are gathered in each frame and
        // every one counts once. In the end there must be as many ids as pieces.
        for (auto& tendril : engine::FindComponents<TendrilEffect>()) seen.insert(tendril->Object().Id());
        engine::RunFrames(1);
    }
    EXPECT_EQ(seen.size(), targets);
    EXPECT_TRUE(engine::FindComponents<TendrilEffect>().empty()) << "they let go before the pieces break";
    engine::RunSeconds(1.5f);
    EXPECT_TRUE(engine::FindComponents<GamePieceEffectController>().empty());
}

// The rules don't join two pieces before they strike, but a level may ask for it.
TEST_F(SpecialShowsTest, TwoPiecesMeetHalfWay) {
    Begin(37);
    Place("any_bomb_breaker", "any_row_breaker");
    auto* view = BoardScene::BoardView();
    auto bomb = view->GetTile(4, 4, true)->GetSwappableBlock(), line = view->GetTile(5, 4, true)->GetSwappableBlock();
    // The middle is worked out before the event, while both pieces still stand on their cells.
    Vector3 middle = (bomb->Object().Position() + line->Object().Position()) * 0.5f;
    // The event is invoked directly, so only the view's part is tested. The wait of 0.4 seconds
    // leaves time for the pieces to meet and return to their normal size.
    board->SpecialComboFusionEvent.Invoke(board->GetTile(4, 4), board->GetTile(5, 4), 0.1f);
    engine::RunSeconds(0.4f);
    for (auto& piece : {bomb, line}) {
        EXPECT_LT(Length(piece->Object().Position() - middle), 0.001f);
        EXPECT_EQ(piece->Object().LocalScale().x, 1);
    }
}
}
