/*
 * Sets off boosters and animal powers on a board without a level and checks which pieces appear,
 * at what time, and whether the board takes moves afterwards. The fixture supplies what a session
 * would: the name of the current animal, its figure, and the step back to AWAITING_MOVE once the
 * board is balanced. A power starts with DoAdditiveRoarburst, its pieces arrive while time runs,
 * and BoardAnimalReturned marks its end. The tests count that event in returns, which should go up
 * once for a power, even if its pieces or its animal are lost.
 */
#include "app/config/animals/animal_config.h"
#include "app/game/game_manager.h"
#include "board/model/board_game.h"
#include "board/powers/animals/animal_hi_res.h"
#include "board/powers/animals/animal_power.h"
#include "board/powers/animals/board_animal_animations.h"
#include "board/rules/boosters/boosters.h"
#include "core/events/global_event.h"
#include "effects/tendril_effect.h"
#include "tests/board/view/board_scene.h"
#include <set>

namespace {

using BoardState = BoardModel::BoardState;
using TopBoardState = BoardModel::TopBoardState;

// What the player's boosters and the animal's power show, on a board by itself. Nobody has buttons here.
class BoostersAndPowersTest : public BoardSceneTest, public engine::Owner {
protected:
    BoostersAndPowersTest() {
        // Refers to the fixture's string instead of copying it, so a test changes the current
        // animal just by assigning to it.
        struct Game : IBoardGame {
            explicit Game(std::string& animal) : animal(animal) {}
            std::string CurrentAnimal() const override { return animal; }
            std::string& animal;
        };
        IBoardGame::Set(std::make_shared<Game>(animal));
        GlobalEvent->BoardAnimalReturned.Register(this, [this] { returns++; });
        Bring("Lion");
        Show(DrawnBoard("rgrbo grbog bogrb obrgo grobr"));
        // As the session does.
        board->BalanceDoneEvent.Register(this, [this] { board->SetMyState(BoardState::AWAITING_MOVE); });
        board->SetMyState(BoardState::AWAITING_MOVE);
    }
    // The game refers to a string of this fixture, so it must not stay registered after the
    // fixture is gone.
    ~BoostersAndPowersTest() { IBoardGame::Set(nullptr); }
    void Bring(const std::string& name) {
        engine::Destroy(lion);
        lion = engine::Instantiate(Load(("Figures/" + name + "/pf" + name).c_str()), root);
        lion->SetName("BoardAnimal");
        auto figure = lion->Find<AnimalHiRes>();
        figure->Init(AnimalConfig::instance()->GetAnimal(name));
        figure->Root()->Add<BoardAnimalAnimations>();
        // Keeps the name in step with the figure. A test that wants them to differ sets the name
        // alone, as the one with the ram does.
        animal = name;
    }
    int SpecialPieces() const {
        int count = 0;
        board->ForAllTiles(
            [&](TileModel& tile) { count += tile.SwappableBlock() && tile.SwappableBlock()->IsPowerUp(); });
        return count;
    }
    // Both states have to agree. A board that awaits a move under a closed top state takes none.
    bool TakesAMove() const {
        return board->MyState() == BoardState::AWAITING_MOVE && board->TopState() == TopBoardState::PLAYABLE;
    }
    std::string animal = "Lion";
    Ref<SceneObject> lion;
    int returns = 0;
};

TEST_F(BoostersAndPowersTest, ABoosterWithoutAShowBreaksItsCellsAndLetsTheNextOneBeUsed) {
    double brokenAt = 0, start = engine::Time->GameTime();
    board->BlockBreakEvent.Register(this, [&](TileModel*, BlockModel*, bool, float delay) {
        // The event may come ahead of the break and tells the delay, so the moment is now plus
        // delay. Just the first break is kept; 0 means that there was none yet.
        if (brokenAt == 0) brokenAt = engine::Time->GameTime() + double(delay) - start;
    });
    ASSERT_TRUE(board->Boosters.ApplyBoosterAt(*board->GetTile(2, 2), BoosterType::BOMB));
    engine::RunSeconds(5);
    EXPECT_NEAR(brokenAt, 4.1, 0.04);
    EXPECT_EQ(returns, 1);
}

TEST_F(BoostersAndPowersTest, APowerPutsItsPiecesOnTheBoardAndHandsItBack) {
    // -1 leaves the number of pieces to the animal; other values ask for that many, as 4 and 3 do
    // further down.
    view->Show<AnimalPower>().DoAdditiveRoarburst(-1, -1);
    EXPECT_FALSE(TakesAMove());
    // The pieces land between 1.37 and 1.45 seconds after the start: none is there at the first
    // moment, and all three are at the second.
    engine::RunSeconds(1.37f);
    EXPECT_EQ(SpecialPieces(), 0);
    engine::RunSeconds(0.08f);
    EXPECT_EQ(SpecialPieces(), 3) << "the lion throws a bomb and two lines";
    EXPECT_EQ(returns, 0);
    engine::RunSeconds(2);
    EXPECT_EQ(returns, 1);
    EXPECT_TRUE(TakesAMove());
    EXPECT_EQ(SpecialPieces(), 3);
}

TEST_F(BoostersAndPowersTest, EachAnimalThrowsPiecesOfItsOwn) {
    auto count = [&](BlockTypes type) {
        int found = 0;
        // Reads the piece of each cell without asking whether there is one, so it may be called
        // just while the board is full.
        board->ForAllTiles([&](TileModel& tile) { found += tile.SwappableBlock()->Type() == type; });
        return found;
    };
    using enum BlockTypes;
    // The first tuple names its type, and the two in plain braces are converted to it.
    for (auto [name, type, thrown] :
         {std::tuple("Elephant", RAINBOW, 1), {"Aardvark", X_BREAKER, 2}, {"Crocodile", BOMB_BREAKER, 2}}) {
        Bring(name);
        // The three animals share one board, and earlier throws may have left pieces of this type,
        // so the difference is what counts.
        int before = count(type);
        view->Show<AnimalPower>().DoAdditiveRoarburst(-1, -1);
        engine::RunSeconds(4);
        EXPECT_EQ(count(type) - before, thrown) << name;
        EXPECT_TRUE(TakesAMove()) << name;
    }
}

TEST_F(BoostersAndPowersTest, WithoutAnAnimalAPowerLeavesABoardThatTakesTheNextMove) {
    engine::Destroy(lion);
    // The board is closed in both of its states first. It can take a move at the end just if the
    // power opens it without a figure to play.
    board->SetTopState(TopBoardState::UNPLAYABLE);
    board->SetMyState(BoardState::USING_BOOSTER);
    view->Show<AnimalPower>().DoAdditiveRoarburst(-1, -1);
    engine::RunSeconds(1);
    EXPECT_EQ(returns, 1);
    EXPECT_TRUE(TakesAMove());
}

TEST_F(BoostersAndPowersTest, AHelpBringsAsManyOfEachPieceAsItPromises) {
    view->Show<AnimalPower>().DoAdditiveRoarburst(4, 3);
    engine::RunSeconds(1.5f);
    int bombs = 0, lines = 0;
    board->ForAllTiles([&](TileModel& tile) {
        bombs += tile.SwappableBlock()->Type() == BlockTypes::BOMB_BREAKER;
        // The lines of a help are counted as row breakers alone, so a column breaker among them
        // would make the test fail.
        lines += tile.SwappableBlock()->Type() == BlockTypes::ROW_BREAKER;
    });
    EXPECT_EQ(bombs, 4);
    EXPECT_EQ(lines, 3);
}

TEST_F(BoostersAndPowersTest, APieceThatIsLostOnItsWayChangesNothingAndHoldsNobodyUp) {
    view->Show<AnimalPower>().DoAdditiveRoarburst(-1, -1);
    auto moves = lion->FindBelow<BoardAnimalAnimations>();
    ASSERT_EQ(moves->AdditiveBoosters.size(), 3u);
    auto lost = moves->AdditiveBoosters.front();
    engine::RunSeconds(1);
    // After 1 second the pieces are still on their way, as they land at about 1.4. One of the
    // three is lost, so two arrive, and the power must not wait for the third.
    engine::Destroy(lost);
    engine::RunSeconds(0.5f);
    EXPECT_EQ(SpecialPieces(), 2);
    engine::RunSeconds(2);
    EXPECT_EQ(returns, 1);
    EXPECT_TRUE(TakesAMove());
}

TEST_F(BoostersAndPowersTest, TheRamThrowsSnowballs) {
    Bring("Ram");
    int hits = 0;
    // Adds 1 for a break that is announced more than a second ahead. That is why the six hits are
    // known after 0.2 seconds, long before the snowballs are gone.
    board->BlockBreakEvent.Register(this, [&](TileModel*, BlockModel*, bool, float delay) { hits += delay > 1; });
    view->Show<AnimalPower>().DoAdditiveRoarburst(-1, -1);
    EXPECT_TRUE(engine::FindObject("snowball_pile"));
    engine::RunSeconds(0.2f);
    EXPECT_EQ(hits, 6);
    engine::RunSeconds(4);
    EXPECT_FALSE(engine::FindObject("snowball_pile"));
    EXPECT_EQ(returns, 1);
    EXPECT_TRUE(TakesAMove());

    // Others may hold them, but can't throw them.
    animal = "Lion";
    view->Show<AnimalPower>().DoAdditiveRoarburst(-1, -1);
    engine::RunSeconds(4);
    EXPECT_EQ(returns, 2);
    EXPECT_TRUE(TakesAMove());
}

TEST_F(BoostersAndPowersTest, OfTwoPowersTheLastOneHandsTheBoardBack) {
    view->Show<AnimalPower>().DoAdditiveRoarburst(-1, -1);
    engine::RunSeconds(1);
    // Comes while the first power is still at work. Alone, the first would have handed the board
    // back by 3.45 seconds; this test runs for 5, so a second return would show in the count.
    view->Show<AnimalPower>().DoAdditiveRoarburst(3, -1);
    engine::RunSeconds(1);
    EXPECT_EQ(returns, 0);
    EXPECT_FALSE(TakesAMove());
    engine::RunSeconds(3);
    EXPECT_EQ(returns, 1);
    EXPECT_TRUE(TakesAMove());
}

TEST_F(BoostersAndPowersTest, APowerThatEndsAfterTheLevelDoesNotOpenTheBoardAgain) {
    view->Show<AnimalPower>().DoAdditiveRoarburst(-1, -1);
    engine::RunSeconds(1);
    // The level ends while the power is under way. Its end must not put PLAYABLE over GAMEOVER.
    board->SetTopState(TopBoardState::GAMEOVER);
    engine::RunSeconds(3);
    EXPECT_EQ(board->TopState(), TopBoardState::GAMEOVER);
}

TEST_F(BoostersAndPowersTest, ThePiecesOfASwapBoosterTradePlaces) {
    auto left = ViewAt(1, 2), right = ViewAt(2, 2);
    ASSERT_TRUE(board->Boosters.ApplySwapBooster(*left->Model(), *right->Model()));
    // The views change cells at once, while their pictures take up to 0.15 seconds to get there.
    EXPECT_EQ(ViewAt(1, 2), right);
    EXPECT_EQ(ViewAt(2, 2), left);
    engine::RunSeconds(0.15f);
    EXPECT_EQ(left->Object().Position(), view->GetTile(2, 2, true)->Object().Position());
}

// Times by the defaults of the class.
TEST_F(BoostersAndPowersTest, ARainbowSendsItsTendrilsOneAfterTheOther) {
    std::vector<BoardEvents::RainbowBlockBreakData> targets;
    // Fills the two lowest rows, five cells each: i = 7 gives the cell (2, 1). The rainbow itself
    // is at (2, 4), outside of them.
    for (int i = 0; i < 10; i++) targets.push_back({board->GetTile(i % 5, i / 5)->KeepPiece(), 2});
    board->RainbowActivatedEvent.Invoke(board->GetTile(2, 4), targets, 0);
    std::vector<double> sent;
    double start = engine::Time->GameTime(), burstAt = 0;
    std::set<int> known;
    while (engine::Time->GameTime() < start + 3) {
        // Steps of 0.01 seconds make a tendril show up at most one step late, which the tolerance
        // of 0.011 allows for.
        engine::RunFrames(1, 0.01f);
        double now = engine::Time->GameTime() - start;
        for (auto& tendril : engine::FindComponents<TendrilEffect>())
            if (known.insert(tendril->Object().Id()).second) sent.push_back(now);
        if (burstAt == 0 && engine::FindObject("Spectrum(Clone)")) burstAt = now;
    }
    ASSERT_EQ(sent.size(), 10u);
    // The first comes after 0.15 seconds and the others 0.05 apart, so the tenth leaves at 0.15 +
    // 9 * 0.05 = 0.6.
    for (std::size_t i = 0; i < sent.size(); i++) EXPECT_NEAR(sent[i], 0.15 + 0.05 * double(i), 0.011);
    EXPECT_NEAR(burstAt, 2.25, 0.011);
}

// Two and a half seconds after it has come, its gifts are on the board.
TEST_F(BoostersAndPowersTest, AVisitorThrowsGiftsAndGoes) {
    auto visitors = [] { return engine::FindObjects("pfHare(Clone)").size(); };
    board->WinStreakBonusEvent.Invoke({{board->GetTile(1, 1), 2.6f}, {board->GetTile(3, 3), 2.75f}}, 0, 0);
    ASSERT_TRUE(engine::RunUntil([&] { return visitors() > 0; }, 1));
    auto flying = [] { return engine::FindObjects("Trail(Clone)").size(); };
    // Counted from the moment the visitor is seen, not from the event. No gift flies at 2.05
    // seconds, both do at 2.35, and at 4.45 the visitor is gone.
    engine::RunSeconds(2.05f);
    EXPECT_EQ(flying(), 0u);
    engine::RunSeconds(0.3f);
    EXPECT_EQ(flying(), 2u);
    engine::RunSeconds(2.1f);
    EXPECT_EQ(visitors(), 0u);
}
}
