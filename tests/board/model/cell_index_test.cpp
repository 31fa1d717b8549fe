#include "board/model/cell_index.h"
#include "engine/base/random.h"
#include <gtest/gtest.h>

// Rows are kept in words of 64 cells. No gap may get lost where two of them meet, nor at the sides of what is played.
TEST(CellIndexTest, FindsTheGapsOfARowFromEitherSide) {
    engine::Random->Seed(1);
    for (int width : {1, 9, 63, 64, 65, 128, 200})
        for (int seed = 0; seed < 50; seed++) {
            CellIndex cells;
            cells.SetSize(width, 3);
            for (int y = 0; y < 3; y++)
                for (int x = 0; x < width; x++) cells.Note(x, y, engine::Random->Share() < 0.2f);
            int from = engine::Random->Range(0, width), to = engine::Random->Range(from, width + 1);
            std::vector<int> gaps, rightwards, leftwards;
            for (int x = from; x < to; x++)
                if (cells.IsGap(x, 1)) gaps.push_back(x);
            cells.ForGaps(1, from, to, true, [&](int x) { rightwards.push_back(x); });
            cells.ForGaps(1, from, to, false, [&](int x) { leftwards.insert(leftwards.begin(), x); });
            EXPECT_EQ(rightwards, gaps) << width << " from " << from << " to " << to;
            EXPECT_EQ(leftwards, gaps) << width << " from " << from << " to " << to;
        }
}
