/*
 * Plays boosters on small boards and checks which cells break, at what second, and what is
 * refused. A test makes a board with Fill or DrawnBoard, hands it to Begin and acts through Use.
 * Break events fill the map of times, and Falls then drives the scheduler up to the moment when
 * the board starts to drop pieces. Breaks are announced ahead with a delay, so several tests read
 * the map straight after Use, before the clock has moved. Falls also clears its own mark, so a
 * test that has run it can begin another board.
 */
#include "board/model/board_config.h"
#include "board/obstacles/collectibles.h"
#include "board/obstacles/layered_blocks.h"
#include "board/rules/boosters/boosters.h"
#include "board/rules/specials/special_pieces.h"
#include "core/constants/item_kinds.h"
#include "engine/base/clock.h"
#include "gs/data/format.h"
#include "tests/support/drawn_board.h"
#include <cmath>

using BoardState = BoardModel::BoardState;

namespace {
// What boosters hit, and when it is seen, in seconds since they were used.
class BoostersTest : public BoardTest {
protected:
    std::shared_ptr<BoardModel> board;
    // The second at which each cell breaks. Reading a missing cell with [] adds it with 0, so the
    // size is checked before single times are read.
    std::map<std::pair<int, int>, float> broken;

    // Can run several times in one test: the map and the start time are set afresh, but _falls is
    // not, which is left to Falls. The handlers are registered after the states are set, so these
    // changes do not reach OnState.
    void Begin(std::shared_ptr<BoardModel> begun) {
        board = std::move(begun);
        board->ForAllTiles([](TileModel& tile) { tile.CanBeReplaced = true; });
        // A booster needs a board that awaits a move; in REDUCING, for example, a bomb is refused.
        board->SetMyState(BoardState::AWAITING_MOVE);
        board->SetTopState(BoardModel::TopBoardState::PLAYABLE);
        broken.clear();
        _start = engine::Time->GameTime();
        board->BlockBreakEvent.Register(this, &BoostersTest::OnBreak);
        board->BoardStateChangeEvent.Register(this, &BoostersTest::OnState);
    }
    // Nothing matches, and nothing comes up to match.
    void Fill(int width, int height) {
        auto filled = std::make_shared<BoardModel>(width, height);
        filled->ForAllTiles([](TileModel& tile) {
            tile.AddBlock(std::make_shared<BlockModel>(BlockColors((tile.X() + 2 * tile.Y()) % BlockColorCount),
                                                       BlockTypes::MATCH));
        });
        Begin(std::move(filled));
    }
    BlockPtr Put(std::string_view name, Vector2Int cell) {
        auto piece = NewBlock(name);
        board->GetTile(cell)->AddBlock(piece);
        return piece;
    }
    bool Use(BoosterType type, Vector2Int cell) { return board->Boosters.ApplyBoosterAt(*board->GetTile(cell), type); }

    // Answers when the first pieces fall.
    float Falls() {
        // Each jump runs what is due next. If the schedule runs dry first, the mark is still -1,
        // and a comparison with an expected time fails.
        while (_falls < 0 && engine::Schedule->JumpToNext()) {
        }
        return std::exchange(_falls, -1);
    }
    // The difference is taken in double and only then narrowed, so a clock that has run for long
    // costs no precision.
    float Now() const { return float(engine::Time->GameTime() - _start); }

private:
    void OnBreak(TileModel* tile, BlockModel*, bool, float delay) {
        // The event comes before the break is seen, and the delay covers the rest. try_emplace
        // keeps the first time told for a cell, and breaks after the first fall are left out, as
        // they may come from what fell.
        if (_falls < 0) broken.try_emplace({tile->X(), tile->Y()}, Now() + delay);
    }
    void OnState(BoardState state) {
        if (state == BoardState::BALANCING_SWAP_LAYER && _falls < 0) _falls = Now();
    }
    double _start = 0;
    // Negative means that nothing has fallen yet; 0 would be a valid time.
    float _falls = -1;
};

TEST_F(BoostersTest, ABombAndARocketWaitForTheShow) {
    struct {
        BoosterType type;
        std::size_t cells;
    } cases[] = {{BoosterType::BOMB, 8}, {BoosterType::ROCKET, 1}};
    for (auto [type, cells] : cases) {
        Fill(9, 9);
        ASSERT_TRUE(Use(type, {0, 0}));
        // This check and the next need the first booster to be still at work, so they come before
        // Falls.
        EXPECT_FALSE(Use(type, {5, 5})) << "one at a time";
        EXPECT_FALSE(board->Swap(4, 4, 5, 4));
        Falls();
        EXPECT_EQ(broken.size(), cells);
        for (auto& [cell, time] : broken) EXPECT_NEAR(time, 4.1f, 1e-3f);
    }
}

TEST_F(BoostersTest, ACrossGoesAlongTheRowAndThenDownTheColumn) {
    Fill(9, 9);
    Put("metal_rock_9", {6, 4});
    ASSERT_TRUE(Use(BoosterType::CROSS, {3, 4}));
    EXPECT_NEAR(Falls(), 3.2f, 1e-3f);
    // Row and column have 9 cells each and share (3, 4): 9 + 9 - 1 = 17.
    EXPECT_EQ(broken.size(), 17);
    for (int i = 0; i < 9; i++) {
        EXPECT_NEAR((broken[{i, 4}]), 1.85f + 0.05f * float(i), 1e-3f) << "also behind the rock";
        // The shared cell breaks with the row, at 1.85 + 0.05 * 3 = 2.0. The rest of the column
        // runs from the top, 2.55 at y = 8, down to 2.95 at y = 0, a quarter of a second before
        // the pieces fall.
        float column = i == 4 ? 2 : 2.95f - 0.05f * float(i);
        EXPECT_NEAR((broken[{3, i}]), column, 1e-3f);
    }

    // Its show goes over what lies in its way, and not over holes.
    Fill(9, 9);
    board->GetTile(0, 4)->Active = false;
    std::size_t shown = 0;
    board->CrossBoosterAppliedEvent.Register(this, [&](TileModel*, auto& tiles) { shown = tiles.size(); });
    ASSERT_TRUE(Use(BoosterType::CROSS, {3, 4}));
    // The 17 cells of the cross without the hole at (0, 4).
    EXPECT_EQ(shown, 16);
}

TEST_F(BoostersTest, ARainbowBreaksAllOfAColour) {
    Begin(DrawnBoard("bgbgbg gbgbgb bgbrbg gbgbgb bgbgbg gbgbgb"));
    ASSERT_TRUE(Use(BoosterType::RAINBOW, {3, 3}));
    EXPECT_NEAR(Falls(), 3.1f, 1e-3f) << "the only one";
    EXPECT_EQ(broken.size(), 1);
    EXPECT_NEAR((broken[{3, 3}]), 3.1f, 1e-3f);

    // Two lie in one part of the board, and are reached by one jump. The cage breaks in place of its piece.
    Begin(DrawnBoard("bgbgbgbgr gbgbgbgbg bgbgbgbgb gbgbgbgbg bgbgrgbgb gbgbgbgbg rgbgbgbgb gbgbgbgbg bgrgbgbgb"));
    // Taken before the cage goes on, so that the check below can tell that the very same piece is
    // still there.
    auto caged = board->GetTile(8, 8)->KeepPiece();
    Put("cage_1", {8, 8});
    std::vector<BoardEvents::BoosterRainbowJumpData> jumps;
    board->RainbowBoosterAppliedEvent.Register(this, [&](TileModel*, auto& planned) { jumps = planned; });
    ASSERT_TRUE(Use(BoosterType::RAINBOW, {4, 4}));
    ASSERT_EQ(jumps.size(), 2);
    // Rows are drawn from the top, so the r's lie at (4, 4), (2, 0), (0, 2) and (8, 8). The first
    // jump reaches (2, 0) and (0, 2), the second (8, 8).
    EXPECT_EQ(jumps[0].activationTiles.size(), 2);
    // Nothing breaks until both jumps are over. Then the cells follow each other by 0.05 seconds,
    // the booster's own cell together with the first one reached, and the pieces fall with the
    // last break.
    float landed = 3.1f + jumps[0].jumpDuration + jumps[1].jumpDuration;
    EXPECT_NEAR((broken[{4, 4}]), landed, 1e-3f);
    EXPECT_NEAR((broken[{2, 0}]), landed, 1e-3f);
    EXPECT_NEAR((broken[{0, 2}]), landed + 0.05f, 1e-3f);
    EXPECT_NEAR((broken[{8, 8}]), landed + 0.1f, 1e-3f);
    EXPECT_EQ(board->GetTile(8, 8)->KeepPiece(), caged);
    EXPECT_FALSE(board->GetTile(8, 8)->HasCage());
    EXPECT_NEAR(Falls(), landed + 0.1f, 1e-3f);
}

TEST_F(BoostersTest, ARainbowOnASpecialPieceMakesMoreOfThem) {
    Fill(9, 9);
    auto line = Put("any_row_breaker", {4, 4});
    line->ChangeColor(BlockColors::RED);
    std::vector<Vector2Int> reds;
    board->ForAllTiles([&](TileModel& tile) {
        // The piece under the booster is left out, so reds holds just those that are to turn into
        // breakers.
        if (tile.SwappableBlock()->Color == BlockColors::RED && tile.SwappableBlock() != line.get())
            reds.push_back(tile.BoardPos);
    });
    int made = 0;
    for (auto cell : reds) {
        // The cell is captured by value, because the loop variable is gone when the event comes.
        // The type is read inside the handler, as the new piece goes off soon after.
        board->GetTile(cell)->Events->SpawnBlockFromBoosterRainbowEvent.Register(this, [&, cell](float) {
            auto type = board->GetTile(cell)->SwappableBlock()->Type();
            made += type == BlockTypes::ROW_BREAKER || type == BlockTypes::COLUMN_BREAKER;
        });
    }
    ASSERT_TRUE(Use(BoosterType::RAINBOW, {4, 4}));
    EXPECT_EQ(made, int(reds.size()));
    EXPECT_GT(broken.size(), 3 * reds.size()) << "they have gone off";

    // Without a colour it takes one that lies there.
    Begin(DrawnBoard("bgbgbg gbgbgb bgbgbg gbgbgb"));
    Put("any_row_breaker", {0, 0});
    ASSERT_TRUE(Use(BoosterType::RAINBOW, {0, 0}));
    EXPECT_GT(broken.size(), 6) << "more than its own row";
}

// The others of its colour become bombs.
TEST_F(BoostersTest, ARainbowOnASpecialPieceHitsOnceWhatStays) {
    Begin(DrawnBoard("bgbgbgbgb gbgbgbgbg bgbgbgbgb gbgbgbgbg"));
    Put("any_bomb_breaker", {0, 0})->ChangeColor(BlockColors::RED);
    // The drawing holds only b and g, so the chest and the caged piece are the only other reds.
    // Neither is replaced: the chest stays on its tile, and the piece stays under its cage.
    auto chest = std::static_pointer_cast<LayeredBlockModel>(Put("red_wildbox", {8, 0}));
    auto red = Put("red", {8, 3});
    auto cage = std::static_pointer_cast<LayeredBlockModel>(Put("ice_cage_2", {8, 3}));
    ASSERT_TRUE(Use(BoosterType::RAINBOW, {0, 0}));
    EXPECT_EQ(chest->Breaks, 2);
    EXPECT_EQ(board->GetTile(8, 0)->KeepPiece(), chest);
    EXPECT_EQ(cage->Breaks, 1);
    EXPECT_EQ(board->GetTile(8, 3)->KeepPiece(), red);
}

TEST_F(BoostersTest, ARainbowOnARainbowBreaksTheWholeBoard) {
    Fill(5, 5);
    Put("rainbow", {0, 0});
    ASSERT_TRUE(Use(BoosterType::RAINBOW, {0, 0}));
    EXPECT_EQ(broken.size(), 25);
    EXPECT_NEAR((broken[{0, 0}]), 2.9f, 1e-3f);
    // From x = 1 to x = 4 the break takes 8.7 - 5.7 = 3 seconds, one per column on average.
    EXPECT_NEAR((broken[{1, 0}]), 5.7f, 1e-3f);
    EXPECT_NEAR((broken[{4, 0}]), 8.7f, 1e-3f);
}

TEST_F(BoostersTest, TwoPiecesChangePlacesAndNobodyMovesMeanwhile) {
    Fill(6, 6);
    auto a = board->GetTile(0, 0)->KeepPiece(), b = board->GetTile(5, 5)->KeepPiece();
    ASSERT_TRUE(board->Boosters.ApplySwapBooster(*a, *b));
    EXPECT_EQ(board->GetTile(5, 5)->KeepPiece(), a);
    EXPECT_EQ(board->GetTile(0, 0)->KeepPiece(), b);
    // The pieces fall at 0.1, so at 0.05 both calls meet a board that is still busy. Falls runs
    // this inside the test, while a and b still exist.
    engine::After(this, 0.05f, [&] {
        EXPECT_FALSE(board->Swap(2, 2, 3, 2));
        EXPECT_FALSE(board->Boosters.ApplySwapBooster(*a, *b));
    });
    EXPECT_NEAR(Falls(), 0.1f, 1e-3f);
    EXPECT_EQ(Logged().find("Two steps"), std::string::npos);
}

TEST_F(BoostersTest, WhatDoesNothingIsRefused) {
    Fill(5, 5);
    int illegal = 0;
    board->IllegalBoosterAppliedEvent.Register(this, [&](TileModel*) { illegal++; });
    // SWAP_PIECE needs two pieces and goes through ApplySwapBooster instead.
    for (auto type : {BoosterType::NONE, BoosterType::ROARBURST_METER, BoosterType::SWAP_PIECE})
        EXPECT_FALSE(Use(type, {2, 2}));
    board->GetTile(2, 2)->RemoveBlock();
    // The tile has just been emptied, so there is no piece to take a colour from.
    EXPECT_FALSE(Use(BoosterType::RAINBOW, {2, 2}));
    EXPECT_EQ(board->MyState(), BoardState::AWAITING_MOVE);
    board->Boosters.ApplyBoosterFailAt(*board->GetTile(2, 2));
    board->SetMyState(BoardState::REDUCING);
    EXPECT_FALSE(Use(BoosterType::BOMB, {2, 2}));
    board->Boosters.ApplyBoosterFailAt(*board->GetTile(2, 2));
    // Five refused uses and two calls of ApplyBoosterFailAt add up to one event. The second of
    // those calls comes in REDUCING, when no move is awaited.
    EXPECT_EQ(illegal, 1);
}

TEST_F(BoostersTest, ARocketIsKeptWhereItWouldBreakNothing) {
    Fill(5, 5);
    int illegal = 0;
    board->IllegalBoosterAppliedEvent.Register(this, [&](TileModel*) { illegal++; });
    auto& tile = *board->GetTile(2, 2);
    tile.AddBlock(NewBlock("colored_pie_3"));
    EXPECT_FALSE(Use(BoosterType::ROCKET, {2, 2})) << "only colours fill it";
    tile.RemoveStationaryBlock();
    tile.SetGold(std::make_shared<GoldModel>());
    EXPECT_FALSE(Use(BoosterType::ROCKET, {2, 2})) << "an open egg";
    tile.SetGold(nullptr);
    tile.AddBlock(NewBlock("drop"));
    EXPECT_FALSE(Use(BoosterType::ROCKET, {2, 2})) << "a pet";
    for (auto around : {"cage", "waffle_1", "ice_1"}) {
        auto block = NewBlock(around);
        tile.AddBlock(block);
        // TakesHits is asked instead of using the rocket, since an accepted booster would make the
        // board refuse the next one. The drop stays on the tile while the blocks around it change.
        EXPECT_TRUE(tile.TakesHits()) << around;
        tile.RemoveBlockFromLayer(block->TileLayer);
    }
    // A refused rocket raises the event by itself: three refusals, three events.
    EXPECT_EQ(illegal, 3) << "the player sees it";
    // The drop is still there and has to go first. The one accepted rocket comes last, because it
    // keeps the board busy.
    tile.RemoveAllBlocks();
    tile.SetGold(std::make_shared<GoldModel>());
    tile.AddBlock(NewBlock("cocoon_1"));
    EXPECT_TRUE(Use(BoosterType::ROCKET, {2, 2})) << "the snow on an egg breaks";
}
}
