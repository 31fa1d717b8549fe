/*
 * Checks what a board chooses by chance or by a fixed order: starting colours, tiles drawn at
 * random and the queue of special pieces. Most boards here come from Colourless, whose pieces have
 * no colour until ReplaceAnyBlocks gives them one from a table of shares. Random results are
 * checked by the rules they have to keep, over many seeds or draws, and not by single values. The
 * log is read too, because a piece for which no fitting colour is found is reported there.
 */
#include "board/level/level_definition.h"
#include "board/rules/areas/random_tiles.h"
#include "board/rules/areas/starting_colors.h"
#include "board/rules/specials/fanfare.h"
#include "tests/support/drawn_board.h"

class ChoicesTest : public BoardTest {
protected:
    static std::shared_ptr<BoardModel> Colourless(int width, int height) {
        auto board = std::make_shared<BoardModel>(width, height);
        board->ForAllTiles([](TileModel& tile) { tile.AddBlock(NewBlock("any")); });
        return board;
    }
};

TEST_F(ChoicesTest, ColourlessPiecesGetColoursThatLeaveAMoveAndNoMatch) {
    for (int seed = 0; seed < 50; seed++) {
        engine::Random->Seed(std::uint64_t(seed));
        auto board = Colourless(9, 9);
        // A shaded piece stays without a colour, which makes (0, 0) the one exception below.
        board->GetTile(0, 0)->SwappableBlock()->Set(BlockModel::BlockModifier::SHADE);
        // A blanket does not keep the piece under it from getting a colour, and it has to be there
        // afterwards.
        board->GetTile(1, 1)->SetBlanket(true);
        board->StartingColors.RandomColorPieceGroups = std::make_shared<StartingColors::Groups>();
        // Cells of one group share a colour, and different groups differ: (0, 8) and (8, 0) are
        // alike, but unlike (4, 0).
        std::pair<const char*, Vector2Int> grouped[] = {
            {"1", {0, 8}}, {"1", {8, 0}}, {"2", {8, 8}}, {"2", {4, 4}}, {"3", {4, 0}}};
        for (auto& [group, cell] : grouped) {
            board->GetTile(cell)->AddBlock(NewBlock("random"));
            (*board->StartingColors.RandomColorPieceGroups)[group].push_back(cell);
        }
        board->StartingColors.ReplaceAnyBlocks(*LevelDefinition::DefaultColorRatios());
        auto color = [&](int x, int y) { return board->GetSwappableBlock(x, y)->Color; };
        board->ForAllTiles([&](TileModel& tile) {
            EXPECT_EQ(tile.SwappableBlock()->Color == BlockColors::NONE, tile.BoardPos == Vector2Int(0, 0));
        });
        EXPECT_TRUE(board->HasValidMove());
        EXPECT_TRUE(board->GetTile(1, 1)->GetBlanket());
        EXPECT_TRUE(color(0, 8) == color(8, 0) && color(8, 8) == color(4, 4));
        EXPECT_TRUE(color(0, 8) != color(8, 8) && color(8, 8) != color(4, 0) && color(4, 0) != color(0, 8));
        EXPECT_FALSE(board->MatchExists());
    }
    EXPECT_EQ(Logged().find("stable"), std::string::npos);
}

TEST_F(ChoicesTest, AGroupHasOneColourInAllAreas) {
    auto board = Colourless(4, 8);
    for (int y : {0, 7}) {
        board->GetTile(0, y)->AddBlock(NewBlock("random"));
        board->StartingColors.AddToRandomGroup(1, {0, y});
    }
    // The bounds are first and end x, then first and end y, with the ends left out. Rows 4 to 7
    // are played, so (0, 7) lies inside and (0, 0) outside, and still both get one colour.
    board->SetActiveBoardArea(0, 4, 4, 8);
    board->StartingColors.ReplaceAnyBlocks(*LevelDefinition::DefaultColorRatios());
    EXPECT_EQ(board->GetSwappableBlock(0, 0)->MyKind(), board->GetSwappableBlock(0, 7)->MyKind());
}

TEST_F(ChoicesTest, ABoardThatAlwaysMatchesKeepsItsLastColours) {
    auto board = Colourless(3, 3);
    // Red is the only colour on offer, so (2, 0) has to make a three with (0, 0) and (1, 0). The
    // search ends with a message and leaves the red there.
    ColorRatio red{{BlockColors::RED, 1}};
    board->StartingColors.ReplaceAnyBlocks(red);
    board->ForAllTiles([](TileModel& tile) { EXPECT_EQ(tile.SwappableBlock()->Color, BlockColors::RED); });
    EXPECT_NE(Logged().find("Block at 2, 0 cannot have a stable color"), std::string::npos);
}

TEST_F(ChoicesTest, TilesAreDrawnFromThePartThatIsPlayed) {
    auto board = Colourless(9, 9);
    board->SetActiveBoardArea(4, 8, 2, 9);
    std::map<TileModel*, int> drawn;
    // The area has 4 columns and 7 rows, so 280 draws take each of its 28 tiles ten times if the
    // deck is used up evenly.
    for (int i = 0; i < 28 * 10; i++) drawn[board->RandomTiles.GetRandomTile([](TileModel&) { return true; }, 2)]++;
    EXPECT_EQ(drawn.size(), 28);
    for (auto& [tile, times] : drawn)
        EXPECT_TRUE(tile->X() >= 4 && tile->X() < 8 && tile->Y() >= 2 && times == 10)
            << "the deck holds each ten times";
    EXPECT_FALSE(board->RandomTiles.GetRandomTile([](TileModel&) { return true; }, 1));
    // Null is a regular answer that callers have to expect, here because the predicate takes no
    // tile.
    EXPECT_FALSE(board->RandomTiles.GetRandomTile([](TileModel&) { return false; }, 1000));

    int walked = 0;
    board->forTilesInRange(4, 2, 7, 8, [&](TileModel&) { walked++; });
    // x runs from 4 to 6 and y from 2 to 7, which makes 3 * 6 = 18 tiles. With 8 as the end of x
    // nothing is walked, because 8 is already outside the played area.
    EXPECT_EQ(walked, 18);
    board->forTilesInRange(4, 2, 8, 8, [&](TileModel&) { walked++; });
    EXPECT_EQ(walked, 18) << "the end lies inside, too";
}

TEST_F(ChoicesTest, SpecialPiecesAreFoundColumnByColumnFromTheTop) {
    auto board = DrawnBoard("rgb gbr");
    EXPECT_FALSE(board->Fanfare.HasPowerUp());
    BlockQueue lines;
    for (auto [x, y] : {std::pair(0, 1), std::pair(0, 0), std::pair(2, 1)}) {
        // The size is 1 just for the second piece, so (0, 0) gets the column breaker and the
        // others row breakers. The cells come in the order in which Fanfare has to find them.
        lines.push_back(NewBlock(lines.size() == 1 ? "any_column_breaker" : "any_row_breaker"));
        board->GetTile(x, y)->AddBlock(lines.back());
    }
    board->GetTile(1, 0)->AddBlock(NewBlock("rainbow"));
    EXPECT_TRUE(board->Fanfare.HasPowerUp());
    EXPECT_EQ(board->Fanfare.GetBoosterBlocks(Fanfare::PostGameBoardTrackingType::LineBreaker), lines);
    EXPECT_EQ(board->Fanfare.GetBoosterBlocks(Fanfare::PostGameBoardTrackingType::RainbowBreaker).size(), 1);
    board->Fanfare.QueuePowerUps();
    // Three line breakers and the rainbow.
    EXPECT_EQ(board->ExplodeQueue.size(), 4);

    auto* excluded = board->GetTile(1, 1);
    // Only (1, 1) and (2, 0) still hold plain pieces, and the first is excluded.
    EXPECT_EQ(board->RandomTiles.GetTilesToBuff({&excluded, 1}), TileModel::Tiles{board->GetTile(2, 0)});
    board->GetTile(2, 0)->SwappableBlock()->Set(BlockModel::BlockModifier::BAHBAH);
    EXPECT_TRUE(board->RandomTiles.GetTilesToBuff({&excluded, 1}).empty()) << "its ball of yarn would be gone";
}
