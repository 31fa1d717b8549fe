#pragma once
#include "gs/data/value.h"
#include <span>
#include <string>
#include <vector>

namespace gs::eval::parser {

// Evaluates a condition by rewriting its text: step by step, parts of it are replaced by their values. An operand is a
// number, a quoted text without spaces, true, false, null, or a path such as items.0.name; "length" at the end of a path
// counts. Spaces stand around each operator. From the tightest on there are
//     * /    + -    < > <= >= == !=    &&    ||
// and beside them
//     (a + b) * c                                       parentheses
//     list.[index]                                      a path made of values
//     $1for each (list, ||, {value == 7})$1             joins what the body gives for each element by the operator
// Each "for each" has a number of its own. Its body knows "value", and "index" in a list or "key" in a dictionary.
class ExpressionParser {
public:
    // A value can contain brackets, which would be evaluated again and again. So the work has an end.
    static constexpr int MaxPasses = 1000;
    static constexpr std::size_t MaxLength = 1'000'000;
    static constexpr int MaxDepth = 200;

    // The data must stay unchanged.
    ExpressionParser(std::string expression, data::Dictionary data, int depth = 0);

    // The value as text. What can't be evaluated is an Error.
    std::string parse();

    // A number is true above 0. Other texts are true, except for "false" and "null".
    static bool convertToBoolean(const data::Value& value);

private:
    using Operators = std::span<const std::string_view>;

    // A part of the text that is to be replaced, and what matters in it.
    struct Match {
        std::size_t begin, end;
        std::vector<std::string_view> parts;
    };

    // Replaces all that the search finds, from left to right, until it finds nothing more. The search starts at a
    // position of the text. Without a match, it answers one that begins past the end.
    template <class Search, class Evaluate>
    std::string Rewrite(std::string text, Search search, Evaluate evaluate) const;

    std::string Calculate(std::string text, Operators operators) const;
    std::string EvaluateParenthesis(std::string_view content) const;
    std::string EvaluateOperation(const Match& match) const;
    std::string ForEach(const Match& match) const;
    data::Value extractObject(std::string_view operand) const;

    static Match FindOperation(std::string_view text, std::size_t from, Operators operators);
    static Match FindEnclosed(std::string_view text, std::size_t from, char open, char close);
    static Match FindForEach(std::string_view text, std::size_t from);

    const std::string _expression;
    const data::Dictionary _data;
    const int _depth;
};
}
