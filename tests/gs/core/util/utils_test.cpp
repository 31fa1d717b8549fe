/*
 * Pins down the edge cases of small helpers: formatting that reports bad input in its result
 * instead of throwing, query parsing, ordering of mixed values, path joining and a ring that
 * overwrites its oldest element. The expected texts are exact, error messages included, so a
 * change of wording in the helpers breaks these tests.
 */
#include "gs/core/util/path_utils.h"
#include "gs/core/util/ring_buffer.h"
#include "gs/core/util/utils.h"
#include "gs/data/data.h"
#include <limits>

using namespace gs;
using namespace gs::util;
using data::Value;

namespace {

TEST(Utils, FormatsWhatCanBeFormattedAndShowsTheRest) {
    const Value arguments[] = {"x", nullptr, 3};
    std::span<const Value> all(arguments);
    EXPECT_EQ(Utils::SafeFormat("a {0}", all.first(1)), "a x");
    // Index 1 is out of range for one argument, so the result wraps the raw format and the
    // arguments, split by bars. In the next case the null argument shows as {!!!}.
    EXPECT_EQ(Utils::SafeFormat("a {1}", all.first(1)), "!!![a {1}|x]!!!");
    EXPECT_EQ(Utils::SafeFormat("{0", all), "!!![{0|x|{!!!}|3]!!!");
    // Without arguments the text comes back untouched, even with a stray brace.
    EXPECT_EQ(Utils::SafeFormat("{0} }", {}), "{0} }");
}

TEST(Utils, ReadsTheQueryOfALink) {
    auto Read = [](std::string_view link) {
        std::string read;
        for (auto& [name, value] : Utils::ParseQueryString(link)) read += name + ":" + value + " ";
        return read;
    };
    // A part without an equals sign, or with more than one, keeps its name but gets an empty
    // value.
    EXPECT_EQ(Read("game://open?x=1&y&z=a=b"), "x:1 y: z: ");
    EXPECT_EQ(Read("a=%20+&b=?c"), "c: ") << "only what follows the first question mark counts";
    // With no question mark the whole text is parsed, and neither %20 nor the plus sign is
    // decoded.
    EXPECT_EQ(Read("a=%20+&b="), "a:%20+ b: ");
    EXPECT_THROW(Read("?a=1&b=2&a=3"), DuplicateKeyError);
}

TEST(Utils, ComparesNumbersOfAllTypes) {
    // Several pairs rule out a plain cast. Widened to double, 0.1f would differ from 0.1; cast to
    // unsigned, -1 would equal the largest 64-bit value; and as doubles, 2^53 + 1 and 2^53 would
    // be the same.
    struct Case {
        Value left, right;
        int order;
    } cases[] = {
        {2, 2.0, 0},
        {3, 2.5, 1},
        {0.1f, 0.1, 0},
        {std::int64_t(-1), std::numeric_limits<std::uint64_t>::max(), -1},
        {(std::int64_t(1) << 53) + 1, std::int64_t(1) << 53, 1},
        {data::Decimal{25, 1}, 2.5, 0},
        {"a", "b", -1},
        {"b", "b", 0},
        {true, false, 1},
        {nullptr, nullptr, 0},
    };
    for (auto& [left, right, order] : cases) {
        EXPECT_EQ(Utils::CompareObjects(left, right), order) << data::Format("{0} and {1}", left, right);
        // Swapping the operands must flip the sign: 3 against 2.5 gives 1, 2.5 against 3 gives -1.
        EXPECT_EQ(Utils::CompareObjects(right, left), -order) << data::Format("{1} and {0}", left, right);
    }
    // Returns the order as text when nothing is thrown, so a missing error shows up as a mismatch.
    auto errorOf = [](const Value& left, const Value& right) {
        try {
            return std::to_string(Utils::CompareObjects(left, right));
        } catch (const Error& error) {
            return std::string(error.TypeName()) + ": " + error.Message();
        }
    };
    EXPECT_EQ(errorOf(1, "1"), "Error: Can't compare values (int32)1 and (string)1");
    // Null equals null in the table above but has no order against a number.
    EXPECT_EQ(errorOf(nullptr, 7), "Error: Can't compare values null and 7");
    EXPECT_EQ(errorOf(std::nan(""), 7), "OverflowError: Can't compare the number NaN");
    EXPECT_EQ(errorOf("a", true), "ArgumentError: Can't compare values of type string and bool");
    EXPECT_EQ(errorOf(data::Data::Arr(), data::Data::Arr()), "InvalidCastError: Values of type List have no order");
}

TEST(PathUtils, JoinsWithOneSlash) {
    EXPECT_EQ(PathUtils::CombineFilePath("dir//", "//file"), "dir/file");
    // An empty left side adds no slash and leaves the right side as it is.
    EXPECT_EQ(PathUtils::CombineFilePath("", "/file"), "/file");
    EXPECT_EQ(PathUtils::CombineFilePath("dir/", ""), "dir/");
    EXPECT_EQ(PathUtils::CombineFilePath("/", "file"), "/file");
    EXPECT_EQ(PathUtils::CombineDirectoryPath("a", "b/"), "a/b/");
    // A directory path ends in one slash even if the second part is empty.
    EXPECT_EQ(PathUtils::CombineDirectoryPath("a", ""), "a/");
}

TEST(RingBuffer, KeepsTheLatest) {
    RingBuffer<std::string> ring(3);
    // An empty ring gives a default-constructed element rather than an error.
    EXPECT_EQ(ring.getLastElement(), "");
    for (const char* record : {"A", "B", "C"}) ring.push(record);
    EXPECT_EQ(ring.getLastElement(), "C");
    ring.push("D");
    EXPECT_EQ(ring.Count(), 3);
    EXPECT_EQ(ring.elements(), (std::vector<std::string>{"B", "C", "D"}));
    EXPECT_EQ(ring.getLastElement(), "D");
    // The current element is the one the next push would replace: D took the slot of A, so B is
    // now the oldest.
    EXPECT_EQ(ring.getCurrentElement(), "B");
    ring.reset();
    EXPECT_EQ(ring.Count(), 0);
    EXPECT_TRUE(ring.elements().empty());
    // Reset sets the count to 0 and goes back to the first slot without clearing it, and D was
    // written there.
    EXPECT_EQ(ring.getCurrentElement(), "D") << "it still lies there";
    // Given four elements for three places, init keeps the last three.
    ring.init({"1", "2", "3", "4"});
    EXPECT_EQ(ring.elements(), (std::vector<std::string>{"2", "3", "4"}));
}
}
