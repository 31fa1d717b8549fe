#include "engine/base/recycled.h"
#include "tests/support/allocations.h"
#include <gtest/gtest.h>

// What lives at the same time never shares memory, whatever its size, and what comes later needs no more.
TEST(Recycled, LaterOnesTakeTheMemoryOfThoseThatHaveGone) {
    [[maybe_unused]] std::int64_t allocated = 0;
    for (int round = 0; round < 3; round++) {
        auto before = allocations::Count();
        std::vector<engine::RecycledVector<int>> lists(300);
        for (std::size_t i = 0; i < lists.size(); i++) lists[i].assign(i, int(i));
        for (std::size_t i = 0; i < lists.size(); i++) EXPECT_EQ(lists[i], engine::RecycledVector<int>(i, int(i)));
        allocated = allocations::Count() - before;
    }
#ifndef SANITIZE
    EXPECT_LT(allocated, 100) << "only the largest are not kept";
#endif
}
