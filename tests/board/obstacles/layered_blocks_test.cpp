/*
 * Checks that a flower on a tile is collected when the rock above it breaks, and not again with a
 * second rock there.
 */
#include "board/obstacles/collectibles.h"
#include "tests/support/block_test.h"

class LayeredBlocksTest : public BlockTest {};

TEST_F(LayeredBlocksTest, ARockSetsItsFlowerFreeOnce) {
    int flowers = 0;
    board->FlowerCollectedEvent.Register(this, [&](BlockModel*, float) { flowers++; });
    tile.SetFlower(std::make_shared<GoldModel>(true));
    for (int i = 0; i < 2; i++) {
        tile.AddBlock(NewBlock("rocks_1"));
        tile.Break(0, {});
        EXPECT_EQ(flowers, 1);
    }
}
