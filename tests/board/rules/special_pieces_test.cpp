/*
 * Breaks, swaps and fires special pieces on small boards and compares which cells break and after
 * what delay. Fill makes a board without matches and hooks OnBreak and OnSound to it, Put sets
 * single pieces or obstacles, and Drawn or the broken map is then compared with the expected
 * result. Swaps are resolved by one JumpToNext, while rockets wait for FirePendingRockets. The
 * tests of rocket targets, rainbow colours and spawner weights call the board's rule objects
 * directly, and those that use a DrawnBoard hook up their own events where they need them.
 */
#include "board/level/goal_tracker_model.h"
#include "board/level/spawner_model.h"
#include "board/model/board_game.h"
#include "board/obstacles/large_obstacles.h"
#include "board/rules/areas/goals.h"
#include "board/rules/areas/objective_progress.h"
#include "board/rules/areas/spawners.h"
#include "board/rules/specials/breakers.h"
#include "board/rules/specials/combos.h"
#include "board/rules/specials/rainbows.h"
#include "board/rules/specials/rockets.h"
#include "board/rules/specials/special_pieces.h"
#include "engine/base/clock.h"
#include "gs/data/format.h"
#include "tests/support/drawn_board.h"
#include <cmath>

// What special pieces hit, and when.
class SpecialPiecesTest : public BoardTest {
protected:
    std::shared_ptr<BoardModel> board;
    // Which cells broke, and when.
    std::map<std::pair<int, int>, float> broken;
    std::string sounds;

    // Full of pieces, none of which match.
    void Fill(int width, int height) {
        // A new board has none of the old one's handlers, so they are registered again below.
        // Emptying the records keeps the results of an earlier Fill in the same test out of the
        // next comparison.
        board = std::make_shared<BoardModel>(width, height);
        board->ForAllTiles([](TileModel& tile) {
            tile.AddBlock(std::make_shared<BlockModel>(BlockColors((tile.X() + 2 * tile.Y()) % BlockColorCount),
                                                       BlockTypes::MATCH));
        });
        broken.clear();
        sounds.clear();
        board->BlockBreakEvent.Register(this, &SpecialPiecesTest::OnBreak);
        board->SpecialComboSoundEvent.Register(this, &SpecialPiecesTest::OnSound);
    }
    BlockPtr Put(std::string_view name, Vector2Int cell) {
        auto piece = NewBlock(name);
        board->GetTile(cell)->AddBlock(piece);
        return piece;
    }
    // try_emplace keeps the first delay when a cell is reported again: a cell hit at 0.1 s and
    // once more at 0.3 s stays at 0.1.
    void OnBreak(TileModel* tile, BlockModel*, bool, float delay) { broken.try_emplace({tile->X(), tile->Y()}, delay); }
    void OnSound(MatchCombo::SpecialCombos sound, float delay) {
        if (!sounds.empty()) sounds += ", ";
        sounds += gs::data::Format("{0} {1}", engine::NameOf(sound), delay);
    }
    // Shows when each cell breaks, in steps of 0.05 s.
    std::string Drawn() const {
        std::string text;
        // Starts at the top row, so the text reads like the board seen upright. Rows are separated
        // by blanks, with none after row 0.
        for (int y = board->TileHeight - 1; y >= 0; y--) {
            for (int x = 0; x < board->TileWidth; x++) {
                auto hit = broken.find({x, y});
                // Rounding is needed because 0.15f / 0.05f need not be exactly 3. From ten steps
                // on, which is 0.5 s, a cell takes two characters and the columns no longer line
                // up.
                text += hit == broken.end() ? "." : std::to_string(std::lround(hit->second / 0.05f));
            }
            if (y) text += " ";
        }
        return text;
    }
};

TEST_F(SpecialPiecesTest, EachHitsItsOwnCells) {
    struct {
        const char* name;
        Vector2Int cell;
        // The digits grow with the distance from the piece: the row breaker in column 2 reaches
        // column 0 after two steps, 2 * 0.05 = 0.10 s. The outer ring of the large bomb lacks its
        // four corners.
        std::string drawn, sound;
    } cases[] = {
        {"any_row_breaker", {2, 2}, "..... ..... 21012 ..... .....", "LINE 0"},
        {"any_column_breaker", {2, 1}, "..3.. ..2.. ..1.. ..0.. ..1..", "LINE 0"},
        {"any_x_breaker", {2, 2}, "2...2 .1.1. ..0.. .1.1. 2...2", "LINE 0"},
        {"any_bomb_breaker", {2, 2}, ".222. 21112 21012 21112 .222.", "BOMB 0"},
        {"any_bomb_breaker", {0, 0}, "..... ..... 22... 112.. 012..", "BOMB 0"},
        {"small_x_breaker", {2, 2}, "..... .0.0. ..0.. .0.0. .....", "LINE 0"},
        {"small_bomb_breaker", {2, 2}, "..... ..0.. .000. ..0.. .....", "BOMB 0"},
        {"cross_breaker", {2, 2}, "..0.. ..0.. 00000 ..0.. ..0..", "LINE_LINE 0"},
    };
    for (auto& [name, cell, drawn, sound] : cases) {
        Fill(5, 5);
        auto piece = Put(name, cell);
        board->BreakBlock(cell.x, cell.y, 0, {});
        EXPECT_EQ(Drawn(), drawn) << name;
        EXPECT_EQ(sounds, sound) << name;
        EXPECT_TRUE(piece->Break(0, false)) << "it stays broken";
        EXPECT_EQ(Drawn(), drawn) << "and does nothing more";

        Fill(5, 5);
        Put(name, cell);
        board->BreakBlock(cell.x, cell.y, 0, {.ignoreEffect = true});
        EXPECT_EQ(broken.size(), 1) << name << " without its effect";
    }
}

TEST_F(SpecialPiecesTest, AMetalRockStopsALine) {
    Fill(9, 9);
    auto row = std::static_pointer_cast<RowBreakerModel>(Put("any_row_breaker", {4, 4}));
    auto rock = Put("metal_rock_9", {7, 4});
    ASSERT_TRUE(rock);
    std::string blocked;
    rock->Events->StationaryBlockBlockingEvent.Register(this, [&](float delay, engine::Vector3 from) {
        blocked += gs::data::Format("{0} {1} {2};", delay, from.x, from.y);
    });
    board->BreakBlock(4, 4, 0, {});
    // How far the two arms got: nothing stops the left one, which reports 10, more than the board
    // is wide, while the right one ends at the rock, 7 - 4 = 3 cells away. At 0.05 s a cell this
    // gives the 0.15 s of the event.
    EXPECT_EQ(row->EffectDistances, (BoardEvents::Reaches{10, 3}));
    EXPECT_EQ(blocked, "0.15 1 0;");
    EXPECT_FALSE(broken.contains({8, 4})) << "it shields what lies behind it";
    EXPECT_FLOAT_EQ((broken[{0, 4}]), 0.2f);

    // Nobody stands where that line comes from.
    board->Combos.BreakCross(board->GetTile(6, 4), {}, 0, 0, nullptr);
    // The text still holds the entry of the row breaker, so the cross adds a second one. Its
    // direction is zero, unlike the "1 0" of the line that came from the left.
    EXPECT_EQ(blocked, "0.15 1 0;0 0 0;");
    // The rock at (7, 4) is two diagonal steps from (5, 2), and a step counts as the square root
    // of 2: 2 * 1.414214 = 2.828427.
    EXPECT_NEAR(board->Breakers.BreakX(board->GetTile(5, 2), {})[0], 2.828427f, 1e-5f)
        << "diagonal cells are further apart";
    // The rock is just two cells from column 5, yet the result is the same 10 as for an arm that
    // nothing stops.
    EXPECT_EQ(board->Breakers.breakerExpand({5, 4}, {1, 0}, {}, true, false), 10) << "a piercing line goes on";
}

TEST_F(SpecialPiecesTest, LinesCarryGrassOnFromWhereItLiesOpen) {
    Fill(5, 1);
    for (int x : {1, 2}) board->GetTile(x, 0)->AddBlock(NewBlock("grass"));
    // The line starts on bare ground and meets the grass at (1, 0), so the cells after that point
    // get it and the start doesn't.
    board->Breakers.BreakRow(board->GetTile(0, 0), 0, {});
    EXPECT_TRUE(board->GetTile(3, 0)->HasGrassLayer() && board->GetTile(4, 0)->HasGrassLayer());
    EXPECT_FALSE(board->GetTile(0, 0)->HasGrassLayer());

    // One that is swapped off the grass takes it along.
    Fill(5, 2);
    Put("any_row_breaker", {1, 0});
    Put("grass", {1, 0});
    board->SetMyState(BoardModel::BoardState::AWAITING_MOVE);
    // The swap carries the breaker to (1, 1), where no grass was put. Its row breaks once the
    // scheduled step has run, and the grass from (1, 0) then covers row 1 from end to end.
    EXPECT_TRUE(board->Swap(1, 0, 1, 1));
    engine::Schedule->JumpToNext();
    for (int x = 0; x < 5; x++) EXPECT_TRUE(board->GetTile(x, 1)->HasGrassLayer()) << x;

    // A rainbow takes it to all pieces of the colour.
    Fill(5, 2);
    Put("rainbow", {0, 0});
    Put("grass", {1, 0});
    for (Vector2Int cell : {Vector2Int(1, 0), {4, 1}}) Put("red", cell);
    board->SetMyState(BoardModel::BoardState::AWAITING_MOVE);
    // The rainbow meets the red piece at (1, 0), which stands on grass, so the other red one at
    // (4, 1) gets grass too. The cell (3, 1) still has the piece from Fill and stays bare.
    EXPECT_TRUE(board->Swap(0, 0, 1, 0));
    engine::Schedule->JumpToNext();
    EXPECT_TRUE(board->GetTile(4, 1)->HasGrassLayer());
    EXPECT_FALSE(board->GetTile(3, 1)->HasGrassLayer());
}

// ---------------------------------------------------------------------- Rockets

TEST_F(SpecialPiecesTest, RocketsChooseTheBestTargetsAndNeverTheSame) {
    using Cells = std::set<std::pair<int, int>>;
    struct {
        const char *goal, *rock;
    } cases[] = {{"waffle_1", "rocks_1"}, {nullptr, "rocks_1"}, {nullptr, nullptr}};
    for (auto& [goal, rock] : cases) {
        Fill(9, 9);
        for (int y : {8, 0})
            if (rock) Put(rock, {8, y});
        for (int y : {8, 7})
            if (goal) Put(goal, {0, y});
        Cells targets;
        board->FireRocketEvent.Register(this,
                                        [&](TileModel* from, TileModel* to, BlockModel*, float delay, bool, bool) {
                                            EXPECT_EQ(from->BoardPos.y, 4);
                                            EXPECT_EQ(delay, 0);
                                            // The second value of insert is false when the cell is
                                            // already in the set, which would mean two rockets
                                            // flying to one cell.
                                            EXPECT_TRUE(targets.insert({to->X(), to->Y()}).second);
                                        });
        for (int x : {2, 6}) Put("any_rocket", {x, 4});
        // It is fired once, however often it is hit.
        for (int x : {2, 6, 2}) board->BreakBlock(x, 4, 0, {});
        EXPECT_TRUE(broken.empty()) << "rockets wait for the end of the pass";
        board->Rockets.FirePendingRockets();
        ASSERT_EQ(targets.size(), 2);
        if (rock) {
            // A goal is preferred to a rock, and a rock to a plain piece. The last case has
            // neither, so there the test just asks for two different targets.
            EXPECT_EQ(targets, goal ? Cells({{0, 8}, {0, 7}}) : Cells({{8, 8}, {8, 0}}));
        }
        // Two rockets, four neighbours for each and two targets make 2 + 8 + 2. The count has to
        // come before the lookups below, because operator[] adds a cell that isn't in the map yet.
        EXPECT_EQ(broken.size(), 12) << "two rockets, their neighbours and their targets";
        EXPECT_EQ((broken[{1, 4}]), 0);
        for (auto cell : targets) EXPECT_FLOAT_EQ(broken[cell], 1.3f);
    }
}

TEST_F(SpecialPiecesTest, ARocketClearsTheWayOfAPet) {
    Fill(5, 6);
    auto goals = std::make_shared<std::vector<std::shared_ptr<GoalTrackerModel>>>();
    goals->push_back(std::make_shared<GoalTrackerModel>(
        Goal{.Color = BlockColors::NONE, .BlockType = BlockTypes::DROP, .Value = 1}));
    board->Goals.MyGoalTrackers = goals;
    for (int y : {4, 5}) Put("drop", {3, y});
    // A rocket can't break the rainbow, so the search goes on down the column from (3, 3) to (3,
    // 2).
    Put("rainbow", {3, 3});
    // It is the first cell under both pets that a rocket can break.
    EXPECT_EQ(board->Rockets.GetRocketDestination(false), board->GetTile(3, 2));
    EXPECT_EQ(board->Rockets.GetRocketDestination(false), board->GetTile(3, 1)) << "the first is taken";
}

TEST_F(SpecialPiecesTest, ARocketLeavesAloneWhatItCannotBreak) {
    Fill(3, 2);
    auto goals = std::make_shared<std::vector<std::shared_ptr<GoalTrackerModel>>>();
    goals->push_back(std::make_shared<GoalTrackerModel>(
        Goal{.Color = BlockColors::BLUE, .BlockType = BlockTypes::MATCH, .Value = 1}));
    board->Goals.MyGoalTrackers = goals;
    // A hedgehog is blue, but no blue piece.
    board->ForAllTiles([](TileModel& tile) { tile.AddBlock(NewBlock(tile.X() ? "drop_2" : "rainbow")); });
    EXPECT_FALSE(board->Rockets.GetRocketDestination(false));
    // Red isn't the colour of the goal, but this is the one piece here that a rocket can break, so
    // it is taken all the same.
    Put("red", {2, 1});
    EXPECT_EQ(board->Rockets.GetRocketDestination(false), board->GetTile(2, 1));
    EXPECT_TRUE(board->Rockets.GetRocketDestination(true)) << "grass grows under everything";
    // Chosen cells stay reserved in LockedDestinations. If it weren't emptied, the red piece at
    // (2, 1) would be ruled out anyway, and the choice of the rock would say nothing about which
    // of them is preferred.
    board->Rockets.LockedDestinations.clear();
    Put("metal_rock_1", {0, 1});
    EXPECT_EQ(board->Rockets.GetRocketDestination(false), board->GetTile(0, 1)) << "obstacles come before pieces";
}

TEST_F(SpecialPiecesTest, ARocketHelpsWithWhatIsStillMissing) {
    Fill(3, 3);
    board->ForAllTiles([](TileModel& tile) { tile.SwappableBlock()->ChangeColor(BlockColors::BLUE); });
    Put("red", {1, 1});
    auto goals = std::make_shared<std::vector<std::shared_ptr<GoalTrackerModel>>>();
    for (auto color : {BlockColors::BLUE, BlockColors::RED})
        goals->push_back(
            std::make_shared<GoalTrackerModel>(Goal{.Color = color, .BlockType = BlockTypes::MATCH, .Value = 1}));
    // The front tracker is the blue one, as blue was added first. With 1 of 1 done it no longer
    // draws rockets, although eight of the nine pieces are blue.
    goals->front()->SetProgress(1, 0);
    board->Goals.MyGoalTrackers = goals;
    EXPECT_EQ(board->Rockets.GetRocketDestination(false), board->GetTile(1, 1));
}

// ---------------------------------------------------------------------- Two of them

// Swaps them and lets the move happen. Answers its sounds, how many cells broke beside the two, and when the first and
// the last of them did.
TEST_F(SpecialPiecesTest, EveryPairOfSpecialPieces) {
    const char *line = "any_row_breaker", *column = "any_column_breaker", *x = "any_x_breaker",
               *bomb = "any_bomb_breaker", *rocket = "any_rocket", *rainbow = "rainbow";
    struct {
        const char *a, *b;
        // The number leaves out the cells of the pair itself. A row and a column through (4, 4)
        // cover 9 + 9 - 1 = 17 cells, so 15 remain; both diagonals add 16, which gives 31. Three
        // rows and three columns cover 27 + 27 - 9 = 45, so 43 remain.
        std::string effect;
        // Which cells break.
        bool byChance = false;
    } cases[] = {
        // A row and a column break.
        {line, column, "LINE_LINE 0: 15, 0.05 to 0.20"},
        {line, line, "LINE_LINE 0: 15, 0.05 to 0.20"},
        // The diagonals follow.
        {line, x, "LINE_LINE 0: 31, 0.05 to 0.55"},
        {x, x, "LINE_LINE 0: 31, 0.05 to 0.55"},
        // Three rows break, then three columns.
        {line, bomb, "LINE_BOMB 0: 43, 1.38 to 3.36"},
        // Three diagonals break each way.
        {x, bomb, "LINE_BOMB 0: 43, 1.38 to 3.36"},
        // A bomb goes off, and a larger one 0.2 s later.
        {bomb, bomb, "BOMB_BOMB 0: 35, 1.10 to 1.48"},
        // Its neighbours break, and the top row.
        {rocket, line, "LINE_BUTTERFLY 0: 12, 0.00 to 1.70"},
        {rocket, x, "LINE_BUTTERFLY 0: 11, 0.00 to 1.70"},
        {rocket, bomb, "BOMB_BUTTERFLY 0: 11, 0.00 to 1.40"},
        // All around it breaks, and three targets.
        {rocket, rocket, "BUTTERFLY_BUTTERFLY 0: 10, 0.00 to 1.30"},
        {rainbow, line, "LINE_RAINBOW 0: ", true},
        {rainbow, x, "BOMB_RAINBOW 0: ", true},
        {rainbow, bomb, "BOMB_RAINBOW 0: ", true},
        {rainbow, rocket, "RAINBOW 0: ", true},
        {rainbow, rainbow, "RAINBOW_RAINBOW 0: 79, 4.30 to 8.96"},
        {rainbow, "red", "RAINBOW 0: 12, 2.45 to 2.67"},
        {rainbow, "red_shoe", "RAINBOW 0: 12, 2.45 to 2.67"},
        {rainbow, "cross_breaker", "RAINBOW 0: 0, 100.00 to 0.00"},
        {"small_x_breaker", line, ": 0, 100.00 to 0.00"},
    };
    for (auto& [first, second, effect, byChance] : cases)
        for (bool turned : {false, true}) {
            // Both orders are held against the same text, so the effect of a pair must not depend
            // on which of the two stood at the left.
            Fill(9, 9);
            // The rocket flies there.
            Put("waffle_1", {8, 8});
            Put(turned ? second : first, {3, 4});
            Put(turned ? first : second, {4, 4});
            board->SetMyState(BoardModel::BoardState::AWAITING_MOVE);
            EXPECT_TRUE(board->Swap(3, 4, 4, 4));
            engine::Schedule->JumpToNext();
            ASSERT_EQ(board->MyState(), BoardModel::BoardState::REDUCING);
            // For a rocket with a bomb this leaves the three other neighbours of (4, 4) and the
            // eight cells that a bomb reaches from the corner (8, 8), 11 in all.
            for (int own : {3, 4}) broken.erase({own, 4});
            // These values stay as they are when nothing else breaks, which gives the "0, 100.00
            // to 0.00" in the table.
            float start = 100, end = 0;
            for (auto& [cell, delay] : broken) {
                start = std::min(start, delay);
                end = std::max(end, delay);
            }
            // Cuts at the first comma, so the sounds of pieces set off later don't matter. If
            // there is no comma, find gives npos and the whole text is taken, even an empty one.
            std::string seen = sounds.substr(0, sounds.find(',')) + ": ";
            if (!byChance) seen += gs::data::Format("{0}, {1:F2} to {2:F2}", int(broken.size()), start, end);
            EXPECT_EQ(seen, effect) << first << " " << second;
            // Where chance picks the cells, an exact count can't be expected. At least 41 broken
            // cells and a first break after 0.9 s have to do.
            EXPECT_TRUE(!byChance || (broken.size() > 40 && start > 0.9f))
                << "each piece of a colour becomes one of them";
            // One JumpToNext can leave later steps of this board waiting. They are dropped so that
            // the next round's JumpToNext runs the swap of its own board.
            engine::Schedule->Clear();
        }
}

// The cage takes the hit in place of its piece. With a plain piece the hit reaches also what lies beside.
TEST_F(SpecialPiecesTest, ARainbowLeavesWhatIsInACage) {
    struct {
        const char* mix;
        // What stands in each cage with the layers the cage has left, then the layers of the rock.
        // The rock starts with 2 and lies beside the first cage, so it shows whether the hit
        // spreads.
        std::string left;
    } cases[] = {{"any_row_breaker", "red 1, red 1, 2"}, {"red", "red 1, red 1, 1"}};
    for (auto& [name, left] : cases) {
        board = DrawnBoard("bgbgbgbgb gbgbgbgbg bgbgbgbgb gbgbgbgbg");
        std::string seen;
        std::vector<std::shared_ptr<LayeredBlockModel>> cages;
        for (auto [cage, x] : {std::pair("ice_cage_2", 4), {"moving_cage_2", 8}}) {
            Put("red", {x, 3});
            cages.push_back(std::static_pointer_cast<LayeredBlockModel>(Put(cage, {x, 3})));
        }
        auto rock = std::static_pointer_cast<LayeredBlockModel>(Put("rocks_2", {5, 3}));
        auto mix = Put(name, {0, 0});
        // The drawing has just blue and green pieces, so the red ones are this piece and the two
        // in the cages.
        mix->ChangeColor(BlockColors::RED);
        board->Rainbows.BreakRainbow(board->GetTile(1, 0), mix.get(), Put("rainbow", {1, 0}).get(), 0);
        for (auto& cage : cages)
            seen += cage->MyTileModel()->SwappableBlock()->ToString() + " " + std::to_string(cage->Breaks) + ", ";
        EXPECT_EQ(seen + std::to_string(rock->Breaks), left) << name;
    }
}

TEST_F(SpecialPiecesTest, ARainbowAloneTakesACommonColour) {
    auto drawn = DrawnBoard("bbbbbbbbbb bbbbbggg.. rrryyyyooo");
    std::set<BlockColors> taken;
    // Blue has 15 pieces, yellow 4, and the other three colours 3 each. Two of the five are ruled
    // out, so one of those three joins blue and yellow. Two hundred draws make it all but certain
    // that each remaining colour turns up.
    for (int i = 0; i < 200; i++) taken.insert(drawn->Rainbows.GetRainbowBlockTypeColor());
    EXPECT_EQ(taken.size(), 3) << "neither of the two rarest";
    EXPECT_TRUE(taken.contains(BlockColors::BLUE) && taken.contains(BlockColors::YELLOW));
    EXPECT_EQ(DrawnBoard("bbb gg.")->Rainbows.GetRainbowBlockTypeColor(), BlockColors::BLUE);
    // Without any pieces there is nothing to count, and red is the answer.
    EXPECT_EQ(DrawnBoard("...")->Rainbows.GetRainbowBlockTypeColor(), BlockColors::RED);
    EXPECT_FLOAT_EQ(Rainbows::RainbowPowerUpCascadeDelay(0, 1, 0.5f), 0.75f);
}

// ---------------------------------------------------------------------- From a match

TEST_F(SpecialPiecesTest, WhatAMatchEarnsStandsWhereTheSwappedPieceCameToLie) {
    struct Feats : IBoardReports {
        std::vector<BlockTypes> made;
        void BreakerMade(BlockTypes type) override { made.push_back(type); }
    };
    for (bool upwards : {false, true}) {
        auto feats = std::make_shared<Feats>();
        IBoardReports::Set(feats);
        // Swapping the two cells of column 2 makes two rows of four at once, rrrr above gggg. Both
        // breakers must then stand in column 2, whichever end the swap starts from.
        auto drawn = DrawnBoard("rrgr ggrg");
        // So the swap comes later than the pieces.
        engine::Time->SetFrame(200);
        drawn->SetMyState(BoardModel::BoardState::AWAITING_MOVE);
        drawn->SetTopState(BoardModel::TopBoardState::PLAYABLE);
        std::string earned;
        drawn->SpawnBlockFromMatchEvent.Register(this, [&](BlockModel* piece) {
            earned += gs::data::Format("{0} ({1}, {2}) ", piece->ToString(), piece->X(), piece->Y());
        });
        EXPECT_TRUE(drawn->Swap(2, upwards ? 0 : 1, 2, upwards ? 1 : 0));
        engine::Schedule->JumpToNext();
        EXPECT_EQ(earned, "any_column_breaker (2, 0) any_column_breaker (2, 1) ");
        EXPECT_EQ(drawn->GetSwappableBlock(2, 1)->Type(), BlockTypes::COLUMN_BREAKER);
        EXPECT_EQ(feats->made, std::vector(2, BlockTypes::COLUMN_BREAKER)) << "feats count them";
    }
}

// ---------------------------------------------------------------------- Beside a match

TEST_F(SpecialPiecesTest, AMatchHitsWhatLiesBesideItOnce) {
    Fill(5, 5);
    auto rock = std::static_pointer_cast<LayeredBlockModel>(Put("rocks_3", {1, 3}));
    auto basket = std::static_pointer_cast<LargeObstacleModel>(NewBlock("fruit_basket"));
    ASSERT_TRUE(rock && basket);
    basket->Breaks = 5;
    // It lies under two pieces of the match.
    board->LargeObstacles.AddLargeObstacleAt(1, 0, basket, false);
    // The same combo goes into all three calls, so they count as one match: the basket is next to
    // both (1, 2) and (2, 2), yet it drops from 5 to 4 and not to 3.
    MatchCombo combo;
    for (int x = 0; x < 3; x++) combo.matches.push_back(board->GetTile(x, 2)->SwappableBlock()->Keep());
    for (auto& piece : combo.matches) board->ClearAdjacentBlocks(piece->X(), piece->Y(), &combo, piece->Color, 0);
    EXPECT_EQ(rock->Breaks, 2);
    EXPECT_EQ(basket->Breaks, 4);
    EXPECT_TRUE(std::none_of(combo.matches.begin(), combo.matches.end(), [](auto& piece) { return piece->Broken; }));
    // One colour turns the three pieces into a match that ReduceMatches finds by itself. It
    // doesn't use the combo from above, so the basket is hit again.
    for (auto& piece : combo.matches) piece->ChangeColor(BlockColors::BLUE);
    board->ReduceMatches(nullptr, false);
    EXPECT_EQ(basket->Breaks, 3) << "the next match counts anew";
}

TEST_F(SpecialPiecesTest, ProgressTowardsTheObjectivesSteersTheSpawners) {
    auto drawn = DrawnBoard("bbbbb bbbbb rrrr*");
    auto weight = std::make_shared<ObjectiveWeightModel>();
    for (auto name : {"blue", "red", "green"})
        weight->BlockWeightDistribution.push_back({NewBlock(name), name[0] == 'g' ? 0.f : 1.f});
    // There are no blankets, so their weight doesn't count.
    weight->BlanketWeight = 100;
    auto spawner = std::make_shared<SpawnerModel>();
    spawner->DColorRatioMap = LevelDefinition::DefaultColorRatioMap();
    for (auto key : {"0.74", "1"}) (*spawner->DColorRatioMap)[key] = LevelDefinition::DefaultColorRatios();
    // The null entry has to be passed over for progress to reach the spawner behind it.
    drawn->Spawners.SpawnersOnBoard = {nullptr, spawner};
    // An area without weights of its own has those of the level.
    drawn->Objectives.ObjectiveWeight = weight;
    drawn->Objectives.SetObjectWeightForFocalPoint(nullptr);
    // Shared pointers are equal when they hold the same object, so this asks which entry of the
    // map the spawner took, not whether the numbers in it are alike.
    auto colorsFrom = [&](const char* key) { return spawner->ColorRatios == *spawner->DColorRatioMap->Find(key); };
    auto clear = [&](int from, int to, int y) {
        for (int x = from; x < to; x++) drawn->BreakBlock(x, y, 0, {});
    };
    // Half of the blue pieces go, and one of the four red ones.
    clear(0, 5, 1);
    // Progress is the weighted mean of the share cleared of each kind. Blue is at 5 of 10 and red
    // at 1 of 4, both with weight 1: (0.5 + 0.25) / 2 = 0.375.
    clear(0, 1, 0);
    EXPECT_TRUE(colorsFrom("0"));
    // Red is now at 3 of 4, so progress is (0.5 + 0.75) / 2 = 0.625, still short of 0.74.
    clear(1, 3, 0);
    EXPECT_FALSE(colorsFrom("0.74"));
    // With all red pieces gone it is (0.5 + 1) / 2 = 0.75, just past the step at 0.74. The last
    // five blue pieces then bring it to 1.
    clear(3, 4, 0);
    EXPECT_TRUE(colorsFrom("0.74"));
    clear(0, 5, 2);
    EXPECT_TRUE(colorsFrom("1"));
    (*spawner->DColorRatioMap)["1"] = std::make_shared<ColorRatio>();
    // The entry for 1 now holds a ColorRatio that was given no weights, so the spawner falls back
    // on the ratios kept for the whole board.
    drawn->Objectives.broadcastProgress(1);
    EXPECT_EQ(spawner->ColorRatios, drawn->Spawners.ColorRatios) << "without any weight only red pieces would come";
    drawn->Objectives.ObjectiveWeight = nullptr;
    // With no weights for the area and none for the level either, no balance is active.
    drawn->Objectives.SetObjectWeightForFocalPoint(nullptr);
    EXPECT_FALSE(drawn->Objectives.ActiveWeightBalance);
}

TEST_F(SpecialPiecesTest, ALargeObjectiveCountsOnceHoweverManyCellsItCovers) {
    Fill(4, 4);
    auto basket = std::static_pointer_cast<LargeObstacleModel>(NewBlock("fruit_basket"));
    board->LargeObstacles.AddLargeObstacleAt(1, 1, basket, false);
    auto weight = std::make_shared<ObjectiveWeightModel>();
    // The entry without a block must not count. If its weight of 5 did, the finished basket would
    // bring progress to 1 / 6 and not to 1.
    weight->BlockWeightDistribution = {{nullptr, 5}, {basket, 1}};
    auto spawner = std::make_shared<SpawnerModel>();
    spawner->DColorRatioMap = LevelDefinition::DefaultColorRatioMap();
    (*spawner->DColorRatioMap)["1"] = LevelDefinition::DefaultColorRatios();
    spawner->InitColorRatio();
    board->Spawners.SpawnersOnBoard = {spawner};
    board->Objectives.SetObjectWeightForFocalPoint(weight);
    EXPECT_EQ(spawner->ColorRatios, *spawner->DColorRatioMap->Find("0"));
    // A single report of the basket's kind completes the objective, so the basket went into the
    // total as 1 and not as the number of its cells.
    weight->UpdateProgress(basket->MyKind(), true);
    EXPECT_EQ(spawner->ColorRatios, *spawner->DColorRatioMap->Find("1"));
}
