/*
 * Evaluates a condition by replacing parts of its text with their results until one operand is
 * left. ExpressionParser::parse expands loops first, then square brackets, then parentheses, and
 * each stage gives Rewrite a search and an evaluation. Results go back into the text, so TextOf
 * must write numbers in a form that extractObject can read again. Loops and square brackets run
 * further parsers, one level deeper.
 */
#include "gs/eval/expression_parser.h"
#include "engine/base/text.h"
#include "gs/data/data.h"
#include "gs/data/format.h"
#include "gs/data/text.h"
#include <charconv>

namespace gs::eval::parser {
namespace {

using data::Data;
using data::Value;

constexpr std::size_t None = std::string_view::npos;

// From the tightest on.
constexpr std::string_view products[] = {"*", "/"}, sums[] = {"+", "-"},
                           comparisons[] = {"<", ">", "<=", ">=", "==", "!="}, ands[] = {"&&"}, ors[] = {"||"};

bool IsDigit(char character) { return character >= '0' && character <= '9'; }
// Bit 32 turns capitals into small letters, while '[' becomes '{', which lies past 'z'.
bool IsLetter(char character) { return (character | 32) >= 'a' && (character | 32) <= 'z'; }
bool IsPathPart(char character) {
    return IsDigit(character) || IsLetter(character) || character == '-' || character == '.' || character == '_';
}
bool IsOperandPart(char character) { return IsPathPart(character) || character == '"'; }

// Where the characters of a kind end.
template <class F> std::size_t EndOf(std::string_view text, std::size_t from, F isPart) {
    while (from < text.size() && isPart(text[from])) from++;
    return from;
}

// Digits with a sign and a point at most. The point has digits after it.
std::optional<double> NumberIn(std::string_view text) {
    // Drops the sign for good, so the answer is the magnitude. SignedNumberIn restores the minus.
    if (text.starts_with('-') || text.starts_with('+')) text.remove_prefix(1);
    std::size_t whole = EndOf(text, 0, IsDigit);
    std::size_t end = whole < text.size() && text[whole] == '.' ? EndOf(text, whole + 1, IsDigit) : whole;
    // A lone sign is empty by now and must be caught before back() is called. "1.2.3" stops at its
    // second point and stays a path.
    if (end != text.size() || text.empty() || text.back() == '.') return {};
    return data::ParseNumber(text);
}
std::optional<double> SignedNumberIn(std::string_view text) {
    auto number = NumberIn(text);
    return number && text.starts_with('-') ? -*number : number;
}

// Never with an exponent, which would be read as a path.
std::string TextOf(const Value& value) {
    std::string text;
    if (value.Is<double>() && std::isfinite(value.As<double>())) {
        // Enough for any double: the largest has 309 digits before the point, the smallest about
        // 324 behind it.
        char digits[400];
        text.assign(digits, std::to_chars(digits, std::end(digits), value.As<double>(), std::chars_format::fixed).ptr);
    } else {
        data::Render(text, value, {});
    }
    return text;
}

// A text that doesn't convert counts as 0. An absent path arrives as the text "null", so adding 0
// makes it comparable with numbers.
double Real(const Value& value) {
    if (value.IsText()) return data::TryConvert<double>(value).value_or(0);
    return data::Convert(value, data::TypeOf<double>).As<double>();
}

// Below 0 when a comes first.
int Compare(const Value& a, const Value& b) {
    if (a.IsText() && b.IsText()) return data::CompareKeys(a.Text(), b.Text());
    // Numbers are doubles by now, because extractObject widens them. An absent value is a text, so
    // comparing it with a number throws, even for == and !=.
    bool isComparable = (a.Is<double>() && b.Is<double>()) || (a.Is<bool>() && b.Is<bool>());
    if (!isComparable) throw ArgumentError("Values of different kinds can't be compared");
    double first = Real(a), second = Real(b);
    return int(first > second) - int(first < second);
}
}

ExpressionParser::ExpressionParser(std::string expression, data::Dictionary data, int depth)
    : _expression(std::move(expression)), _data(std::move(data)), _depth(depth) {
    if (depth > MaxDepth) throw Error("The condition is nested too deeply");
}

std::string ExpressionParser::parse() {
    // Loops go first, because brackets in their bodies may use "index", "key" or "value", which
    // exist only in the loop's scope.
    std::string text = Rewrite(_expression, FindForEach, [&](const Match& match) { return ForEach(match); });
    // The result replaces the brackets too: "items.[1 + 1].id" becomes "items.2.id", an ordinary
    // path.
    text = Rewrite(
        text, [](std::string_view in, std::size_t from) { return FindEnclosed(in, from, '[', ']'); },
        [&](const Match& match) { return ExpressionParser(std::string(match.parts[0]), _data, _depth + 1).parse(); });
    // The added pair lets the outermost level take the same way as inner ones: "((1 + 2) * 3)"
    // becomes "(3 * 3)", then "9".
    text = Rewrite(
        "(" + text + ")", [](std::string_view in, std::size_t from) { return FindEnclosed(in, from, '(', ')'); },
        [&](const Match& match) { return EvaluateParenthesis(match.parts[0]); });
    return TextOf(extractObject(text));
}

template <class Search, class Evaluate>
std::string ExpressionParser::Rewrite(std::string text, Search search, Evaluate evaluate) const {
    // A pass searches the text as it stood at its start, and results are searched only in the next
    // one: "1 + 2 + 3 + 4" becomes "3 + 7", then "10".
    for (int pass = 0;; pass++) {
        Match match = search(text, 0);
        if (match.begin == None) return text;
        // A result may come from a text in the data and contain a new match, so without these
        // limits the loop might not end.
        if (pass == MaxPasses || text.size() > MaxLength) throw Error("The condition never ends");
        std::string rewritten;
        std::size_t done = 0;
        for (; match.begin != None; match = search(text, done)) {
            rewritten.append(text, done, match.begin - done).append(evaluate(match));
            done = match.end;
        }
        text = rewritten.append(text, done);
    }
}

std::string ExpressionParser::EvaluateParenthesis(std::string_view content) const {
    std::string text(content);
    // The order of the levels is the precedence: "2 + 3 * 4 > 10" becomes "2 + 12 > 10", then "14
    // > 10", and is compared last.
    for (Operators operators :
         {Operators(products), Operators(sums), Operators(comparisons), Operators(ands), Operators(ors)})
        text = Calculate(std::move(text), operators);
    return text;
}

std::string ExpressionParser::Calculate(std::string text, Operators operators) const {
    return Rewrite(
        std::move(text), [&](std::string_view in, std::size_t from) { return FindOperation(in, from, operators); },
        [&](const Match& match) { return EvaluateOperation(match); });
}

std::string ExpressionParser::EvaluateOperation(const Match& match) const {
    std::string_view sign = match.parts[1];
    // Both sides are read before the operator is looked at, so && and || don't spare a right side
    // that throws.
    Value a = extractObject(match.parts[0]), b = extractObject(match.parts[2]);
    if (sign == "*") return TextOf(Real(a) * Real(b));
    if (sign == "/") return TextOf(Real(a) / Real(b));
    if (sign == "+") return TextOf(Real(a) + Real(b));
    if (sign == "-") return TextOf(Real(a) - Real(b));
    if (sign == "&&") return TextOf(convertToBoolean(a) && convertToBoolean(b));
    if (sign == "||") return TextOf(convertToBoolean(a) || convertToBoolean(b));
    int order = Compare(a, b);
    if (sign == "<") return TextOf(order < 0);
    if (sign == ">") return TextOf(order > 0);
    if (sign == "<=") return TextOf(order <= 0);
    if (sign == ">=") return TextOf(order >= 0);
    // Only == and != get here. For != the right half is false, so an order of 1 gives true.
    return TextOf((order == 0) == (sign == "=="));
}

std::string ExpressionParser::ForEach(const Match& match) const {
    std::string_view path = match.parts[0], sign = match.parts[1];
    Value collection = extractObject(path);
    // Setting names in _data itself would change the tree for all who share it. Each round
    // overwrites the names of the last one, so its body must be evaluated at once.
    data::Dictionary scope = Data::Clone(_data);
    std::string joined;
    auto evaluate = [&](const char* name, const Value& place, const Value& value) {
        scope.Set(name, place);
        scope.Set("value", value);
        if (!joined.empty()) joined.append(" ").append(sign).append(" ");
        joined += ExpressionParser(std::string(match.parts[2]), scope, _depth + 1).parse();
    };
    if (data::List list = collection.AsList()) {
        for (std::size_t i = 0; i < list.Count(); i++) evaluate("index", std::int32_t(i), list[i]);
    } else if (data::Dictionary map = collection.AsDictionary()) {
        for (auto entry : map) evaluate("key", entry.key, entry.value);
    } else {
        throw Error(data::Format("Object at path {0} is not iterable", path));
    }
    if (joined.empty()) throw Error(data::Format("Object at path {0} is empty", path));
    // With prices 2, 3 and 4, "$1for each (items, +, {value.price})$1" is joined to "2 + 3 + 4"
    // and gives "9".
    return ExpressionParser(joined, _data, _depth + 1).parse();
}

Value ExpressionParser::extractObject(std::string_view operand) const {
    // Must precede the path, which would split "1.5" into the keys "1" and "5".
    if (auto number = SignedNumberIn(operand)) return *number;
    if (operand.size() > 1 && operand.starts_with('"') && operand.ends_with('"')) {
        std::string text(operand);
        std::erase(text, '"');
        return text;
    }
    if (operand == "true" || operand == "True") return true;
    if (operand == "false" || operand == "False") return false;
    // Null is passed on as a text, as it is for an absent path below.
    if (operand == "null") return operand;

    Value value = _data;
    for (std::string_view key : engine::Split(operand, '.')) {
        data::Dictionary map = value.AsDictionary();
        data::List list = value.AsList();
        // Takes precedence over an entry named "length", and ignores whatever follows in the path.
        if ((map || list) && key == "length") {
            value = double(map ? map.Count() : list.Count());
            break;
        }
        const Value* found = nullptr;
        if (map) found = map.Find(key);
        if (list) found = &list[data::Convert(key, data::TypeOf<std::uint32_t>).As<std::uint32_t>()];
        // After an absent key the value is null, and so is the rest of the path. A list index past
        // the end throws instead. While value is replaced, map or list keeps alive what found
        // points into.
        value = found ? Value(*found) : Value();
    }
    if (value.IsNull()) return "null";
    return value.IsNumber() ? Value(Real(value)) : value;
}

bool ExpressionParser::convertToBoolean(const Value& value) {
    // Judging the text treats a result and a data value alike. Numbers hold above 0, so 0 and -2
    // don't; any other text holds, even an empty one.
    std::string text = TextOf(value);
    if (text == "false" || text == "False" || text == "null") return false;
    auto number = SignedNumberIn(text);
    return !number || *number > 0;
}

// Finds two operands with one of the operators between them.
ExpressionParser::Match ExpressionParser::FindOperation(std::string_view text, std::size_t from, Operators operators) {
    while (from < text.size()) {
        std::size_t begin = EndOf(text, from, [](char character) { return !IsOperandPart(character); });
        std::size_t end = EndOf(text, begin, IsOperandPart);
        for (std::string_view sign : operators) {
            std::size_t second = end + sign.size() + 2;
            // The bounds are checked before the characters. The space required behind the sign
            // keeps "<" from matching the start of "<=", and "a<b" isn't an operation at all.
            if (end == begin || second >= text.size() || text[end] != ' ' || text[second - 1] != ' ' ||
                text.substr(end + 1, sign.size()) != sign)
                continue;
            std::size_t last = EndOf(text, second, IsOperandPart);
            if (last > second)
                return {begin, last, {text.substr(begin, end - begin), sign, text.substr(second, last - second)}};
        }
        // The operand behind a sign is tried as a first operand next, which is how "2 * 3" is
        // found in "1 + 2 * 3".
        from = end;
    }
    return {None, None, {}};
}

// Finds brackets with something other than brackets in between.
ExpressionParser::Match ExpressionParser::FindEnclosed(std::string_view text, std::size_t from, char open, char close) {
    std::size_t begin = None;
    for (; from < text.size(); from++) {
        // A later opening replaces an earlier one, so the innermost pair is found. The outer pair
        // has to wait for the next pass.
        if (text[from] == open) begin = from;
        if (text[from] != close) continue;
        if (begin != None && from > begin + 1) return {begin, from + 1, {text.substr(begin + 1, from - begin - 1)}};
        begin = None;
    }
    return {None, None, {}};
}

// Finds $1for each (path, operator, {body})$1.
ExpressionParser::Match ExpressionParser::FindForEach(std::string_view text, std::size_t from) {
    for (std::size_t begin = text.find('$', from); begin != None; begin = text.find('$', begin + 1)) {
        std::size_t at = EndOf(text, begin + 1, IsDigit);
        // The closing mark repeats the number of the opening, "})$1" for "$1".
        std::string closing = "})" + std::string(text.substr(begin, at - begin));
        // Goes on behind a word, if it is the next one.
        auto skip = [&](std::string_view word) {
            bool isNext = text.substr(at).starts_with(word);
            if (isNext) at += word.size();
            return isNext;
        };
        if (at == begin + 1 || !skip("for each (")) continue;
        std::size_t path = at;
        at = EndOf(text, path, IsPathPart);
        std::size_t pathEnd = at;
        if (path == pathEnd || !skip(", ")) continue;
        constexpr std::string_view signs[] = {"*", "/", "+", "-", "||", "&&"};
        // The algorithm may copy skip, but the copy moves the same position, so a hit also steps
        // over the sign.
        auto sign = std::find_if(std::begin(signs), std::end(signs), skip);
        if (sign == std::end(signs) || !skip(", {")) continue;
        std::string_view line = text.substr(0, text.find('\n', at));
        // Taking the last closing mark of the line keeps inner loops within the body. Two loops
        // side by side on a line therefore need different numbers.
        std::size_t end = line.rfind(closing);
        if (end == None || end < at) continue;
        return {begin, end + closing.size(), {text.substr(path, pathEnd - path), *sign, text.substr(at, end - at)}};
    }
    return {None, None, {}};
}
}
