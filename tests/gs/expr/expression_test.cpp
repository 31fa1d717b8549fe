/*
 * Takes expressions from text to compiled bytes with EngineParser and on to a value with Engine,
 * using a fixed clock and one shared tree of globals. Outcome turns a whole run into one line of
 * text, so tables can list results and errors side by side. Other tests work on the bytes
 * themselves, to pin the stored format and to run damaged programs. The last ones check the limit
 * on work and the yes or no that ExpressionEvaluator draws from a result.
 */
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "gs/expr/engine_parser.h"
#include "gs/expr/expression_evaluator.h"
#include <gtest/gtest.h>
#include <limits>
#include <sstream>

namespace gs::expr {
namespace {

using data::Data;
using data::Value;

// Tuesday, 26 March 2024, 13:30 at UTC+2.
struct Clock : system::TimeService {
    // This is 11:30 in UTC: 19,808 whole days and 41,400 seconds after the epoch. The offset below
    // adds the two hours.
    std::int64_t EpochMilliseconds() const override { return 1'711'452'600'000; }
    std::int64_t TimeZoneOffsetMs() const override { return 7'200'000; }
} const clock;

// Parsed once and shared by the tests. The key "b" is present with null while "c" is absent, which
// strict evaluation and defined() tell apart.
const data::Dictionary& Globals() {
    static const auto tree = data::JSON::Parse<data::Dictionary>(
        R"({"a": {"b": null, "text": "x"}, "l": [1, 2, 3], "m": {"p": 4, "q": 5}, "ten": 10, "name": "global", "nothing": null,
            "mixed": [true, false], "words": ["2", "x"], "none": []})");
    return tree;
}

// The kind and the text of what an expression gives, or why it fails.
std::string Outcome(std::string_view expression, bool strict = false) {
    try {
        Engine engine(clock);
        // Parsing stands inside the try block, so errors of the parser and of the evaluation come
        // out as the same kind of text.
        engine.load(EngineParser().parse(expression));
        // The local name hides the global one, which stays reachable as "::name".
        auto local = Data::Obj("name", "local");
        Value value = engine.evaluate(Globals(), local, strict);
        // A loop keeps its variable among the locals while it runs. One entry left means that it
        // was taken out again, even if the failure in the loop was caught by defined().
        EXPECT_EQ(local.Count(), 1u) << expression;
        // Lists come out as plain JSON without a kind. Null has an empty text, so it shows as
        // "null " with the space at the end.
        if (value.IsList()) return data::JSON::Stringify(value);
        return std::string(value.GetType().Name()) + " " + data::Format("{0}", value);
    } catch (const Error& error) {
        return error.Message();
    }
}

// The outcome is the exact text that Outcome returns, including the kind in front of a single
// value.
struct Case {
    const char* expression;
    const char* outcome;
};

TEST(Expression, CalculatesAndCompares) {
    // Division gives a double even for 6 / 3, while a remainder by zero returns the left side.
    // Powers group from the right: 2 ** 3 ** 2 is 2 ** 9 = 512, and the minus in -2 ** 2 applies
    // to the 4. The "!" covers a whole comparison, so !1 == 2 negates 1 == 2. The left side
    // decides how "+" and "==" treat the right one: "ab" + 1 joins texts but 1 + "ab" fails, and 0
    // == null holds but null == 0 doesn't.
    constexpr Case cases[] = {
        {"7 / 2", "double 3.5"},
        {"6 / 3", "double 2"},
        {"7 % 2", "int64 1"},
        {"-7 % 2", "int64 -1"},
        {"7 % 0", "int64 7"},
        {"(0 - 9223372036854775807 - 1) % -1", "int64 0"},
        {"9223372036854775807 + 1", "int64 -9223372036854775808"},
        {"2 ** 3 ** 2", "double 512"},
        {"-2 ** 2", "double -4"},
        {"1 + 2.5", "double 3.5"},
        {"2 + 3 * 4 - 10 - 1", "int64 3"},
        {"0x1F", "int64 31"},
        {"0xFFFFFFFFFFFFFFFF", "int64 -1"},
        {"3f", "double 3"},
        {"1e3", "double 1000"},
        {"\"ab\" + 1", "string ab1"},
        {"1 + \"ab\"", "Expression error: Cannot do 1 + ab"},
        {"null + 1", "string 1"},
        {"1 + null", "int64 1"},
        {"true + \"x\"", "string Truex"},
        {"\"a\" + 0.5", "string a0.5"},
        {"1 / \"x\"", "Can't convert string to double"},
        {"0 == null", "bool True"},
        {"null == 0", "bool False"},
        {"1 == 1.0", "bool True"},
        {"\"1\" == 1", "bool False"},
        {"true == 1", "bool False"},
        {"l == l", "bool True"},
        {"l == m", "bool False"},
        {"!1 == 2", "bool True"},
        {"1 < 2 < 3", "Expression error: Cannot do True < 3"},
        {"absent < 5", "bool True"},
        {"absent > 5", "bool False"},
        {"\"0\" && !\"No\" && !\"FALSE\" && !\"\" && l", "bool True"},
        {"0 ? 1 : 0 ? 2 : 3", "int64 3"},
        {"ten-1", "int64 9"},
        {"\"a-b\"", "string a - b"},
        {"\"\\u0041\\x42\\\\\\n\\ud83d\\ude00\"", "string AB\\\n😀"},
        {"naïve == null ? 1 : 2", "int64 1"},
        {"1 +", "Expression error: Stack underflow!"},
        {"", "Expression error: Stack underflow!"},
        {"nobody(1)", "Expression error: Undefined function nobody"},
        {"~1", "Expression error: Bitwise-not not implemented yet"},
    };
    for (auto& [expression, outcome] : cases) EXPECT_EQ(Outcome(expression), outcome) << expression;
}

TEST(Expression, FindsItsWayThroughTheData) {
    // Without strict evaluation a step that leads nowhere gives null, and with it the same step
    // names the reason. A loop variable whose name is already a local fails either way. Nested
    // loops give nested lists: x = 1 adds to 1, 2 and 3 and makes [2,3,4].
    struct {
        const char* expression;
        const char* outcome;
        // What the expression gives when the strict flag is set.
        const char* strictly;
    } constexpr cases[] = {
        {"name", "string local", "string local"},
        {"::name", "string global", "string global"},
        {"a.b.c", "null ", "Expression error: Reference to c on null object"},
        {"a.c", "null ", "Expression error: Property c not found"},
        {"absent.b", "null ", "Expression error: Variable absent not found"},
        {"ten.b", "null ", "Expression error: Reference to b on non-object (10)"},
        {"l[1]", "int64 2", "int64 2"},
        {"l[3]", "null ", "Expression error: Array index 3 out of range"},
        {"l[\"1\"]", "null ", "Expression error: Array index 1 not an integer"},
        {"m[\"q\"]", "int64 5", "int64 5"},
        {"m[1]", "null ", "Expression error: Property name 1 not a string"},
        {"absent[0]", "null ", "Expression error: Variable absent not found"},
        {"-name", "null ", "Expression error: Cannot negate local"},
        {"for x in l : x * 2", "[2,4,6]", "[2,4,6]"},
        {"for x in m : x", "[4,5]", "[4,5]"},
        {"for x in 5 : x * 2", "[10]", "[10]"},
        {"for x in name : x", "null ", "Expression error: Argument to for not an array, object, or number"},
        {"for name in l : 1", "Expression error: For: Name name already exists",
         "Expression error: For: Name name already exists"},
        {"for x in l : (for y in l : x + y)", "[[2,3,4],[3,4,5],[4,5,6]]", "[[2,3,4],[3,4,5],[4,5,6]]"},
        {"defined(a.b)", "bool True", "bool True"},
        {"defined(a.c)", "bool False", "bool False"},
        {"1 + defined(a.c)", "Expression error: Cannot do 1 + False", "Expression error: Cannot do 1 + False"},
        // The failure ends the loop before the handler around it goes on.
        {"defined(a[for x in l : absent.c])", "bool False", "bool False"},
        {"defined()", "bool False", "Expression error: Wrong # arguments to defined: 0"},
    };
    // Each expression runs in both modes with a fresh engine and fresh locals, so neither run can
    // affect the other.
    for (auto& [expression, outcome, strictly] : cases) {
        EXPECT_EQ(Outcome(expression), outcome) << expression;
        EXPECT_EQ(Outcome(expression, true), strictly) << expression;
    }
}

// The list of a clan's players, for one, can't be changed.
TEST(Expression, FailsToLoopOverReadOnlyData) {
    // An empty dictionary that offers only reading, as DictionaryView has no way to add a key.
    struct Nothing : data::DictionaryView {
        std::size_t Count() const override { return 0; }
        const Value* Find(std::string_view) const override { return nullptr; }
        bool Next(std::size_t&, std::string_view&, const Value*&) const override { return false; }
    };
    Engine engine(clock);
    engine.load(EngineParser().parse("for x in l : x"));
    // The loop has to store x among the locals, and this view refuses it. The list itself is still
    // found, because a name missing here is looked up in the globals.
    auto local = data::Dictionary::Of(std::make_shared<Nothing>());
    EXPECT_THROW(engine.evaluate(Globals(), local, false), NotSupportedError);
}

TEST(Expression, HasFunctions) {
    // The first item starts the chain: diff(l) is 1 - 2 - 3 = -4, and quotient takes 12, 6 and 4
    // to 12 / 6 / 4 = 0.5. Without items each function gives its own start value, such as 1 for
    // prod and the lowest double for max, while avg gives NaN. The length of a text counts UTF-16
    // units: "a" and "ñ" are one each and the emoji is two, which makes 4.
    constexpr Case cases[] = {
        {"sum(l)", "double 6"},
        {"sum(5)", "double 5"},
        {"sum(m)", "double 9"},
        {"sum(none)", "double 0"},
        {"sum()", "null "},
        {"sum(l, 7)", "double 6"},
        {"sum(name)", "null "},
        {"sum(words)", "Can't convert string to double"},
        {"sum(for x in l : null)", "Expected double, got null"},
        {"diff(l)", "double -4"},
        {"quotient(for x in l : 12 / x)", "double 0.5"},
        {"prod(none)", "double 1"},
        {"avg(none)", "double NaN"},
        {"avg(l)", "double 2"},
        {"min(l) + max(l)", "double 4"},
        {"max(none)", "double -1.7976931348623157E+308"},
        {"min(for x in l : avg(none))", "double NaN"},
        {"and(none)", "bool False"},
        {"and(mixed)", "bool False"},
        {"and(l)", "bool True"},
        {"or(mixed)", "bool True"},
        {"len(\"añ😀\")", "int32 4"},
        {"len(m)", "int32 2"},
        {"len(null)", "int32 1"},
        {"len()", "int32 0"},
    };
    for (auto& [expression, outcome] : cases) EXPECT_EQ(Outcome(expression), outcome) << expression;
}

TEST(Expression, KnowsTheCalendar) {
    // Units are counted from zero since the start of the period. Tuesday is day 2 of the week, so
    // the week has 2 * 24 + 13 = 61 hours behind it. The year has 31 + 29 + 25 = 85 days behind
    // it, and the month since the epoch is 54 * 12 + 2 = 650.
    constexpr Case cases[] = {
        {"timeOf(\"day\")", "48600000"},
        {"hourOf(\"day\")", "13"},
        {"dayOf(\"day\")", "0"},
        {"hourOf(\"week\")", "61"},
        {"dayOf(\"week\")", "2"},
        {"dayOf(\"fortnight\")", "2"},
        {"timeOf(\"month\")", "2208600000"},
        {"hourOf(\"month\")", "613"},
        {"dayOf(\"month\")", "25"},
        {"weekOf(\"month\")", "3"},
        {"hourOf(\"year\")", "2053"},
        {"dayOf(\"year\")", "85"},
        {"weekOf(\"year\")", "11"},
        {"monthOf(\"year\")", "2"},
        {"dayOf(\"epoch\")", "19808"},
        {"weekOf(\"epoch\")", "2829"},
        {"monthOf(\"epoch\")", "650"},
        {"now() - nowUTC()", "7200000"},
        {"timeOfDay() - timeOfDayUTC()", "7200000"},
    };
    for (auto& [expression, outcome] : cases) {
        std::string given = Outcome(expression);
        // Only the text after the kind is compared, as the table leaves the kind out. Without a
        // space, npos + 1 wraps to 0 and the whole text is kept.
        EXPECT_EQ(given.substr(given.find(' ') + 1), outcome) << expression;
    }
    EXPECT_EQ(Outcome("monthOf(\"day\")"), "Expression error: Unable to evaluate 'month' of 'day'!");
    // An argument that isn't text appears as an empty name in the message.
    EXPECT_EQ(Outcome("timeOf(3)"), "Expression error: Unable to evaluate 'time' of ''!");
}

TEST(Expression, SaysWhatItCannotCompile) {
    // A hyphen is always split off as an operator, so 1e-5 isn't read as one number, although 1e3
    // is. The integer here is one above the largest int64, which is why the smallest one has to be
    // written as 0 - 9223372036854775807 - 1. The hexadecimal number has 17 digits, one more than
    // 64 bits can hold.
    constexpr Case cases[] = {
        {"1e-5 > x-1", "Expression error: token=integer"},
        {"0x", "Expression error: Cannot parse hex: 0x"},
        {"0x10000000000000000", "Expression error: Cannot parse hex: 0x10000000000000000"},
        {"9223372036854775808", "Expression error: Cannot parse integer: 9223372036854775808"},
        {"3F", "Expression error: token=identifier"},
        {"a ? b ? c : d : e", "Expression error: Unexpected ? (expected :)"},
        {"for x on l : x", "Expression error: Unexpected identifier (expected 'in')"},
        {"defined(1)", "Expression error: Unexpected integer (expected identifier)"},
        {"1\r", "Expression error: Unexpected \r"},
        {"\"open", "Expression error: Unexpected end of string"},
        {"(\"open", "Expression error: Unexpected end of string"},
        {"a = 1", "Expression error: token=="},
    };
    for (auto& [expression, outcome] : cases) EXPECT_EQ(Outcome(expression), outcome) << expression;

    // Each opening starts a level that is never closed, and each takes another way through the
    // grammar. The parser has to stop with its own error before 100,000 levels use up the stack.
    for (std::string_view opening : {"(", "!", "- ", "2 ** ", "1 ? 1 : ", "a[", "len("}) {
        std::string deep;
        for (int i = 0; i < 100'000; i++) deep += opening;
        EXPECT_EQ(Outcome(deep), "Expression error: Nested too deeply") << opening;
    }
}

TEST(Expression, CompilesToTheStoredFormat) {
    // Shows a compiled program as two hexadecimal digits a byte. The unsigned type keeps bytes
    // from 0x80 up from turning negative.
    auto bytes = [](std::string_view text) {
        std::string hex;
        for (unsigned char byte : EngineParser().parse(text).Bytes) hex += data::Format("{0:X2}", byte);
        return hex;
    };
    EXPECT_EQ(bytes(""), "0100000009000000000000000000000000");
    EXPECT_EQ(bytes("1 + 2"), "01000000140000001C000000001C01000000010000000000020000001B0000001230000100000000000000"
                              "123100020000000000000000");
    // Spaces around an operator leave no trace in the program.
    EXPECT_EQ(bytes("x-1"), bytes("x  -  1"));
    Program program = EngineParser().parse("sum(for x in list : defined(x.b)) + a");
    ProgramReader reader(program.Bytes);
    // The number at byte 4 tells where the names start, so the reader jumps there in two moves.
    reader.MoveTo(4);
    reader.MoveTo(std::size_t(reader.Int32()));
    // Names are listed once, in the order of their first use. The source of the loop comes before
    // its variable, and "sum" comes after its argument because it is called last.
    EXPECT_EQ(reader.Names(), std::vector<std::string>({"list", "x", "b", "sum", "a"})) << "as the program needs them";
    // The stream starts with the UTF-8 byte order mark, which must not reach the program.
    std::istringstream stream("\xEF\xBB\xBFx - 1");
    EXPECT_EQ(EngineParser().parse(stream).Bytes, EngineParser().parse("x-1").Bytes);

    Program newer = EngineParser().parse("1");
    // The program begins with its version, lowest byte first, so this turns version 1 into 2.
    newer.Bytes[0] = 2;
    try {
        ExpressionEvaluator evaluator(newer);
        // Reached only if the constructor accepts the program. The try block is used instead of
        // EXPECT_THROW because the message is checked too.
        FAIL();
    } catch (const ExpressionError& error) {
        EXPECT_EQ(error.Message(), "Expression error: Compiled version 2 not 1");
    }
}

// Programs come from outside. Whatever their bytes are, they end in a value or in an error.
TEST(Expression, NoBytesCanHarmTheEngine) {
    constexpr const char* programs[] = {"1 + 2",
                                        "a.b == null && l[1] > 1.5",
                                        "for x in l : (for y in m : x + y)",
                                        "defined(a.b.c) ? \"yes\" : \"no\"",
                                        "defined(a[for x in l : absent.c])",
                                        "sum(for x in l : x ** 2) / len(l)",
                                        "min(l, 1) + max(m) - avg(l)",
                                        "hourOf(\"week\") % 7 <= 3 || !true",
                                        "::ten * -ten",
                                        "m[\"p\"]",
                                        "a.text + a.text + null",
                                        "null ? 1 : false ? 2 : 3",
                                        "and(mixed) != or(mixed)",
                                        "now() > 0",
                                        "defined()",
                                        "quotient(l) == prod(l)",
                                        "for x in ten : x == 10",
                                        "(1 < 2) == (3 >= 4)",
                                        "words[0] / 2",
                                        "defined(l) + defined(none)"};
    int outcomes = 0;
    // Loads the bytes without the parser, into a new engine each time, so a damaged program leaves
    // nothing behind for the next. A value and a standard exception both count as an outcome.
    auto run = [&](const std::string& bytes) {
        try {
            Engine engine(clock);
            engine.load({bytes});
            engine.evaluate(Globals(), nullptr, false);
        } catch (const std::exception&) {
        }
        outcomes++;
    };
    for (const char* text : programs) {
        const std::string whole = EngineParser().parse(text).Bytes;
        for (std::size_t i = 0; i < whole.size(); i++) {
            // Cuts the program off before byte i, starting with no bytes at all.
            run(whole.substr(0, i));
            // XOR with a number other than zero always changes the byte. 1 and 4 flip one low bit,
            // which gives a nearby value, 0x80 flips the top bit and 0xFF flips all eight.
            for (int change : {1, 4, 0x80, 0xFF}) {
                std::string changed = whole;
                changed[i] = char(changed[i] ^ change);
                run(changed);
            }
        }
    }
    // Each byte leads to five runs, so this needs more than 1,000 bytes of programs and fails if
    // the parser gives next to nothing.
    EXPECT_GT(outcomes, 5000);
}

TEST(Expression, WorkIsLimited) {
    // The loop runs once and gives a list with one text of ten characters. Each of the 40 rounds
    // below doubles that text, which would end at 10 * 2^40 characters, so the limit has to apply
    // long before the memory runs out.
    std::string doubled = "(for x in 1 : \"0123456789\")";
    for (int i = 0; i < 40; i++) doubled = "(for x in " + doubled + " : x + x)";
    EXPECT_EQ(Outcome(doubled), "Expression error: The evaluation takes too long");

    // Each of these reads a long text again and again, or fails again and again.
    std::string text = "\"" + std::string(50'000, '1') + "\"", sum = "for x in 10 : ";
    for (std::string each : {"len(" + text + ")", text + " == " + text, "sum(for y in 1 : " + text + ") / 2",
                             "m[" + text + "]", "defined(m[" + text + "])", std::string(50'000, 'v')}) {
        std::string formula = "0";
        // Each of the 400 terms goes through the three items of l, so the costly part runs up to
        // 1,200 times, and a single pass over its text reads 50,000 characters. The len around the
        // loop keeps the results small, so the limit has to count the reading and not just the
        // steps or the size of the results.
        for (int i = 0; i < 400; i++) formula += " + len(for x in l : " + each + ")";
        EXPECT_EQ(Outcome(formula), "Expression error: The evaluation takes too long") << each.substr(0, 20);
    }
}

TEST(ExpressionEvaluator, JudgesTheFinalResult) {
    // The final result is judged by other rules than operands are: "FALSE" and the empty text hold
    // here, but count as false under "!" and "&&". An empty list holds as well.
    constexpr struct {
        const char* expression;
        bool holds;
    } cases[] = {{"0", false},      {"0.0", false},       {"false", false},    {"null", false}, {"\"0\"", false},
                 {"\"No\"", false}, {"undefined", false}, {"\"FALSE\"", true}, {"\"\"", true},  {"none", true},
                 {"\"yes\"", true}, {"m", true},          {"1 +", false},      {"(", false},    {"absent", false}};
    // Expressions that can't be parsed or evaluated, such as "(" and "1 +", give false and throw
    // nothing.
    for (auto& [expression, holds] : cases)
        EXPECT_EQ(ExpressionEvaluator(expression).evaluateBoolean(Globals(), nullptr, false), holds) << expression;
}
}
}
