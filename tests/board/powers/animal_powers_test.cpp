/*
 * Runs the power of each animal on a drawn board and compares what it does with what its hint lit
 * up. Begin sets up the camera, the lion's figure and the board. Reach shows a hint and returns
 * the lit cells, and Start sets off a power and the clock that Now and RunTo use. A listener notes
 * when cells break, while snapshots of pieces and colours show changes that break nothing. A power
 * is over when the board takes moves again and the ability is gone.
 */
#include "app/config/animals/animal_config.h"
#include "board/powers/animals/animal_hi_res.h"
#include "board/powers/animals/animal_power.h"
#include "board/powers/animals/basic_roarburst_ability.h"
#include "board/powers/animals/basic_roarburst_hint.h"
#include "board/view/board_scene.h"
#include "core/events/global_event.h"
#include "core/util/board_cameras.h"
#include "effects/camera_shake.h"
#include "engine/render/camera.h"
#include "tests/board/view/board_scene.h"
#include <map>
#include <ranges>
#include <set>

namespace {
using BoardState = BoardModel::BoardState;
using TopBoardState = BoardModel::TopBoardState;
using Cells = std::set<std::pair<int, int>>;

// Nine rows of nine in which no two neighbours are alike, so there is no match to begin with.
constexpr auto FullBoard = "rgbrgbrgb gbrgbrgbr opyopyopy pyopyopyo rgbrgbrgb gbrgbrgbr opyopyopy pyopyopyo rgbrgbrgb";

// The powers that only one animal has, on a board by itself.
class AnimalPowersTest : public BoardSceneTest, public engine::Owner {
protected:
    void Begin(const char* drawing = FullBoard) {
        auto camera = root->AddChild("BoardCamera");
        camera->Add<engine::Camera>();
        camera->Add<CameraShake>();
        // The figure is a lion whichever power is tested, as the animal is named to Start. It
        // hangs below the root like the camera, so both outlive the boards that BeginAnew
        // replaces.
        auto animal = engine::Instantiate(Load("Figures/Lion/pfLion"), root);
        animal->SetName("BoardAnimal");
        animal->Find<AnimalHiRes>()->Init(AnimalConfig::instance()->GetAnimal("Lion"));
        ShowBoard(drawing);
    }
    void ShowBoard(const char* drawing) {
        Show(DrawnBoard(drawing));
        // As the session does.
        board->BalanceDoneEvent.Register(this, [this] { board->SetMyState(BoardState::AWAITING_MOVE); });
        board->SetMyState(BoardState::AWAITING_MOVE);
        board->BlockBreakEvent.Register(this, [this](TileModel* tile, BlockModel*, bool, float delay) {
            // Keeps the first break of a cell and ignores later ones. The delay is added because
            // the event comes when a break is decided, not when it is due. A break may also come
            // without a tile.
            if (tile) breaks.try_emplace({tile->X(), tile->Y()}, Now() + delay);
        });
        engine::RunFrames(2);
    }

    // The same board, for other chances.
    void BeginAnew(unsigned seed) {
        engine::DestroyNow(&view->Object());
        // Seeded before the new board is shown, so that chances taken while it appears are fixed,
        // too.
        engine::Chance->Seed(seed);
        ShowBoard(FullBoard);
    }

    // Time counts from the first of its steps on.
    void Start(const std::string& animal) {
        // Breaks of an earlier power would otherwise stay, since the listener doesn't overwrite a
        // cell's time.
        breaks.clear();
        view->Show<AnimalPower>().DoRoarburstAbility(animal);
        ASSERT_TRUE(Power());
        EXPECT_FALSE(TakesAMove());
        // The start lies ahead by the delay, so Now is negative at first. With a delay of 2 s,
        // RunTo(0.1) would run 2.1 s.
        start = engine::Time->GameTime() + double(Power()->StartDelay);
    }
    static Ref<BasicRoarburstAbility> Power() { return engine::FindComponent<BasicRoarburstAbility>(); }
    float Now() const { return float(engine::Time->GameTime() - start); }
    void RunTo(float time) { engine::RunSeconds(time - Now()); }
    bool TakesAMove() const {
        return board->MyState() == BoardState::AWAITING_MOVE && board->TopState() == TopBoardState::PLAYABLE;
    }
    // An ability can hand the board back while it still plays, so its component has to be gone as
    // well.
    bool IsOver() const { return TakesAMove() && !Power(); }

    static Cells Lit() {
        Cells cells;
        // A highlight with an alpha of 0.3 or less counts as dark. Its local position, cut to
        // whole numbers, is its cell.
        for (auto& cell : engine::FindObjects("Highlight"))
            if (cell->Find<engine::Sprite>()->Alpha() > 0.3f)
                cells.emplace(int(cell->LocalPosition().x), int(cell->LocalPosition().y));
        return cells;
    }

    // What an animal's hint lights up.
    Cells Reach(const std::string& animal) {
        view->Show<AnimalPower>().DoRoarburstHint(animal);
        engine::RunSeconds(0.5f);
        auto cells = Lit();
        view->Show<AnimalPower>().StopRoarburstHint();
        // The second call meets a hint that was already told to stop. It must do no harm, and the
        // hint must still be gone 0.6 s later.
        view->Show<AnimalPower>().StopRoarburstHint();
        engine::RunSeconds(0.6f);
        EXPECT_FALSE(engine::FindComponent<BasicRoarburstHint>());
        return cells;
    }
    // True if the cells lie within three columns and three rows: x from 4 to 6 differs by 2 and
    // fits. The cells must not be empty, as there is no smallest or largest of none.
    static bool FitsIntoABlow(const Cells& cells) {
        auto [left, right] = std::ranges::minmax(cells | std::views::keys);
        auto [low, high] = std::ranges::minmax(cells | std::views::values);
        return right - left < 3 && high - low < 3;
    }
    // Includes cells whose break is announced but not yet due.
    Cells Broken() const {
        Cells cells;
        for (auto& [cell, time] : breaks) cells.insert(cell);
        return cells;
    }
    // Each with its colour, which may change.
    std::map<std::pair<int, int>, std::pair<BlockPtr, BlockColors>> Pieces() const {
        std::map<std::pair<int, int>, std::pair<BlockPtr, BlockColors>> pieces;
        board->ForAllTiles([&](TileModel& tile) {
            // Keep holds on to the piece, so a new one can't get the address of an old one while
            // two snapshots are compared.
            auto* piece = tile.SwappableBlock();
            pieces[{tile.X(), tile.Y()}] = {piece ? piece->Keep() : nullptr, piece ? piece->Color : BlockColors::NONE};
        });
        return pieces;
    }
    std::map<std::pair<int, int>, BlockColors> Colors() const {
        std::map<std::pair<int, int>, BlockColors> colors;
        // Needs a piece on each tile, unlike Pieces, which notes an empty one as null.
        board->ForAllTiles([&](TileModel& tile) { colors[{tile.X(), tile.Y()}] = tile.SwappableBlock()->Color; });
        return colors;
    }

    // The first break of each cell, by x and y, in seconds on the clock of Now.
    std::map<std::pair<int, int>, float> breaks;
    double start = 0;
};

constexpr const char* Animals[] = {"Lion", "Crocodile", "Ram", "Elephant", "Zebra", "Aardvark"};

TEST_F(AnimalPowersTest, TheLionRoarsAwayWhatHisHintShowedAndHandsTheBoardBack) {
    Begin();
    auto reach = Reach("Lion");
    // The golden lion has to reach the same cells as the plain one, whose hint was asked for.
    Start("LionGold");
    // The breaks are announced by now but due later: (0, 1) goes at 0.5 + 0.05 * 2.24, or about
    // 0.61 s.
    RunTo(0.1f);
    EXPECT_EQ(Broken(), reach);
    // Outwards from beyond his corner.
    EXPECT_NEAR((breaks[{0, 1}]), 0.5f + 0.05f * std::sqrt(5.f), 0.03f);
    // The board is handed back between these two moments, while the power itself may take longer.
    RunTo(3.3f);
    EXPECT_EQ(board->TopState(), TopBoardState::UNPLAYABLE);
    RunTo(3.4f);
    EXPECT_EQ(board->TopState(), TopBoardState::PLAYABLE);
    EXPECT_TRUE(engine::RunUntil([&] { return IsOver(); }, 10));
}

TEST_F(AnimalPowersTest, TheCrocodileSnapsAtTenPiecesBesideItsBite) {
    Begin();
    Start("Crocodile");
    RunTo(0.1f);
    // A multiset, because pieces that go at the same moment must count separately.
    std::multiset<float> times;
    for (auto& [cell, time] : breaks)
        if (time > 2) times.insert(time);
    ASSERT_EQ(times.size(), 10u);
    EXPECT_NEAR(*times.begin(), 3.87f, 0.03f);
    EXPECT_NEAR(*times.rbegin(), 4.32f, 0.03f);
    // Ten snaps and eight cells of the bite. A snap inside the bite would share its cell's entry,
    // and the sum would be smaller.
    EXPECT_EQ(breaks.size(), 18u) << "none of them lies in its bite";
}

TEST_F(AnimalPowersTest, TheAardvarkSweepsThroughWhatItsHintShowed) {
    Begin();
    auto reach = Reach("Aardvark");
    Start("Aardvark");
    RunTo(0.1f);
    EXPECT_EQ(Broken(), reach);
}

// Some choose anew each time, so each tries several boards.
TEST_F(AnimalPowersTest, EachPowerTakesCellsThatItsHintLitUp) {
    Begin();
    for (unsigned seed = 1; seed <= 5; seed++)
        for (std::string animal : {"Lion", "Aardvark", "Zebra", "Elephant"}) {
            SCOPED_TRACE(animal + " " + std::to_string(seed));
            BeginAnew(seed);
            auto reach = Reach(animal);
            auto before = Pieces();
            Start(animal);
            // The lion and the aardvark have taken their pieces off the board by 0.1 s, even if
            // the breaks are due later. The herd and the whirl change the board bit by bit, so the
            // snapshot waits for them.
            RunTo(animal == "Zebra" ? 4.5f : animal == "Elephant" ? 3 : 0.1f);
            auto after = Pieces();
            Cells taken;
            for (auto& [cell, piece] : before)
                if (piece != after[cell]) taken.insert(cell);
            EXPECT_TRUE(std::ranges::includes(reach, taken));
            // Some have the colour of the herd already, and whirled pieces can come back to where they were.
            constexpr std::size_t fewComeBack = 10;
            // Cells that had the herd's colour before don't show up as taken, so the colours are
            // compared instead. For the lion and the aardvark, the two checks together mean that
            // exactly the lit cells were taken.
            if (animal == "Zebra")
                for (auto& cell : reach) EXPECT_EQ(after[cell].second, after[*reach.begin()].second);
            else
                EXPECT_GE(taken.size() + (animal == "Elephant" ? fewComeBack : 0), reach.size());
        }
}

// Its hint shows one such area after the other.
TEST_F(AnimalPowersTest, TheRamStrikesThreeAreasLikeThoseOfItsHint) {
    Begin();
    view->Show<AnimalPower>().DoRoarburstHint("Ram");
    std::set<Cells> shown;
    engine::RunUntil(
        [&] {
            // Gathers the different areas over the whole 15 s, as the condition never comes true.
            // The dark moments between two areas are skipped.
            if (auto lit = Lit(); !lit.empty()) shown.insert(lit);
            return false;
        },
        15);
    EXPECT_GT(shown.size(), 5u);
    // Nine cells within three columns and three rows are a full square.
    for (auto& area : shown) EXPECT_TRUE(area.size() == 9 && FitsIntoABlow(area));
    view->Show<AnimalPower>().StopRoarburstHint();
    for (unsigned seed = 1; seed <= 5; seed++) {
        BeginAnew(seed);
        Start("Ram");
        RunTo(0.1f);
        std::map<float, Cells> blows;
        // Rounds to tenths of a second, so that breaks at 1.18 and 1.23 s belong to the same blow.
        // A cell that two blows share counts for the first, which is why an area may have fewer
        // than nine cells here.
        for (auto& [cell, time] : breaks) blows[std::round(time * 10)].insert(cell);
        EXPECT_LE(blows.size(), 3u);
        for (auto& [time, area] : blows) EXPECT_TRUE(FitsIntoABlow(area)) << time << " with seed " << seed;
    }
}

// Nobody is there who could load them.
TEST_F(AnimalPowersTest, PiecesOnTheWayOfTheHerdTakeOneColourAndTheCameraRestsAlsoWithoutZebras) {
    Begin();
    auto reach = Reach("Zebra");
    auto before = Colors();
    Start("Zebra");
    RunTo(4.5f);
    auto after = Colors();
    // Which colour the herd leaves isn't fixed, so it is read from one of the lit cells.
    auto color = after[*reach.begin()];
    for (auto& [cell, now] : after)
        EXPECT_EQ(now, reach.contains(cell) ? color : before[cell]) << cell.first << " " << cell.second;
    // The shaking has to end by itself soon after the herd is through.
    RunTo(4.8f);
    EXPECT_FALSE(BoardScene::BoardCameraShake()->IsShaking());
    EXPECT_TRUE(engine::RunUntil([&] { return IsOver(); }, 20));
}

TEST_F(AnimalPowersTest, TheElephantWhirlsAndRecoloursTheBoard) {
    Begin();
    auto before = Colors();
    Start("Elephant");
    RunTo(3);
    auto after = Colors();
    int moved = 0;
    for (auto& [cell, color] : after) moved += color != before[cell];
    // Well below the 81 cells of the board, since a cell can get its old colour again by chance.
    EXPECT_GT(moved, 30);
    EXPECT_TRUE(board->HasValidMove());
    EXPECT_TRUE(engine::RunUntil([&] { return IsOver(); }, 20));
}

// Their colour is their kind, which a goal may ask for.
TEST_F(AnimalPowersTest, PetsStayAsTheyAreWhenABoardIsRecoloured) {
    Begin();
    for (auto animal : {"Zebra", "Elephant"}) {
        // Done by hand because this board has another drawing than the one that BeginAnew shows.
        engine::DestroyNow(&view->Object());
        ShowBoard("rbrbrbrbr brbrbrbrb rbrbrbrbr brbrbrbrb rbrbrbrbr brbrbrbrb rbrbrbrbr brbrbrbrb rbrbrbrbr");
        std::vector<std::pair<BlockPtr, BlockColors>> pets;
        for (int x = 0; x < 9; x++) {
            auto pet = NewBlock(x % 2 ? "drop" : "drop_2");
            pets.emplace_back(pet, pet->Color);
            // The pets lie on a diagonal, one in each row and column. The list holds them too, so
            // their colour can be read even if they leave the board.
            board->ReplacePiece(*board->GetTile(x, 8 - x), pet);
        }
        Start(animal);
        EXPECT_TRUE(engine::RunUntil([&] { return IsOver(); }, 20)) << animal;
        for (auto& [pet, color] : pets) EXPECT_EQ(pet->Color, color) << animal;
    }
}

TEST_F(AnimalPowersTest, TheElephantGivesUpOnABoardThatNeverHasAMove) {
    // Three cells in one row have no swap that makes a match, whatever their colours, so looking
    // for a colouring with a move must end at some point.
    Begin("rgb");
    Start("Elephant");
    EXPECT_TRUE(engine::RunUntil([&] { return IsOver(); }, 10));
}

TEST_F(AnimalPowersTest, TheRamLeavesOutBlowsForWhichThereIsNoRoom) {
    // A single area of three by three fits here. The power must still strike once and then come to
    // its end.
    Begin("rgb gbr rgb");
    Start("Ram");
    EXPECT_TRUE(engine::RunUntil([&] { return IsOver(); }, 12));
    EXPECT_FALSE(breaks.empty());
}

TEST_F(AnimalPowersTest, APowerThatFindsNothingToDoOrGoesAtOnceLeavesTheBoardFree) {
    Begin();
    auto visuals = RoarburstVisualConfig::instance();
    visuals->ArdvarkBreaks.clear();
    for (auto* animal : Animals) {
        Start(animal);
        // The ability goes before its first step, so it breaks nothing, but the board it had
        // blocked must become free all the same.
        engine::Destroy(&Power()->Object());
        EXPECT_TRUE(engine::RunUntil([&] { return IsOver(); }, 10)) << animal;
        EXPECT_TRUE(breaks.empty()) << animal;
    }
    // Without cells to sweep, the power has to end almost at once instead of playing to its usual
    // length.
    Start("Aardvark");
    EXPECT_TRUE(engine::RunUntil([&] { return IsOver(); }, 1));
}

TEST_F(AnimalPowersTest, PowersLeaveNothingBehind) {
    Begin();
    constexpr int uses = 20;
    for (int i = 0; i < uses; i++)
        for (auto* animal : Animals) {
            Start(animal);
            EXPECT_TRUE(engine::RunUntil([&] { return IsOver(); }, 40)) << animal;
        }
    // Gives what the last powers have scheduled the time to run out before anything is counted.
    engine::RunSeconds(12);
    EXPECT_FALSE(BoardCameras::Board()->Pass);
    // Each power that left a listener behind would show up here.
    EXPECT_EQ(board->BoardStateChangeEvent.Count(), 0u);
    // Special pieces and a hint have some of their own.
    EXPECT_LT(engine::Schedule->Live(), 2u * uses);
}
}
