/*
 * Builds boards one cell wide and checks where a pet counts as having reached the end of its
 * column, and that a stack of pets clears without further moves. In the first test the list of
 * exits, the result of clearing and the cell itself must all agree.
 */
#include "board/level/spawner_model.h"
#include "board/obstacles/collectibles.h"
#include "board/rules/areas/goals.h"
#include "board/rules/areas/spawners.h"
#include "tests/support/board_test.h"

class CollectiblesTest : public BoardTest {};

// A column from the top: "p" is the pet, "=" a hole, "#" a brick, "^" a cell that refills itself.
TEST_F(CollectiblesTest, PetsAreCollectedWhereTheirColumnEnds) {
    struct {
        std::string_view column;
        bool isCollected;
    } cases[] = {{"p", true},   {"p#", true},  {"p=", true},  {"p==", true}, {"p=#", true},
                 {"p^.", true}, {"p=^", true}, {"p.", false}, {"p=.", false}};
    for (auto& [column, isCollected] : cases) {
        BoardModel board(1, int(column.size()));
        // The board's own spawners go first, so that only a cell marked "^" refills itself.
        board.Spawners.RemoveSpawners();
        for (int y = 0; y < board.TileHeight; y++) {
            auto& tile = *board.GetTile(0, y);
            // The text runs from the top but y from the bottom: in "p^." the pet at index 0 is at
            // y 2.
            char mark = column[std::size_t(board.TileHeight - 1 - y)];
            tile.Active = mark != '=' && mark != '#';
            tile.InvisibleBrick = mark == '#';
            if (mark == '^') tile.SetSpawner(std::make_shared<SpawnerModel>());
            if (mark == 'p') tile.AddBlock(NewBlock("drop"));
        }
        // Each column starts with its pet, so this is the top cell. A plain cell further down,
        // even past a hole as in "p=.", means that the pet can still fall.
        auto* cell = board.GetTile(0, board.TileHeight - 1);
        auto exits = board.Collectibles.GetActiveBottomTiles();
        EXPECT_EQ(std::ranges::count(exits, cell), isCollected) << column;
        EXPECT_EQ(board.Collectibles.ClearDroppedPets(), isCollected) << column;
        EXPECT_EQ(cell->HasDropBlock(), !isCollected) << column;
    }
}

// Nobody makes a move for each of them.
TEST_F(CollectiblesTest, PetsThatStandOnEachOtherLeaveInOneTurn) {
    BoardModel board(1, 4);
    board.Spawners.RemoveSpawners();
    board.ForAllTiles([](TileModel& tile) { tile.AddBlock(NewBlock("drop")); });
    board.ReduceMatches(nullptr, false);
    // Plays out what this single call has set going before the pets are counted.
    while (engine::Schedule->JumpToNext()) {
    }
    EXPECT_EQ(board.Goals.NumSwappableTypeOnBoard(BlockTypes::DROP), 0);
}
