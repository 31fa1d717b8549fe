/*
 * Checks that numbers and bytes survive the way to link-ready Base64 and back, and that bad text
 * and ranges are refused.
 */
#include "gs/data/errors.h"
#include "gs/data/numeric_utils.h"
#include <limits>

using namespace gs;
using namespace gs::util;

TEST(NumericUtils, NumbersBecomeTextForLinksAndBack) {
    EXPECT_EQ(NumericUtils::ToBase64URLSafe(1), "AQAAAAAAAAA=");
    // The lowest byte goes first, so -1025 starts with FF FB FF, which encodes to __v_ here.
    EXPECT_EQ(NumericUtils::ToBase64URLSafe(-1025), "__v_______8=");
    for (std::int64_t number : {std::int64_t(1), std::int64_t(-1025), std::numeric_limits<std::int64_t>::min()})
        EXPECT_EQ(NumericUtils::ToLongFromBase64URLSafe(NumericUtils::ToBase64URLSafe(number)), number);
    for (std::string bytes : {"", "a", "ab", "abc", "\xFB\xFF"})
        EXPECT_EQ(Base64URLSafe::Decode(Base64URLSafe::Encode(bytes)), bytes);

    EXPECT_THROW(NumericUtils::ToLongFromBase64URLSafe("AQAA"), IndexOutOfRangeError) << "three bytes";
    for (const char* text : {"AQAAAAAAAAA", "AQ=A", "A===", "AQ A"})
        EXPECT_THROW(Base64URLSafe::Decode(text), FormatError) << text;

    std::string bytes = "----------";
    // Ten bytes are asked of an eight-byte number, so its two lowest come again at the end.
    NumericUtils::ToBytes(0x0807060504030201, bytes, 0, 10);
    EXPECT_EQ(bytes, "\1\2\3\4\5\6\7\10\1\2");
    EXPECT_EQ(NumericUtils::BytesToLong(bytes, 1, 2), 0x0302);
    // Eight bytes from index 3 would end at 11, past the ten there are.
    EXPECT_THROW(NumericUtils::ToBytes(1, bytes, 3, 8), IndexOutOfRangeError);
}
