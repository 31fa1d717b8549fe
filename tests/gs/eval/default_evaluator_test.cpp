/*
 * Runs conditions against one shared tree and checks both the truth of each result and the text
 * that expression() holds afterwards. A condition that can't be evaluated counts as false and logs
 * exactly one line, while one that works logs nothing. The SDKLines object collects those lines,
 * so it has to exist before the first evaluation.
 */
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "gs/eval/default_evaluator.h"
#include "tests/gs/sdk_lines.h"
#include <gtest/gtest.h>

namespace gs::eval {
namespace {

// Parsed once, at the first call. The value of "trap" names itself in brackets and that of "twice"
// does so two times, so replacing brackets by their values would never end.
const data::Dictionary& Tree() {
    static const auto tree = data::JSON::Parse<data::Dictionary>(
        R"({"a": 5, "b": "x", "zero": 0, "text": "soon", "number": "7", "i": 2, "list": [4, 5, 7], "empty": [],
            "map": {"p": 1, "q": 2}, "trap": "[trap]", "twice": "[twice][twice]", "huge": 1e20, "tiny": 0.00001})");
    return tree;
}

TEST(DefaultEvaluator, EvaluatesConditions) {
    SDKLines lines;
    const std::string nested(150, '(');
    // Brackets are filled in first: with i = 2, "list.[i]" reads list.2, which is 7. A loop joins
    // its results with the given operator: "value * index" over the list gives 4 * 0 + 5 * 1 + 7 *
    // 2 = 19.
    const struct {
        std::string condition, text;
        bool holds;
    } cases[] = {
        {R"(a > 3 && b == "x")", "True", true},
        {"(1 + 2) * 3 == 9", "True", true},
        {"2 + 3 * 4", "14", true},
        {"10 - 2 - 3 - 1", "6", true},
        {"1 / 4", "0.25", true},
        {"a - 5", "0", false},
        {"a + missing", "5", true},
        {"a + number", "12", true},
        {"true + 1", "2", true},
        {"missing.path == null", "True", true},
        {"zero", "0", false},
        {"text", "soon", true},
        {"missing", "null", false},
        {"a < 3 || b != \"y\" && a >= 5", "True", true},
        {"list.length == 3 && map.length == 2", "True", true},
        {"list.[i] == 7", "True", true},
        {"list.[i - 1]", "5", true},
        {"$1for each (list, ||, {value == 7})$1", "True", true},
        {"$1for each (list, &&, {value == 7})$1 || a == 5", "True", true},
        {"$1for each (list, +, {value * index})$1", "19", true},
        {"$1for each (map, +, {$2for each (list, +, {1})$2})$1", "6", true},
        {"$1for each (map, ||, {key == \"q\" && value == 2})$1", "True", true},
        {"map.missing + 0 < 3 && a >= 5", "True", true},
        {"huge == 100000000000000000000", "True", true},
        {"huge * 10", "1000000000000000000000", true},
        {"(tiny * 1) > 0", "True", true},
        {"tiny * 1", "0.00001", true},
        {nested + "a" + std::string(150, ')') + " == 5", "True", true},
    };
    for (auto& [condition, text, holds] : cases) {
        DefaultEvaluator evaluator(condition, Tree());
        // The second round shows that the result text left by the first doesn't change what is
        // evaluated.
        for (int i = 0; i < 2; i++) {
            EXPECT_EQ(evaluator.evaluateBoolean(), holds) << condition;
            EXPECT_EQ(evaluator.expression(), text) << condition;
        }
    }
    EXPECT_EQ(lines.Take(), "");
}

TEST(DefaultEvaluator, FailuresAreFalseAndLogged) {
    SDKLines lines;
    std::string endless(100'000, '(');
    // These fail for different reasons, such as an empty or unsuitable loop source, a bad index,
    // endless replacement and too deep nesting.
    for (const std::string& condition : {std::string("a > b"), std::string("$1for each (empty, ||, {true})$1"),
                                         std::string("$1for each (a, ||, {1})$1"), std::string("list.9 == 1"),
                                         std::string("list.x == 1"), std::string("map + 1"), std::string("[trap]"),
                                         std::string("[twice]"), endless + "1" + std::string(100'000, ')')}) {
        EXPECT_FALSE(DefaultEvaluator(condition, Tree()).evaluateBoolean()) << condition.substr(0, 40);
        // Take also empties the collected lines, so each condition has to log its own.
        EXPECT_EQ(lines.Take(), "Error during eval\n") << condition.substr(0, 40);
    }
}
}
}
