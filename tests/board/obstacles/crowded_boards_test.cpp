/*
 * Plays whole games on crowded boards and watches rules that must hold whatever the dice say: the
 * order and timing of what acts after a move, obstacles that don't vanish unbroken, and memory
 * that doesn't grow. A LevelPlayer makes the moves, and engine::Schedule->JumpToNext drives it
 * from one pending call to the next. Seeds set before a level is built make a failing game
 * repeatable. The checks hang on events of the player and its board, so they run in the middle of
 * a game.
 */
#include "board/level/level_player.h"
#include "board/level/spawner_model.h"
#include "board/obstacles/adjacent_builders.h"
#include "board/obstacles/conveyors.h"
#include "board/obstacles/cover_cannons.h"
#include "board/obstacles/gateways.h"
#include "board/obstacles/moving_locks.h"
#include "board/obstacles/vines.h"
#include "board/obstacles/zoom_clouds.h"
#include "core/util/random.h"
#include "engine/base/clock.h"
#include "engine/base/json.h"
#include "tests/support/allocations.h"
#include "tests/support/board_test.h"
#include "tests/support/source_dir.h"
#include <set>

// Whole games with many obstacles that act by themselves. BOARD_GAMES says how many.

namespace {

class CrowdedBoardsTest : public BoardTest {
protected:
    // The environment variable replaces the usual number, in ATurn tests not at all. Text that is
    // no number gives 0 through atoi, and then a loop over the seeds plays nothing.
    static int Games(int usual) {
        const char* count = std::getenv("BOARD_GAMES");
        return count ? std::atoi(count) : usual;
    }
    static std::string ShippedLevel(const std::string& name) {
        return *engine::Files->Read(SourceDir("/content/JsonCompressed/") + name + ".json");
    }
};

TEST_F(CrowdedBoardsTest, WhatActsByItselfHasItsStepsInOrder) {
    // What acts after a move, and for how long it shows.
    constexpr std::pair<std::string_view, float> order[] = {
        {"ConveyorSystem", 0.25f}, {"MovingLocks", 1}, {"WebBuilders", 0.5f}, {"AdjacentBuilders", 1.5f},
        {"ZoomClouds", 0.25f},     {"Vines", 0},       {"CoverCannons", 1}};
    // The largest number of table entries that acted after a single move, over all seeds.
    std::size_t most = 0;
    for (int seed = 1; seed <= 20; seed++) {
        engine::Random->Seed(std::uint64_t(seed));
        LevelPlayer player(LevelDefinition::FromJson(ShippedLevel("ob_18")), LevelPlayer::Style::RANDOM);
        // The first entry that may still act after this move. It moves forward only, until the
        // next move sets it back.
        auto next = std::begin(order);
        std::size_t acted = 0;
        double due = 0;
        // Called as something acts, with its name and the seconds it takes. Names that aren't in
        // the table are passed over and change neither the order nor the time.
        player.Board().ActedEvent.Register(this, [&](std::string_view who, float seconds) {
            auto step =
                std::find_if(std::begin(order), std::end(order), [&](auto& entry) { return entry.first == who; });
            if (step == std::end(order)) return;
            // An entry before next has acted already or has been skipped, so both a repeat and a
            // late one fail here. The assertion leaves just this lambda; HasFailure in the loop
            // below ends the game.
            ASSERT_GE(step, next) << who << " came too late, or twice";
            EXPECT_EQ(seconds, step->second) << who;
            // Each step starts when the one before it is over, and those that have nothing to do
            // leave no pause. If belts act at 10 and locks don't, web builders are due at 10.25.
            // The first step of a move has nothing to follow and isn't compared.
            EXPECT_TRUE(!acted || std::abs(engine::Time->GameTime() - due) < 0.001) << who;
            due = engine::Time->GameTime() + seconds;
            next = step + 1;
            most = std::max(most, ++acted);
        });
        player.MovedEvent.Register(this, [&](Vector2Int, Vector2Int) {
            next = std::begin(order);
            acted = 0;
        });
        // A step of the turn is pending, or a hint.
        while (player.Playing() && engine::Schedule->JumpToNext() && !HasFailure()) {
        }
    }
    // At least one move must have set off all seven, or the order would have been checked in part
    // only.
    EXPECT_EQ(most, std::size(order));
}

// Three kinds of obstacles on random cells. The outermost rows and columns aren't played.
class RandomBoard : public engine::Owner {
public:
    explicit RandomBoard(std::uint64_t seed) {
        // Comes before all else, as the kinds, the waffles and the cells of the obstacles are
        // drawn from here on.
        engine::Random->Seed(seed);
        auto level = LevelDefinition::FromJson(R"({"Moves": 15, "BoardModel": {"TileWidth": 10, "TileHeight": 10,
            "max_spr_layer": 3, "LootPools": [[{"b": "any_rocket", "p": 1}]]},
            "Goals": [{"GoalType": 0, "Color": 0, "BlockType": 0, "Value": 1000}],
            "FocalPoints": [{"x": 1, "y": 1, "w": 8, "h": 8,
                             "Goals": [{"GoalType": 0, "Color": 0, "BlockType": 0, "Value": 1000}]}]})");
        auto& cells = *level->BoardModel;
        std::vector<const char*> kinds = {"web_builder", "adjacent_builder", "zoomcloud", "moving_cage", "cage",
                                          "vine",        "gateway"};
        // Shuffling and cutting the list picks three different kinds, so that many pairs of
        // obstacles meet over the seeds.
        CGUtil::ShuffleList(kinds);
        kinds.resize(3);
        cells.ForAllTiles([&](TileModel& tile) {
            tile.AddBlock(NewBlock("any"));
            if (engine::Random->Share() < 0.3f) tile.AddBlock(NewBlock("waffle_1"));
            // Rows 1 to 8 are played, so row 8 is the top one, where new pieces come in.
            if (tile.Y() == 8) tile.SetSpawnerTop(std::make_shared<SpawnerModel>());
            // Goes on for about 15 in 100 cells, which is some 15 obstacles on the whole board.
            if (engine::Random->Share() > 0.15f) return;
            auto block = NewBlock(CGUtil::PickRandom(kinds));
            _watched.insert(block);
            tile.AddBlock(block);
        });
        _player = std::make_unique<LevelPlayer>(level, LevelPlayer::Style::RANDOM);
        // A vine that spreads makes a new block, which has to be watched like those from the
        // start.
        _player->Board().VineSpreadEvent.Register(
            this, [&](TileModel* tile) { _watched.insert(tile->ContainerBlock()->Keep()); });
        _player->MovedEvent.Register(this, [this](Vector2Int, Vector2Int) {
            _moves++;
            Check();
        });
    }
    // Jumps from call to call until the game is over or nothing is pending. The limit turns a turn
    // that runs in circles into a failure instead of a hang.
    void Play() {
        int steps = 0;
        while (_player->Playing() && engine::Schedule->JumpToNext()) ASSERT_LT(++steps, 20'000) << "a turn has no end";
        Check();
        // Some boards are snowed in before their moves are used up.
        EXPECT_GT(_moves, 3);
    }

private:
    // A block stands if its tile and the tile's layer agree on it. A block that was overwritten
    // may still know its tile, but the layer then holds another.
    static bool Stands(const BlockModel& block) {
        return block.MyTileModel() && block.MyTileModel()->GetBlockFromLayer(block.TileLayer) == &block;
    }
    void Check() {
        auto& board = _player->Board();
        // What is no longer on its tile must have been broken. Anything else was wiped out by
        // another obstacle or by a move.
        for (auto& block : _watched) {
            EXPECT_TRUE(Stands(*block) || block->Broken) << block->ToString() << " vanished";
        }
        // The same from the side of the lists: an entry that has left its tile unbroken would go
        // on acting from nowhere.
        auto check = [&](auto& mechanic) {
            for (auto& block : mechanic.OnBoard)
                EXPECT_TRUE(Stands(*block) || block->Broken) << block->ToString() << " would still act";
        };
        check(board.WebBuilders);
        check(board.AdjacentBuilders);
        check(board.ZoomClouds);
        check(board.MovingLocks);
        check(board.Vines);
        check(board.Gateways);
    }
    int _moves = 0;
    // Shares ownership, so that blocks which have left the board can still be asked whether they
    // broke.
    std::set<BlockPtr> _watched;
    std::unique_ptr<LevelPlayer> _player;
};

TEST_F(CrowdedBoardsTest, NothingWipesOutAnother) {
    // Ends with the first seed that fails, and the trace names it.
    for (int seed = 1; seed <= Games(40) && !HasFailure(); seed++) {
        SCOPED_TRACE(seed);
        RandomBoard(std::uint64_t(seed)).Play();
    }
}

TEST_F(CrowdedBoardsTest, ALongGameLeavesNothingBehind) {
    auto level = LevelDefinition::FromJson(ShippedLevel("ob_18"));
    // Neither the moves nor the goals may end the game before the last turn is played.
    level->Moves = 1'000'000;
    for (auto& goal : level->Goals) goal.Value = 1'000'000;
    // The belts stay by themselves, locks and cannons with so many hits. Most else is gone after a hundred turns.
    level->BoardModel->ForAllTiles([](TileModel& tile) {
        for (int layer : {TileModel::CONTAINER_LAYER, TileModel::STATIONARY_LAYER})
            if (auto* block = tile.GetBlockFromLayer(layer);
                block && (block->Type() == BlockTypes::MOVING_CAGE || block->Type() == BlockTypes::COVERCANNON))
                static_cast<LayeredBlockModel*>(block)->Breaks = 1'000'000;
    });
    LevelPlayer player(level, LevelPlayer::Style::RANDOM);
    auto& board = player.Board();
    int turns = 0;
    player.TurnEndedEvent.Register(this, [&] { turns++; });
    // until is a turn number counted from the start of the game, not an amount: after play(100),
    // play(3000) adds 2900 turns.
    auto play = [&](int until) {
        while (turns < until && player.Playing() && engine::Schedule->JumpToNext()) {
        }
        EXPECT_EQ(turns, until);
    };
    // Lists and pools reach their size in these turns, so the figures taken next are those of a
    // settled game.
    play(100);
    auto bytes = allocations::LiveBytes();
    auto calls = engine::Schedule->Live();
    play(Games(3000));
    // Over 2900 turns this leaves room for about 34 bytes a turn, so a single small object lost in
    // each turn would soon show.
    EXPECT_LT(allocations::LiveBytes(), bytes + 100'000);
    EXPECT_LE(engine::Schedule->Live(), calls);
    // The obstacles that were made to last are still listed, once each. More would mean entries
    // piling up, fewer that the long game ran without them.
    EXPECT_EQ(board.MovingLocks.OnBoard.size(), 2u);
    EXPECT_EQ(board.CoverCannons.OnBoard.size(), 2u);
    EXPECT_EQ(board.Conveyors.ConveyorCycles.size(), 2u);
}

// Pieces, matches and their lists take the memory of those that have gone. Only a warning in the log needs more.
TEST_F(CrowdedBoardsTest, ATurnOnAnOpenBoardAllocatesNothing) {
#ifdef SANITIZE
    GTEST_SKIP() << "The sanitizer wants to see each piece";
#endif
    *MatchFinder::ChecksCopies = false;
    LevelPlayer player(LevelDefinition::FromJson(LevelText("open")), LevelPlayer::Style::HINT);
    std::int64_t before = 0;
    int turns = 0, quietTurns = 0;
    player.TurnEndedEvent.Register(this, [&] {
        auto allocated = allocations::Count() - before;
        // The first 2000 turns are for warming up. The log isn't read until then, so warnings from
        // that time make turn 2001 count as not quiet.
        if (++turns > 2000 && Logged().empty()) {
            quietTurns++;
            EXPECT_EQ(allocated, 0) << "in turn " << turns;
        }
        // Taken last, so that what reading the log and comparing may allocate isn't charged to the
        // next turn.
        before = allocations::Count();
    });
    while (turns < 4000) engine::Schedule->JumpToNext();
    // At most 2000 turns can be quiet. Without this bound a log full of warnings would let the
    // test pass with hardly a turn checked.
    EXPECT_GT(quietTurns, 1900);
}

// With all obstacles, some lists find their length during a game.
TEST_F(CrowdedBoardsTest, ATurnWithAllObstaclesAllocatesNextToNothing) {
#ifdef SANITIZE
    GTEST_SKIP() << "The sanitizer wants to see each piece";
#endif
    *MatchFinder::ChecksCopies = false;
    auto text = *engine::Files->Read(SourceDir("/content/JsonCompressed/ob_18.json"));
    std::int64_t allocated = 0;
    int turns = 0;
    for (int game = 0; game < 60; game++) {
        LevelPlayer player(LevelDefinition::FromJson(text), LevelPlayer::Style::HINT);
        bool hasEnded = false;
        player.TurnEndedEvent.Register(this, [&] { hasEnded = true; });
        while (player.Playing()) {
            // Taken after the player is built, so loading a level doesn't count, just its turns.
            auto before = allocations::Count();
            for (hasEnded = false; !hasEnded && player.Playing();) engine::Schedule->JumpToNext();
            // The first 20 games fill the pools and aren't measured. The other 40 give the
            // average.
            if (game < 20) continue;
            allocated += allocations::Count() - before;
            turns++;
        }
    }
    EXPECT_LT(double(allocated) / turns, 2) << "in " << turns << " turns";
}

TEST_F(CrowdedBoardsTest, WhatIsNotOnTheBoardCostsNothing) {
    auto board = LevelDefinition::FromJson(LevelText("open"))->BoardModel;
    board->InitBoardInGame();
    // Done ahead of the count, so that the builders are asked as after a real turn and nothing
    // allocated here is measured.
    board->WebBuilders.TurnEnded();
    std::int64_t before = allocations::Count();
    // The casts give the list one element type, which it couldn't deduce from pointers to
    // different classes.
    for (Mechanic* mechanic :
         {static_cast<Mechanic*>(&board->Conveyors), static_cast<Mechanic*>(&board->MovingLocks),
          static_cast<Mechanic*>(&board->WebBuilders), static_cast<Mechanic*>(&board->AdjacentBuilders),
          static_cast<Mechanic*>(&board->ZoomClouds), static_cast<Mechanic*>(&board->Vines),
          static_cast<Mechanic*>(&board->CoverCannons)})
        EXPECT_FALSE(mechanic->StepAfterMove());
    EXPECT_EQ(allocations::Count(), before);
}

TEST_F(CrowdedBoardsTest, ThreeWildboxesWithoutHitsOpen) {
    for (int seed = 1; seed <= Games(40); seed++) {
        engine::Random->Seed(std::uint64_t(seed));
        auto level = LevelDefinition::FromJson(LevelText("open"));
        // Three boxes of one colour in a row, each with no hits left, lie there before the first
        // move.
        auto json = engine::Json::Parse(R"({"name": "red_wildbox", "hit": 0, "hblock": {"name": "any"}})", "a wildbox");
        for (int x : {3, 4, 5}) level->BoardModel->GetTile(x, 4)->AddBlock(BlockModel::FromJsonData(&json));
        LevelPlayer player(level, LevelPlayer::Style::RANDOM);
        int steps = 0;
        // The first fill ends when the board leaves LOADING. By then the boxes must be open, and
        // boxes that keep the board busy for ever run into the limit.
        while (player.Board().TopState() == BoardModel::TopBoardState::LOADING && engine::Schedule->JumpToNext())
            ASSERT_LT(++steps, 1000) << "the first fill has no end, with seed " << seed;
        player.Board().ForAllTiles([](TileModel& tile) { EXPECT_FALSE(tile.GetWildBox()); });
    }
}
}
