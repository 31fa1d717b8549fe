/*
 * Checks how numbers are written and read, how keys are ordered, how broken UTF-8 is repaired, how
 * format texts are filled and where loggers send their lines. Tables fix the exact texts, while
 * random numbers and pairs of keys test rules that must hold in general. The log tests work on the
 * manager set in LoggerFactory, which is shared by its loggers, so the order of their steps
 * decides which manager gets a line.
 */
#include "gs/data/errors.h"
#include "gs/data/format.h"
#include "gs/data/log.h"
#include "gs/data/text.h"
#include <limits>
#include <random>

using namespace gs::data;

namespace {
template <class Number> std::string Written(Number number) {
    std::string text;
    AppendNumber(text, number);
    return text;
}
}

TEST(Text, NumbersAreShortAndReadBackEqual) {
    // Plain digits are used from 0.0001 up to below 1e15. Outside that range an exponent with a
    // sign and at least two digits follows, so 0.00001 becomes "1E-05".
    std::pair<double, const char*> cases[] = {{1, "1"},
                                              {0.1, "0.1"},
                                              {-0.0, "-0"},
                                              {1500.25, "1500.25"},
                                              {1e14, "100000000000000"},
                                              {1e15, "1E+15"},
                                              {0.0001, "0.0001"},
                                              {0.00001, "1E-05"},
                                              {1e300, "1E+300"},
                                              {1.25e-7, "1.25E-07"},
                                              {1.0 / 3, "0.3333333333333333"},
                                              {HUGE_VAL, "Infinity"}};
    for (auto& [number, text] : cases) EXPECT_EQ(Written(number), text);
    // The template keeps the float a float. Widened to a double first, it would need many more
    // digits than "0.1".
    EXPECT_EQ(Written(0.1f), "0.1");
    // The smallest int64 has no positive counterpart, so writing a minus and then the negated
    // number would overflow.
    EXPECT_EQ(Written(std::numeric_limits<std::int64_t>::min()), "-9223372036854775808");

    std::mt19937_64 random(3);
    for (int i = 0; i < 100'000; ++i) {
        // Taking random bits as a double reaches tiny, huge and negative numbers alike, which a
        // range of evenly spread values would hardly do.
        double number = std::bit_cast<double>(random());
        // NaN is not equal even to itself, so the comparisons below can't hold for it.
        if (std::isnan(number)) continue;
        ASSERT_EQ(ParseNumber(Written(number)), number);
        // The short text of a float is read as a double that may differ from the widened float, so
        // it is narrowed again before comparing.
        ASSERT_EQ(float(*ParseNumber(Written(float(number)))), float(number));
    }
    // The whole text has to be a number in the accepted form: spaces, a leading plus and
    // hexadecimal digits are refused.
    for (const char* text : {"", "-", "1 ", "0x10", "inf", "-nan", "1,5", "+1"})
        EXPECT_EQ(ParseNumber(text), std::nullopt) << text;
}

TEST(Text, KeysHaveOneOrder) {
    // Signs come before digits and digits before letters, so "{" precedes "0" despite its higher
    // byte. Digits are compared one by one, which puts "10" before "9". Case only decides between
    // words that are otherwise equal: "a" precedes "A", but "apple" precedes "Banana".
    const char* const sorted[] = {"",    "\t",    " a",     "-",      "_a",       "{",           "0",
                                  "10",  "9",     "a",      "A",      "a1",       "A1",          "aB",
                                  "ab_", "apple", "Banana", "cherry", "\xC3\xA9", "\xE4\xB8\xAD"};
    for (auto* a : sorted)
        for (auto* b : sorted) {
            // Finds the key by its pointer and not by its text, which works because a and b are
            // taken from this very array.
            auto placeOf = [&](const char* key) { return std::find(sorted, std::end(sorted), key) - sorted; };
            int order = CompareKeys(a, b);
            EXPECT_EQ(order < 0, placeOf(a) < placeOf(b)) << a << " and " << b;
            EXPECT_EQ(order > 0, placeOf(a) > placeOf(b)) << a << " and " << b;
        }
}

TEST(Text, RepairsUtf8) {
    std::pair<std::string, std::string> cases[] = {
        {"plain and long enough for a word", "plain and long enough for a word"},
        {"\xC3\xA9\xF0\x9F\x98\x80", "\xC3\xA9\xF0\x9F\x98\x80"},
        {"a\xC3", "a?"},
        // This is an overlong slash.
        {"\xC0\xAF", "??"},
        // This is half a surrogate pair.
        {"\xED\xA0\x80x", "???x"},
        // A character that is cut short counts once.
        {"\xF0\x9F\x98x", "?x"},
        // This lies beyond U+10FFFF.
        {"\xF4\x90\x80\x80", "????"},
    };
    for (auto& [text, expected] : cases) {
        std::string repaired, marked;
        AppendValid(repaired, text);
        for (std::size_t at = 0; at < repaired.size(); ++at) {
            // U+FFFD, the mark for what was replaced, takes three bytes. It becomes one "?" here
            // so that the expected texts stay readable, and the step below skips its other two
            // bytes.
            bool replaced = repaired.compare(at, 3, "\xEF\xBF\xBD") == 0;
            marked += replaced ? '?' : repaired[at];
            at += replaced ? 2 : 0;
        }
        EXPECT_EQ(marked, expected);
        EXPECT_EQ(ValidLength(repaired), repaired.size());
    }
    std::string characters;
    // One character for each length from one to four bytes, then half a surrogate pair, which is
    // no character and becomes U+FFFD.
    for (char32_t character : {U'$', U'\u00E9', U'\u20AC', U'\U0001F600', char32_t(0xD800)})
        AppendCharacter(characters, character);
    EXPECT_EQ(characters, "$\xC3\xA9\xE2\x82\xAC\xF0\x9F\x98\x80\xEF\xBF\xBD");
}

TEST(Format, FillsPlaces) {
    // Widths count characters and not bytes, so the two bytes of "\xC3\xA9" get three spaces to
    // fill four places. Decimals round halves away from zero, 2.5 to 3, unlike the conversion to
    // an integer. A number that rounds to zero loses its minus.
    std::pair<std::string, const char*> cases[] = {
        {Format("{0} of {1}, {0}", 3, "five"), "3 of five, 3"},
        {Format("{{{0}}} {{0}}", true), "{True} {0}"},
        {Format("[{0,5}|{1,-4}|{0,2}]", 123, "\xC3\xA9"), "[  123|\xC3\xA9   |123]"},
        {Format("{0:00}:{1:00}", 5, 123), "05:123"},
        {Format("{0:0.00} {1:0.00}", 2.675, -0.001), "2.68 0.00"},
        {Format("{0:F1} {1:F0} {2:F3}", 0.25, 2.5, 1e20), "0.3 3 100000000000000000000.000"},
        {Format("{0:N0} {1:N1} {2:#,##0}", 1234567, -999.95, 1000), "1,234,567 -1,000.0 1,000"},
        {Format("{0:#.##} {1:0.0#}", 0.5, 2), ".5 2.0"},
        {Format("{0:D4} {1:D3} {2:X} {3:x4}", -7, 12345, -1, 255), "-0007 12345 FFFFFFFF 00ff"},
        {Format("{0:J}{1}", "text", nullptr), "text"},
        {Format("{0}", std::make_exception_ptr(gs::IOError("disk full"))), "IOError: disk full"},
    };
    for (auto& [text, expected] : cases) EXPECT_EQ(text, expected);
    for (const char* format : {"{1}", "{", "{0", "}", "{a}", "{-1}", "{0:Q}", "{0,99999999999}", "{0 x}"})
        EXPECT_THROW(Format(format, 1), gs::FormatError) << format;
    // Raising an error never fails.
    EXPECT_EQ(gs::APIError("{0} {7}", std::vector<Value>{1}).Message(), "{0} {7}");
}

// Collects lines from warnings on.
struct Lines : gs::log::LogManager {
    bool IsLogEnabled(const std::string&, gs::log::LogLevel level) override { return level > gs::log::LogLevel::Info; }
    void Log(gs::log::LogLevel, const std::string& name, std::string_view format,
             std::span<const Value> arguments) override {
        // The count of arguments tells who filled the text: after the logger has done so, it is 0.
        all += name + "|" + std::string(format) + "|" + std::to_string(arguments.size()) + "\n";
    }
    // Empties the collection as well, so the next check sees only what was logged since.
    std::string Take() { return std::exchange(all, {}); }
    std::string all;
};

TEST(Log, EachLoggerStaysWithItsManagerAndFindsTheNextOne) {
    auto early = gs::LoggerFactory::GetLogger("early");
    auto late = gs::LoggerFactory::GetLogger("late");
    // There is no manager yet. The line is lost, but the logger isn't bound to having none: the
    // next one reaches the first manager.
    early.Warn("dropped");
    auto first = std::make_unique<Lines>();
    auto second = std::make_unique<Lines>();
    gs::LoggerFactory::SetManager(first.get());
    early.Warn("1");
    gs::LoggerFactory::SetManager(second.get());
    // This logger has already written to the first manager and stays there, while the other one
    // logs for the first time and takes the second.
    early.Warn("2");
    late.Warn("3");
    EXPECT_EQ(first->Take(), "early|1|0\nearly|2|0\n");
    EXPECT_EQ(second->Take(), "late|3|0\n");

    // Once its manager is gone, a logger moves on to one that is still there.
    second.reset();
    late.Warn("4");
    EXPECT_EQ(first->Take(), "late|4|0\n");
    // Setting null cuts off even the logger that was bound to the first manager, although that one
    // still exists.
    gs::LoggerFactory::SetManager(nullptr);
    early.Error("dropped");
    EXPECT_FALSE(late.IsLevelEnabled(gs::log::LogLevel::Error));
    EXPECT_EQ(first->Take(), "");
}

TEST(Log, LoggersFillTextsWithAPlaceZeroThemselves) {
    Lines lines;
    gs::LoggerFactory::SetManager(&lines);
    auto logger = gs::LoggerFactory::GetLogger("a");
    logger.Warn("{0} left", 5);
    // Without a place {0} the text goes to the manager as it is, together with both arguments.
    logger.Warn("100% {1}", 1, 2);
    logger.Warn("{0} of {1}", 5);
    logger.Warn("{0} from a player");
    logger.Warn("é{0}\u0378{1}", 5);
    EXPECT_EQ(lines.Take(), "a|5 left|0\na|100% {1}|2\na|{0} of {1}|1\na|{0} from a player|0\na|é5|0\n")
        << "what can't be filled is the manager's matter";
}
