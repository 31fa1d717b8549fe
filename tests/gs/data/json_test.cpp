/*
 * Tests the JSON writer and reader on memory, streams and files. Written texts are compared byte
 * for byte, and refused ones by their whole message with its character position. Random trees make
 * the round trip from tree to text and back, and are then damaged. The last tests bound
 * allocations and the time for long texts full of bad bytes.
 */
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "tests/gs/data/msgpack_support.h"
#include "tests/gs/data/tree_generator.h"
#include "tests/support/allocations.h"
#include <filesystem>
#include <fstream>
#include <sstream>

using namespace gs::data;

namespace {
enum class Fruit { Apple = 3 };
}
template <> inline constexpr Type gs::data::TypeOf<Fruit>{"shop.Fruit", ValueKind::Enumeration};

// Floats are written with the digits their own type needs, so 0.1f gives 0.1 and not the longer
// digits of its double. A whole number keeps ".0", and a decimal keeps its scale: 150 with scale 2
// is 1.50. JSON has no NaN or infinity, so these become texts. U+2028 is escaped, while its
// neighbour U+2027 is not. A sequence that is cut off, such as E2 80, becomes a single U+FFFD.
TEST(JSON, WritesEveryKindOfValueToTheByte) {
    const std::pair<Value, const char*> cases[] = {
        {nullptr, "null"},
        {Data::Obj("i", 1, "d", 1.0, "f", 0.5f), R"({"i":1,"d":1.0,"f":0.5})"},
        {Data::Arr(true, false, nullptr, Data::Obj(), Data::Arr()), "[true,false,null,{},[]]"},
        {Data::Arr(std::int8_t(-128), std::uint8_t(255), INT64_MIN, UINT64_MAX),
         "[-128,255,-9223372036854775808,18446744073709551615]"},
        {Data::Arr(0.1f, 0.1, -0.0, 1e20, 5e-324, 1.5e300), "[0.1,0.1,-0.0,1E+20,5E-324,1.5E+300]"},
        {Data::Arr(NAN, HUGE_VAL, -HUGE_VALF), R"(["NaN","Infinity","-Infinity"])"},
        {Data::Arr(Decimal{150, 2}, Decimal{-2, 0}), "[1.50,-2.0]"},
        {"\b\f\n\r\t\"\\/'\x1F\x7F", "\"\\b\\f\\n\\r\\t\\\"\\\\/'\\u001f\x7F\""},
        {std::string_view("\0", 1), R"("\u0000")"},
        {"\u0085 \u2028\u2029 \u2027 Zo\u00EB \U0001F98A", "\"\\u0085 \\u2028\\u2029 \u2027 Zo\u00EB \U0001F98A\""},
        {Data::Obj("\xC3", "a\xFF\"\xE2\x80"), "{\"\uFFFD\":\"a\uFFFD\\\"\uFFFD\"}"},
    };
    for (auto& [value, text] : cases) EXPECT_EQ(JSON::Stringify(value), text);
}

// Long texts are looked at in blocks of several sizes.
TEST(JSON, FindsOddCharactersAnywhereInAText) {
    for (std::size_t at = 0; at < 80; ++at)
        for (auto [odd, escaped] : {std::pair("\"", "\\\""),
                                    {"\\", "\\\\"},
                                    {"\x1F", "\\u001f"},
                                    {"\u00EB", "\u00EB"},
                                    {"\u2028", "\\u2028"}}) {
            // The fillers are the plain neighbours of special ranges: a space is 0x20, just above
            // the control character 0x1F. The odd character moves from the front to the very end,
            // in texts of 80 to 82 bytes, so that it meets every place within a block and in the
            // remainder.
            std::string before(at, '~'), after(79 - at, ' ');
            std::string text = before + odd + after, json = "\"" + before + escaped + after + "\"";
            EXPECT_EQ(JSON::Stringify(text), json);
            EXPECT_EQ(JSON::Parse<std::string>(json), text);
        }
}

TEST(JSON, SortsKeysAtEveryLevelAndIndents) {
    // Case does not count at first: "b" stands before "Banana", although a comparison of bytes
    // would put the capital letter in front. The elements of a list keep their order, and only the
    // keys inside them are sorted.
    Value tree = Data::Obj("b", 1, "Banana", Data::Arr(Data::Obj("d", 2, "c", 3)), "apple", Data::Obj());
    EXPECT_EQ(JSON::StringifyWithOrder(tree), R"({"apple":{},"b":1,"Banana":[{"c":3,"d":2}]})");
    EXPECT_EQ(
        JSON::StringifyWithOrder(tree, true),
        "{\n  \"apple\": {},\n  \"b\": 1,\n  \"Banana\": [\n    {\n      \"c\": 3,\n      \"d\": 2\n    }\n  ]\n}");
}

TEST(JSON, NamesWhatItCannotWriteAndLogsItAfterwards) {
    // Log calls Stringify while an outer Stringify has something to report. This works only if the
    // outer text is finished by then, or the two would mix.
    struct Lines : gs::log::LogManager {
        std::string all;
        bool IsLogEnabled(const std::string&, gs::log::LogLevel) override { return true; }
        void Log(gs::log::LogLevel level, const std::string& name, std::string_view text,
                 std::span<const Value>) override {
            // A log line may itself be JSON.
            all += std::to_string(int(level)) + JSON::Stringify(Data::Arr(name, text));
        }
    } lines;
    gs::LoggerFactory::SetManager(&lines);
    std::string text =
        JSON::Stringify(Data::Arr(U'x', Fruit::Apple, DateTime(), Value::Hold(std::function<void()>()), 5));
    // The factory has only a pointer to a local object, so it must let go before the test ends.
    gs::LoggerFactory::SetManager(nullptr);
    // The text carries the full name shop.Fruit, while the log line has just Fruit. The value 5
    // behind the unsupported ones is still written.
    EXPECT_EQ(text, R"(["???char???","???shop.Fruit???","???DateTime???","???callback???",5])");
    EXPECT_EQ(lines.all, R"(1["gs.data.JSON","Stringify(): Unsupported type char, ignoring"])"
                         R"(1["gs.data.JSON","Stringify(): Unsupported type Fruit, ignoring"])"
                         R"(1["gs.data.JSON","Stringify(): Unsupported type DateTime, ignoring"])"
                         R"(1["gs.data.JSON","Stringify(): Unsupported type callback, ignoring"])");
}

// Whole numbers become std::int64_t, then std::uint64_t from 2^63 on, and a double from 2^64 on or
// below INT64_MIN. So "-0" loses its sign. Halves of a surrogate pair join only if they are
// adjacent, and each lone half becomes U+FFFD. Of two equal keys the later one wins, as a shows.
// What follows the first whole value is ignored, and dates stay texts.
TEST(JSON, ReadsStandardTexts) {
    const std::pair<std::string, Value> cases[] = {
        {" null ", nullptr},
        {"5", std::int64_t(5)},
        {"-0", std::int64_t(0)},
        {"5.0", 5.0},
        {"-1.5e-3", -0.0015},
        {"1E400", HUGE_VAL},
        {"-9223372036854775808", INT64_MIN},
        {"9223372036854775808", std::uint64_t(1) << 63},
        {"18446744073709551616", 18446744073709551616.0},
        {"-9223372036854775809", -9223372036854775808.0},
        {"\"2024-02-29T07:05:00Z\"", "2024-02-29T07:05:00Z"},
        {R"("\"\\\/\b\f\n\r\t\u00e9")", "\"\\/\b\f\n\r\t\u00E9"},
        {R"("\ud83E\uDD8a \ud83e \udd8a \ud83e\u0041 \ud83e\ud83e\udd8a")",
         "\U0001F98A \uFFFD \uFFFD \uFFFDA \uFFFD\U0001F98A"},
        {"\"a\xFF \xE2\x80\"", "a\uFFFD \uFFFD"},
        {"[ ]", Data::Arr()},
        {"\t{ \"a\" : [ true , false ] ,\r\n\"\\u0062\\n, which is long and rewritten\":{}, \"c\\n\": 1, \"a\":null}",
         Data::Obj("a", nullptr, "b\n, which is long and rewritten", Data::Obj(), "c\n", std::int64_t(1))},
        {"{} and more", Data::Obj()},
    };
    for (auto& [text, value] : cases) {
        Value read = JSON::Parse(text);
        EXPECT_TRUE(Identical(read, value)) << text << " is read as " << Show(read);
    }
}

// Positions count from 1. In "nullify" the word null is accepted and the i at character 5 is
// refused, while "nul" is blamed on its first character. For "012" the position is 4, behind the
// whole number. A bad escape is reported at the letter after the backslash, not at the wrong
// digit.
TEST(JSON, RefusesOtherTextsWithTheWholeText) {
    const std::pair<std::string, std::string> cases[] = {
        {"", "Unexpected EOS"},
        {" ", "Unexpected EOS"},
        {"[1,2", "Unexpected EOS"},
        {"{\"a\":", "Unexpected EOS"},
        {"\"open", "Unexpected EOS"},
        {"\"\\", "Unexpected EOS"},
        {"\"\\u12", "Unexpected EOS"},
        {"]", "TokenType: EndArray, ValueType: , Value: ''"},
        {"[1,]", "TokenType: EndArray, ValueType: , Value: ''"},
        {"{1:2}", "Expected PropertyName: TokenType: Integer, reader: character 2"},
        {"{\"a\":1,}", "Expected PropertyName: TokenType: EndObject, reader: character 8"},
        {"{\"a\" 1}", "Missing colon at character 6"},
        {"[1 2]", "Missing comma at character 4"},
        {"/* five */ 5", "Unexpected character at character 1"},
        {"nul", "Unexpected character at character 1"},
        {"nullify", "Unexpected character at character 5"},
        {"-", "Unexpected character at character 2"},
        {"012", "Unexpected character at character 4"},
        {"1.", "Missing digit at character 3"},
        {"1e+", "Missing digit at character 4"},
        {"\"\\x\"", "Unknown escape at character 3"},
        {"\"\\u00g0\"", "Bad escape at character 3"},
        {"\"\n\"", "Control character at character 2"},
    };
    for (auto& [text, message] : cases)
        EXPECT_EQ(Outcome([&] { JSON::Parse(text); }),
                  "ArgumentError: Invalid JSON: " + message + ", json: '" + text + "'");
    // A default string_view has a null pointer, which is told apart from the empty text in the
    // table above.
    EXPECT_EQ(Outcome([] { JSON::Parse(std::string_view()); }), "ArgumentNullError: json");
}

TEST(JSON, ReadsDownToItsDepthAndNoDeeper) {
    auto nested = [](std::size_t depth) { return std::string(depth, '[') + std::string(depth, ']'); };
    EXPECT_EQ(JSON::Stringify(JSON::Parse(nested(512))), nested(512));
    // Each half reaches depth 512 inside the outer list, though 1023 lists are opened in all. This
    // fails if the depth is not lowered again when a list closes.
    std::string wide = "[" + nested(511) + "," + nested(511) + "]";
    EXPECT_EQ(JSON::Stringify(JSON::Parse(wide)), wide);
    EXPECT_THROW(JSON::Parse(nested(513)), gs::ArgumentError);
    // Must end in an exception long before the call stack runs out.
    EXPECT_THROW(JSON::Parse(std::string(100'000, '[')), gs::ArgumentError);
}

TEST(JSON, AnswersOnlyTheTypeThatWasAskedFor) {
    EXPECT_EQ(JSON::Parse<Dictionary>("{\"a\":1}").Count(), 1u);
    // Null is accepted for a dictionary and gives one that tests false.
    EXPECT_FALSE(JSON::Parse<Dictionary>("null"));
    EXPECT_EQ(Outcome([] { JSON::Parse<Dictionary>("[]"); }),
              "ArgumentError: Invalid JSON: Expected Dictionary, got List, json: '[]'");
    // Failures from a stream have other exception types than those from a text, and they do not
    // quote the JSON.
    std::istringstream list("[]"), empty;
    EXPECT_EQ(Outcome([&] { JSON::Parse<Dictionary>(list); }), "InvalidCastError: Expected Dictionary, got List");
    EXPECT_EQ(Outcome([&] { JSON::Parse(empty); }), "FormatError: Unexpected EOS");
}

TEST(JSON, WritesAndReadsFilesAndClosesThem) {
    // The random part keeps test runs at the same time from sharing a file.
    auto path = std::filesystem::temp_directory_path() / ("json_test_" + std::to_string(std::random_device()()));
    std::ofstream out(path);
    JSON::Stringify(Data::Obj("a", 1), out);
    EXPECT_FALSE(out.is_open());
    std::ifstream in(path);
    EXPECT_EQ(Show(JSON::Parse(in)), "{'a': 1}");
    EXPECT_FALSE(in.is_open());
    std::filesystem::remove(path);
    // The file is closed.
    EXPECT_THROW(JSON::Stringify(5, out), gs::IOError);
}

TEST(JSON, ReadsTheLaxNotation) {
    // Inside single quotes two colons stand for one: '12::30' is 12:30, and three colons give two.
    // The single colon in '12:30' is refused below, and so is a quote within a text.
    const std::pair<const char*, const char*> cases[] = {
        {"{a:1,'b':'x'}", R"({"a":1,"b":"x"})"},
        {"{t:'12::30',gr\u00F6\u00DFe_2: [true]}", "{\"t\":\"12:30\",\"gr\u00F6\u00DFe_2\":[true]}"},
        {"{u:'http:://x/:::'}", R"({"u":"http://x/::"})"},
        {"{\"a\":{b:null}}", R"({"a":{"b":null}})"},
    };
    for (auto [lax, strict] : cases) EXPECT_EQ(JSON::Stringify(JSON::LaxParse(lax)), strict);
    EXPECT_THROW(JSON::LaxParse("{t:'12:30'}"), gs::ArgumentError);
    EXPECT_THROW(JSON::LaxParse("{t:'it's'}"), gs::ArgumentError);
}

// What is written reads back as the same tree. A text with a few wrong bytes gives some value or an ArgumentError.
TEST(JSON, KeepsRandomTreesAndSurvivesDamagedTexts) {
    std::mt19937 random(11);
    // Decimals would break the comparison of texts: 1.50 is read as a double and written again as
    // 1.5.
    TreeGenerator trees(11, {.OddKeys = true, .Decimals = false});
    for (int round = 0; round < 3000; ++round) {
        std::string text = JSON::Stringify(trees.Tree());
        ASSERT_EQ(JSON::Stringify(JSON::Parse(text)), text);
        // Indenting must not change what is read.
        ASSERT_EQ(JSON::Stringify(JSON::Parse(JSON::Stringify(JSON::Parse(text), true))), text);
        for (int edit = 0; edit < 3; ++edit) {
            // The edits pile up on one text. It never gets empty, because a cut keeps at least one
            // byte, so the remainder is always defined.
            std::size_t at = random() % text.size();
            if (random() % 4)
                text[at] = "{}[]\",:\\u-0.e \n\xC3\xFF"[random() % 17];
            else
                text.resize(at + 1);
            try {
                // The value does not matter here. Any exception other than ArgumentError fails the
                // test.
                JSON::Parse(text);
            } catch (const gs::ArgumentError&) {
            }
        }
    }
}

TEST(JSON, AllocatesOnlyTheAnswerTheSecondTime) {
    Value document = StateDocument();
    // The first call may set up whatever the writer keeps for later use. Only the second one is
    // counted, and its single allocation is the returned string.
    JSON::Stringify(document);
    std::int64_t before = allocations::Count();
    std::string text = JSON::Stringify(document);
    EXPECT_EQ(allocations::Count() - before, 1);
    EXPECT_GT(text.size(), 4'000'000u);
}

// If the rest were searched again after each bad byte, this would take minutes.
TEST(JSON, RepairsLongTextsInOnePass) {
    std::string bad(4'000'000, '\xFF');
    // Each bad byte becomes the three bytes of U+FFFD, so 4,000,000 bytes grow to 12,000,000.
    // Writing adds two quotes.
    EXPECT_EQ(JSON::Parse<std::string>("\"" + bad + "\"").size(), 3 * bad.size());
    EXPECT_EQ(JSON::Stringify(bad).size(), 3 * bad.size() + 2);
}
