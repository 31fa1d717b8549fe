/*
 * Checks vectors of whole numbers where rounding and overflow show. Fractions are cut, so a
 * slanted direction normalizes to zero, and lengths have to be right even where the squares exceed
 * 32 bits.
 */
#include "core/util/vector2_int.h"
#include "gs/data/errors.h"

TEST(Vector2IntTest, KeepsDirectionsAlongAnAxis) {
    struct Case {
        Vector2Int from, to;
    };
    for (auto [from, to] : {Case{{5, 0}, {1, 0}},
                            {{-7, 0}, {-1, 0}},
                            {{3, 4}, {0, 0}},
                            {{2, 2}, {0, 0}},
                            {{0, 0}, {0, 0}},
                            {{0, -90000}, {0, -1}}})
        EXPECT_EQ(from.Normalized(), to) << from.ToString();
    EXPECT_FLOAT_EQ(Vector2Int::Angle({1, 0}, {0, 1}), 90);
    // Not 45: {1, 1} normalizes to zero, and the angle to a zero vector comes out as 90.
    EXPECT_FLOAT_EQ(Vector2Int::Angle({1, 1}, {1, 0}), 90);
    EXPECT_EQ(Vector2Int::ClampMagnitude({10, 0}, 3), Vector2Int(3, 0));
    EXPECT_EQ(Vector2Int::ClampMagnitude({2, 2}, 5), Vector2Int(2, 2));
}

TEST(Vector2IntTest, LargeComponentsHaveLengthsAndDiffer) {
    EXPECT_NE(Vector2Int(50000, 0), Vector2Int::Zero);
    EXPECT_NE(Vector2Int::Minimum, Vector2Int::Zero);
    // The square is 2^32, which would be 0 in 32 bits.
    EXPECT_FLOAT_EQ(Vector2Int(65536, 0).Magnitude(), 65536);
    // The difference of 2^32 - 1 fits no int, and as a float it rounds to 2^32.
    EXPECT_FLOAT_EQ(Vector2Int::Distance(Vector2Int::Minimum, {INT32_MAX, INT32_MIN}), 4294967296.f);
}

TEST(Vector2IntTest, CutsTowardZeroAndNamesItself) {
    EXPECT_EQ(Vector2Int(3, 5) * 0.5f, Vector2Int(1, 2));
    // -1.5 becomes -1; rounding down would give -2.
    EXPECT_EQ(Vector2Int(-3, 5) * 0.5f, Vector2Int(-1, 2));
    EXPECT_EQ(Vector2Int(3, -2).ToString(), "(3.0, -2.0)");
    Vector2Int v;
    EXPECT_THROW(v[2] = 1, gs::IndexOutOfRangeError);
}
