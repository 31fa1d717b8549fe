/*
 * Checks how blocks of many kinds are named and what happens when they are hit in a cell. The
 * fixture brings the cell, tile, and the counter reported, which goes up when a break is reported;
 * each case puts a new block into the emptied cell and calls Break on it. What is compared are the
 * reports, the block's own events and whether the cell is still occupied.
 */
#include "tests/support/block_test.h"

// The kinds of blocks: their names, and how each breaks.
class BlocksTest : public BlockTest {};

TEST_F(BlocksTest, NamesOfKinds) {
    using enum BlockColors;
    using enum BlockTypes;
    struct Case {
        BlockTypes type;
        BlockColors color;
        const char *block, *prototype;
    };
    // The two names often agree, but not for all kinds. A wildbox without colour is looked up as
    // "any_wildbox", and pets go by number: red is "drop", blue is "drop_2", and green has none
    // and gives plain "green".
    for (auto& [type, color, block, prototype] :
         std::initializer_list<Case>{{MATCH, RED, "red", "red"},
                                     {MATCH, NONE, "any", "any"},
                                     {RANDOM, NONE, "random", "random"},
                                     {ROW_BREAKER, NONE, "any_row_breaker", "any_row_breaker"},
                                     {SHOE, BLUE, "blue_shoe", "blue_shoe"},
                                     {WILDBOX, NONE, "wildbox", "any_wildbox"},
                                     {MYSTERY_BOX, NONE, "any_mystery_box", "mystery_box"},
                                     {DROP, RED, "red_drop", "drop"},
                                     {DROP, BLUE, "blue_drop", "drop_2"},
                                     {DROP, GREEN, "green_drop", "green"},
                                     {ROCK, NONE, "rock", "rocks"},
                                     {GOLD, NONE, "gold", "gold_showing"}}) {
        EXPECT_EQ(BlockModel(color, type).ToString(), block);
        EXPECT_EQ(BlockModel::TypeStrFromTypeColor(type, color), prototype);
    }
    for (auto name : {"any_row_breaker", "small_x_breaker", "small_bomb_breaker"}) {
        auto piece = NewBlock(name);
        piece->ChangeColor(BLUE);
        EXPECT_EQ(piece->ToString(), name) << "its view bears that name";
    }
    // Asked by type and colour, the name does follow the colour, unlike that of the recoloured
    // piece above.
    EXPECT_EQ(BlockModel::TypeStrFromTypeColor(ROW_BREAKER, BLUE), "blue_row_breaker");
}

TEST_F(BlocksTest, HowOftenABreakIsReported) {
    struct Case {
        const char* name;
        // The block itself tells of each layer.
        int hits, reports, events;
        bool stays;
    };
    // Rocks and ice show the difference: three hits on rocks_3 raise three events but one report,
    // while ice_2 reports both layers. Red is hit twice and counts once, as a broken piece takes
    // no more hits. The rocket generator counts three of five hits and ignores the rest.
    for (auto& [name, hits, reports, events, stays] :
         std::initializer_list<Case>{{"red", 2, 1, 1, false},
                                     {"drop", 1, 1, 1, false},
                                     {"rocks_3", 3, 1, 3, false},
                                     {"waffle_3", 3, 1, 3, false},
                                     {"ice_2", 2, 2, 2, false},
                                     {"red_stationary_color_block_3", 3, 3, 3, false},
                                     {"block_hider", 3, 1, 3, false},
                                     // It goes off when its turn comes.
                                     {"any_mini_amulet", 4, 1, 3, true},
                                     {"magic_hat", 10, 10, 10, true},
                                     // It takes hits until it is charged.
                                     {"generator_rocket", 5, 3, 3, true},
                                     {"colored_pie", 3, 0, 0, true},
                                     {"conveyor_blocker", 3, 0, 0, true},
                                     {"popsicle", 3, 0, 0, true},
                                     {"waypoint_up", 3, 0, 0, true},
                                     {"grass", 3, 0, 0, true}}) {
        // Cell and counter are shared by all cases, so both are cleared first.
        tile.RemoveAllBlocks();
        reported = 0;
        auto block = NewBlock(name);
        ASSERT_TRUE(block) << name;
        // The test keeps a pointer of its own, since some blocks are hit again after they have
        // left the cell.
        tile.AddBlock(block);
        int raised = 0;
        block->Events->BreakEvent.Register(this, [&](float) { raised++; });
        for (int i = 0; i < hits; i++) block->Break(0, false);
        EXPECT_EQ(reported, reports) << name;
        EXPECT_EQ(tile.IsOccupied(), stays) << name;
        EXPECT_EQ(raised, events) << name;
    }
}

// Nobody but its cell holds the piece.
TEST_F(BlocksTest, PiecesMayEndWithTheirOwnBreak) {
    for (auto* name : {"any_bomb_breaker", "any_rocket", "any_row_breaker", "small_x_breaker", "ice_1", "rocks_1",
                       "cage_1", "cocoon_1", "any_shoe"}) {
        tile.RemoveAllBlocks();
        auto block = NewBlock(name);
        // The layer is read before the move, which leaves block empty. It is also the one way to
        // find the piece again.
        int layer = block->TileLayer;
        tile.AddBlock(std::move(block));
        // Break takes the piece out of its cell while the piece's own method is still running, and
        // must still finish and return true.
        EXPECT_TRUE(tile.GetBlockFromLayer(layer)->Break(0, false)) << name;
        EXPECT_FALSE(tile.GetBlockFromLayer(layer)) << name;
    }
}
