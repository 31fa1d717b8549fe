/*
 * Plays with generators, which throw pieces onto the board once enough hits have charged them, and
 * with a popsicle under ice. The tests draw a board, add the obstacle, call Begin, hit it directly
 * and then let the board run with Settle. Listeners on SpawnLoots see a throw as it happens, while
 * counts and scores are read once the board is at rest. DrawnBoard takes its rows from the top
 * down.
 */
#include "board/model/board_game.h"
#include "board/model/dropdown_manager.h"
#include "board/obstacles/generators.h"
#include "board/obstacles/popsicles.h"
#include "board/rules/areas/goals.h"
#include "board/rules/areas/spawners.h"
#include "core/events/global_event.h"
#include "tests/support/play_test.h"

namespace {
class GeneratorsTest : public PlayTest {};

TEST_F(GeneratorsTest, AChargedGeneratorThrowsLinesThatKeepTheColoursOfTheirCells) {
    board = DrawnBoard("ygypyg gpgyoy ypopgo yogypy");
    At(2, 1).AddBlock(NewBlock("generator_line_breaker"));
    Begin();
    // Colours as digits, column by column from the bottom, taken before the throw replaces pieces.
    // A column has 4 cells, so the colour of (3, 2) is at index 3 * 4 + 2 = 14.
    std::string before;
    board->ForAllTiles([&](TileModel& tile) {
        before += tile.SwappableBlock() ? char('0' + int(tile.SwappableBlock()->Color)) : '.';
    });
    int drops = 0;
    board->SpawnLoots.Register(
        this, [&](TileModel*, const BlockQueue& pieces, const BoardModel::Tiles& tiles, float, bool) {
            drops++;
            for (std::size_t i = 0; i < pieces.size(); i++) {
                auto type = pieces[i]->Type();
                EXPECT_TRUE(type == BlockTypes::ROW_BREAKER || type == BlockTypes::COLUMN_BREAKER);
                // pieces and tiles run in step, and each piece already lies on its tile when the
                // event comes.
                EXPECT_EQ(tiles[i]->SwappableBlock(), pieces[i].get());
                EXPECT_EQ('0' + int(pieces[i]->Color), before[std::size_t(tiles[i]->X() * 4 + tiles[i]->Y())]);
            }
            EXPECT_EQ(pieces.size(), 3u);
        });
    // Three hits are enough to charge a generator in the tests below. The two beyond that bring no
    // second throw, and afterwards it needs three again.
    for (int i = 0; i < 5; i++) At(2, 1).Break(0, {});
    board->StartBoard();
    Settle();
    EXPECT_EQ(drops, 1);
    EXPECT_EQ(At(2, 1).GetGenerator()->Breaks, 3);
}

// Spawners send a shoe when none is left.
TEST_F(GeneratorsTest, ShoesThatItThrowsCountAsLyingOnTheBoard) {
    board = DrawnBoard("ygypyg gpgyoy ypopgo yogypy");
    At(2, 1).AddBlock(NewBlock("generator_shoe"));
    // Set before Begin, so that the manager is there when the game starts.
    board->Spawners.ShoeMgr = std::make_shared<DropdownManager>();
    Begin();
    for (int i = 0; i < 3; i++) At(2, 1).Break(0, {});
    board->StartBoard();
    Settle();
    EXPECT_EQ(board->Goals.NumShoesOnBoard(), 3);
    // The goals and the spawners keep separate counts. If the second missed the thrown shoes, the
    // spawners would send more.
    EXPECT_EQ(board->Spawners.ShoeMgr->OnBoard, 3);
}

// Where no plain piece is left they land in gaps, and fall on from there.
TEST_F(GeneratorsTest, WhatItThrowsNeverHangsInTheAir) {
    board = DrawnBoard("..... ..... ..... .....");
    At(2, 0).AddBlock(NewBlock("generator_rocket"));
    Begin();
    int landed = 0, inTheAir = 0;
    board->SpawnLoots.Register(this, [&](TileModel*, const BlockQueue&, const BoardModel::Tiles& tiles, float, bool) {
        for (auto* tile : tiles) {
            landed++;
            inTheAir += tile->Y() > 0;
        }
    });
    for (int i = 0; i < 3; i++) At(2, 0).Break(0, {});
    board->StartBoard();
    Settle();
    EXPECT_EQ(landed, 3);
    // With all three on the floor nothing could hang, and the check below would prove nothing.
    // This depends on the seed.
    EXPECT_GT(inTheAir, 0) << "another seed would show more";
    board->ForAllTiles([&](TileModel& tile) {
        // The row is tested first, because there is no cell below row 0 to ask.
        bool hangs = tile.SwappableBlock() && tile.Y() > 0 && !At(tile.X(), tile.Y() - 1).IsOccupied();
        EXPECT_FALSE(hangs) << tile.ToString();
    });
}

TEST_F(GeneratorsTest, APopsicleComesFreeWithItsLastIce) {
    struct Feats : IBoardReports {
        int birds = 0;
        void GoalCollected(const BlockModel& block, Vector2Int) override {
            birds += block.Type() == BlockTypes::POPSICLE;
        }
    };
    auto feats = std::make_shared<Feats>();
    IBoardReports::Set(feats);
    board = DrawnBoard("ygypyg gpgyoy ypopgo yogypy");
    auto popsicle = std::static_pointer_cast<PopsicleModel>(NewBlock("popsicle"));
    // Covers (1, 1) to (2, 2), the four cells that get ice below. Both must be in place before
    // PopulatePopsicles is called.
    popsicle->Width = popsicle->Height = 2;
    At(1, 1).AddBlock(popsicle);
    std::pair<int, int> cells[] = {{1, 1}, {2, 1}, {1, 2}, {2, 2}};
    for (auto [x, y] : cells) At(x, y).AddBlock(NewBlock("ice_1"));
    board->Popsicles.PopulatePopsicles();
    Begin();
    int collected = 0;
    GlobalEvent->PopsicleCollected.Register(this, [&](const BlockPtr&) { collected++; });
    for (auto [x, y] : cells) {
        EXPECT_EQ(collected, 0);
        At(x, y).GetIceBlock()->Break(0.5f, false);
        At(x, y).RemoveIceBlock();
        // Holds for the first three cells, whose sums are 2, 3 and 3. After (2, 2) the board isn't
        // settled, so that the moment between the last hit and the collecting can be seen.
        if (x + y < 4) Settle();
    }
    EXPECT_EQ(collected, 0) << "the ice is still seen to break";
    // Read just before the popsicle comes free, so the difference is its own 5000 points.
    int score = session->MyScoreModel->Score();
    Settle();
    EXPECT_EQ(collected, 1);
    EXPECT_EQ(feats->birds, 1) << "a feat counts it";
    EXPECT_EQ(session->MyScoreModel->Score(), score + 5000);
    // GlobalEvent outlives the test, and the listener refers to a local variable.
    GlobalEvent->PopsicleCollected.Clear();
}
}
