/*
 * Checks that what a booster shows agrees in time and place with what it does to the board. Begin
 * listens to the board's break event and notes when each cell first goes; Start uses a booster and
 * sets the zero of the clock; RunTo then moves to a moment after it, where the animal, the effects
 * and the noted breaks are compared. Other cases spawn a sequence by hand, cut one short, or play
 * many in a row, and check that the animal is back under its parent and that nothing stays behind.
 */
#include "app/store/player_currency.h"
#include "board/model/board_config.h"
#include "board/model/game_resource_manager.h"
#include "board/powers/animals/animal_hi_res.h"
#include "board/powers/animals/animal_power.h"
#include "board/powers/boosters/animal_booster_meter.h"
#include "board/powers/boosters/animal_booster_sequence.h"
#include "board/powers/boosters/booster_rainbow_sequence.h"
#include "board/powers/boosters/roarburst_booster_sequence.h"
#include "board/screens/in_game_menu_controller.h"
#include "board/view/board_scene.h"
#include "board/view/board_view.h"
#include "board/view/tile_view.h"
#include "core/events/global_event.h"
#include "core/util/spawn.h"
#include "effects/camera_shake.h"
#include "engine/base/clock.h"
#include "tests/board/powers/boosters_test.h"
#include "tests/support/rounds.h"
#include <map>

using BoardState = BoardModel::BoardState;

namespace {
// What the animal does is seen in the moment in which the board does it.
class BoosterShowsTest : public BoostersTest, public engine::Owner {
protected:
    void Begin(const char* level = "mt_3") {
        BoostersTest::Begin(level);
        GameManager->NeverEnd = true;
        Find();
        // Breaks outside USING_BOOSTER are left out, so matches after the pieces have fallen don't
        // count. The event comes ahead of the visible break by its delay, which is therefore
        // added. try_emplace keeps the first time when a cell breaks again.
        board->BlockBreakEvent.Register(this, [this](TileModel* tile, BlockModel*, bool, float delay) {
            if (tile && board->MyState() == BoardState::USING_BOOSTER)
                breaks.try_emplace(std::pair(tile->X(), tile->Y()), engine::Time->GameTime() + double(delay));
        });
    }
    // Has to run while the animal is at rest, since its parent at that moment is taken as its
    // home. It must run again after another level has started, because the menu and the animal are
    // looked up afresh.
    void Find() {
        BoostersTest::Find();
        hud = InGameMenuController::instance();
        animal = hud->GetBoardAnimal();
        home = animal->Parent();
    }
    // The old breaks go before the use, as the new ones may be reported while it still runs. The
    // clock's zero is the moment right after the use.
    void Start(BoosterType type, Vector2Int cell = {4, 5}) {
        breaks.clear();
        Use(type, cell);
        start = engine::Time->GameTime();
    }
    // Seconds from the start to the break. A cell that hasn't broken is entered with 0 by the
    // lookup, so the result is then minus the start and fits no expected time.
    float BreakOf(int x, int y) { return float(breaks[{x, y}] - start); }
    float Now() const { return float(engine::Time->GameTime() - start); }
    // Takes a moment after the start, not a length: at 0.5, RunTo(0.77f) runs 0.27 seconds.
    void RunTo(float time) { engine::RunSeconds(time - Now()); }
    bool IsHome() const { return animal->Parent() == home; }
    Vector3 PlaceOf(int x, int y) const { return BoardScene::BoardView()->GetTile(x, y, true)->Object().Position(); }
    static Ref<BoosterSequence> Show() { return engine::FindComponent<BoosterSequence>(); }

    Ref<InGameMenuController> hud;
    Ref<SceneObject> animal, home;
    double start = 0;

    // The first of each cell.
    std::map<std::pair<int, int>, double> breaks;
};

TEST_F(BoosterShowsTest, TheAnimalLandsStrikesAndIsHomeWhenTheNextBoosterCanBeUsed) {
    Begin();
    // The animal is away at 0.5 seconds, over the cell at 0.77, and the cell breaks at about 0.85.
    // The bomb also takes the diagonal neighbour (5, 6), the rocket doesn't. The round ends at
    // 1.5, so the bomb is used that soon after the rocket.
    for (auto type : {BoosterType::ROCKET, BoosterType::BOMB}) {
        Start(type);
        RunTo(0.5f);
        EXPECT_FALSE(IsHome());
        RunTo(0.77f);
        EXPECT_NEAR(animal->Position().x, PlaceOf(4, 5).x, 0.05f);
        EXPECT_NEAR(animal->Position().y, PlaceOf(4, 5).y, 0.5f);
        RunTo(1.3f);
        EXPECT_NEAR(BreakOf(4, 5), 0.85f, 0.04f);
        EXPECT_EQ(breaks.contains({5, 6}), type == BoosterType::BOMB);
        EXPECT_FALSE(IsHome());
        RunTo(1.5f);
        EXPECT_TRUE(IsHome());
    }
}

struct Pace {
    BoosterType type;

    // In seconds from the tap on.
    float breaksWithin, nextMoveWithin;
    // googletest finds this by the type of its argument and names the parameter by its booster
    // when a case fails.
    friend void PrintTo(const Pace& pace, std::ostream* out) { *out << int(pace.type); }
};
class BoosterPaceTest : public BoosterShowsTest, public testing::WithParamInterface<Pace> {};

// When all that it has broken is filled again, players move on, unless something happens to match. The rainbow first hops
// over the whole board; its pieces burst after that, but each landing is seen.
TEST_P(BoosterPaceTest, NobodyWaitsForABooster) {
    auto [type, breaksWithin, nextMoveWithin] = GetParam();
    constexpr double strikesWithin = 1.2;
    Begin();
    // Later than anything that can happen here. For boosters that report no such impact the
    // minimum below is then simply the first break.
    double strike = 1e9;
    board->ForAllActiveTiles([&](TileModel& tile) {
        if (auto* piece = tile.SwappableBlock())
            piece->Events->BoosterRainbowImpactEvent.Register(
                this, [&](float delay) { strike = std::min(strike, engine::Time->GameTime() + double(delay)); });
    });
    Start(type);
    // Waits until the board has entered or left the state in which pieces fall. Asking for true
    // and then false spans the first fall from its beginning to its end; asking for false alone
    // would succeed at once.
    auto becomes = [&](bool isFalling) {
        return engine::RunUntil([&] { return (board->MyState() == BoardState::BALANCING_SWAP_LAYER) == isFalling; },
                                10);
    };
    ASSERT_TRUE(becomes(true) && becomes(false));
    EXPECT_LT(Now(), nextMoveWithin);
    ASSERT_FALSE(breaks.empty());
    auto earlier = [](auto& a, auto& b) { return a.second < b.second; };
    // The map is sorted by cell, not by time, so the earliest break has to be searched for.
    double firstBreak = std::min_element(breaks.begin(), breaks.end(), earlier)->second;
    EXPECT_LT(firstBreak - start, breaksWithin);
    EXPECT_LT(std::min(strike, firstBreak) - start, strikesWithin);
}
INSTANTIATE_TEST_SUITE_P(, BoosterPaceTest,
                         testing::Values(Pace{BoosterType::ROCKET, 1.2f, 3}, Pace{BoosterType::BOMB, 1.2f, 3},
                                         Pace{BoosterType::CROSS, 1.2f, 3}, Pace{BoosterType::RAINBOW, 3.1f, 5}));

TEST_F(BoosterShowsTest, TheCrossBreaksEachCellAsTheAnimalPasses) {
    Begin();
    Start(BoosterType::CROSS);
    std::map<std::pair<int, int>, float> passed;
    RunTo(0.95f);
    while (Now() < 2 && !IsHome()) {
        Vector3 now = animal->Position();
        // The animal sweeps row 5 with growing x and then column 4 with falling y. Before 1.28
        // seconds its height says nothing about the column, so that part waits. The cell where
        // they cross belongs to the row: 9 cells and 8 more make the 17 expected below.
        for (int i = 0; i < 9; i++) {
            if (now.x >= PlaceOf(i, 5).x) passed.try_emplace({i, 5}, Now());
            if (i != 5 && Now() > 1.28f && now.y <= PlaceOf(4, i).y) passed.try_emplace({4, i}, Now());
        }
        engine::RunFrames(1);
    }
    ASSERT_EQ(passed.size(), 17u);
    // One cell has no piece.
    EXPECT_GE(breaks.size(), 16u);
    for (auto& [cell, at] : breaks)
        EXPECT_NEAR(passed[cell], BreakOf(cell.first, cell.second), 0.1f) << cell.first << " " << cell.second;
}

TEST_F(BoosterShowsTest, TheCrossLightsUpItsCellsBeforeItTakesThem) {
    Begin();
    for (Vector2Int target : {Vector2Int(4, 5), Vector2Int(0, 0)}) {
        Start(BoosterType::CROSS, target);
        std::map<std::pair<int, int>, float> lit;
        while (Now() < 2) {
            for (auto& light : engine::FindObjects("CrossTile(Clone)")) {
                // The way from cell (0, 0), rounded, is the light's cell, as cells lie one unit
                // apart: a way of (3.98, 5.02) gives (4, 5).
                Vector3 way = light->Position() - PlaceOf(0, 0);
                lit.try_emplace({int(std::lround(way.x)), int(std::lround(way.y))}, Now());
            }
            engine::RunFrames(1);
        }
        for (auto& [cell, at] : breaks) {
            // Breaks outside the target's row and column aren't the cross's own cells, so no light
            // is asked of them.
            if (cell.first != target.x && cell.second != target.y) continue;
            EXPECT_TRUE(lit.contains(cell)) << cell.first << " " << cell.second;
            EXPECT_LT(lit[cell], BreakOf(cell.first, cell.second)) << cell.first << " " << cell.second;
        }
        engine::RunSeconds(3);
    }
}

TEST_F(BoosterShowsTest, EachPieceOfTheRainbowBurstsWithItsCharge) {
    Begin();
    std::size_t charged = 0;
    float hops = 0;
    board->RainbowBoosterAppliedEvent.Register(this,
                                               [&](TileModel*, const std::vector<BoosterRainbowSequence::Jump>& jumps) {
                                                   for (auto& jump : jumps) {
                                                       charged += jump.activationTiles.size();
                                                       hops += jump.jumpDuration;
                                                   }
                                               });
    Start(BoosterType::RAINBOW);
    ASSERT_GT(charged, 5u);
    auto charges = [] { return engine::FindObjects("Charged(Clone)").size(); };
    // The bursts begin when the landing at about 0.85 seconds and the hops are over, and then
    // follow one another at the configured delay. After 3.5 delays those at 0, 1, 2 and 3 are
    // gone, so 4 charges are missing; the tolerance of 1 allows for frames.
    float burst = 0.85f + hops, apart = BoardConfig::instance().BoosterRainbowBurstDelay;
    RunTo(burst - 0.05f);
    EXPECT_EQ(charges(), charged);
    RunTo(burst + apart * 3.5f);
    EXPECT_NEAR(float(charges()), float(charged) - 4, 1);
    RunTo(burst + apart * float(charged) + 0.1f);
    EXPECT_EQ(charges(), 0u);
}

TEST_F(BoosterShowsTest, ARainbowStaysOnTheBoardWhenTheAnimalGoesHome) {
    Begin();
    // All is over before it has leapt away.
    BoardConfig::instance().BoosterRainbowBurstDelay = 0;
    Start(BoosterType::RAINBOW);
    RunTo(1);
    ASSERT_TRUE(engine::RunUntil([&] { return IsHome(); }, 5));
    auto bands = engine::FindObjects("RainbowTrail(Clone)");
    EXPECT_FALSE(bands.empty());
    // A band below the animal in the tree would be carried away with it.
    for (auto& band : bands) EXPECT_FALSE(band->IsBelow(animal));
}

// The animal, the camera's rest and the layers of the pieces: whatever a show has taken comes back.
TEST_F(BoosterShowsTest, AShowThatIsCutShortGivesBackWhatItHasTaken) {
    Begin();
    // The times lie inside the shows, while the animal is away. Destroying the show's object skips
    // its normal end, so the giving back can't depend on the sequence playing through.
    for (auto [type, cutAt] :
         {std::pair(BoosterType::ROCKET, 0.6f), {BoosterType::CROSS, 1.1f}, {BoosterType::RAINBOW, 1.5f}}) {
        Start(type);
        RunTo(cutAt);
        ASSERT_TRUE(Show());
        engine::Destroy(&Show()->Object());
        engine::RunSeconds(1);
        EXPECT_TRUE(IsHome()) << engine::NameOf(type);
        EXPECT_FALSE(BoardScene::BoardCameraShake()->IsShaking()) << engine::NameOf(type);
        ASSERT_TRUE(engine::RunUntil([&] { return board->MyState() == BoardState::AWAITING_MOVE; }, 20));
        engine::RunSeconds(1);
        for (auto& piece : engine::FindComponents<BlockView>())
            EXPECT_NE(piece->GetSpriteSortingLayer(), "Booster") << engine::NameOf(type);
    }
}

TEST_F(BoosterShowsTest, WithoutAnAnimalBoostersWorkAllTheSame) {
    Begin();
    engine::Destroy(animal);
    for (auto type : {BoosterType::ROCKET, BoosterType::CROSS, BoosterType::RAINBOW}) {
        Start(type);
        engine::RunSeconds(6);
        EXPECT_FALSE(breaks.empty()) << engine::NameOf(type);
    }
    Use(BoosterType::BOMB);
}

// No power begins this one yet.
TEST_F(BoosterShowsTest, APowerHopsOverItsCellsWhilePiecesShineAndLeavesAllAsItWas) {
    Begin();
    auto* view = BoardScene::BoardView();
    auto layer = [&](int x) { return view->GetTile(x, 3, true)->GetSwappableBlock()->GetSpriteSortingLayer(); };
    auto usual = layer(1);
    std::vector<HoppingSequence::Jump> jumps;
    for (int x : {1, 4, 7}) jumps.push_back({board->GetTile(x - 1, 3), board->GetTile(x, 3), 1, 1, {}});
    for (bool isCutShort : {false, true}) {
        auto show = CGUtil::Spawn<RoarburstBoosterSequence>("Board/Sequences/Power");
        // Set by hand, since this show doesn't begin through Start and RunTo would otherwise count
        // from an older zero.
        start = engine::Time->GameTime();
        show->Init(jumps);
        for (int x : {1, 4, 7}) EXPECT_EQ(layer(x), "Booster") << x;
        // A hint that lasts longer than a power that is cut short.
        view->GetTile(1, 3, true)->GetSwappableBlock()->Strain(BlockView::StrainDirection::UP);
        float landed = BoardConfig::instance().BoosterSequenceJumpDuration;
        // The animal lands on column 1 after the configured jump, and a hop of one second each
        // brings it to 4 and to 7. The round that is cut short stops after the first landing, with
        // two hops still to come.
        for (auto [time, column] : {std::pair(0.02f, 1), {1.f, 4}, {2.f, 7}}) {
            RunTo(landed + time);
            EXPECT_NEAR(animal->Position().x, PlaceOf(column, 3).x, 0.4f) << time;
            if (isCutShort) break;
        }
        if (isCutShort) engine::Destroy(&show->Object());
        engine::RunSeconds(isCutShort ? 0.1f : 4);
        EXPECT_FALSE(Show());
        EXPECT_TRUE(IsHome());
        engine::RunSeconds(3);
        EXPECT_TRUE(engine::RunUntil([&] { return layer(1) == usual; }, 4)) << "the next hint may show there";
    }
}

// No button begins this one yet.
TEST_F(BoosterShowsTest, TheAnimalHopsFromCellToCellAndComesHome) {
    Begin("ob_9");
    auto* view = BoardScene::BoardView();
    std::vector<HoppingSequence::Jump> jumps;
    Vector2Int from(4, 4);
    // Each hop begins where the last one ended: (4, 4) to (7, 3), then on to (1, 2).
    for (Vector2Int to : {Vector2Int(7, 3), Vector2Int(1, 2)}) {
        jumps.push_back({board->GetTile(from), board->GetTile(to), 1, 1, {}});
        from = to;
    }
    start = engine::Time->GameTime();
    CGUtil::Spawn<AnimalBoosterSequence>("Board/Sequences/Animal")->Init(view->GetTile(4, 4, true), jumps);
    auto& config = BoardConfig::instance();
    float landed = config.BoosterAnimalChargeDuration + config.BoosterSequenceJumpDuration;
    RunTo(landed + 0.05f);
    EXPECT_NEAR(animal->Position().x, PlaceOf(4, 4).x, 0.1f);
    float hops = landed + config.BoosterSequencFollowThroughDuration;
    // Columns are compared by x alone, so row 0 serves for the place. The times count from the end
    // of the landing and its follow-through.
    for (auto [time, column] : {std::pair(1.15f, 7), {2.25f, 1}}) {
        RunTo(hops + time);
        EXPECT_NEAR(animal->Position().x, PlaceOf(column, 0).x, 0.3f);
    }
    engine::RunSeconds(2);
    EXPECT_TRUE(IsHome());
    EXPECT_FALSE(Show());
    EXPECT_TRUE(engine::FindObjects("Trail(Clone)", Hidden::Include).empty());
}

TEST_F(BoosterShowsTest, WhatTheAnimalReplacesCountsForTheGoals) {
    // Its goal is a colour.
    Begin("mt_1");
    auto& goal = *BoardUtil::InGameModel()->GoalTrackers.at(0);
    // With the goal's colour on every swappable piece, it doesn't matter which ones the animal
    // picks. Three are replaced, so the progress must rise by exactly 3.
    board->ForAllActiveTiles([&](TileModel& tile) {
        if (auto* piece = tile.SwappableBlock()) piece->ChangeColor(goal.MyGoal.Color);
    });
    int before = goal.Progress();
    BoardScene::BoardView()->Show<AnimalPower>().DoAdditiveRoarburst(-1, -1);
    engine::RunSeconds(1.5f);
    EXPECT_EQ(goal.Progress(), before + 3);
}

// In a level with every booster, a full meter, moves that run out and are bought, and an end. The next one is won.
TEST_F(BoosterShowsTest, TheAnimalIsNeverMissingOrDoubled) {
    Begin();
    PlayerState::AddCoinCurrency(500, false);
    // Steps one frame at a time, for 1500 frames at most, because a missing or second animal may
    // show for a single frame. The scale is checked too: an animal shrunk to nothing would be
    // there but not seen.
    auto watch = [&](auto isDone, const char* what) {
        for (int frame = 0; frame < 60 * 25 && !isDone(); frame++) {
            engine::RunFrames(1);
            auto animals = engine::FindComponents<AnimalHiRes>();
            ASSERT_EQ(animals.size(), 1u) << what << " " << frame;
            ASSERT_GT(animals[0]->Object().WorldScale().x, 0.1f) << what << " " << frame;
        }
        EXPECT_TRUE(isDone()) << what;
    };
    auto rests = [&] {
        return board->MyState() == BoardState::AWAITING_MOVE && rocket->PowerupToggle->Interactable() && IsHome();
    };
    for (auto type : {BoosterType::ROCKET, BoosterType::BOMB, BoosterType::CROSS, BoosterType::RAINBOW}) {
        Use(type);
        // The board needs a moment to leave its rest. Without these frames the watch could find
        // the old state and end before the booster has begun.
        engine::RunFrames(2);
        watch(rests, "a booster");
    }
    hud->MyAnimalBoosterMeter->FillMeterToFull();
    hud->MyAnimalBoosterMeter->SpawnPowerUps(-1, -1);
    engine::RunFrames(2);
    watch(rests, "the power");
    auto runOut = [&] {
        board->SetTopState(BoardModel::TopBoardState::UNPLAYABLE);
        BoardUtil::InGameModel()->MyMovesModel->TriggerOutOfMovesEvent();
        watch([] { return IsOpen(GameConst::Menu_OutOfMovesMenu); }, "out of moves");
        engine::RunSeconds(0.5f);
    };
    runOut();
    Press(GameConst::Menu_OutOfMovesMenu, "PlayOn");
    watch([&] { return rests() && board->TopState() == BoardModel::TopBoardState::PLAYABLE; }, "bought back");
    Use(BoosterType::ROCKET);
    engine::RunFrames(2);
    watch(rests, "a booster after that");
    runOut();
    // The level was kept from ending until here; now giving up has to lead out of it.
    GameManager->NeverEnd = false;
    Press(GameConst::Menu_OutOfMovesMenu, "Close");
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PregameMenu); }, 10)) << "to try it again";
    engine::RunSeconds(1);
    Press(GameConst::Menu_PregameMenu, "Play");
    ASSERT_TRUE(engine::RunUntil([] { return !IsOpen(GameConst::Menu_PregameMenu); }, 10));
    ASSERT_TRUE(engine::RunUntil([] { return BoardStartupManager::IsPlayable(); }, 30));
    // The new try has its own board and menu, so what was found in the first one must not be used
    // any more.
    Find();
    Use(BoosterType::BOMB);
    engine::RunFrames(2);
    watch(rests, "a booster of the second try");
    for (auto& goal : BoardUtil::InGameModel()->GoalTrackers) goal->SetProgress(goal->MyGoal.Value, 0);
    BoardUtil::InGameModel()->HandleGoalsMet();
    watch([] { return IsOpen(GameConst::Menu_PostgameMenu); }, "the win");
    // No Start has set the zero in this test, so the number itself means little. Just the
    // difference of two seconds counts.
    float shown = Now();
    watch([&] { return Now() > shown + 2; }, "the win screen");
}

// Pieces, and what waits in pools to be used again, come and go with the board.
TEST_F(BoosterShowsTest, ManyBoostersLeaveNothingBehind) {
    Begin();
    board->DisableHintSystem();
    // Lets the board settle, empties the meter, settles again and then takes stock of clones by
    // name, live schedule entries and event listeners. They are compared together, as something
    // left behind may show in just one of them. A clone counts once for each component it has.
    auto count = [&] {
        engine::RunSeconds(20);
        // Then it holds nothing.
        hud->MyAnimalBoosterMeter->SpawnPowerUps(-1, -1);
        engine::RunSeconds(20);
        EXPECT_TRUE(IsHome());
        std::map<std::string, int> made;
        // What pieces wear is theirs, and the animal glows when the meter has nearly filled again.
        for (auto& each : engine::FindComponents<Component>())
            if (each->Object().Name().ends_with("(Clone)") && !each->Object().FindAbove<BlockView>() &&
                !each->Object().FindAbove<AnimalHiRes>())
                made[each->Object().Name()]++;
        return std::tuple(made, engine::Schedule->Live(),
                          GlobalEvent->BoardAnimalReturned.Count() + GlobalEvent->Tick.Count());
    };
    // decltype doesn't run the lambda, it takes its result type. The stock is taken after the
    // second round, when the pools have been filled once, and not before the first, which would
    // make kept objects look like leftovers.
    decltype(count()) afterTheSecond;
    for (int round = 1; round <= Rounds(20); round++) {
        for (auto type : {BoosterType::ROCKET, BoosterType::BOMB, BoosterType::CROSS, BoosterType::RAINBOW}) Use(type);
        if (round == 2) afterTheSecond = count();
    }
    EXPECT_EQ(count(), afterTheSecond);
    EXPECT_TRUE(engine::FindComponents<BoosterSequence>(Hidden::Include).empty());
    // What carries the animal stands beside its show.
    EXPECT_EQ(engine::FindObjects("Animal", Hidden::Include).size(), 1u) << "only its place";
    for (auto effect : {"Charged", "CrossTile", "DustTrail", "RainbowTrail"})
        EXPECT_TRUE(engine::FindObjects(effect + std::string("(Clone)"), Hidden::Include).empty()) << effect;
    // Others charge, too, and theirs wait hidden to be used again.
    EXPECT_TRUE(engine::FindObjects("Charge(Clone)").empty());
}
}
