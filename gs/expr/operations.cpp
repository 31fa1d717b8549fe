/*
 * Carries out the engine's arithmetic, its lookups and its tests for truth and equality. Operands
 * come from the stack, the right one first because it was pushed last, and each operation pushes a
 * result, calls PushMissing or throws. CalculationOf supplies a whole and a floating form of an
 * operator, and Calculate chooses by the kinds of the operands. Add joins texts itself and leaves
 * numbers to Calculate.
 */
#include "engine/base/text.h"
#include "gs/data/data.h"
#include "gs/expr/engine.h"

namespace gs::expr {
namespace {

using data::Value;
using data::ValueKind;

bool IsInteger(const Value& value) { return value.Kind() == ValueKind::Int32 || value.Kind() == ValueKind::Int64; }
bool IsFloating(const Value& value) { return value.Kind() == ValueKind::Single || value.Kind() == ValueKind::Double; }

// Numbers, truth values and texts that hold a number. Anything else is an error.
double Real(const Value& value) { return data::Convert(value, data::TypeOf<double>).As<double>(); }

std::string Text(const Value& value) {
    std::string text;
    data::Render(text, value, {});
    return text;
}

struct Calculation {
    std::string_view sign;

    // None if whole numbers are calculated as floating ones, too.
    Value (*whole)(std::int64_t a, std::int64_t b);

    Value (*real)(double a, double b);
};

// Whole numbers wrap around.
std::int64_t Wrapped(std::uint64_t number) { return std::int64_t(number); }

// Dividing by 0 is undefined in C++, so a comes back unchanged: 7 % 0 is 7. The smallest whole
// number % -1 would overflow, and since every number leaves 0 there, nothing is divided.
Value Remainder(std::int64_t a, std::int64_t b) {
    if (b == 0) return a;
    return b == -1 ? 0 : a % b;
}

// The entries are static, so the reference stays valid after the return. ADD has no case and gets
// the default. The whole comparisons are needed for large numbers: 9007199254740993 >
// 9007199254740992 is true, but as doubles both would be the same.
const Calculation& CalculationOf(Op op) {
    using Whole = std::int64_t;
    using Bits = std::uint64_t;
    static constexpr Calculation sum{"+", [](Whole a, Whole b) -> Value { return Wrapped(Bits(a) + Bits(b)); },
                                     [](double a, double b) -> Value { return a + b; }};
    static constexpr Calculation difference{"-", [](Whole a, Whole b) -> Value { return Wrapped(Bits(a) - Bits(b)); },
                                            [](double a, double b) -> Value { return a - b; }};
    static constexpr Calculation product{"*", [](Whole a, Whole b) -> Value { return Wrapped(Bits(a) * Bits(b)); },
                                         [](double a, double b) -> Value { return a * b; }};
    // Without a whole form 7 / 2 is 3.5, and dividing by 0 gives an infinity or NaN instead of
    // failing.
    static constexpr Calculation quotient{"/", nullptr, [](double a, double b) -> Value { return a / b; }};
    static constexpr Calculation remainder{"%", Remainder, [](double a, double b) -> Value { return std::fmod(a, b); }};
    // Whole operands give a floating result, too: 2 ** 3 is 8.0, and large powers can be rounded.
    static constexpr Calculation power{"**", [](Whole a, Whole b) -> Value { return std::pow(double(a), double(b)); },
                                       [](double a, double b) -> Value { return std::pow(a, b); }};
    static constexpr Calculation greater{">", [](Whole a, Whole b) -> Value { return a > b; },
                                         [](double a, double b) -> Value { return a > b; }};
    static constexpr Calculation greaterOrEqual{">=", [](Whole a, Whole b) -> Value { return a >= b; },
                                                [](double a, double b) -> Value { return a >= b; }};
    static constexpr Calculation less{"<", [](Whole a, Whole b) -> Value { return a < b; },
                                      [](double a, double b) -> Value { return a < b; }};
    static constexpr Calculation lessOrEqual{"<=", [](Whole a, Whole b) -> Value { return a <= b; },
                                             [](double a, double b) -> Value { return a <= b; }};
    switch (op) {
    case Op::SUB: return difference;
    case Op::MUL: return product;
    case Op::DIV: return quotient;
    case Op::MOD: return remainder;
    case Op::POW: return power;
    case Op::GT: return greater;
    case Op::GTEQ: return greaterOrEqual;
    case Op::LT: return less;
    case Op::LTEQ: return lessOrEqual;
    default: return sum;
    }
}
}

bool IsNumber(const Value& value) { return IsInteger(value) || IsFloating(value); }

void Engine::Calculate(Op op) {
    const Calculation& calculation = CalculationOf(op);
    // The order of the two pops matters: swapped, 5 - 3 would become 3 - 5.
    Value b = Pop(), a = Pop();
    SpendOnReading(a);
    SpendOnReading(b);
    // Null counts as 0, so null - 3 is -3.
    if (b.IsNull()) b = std::int64_t(0);
    if (a.IsNull()) a = std::int64_t(0);
    // Division comes before the check for numbers, so Real may also convert a text: "6" / 2 is 3,
    // while "6" * 2 throws below.
    if (!calculation.whole) return Push(calculation.real(Real(a), Real(b)));
    if (!IsNumber(a) || !IsNumber(b)) throw ExpressionError("Cannot do {0} {1} {2}", a, calculation.sign, b);
    // Two whole numbers stay exact. If one is floating, both become double below.
    if (IsInteger(a) && IsInteger(b)) return Push(calculation.whole(a.Signed(), b.Signed()));
    Push(calculation.real(Real(a), Real(b)));
}

// Whatever begins with something other than a number is joined as text.
void Engine::Add() {
    // Looks at the left operand without popping it. "a" + 1 is joined to a1, but 1 + "a" goes to
    // Calculate and throws. Null is no number, so on the left it is joined as text, while 5 + null
    // is 5.
    if (_stack.size() < 2 || IsNumber(_stack[_stack.size() - 2])) return Calculate(Op::ADD);
    std::string end = Text(Pop());
    std::string text = Text(Pop()) + end;
    Spend(text.size());
    Push(text);
}

void Engine::Negate() {
    Value a = Pop();
    // Subtracting without a sign avoids an overflow: the smallest whole number has no positive
    // counterpart and stays as it is.
    if (IsInteger(a)) return Push(Wrapped(0 - std::uint64_t(a.Signed())));
    if (IsFloating(a)) return Push(-Real(a));
    PushMissing("Cannot negate {0}", a);
}

void Engine::Variable(const std::string& name, bool globalOnly) {
    // A local entry hides the global one of the same name. Missing global data matters only after
    // the local lookup has found nothing.
    if (!globalOnly && _local)
        if (const Value* found = _local.Find(name)) return Push(*found);
    if (!_global) return PushMissing("No global variable data defined");
    if (const Value* found = _global.Find(name)) return Push(*found);
    PushMissing("Variable {0} not found", name);
}

void Engine::Property(const std::string& name) {
    Value object = Pop();
    if (object.IsNull()) return PushMissing("Reference to {0} on null object", name);
    if (!object.IsDictionary()) return PushMissing("Reference to {0} on non-object ({1})", name, object);
    if (const Value* found = object.AsDictionary().Find(name)) return Push(*found);
    PushMissing("Property {0} not found", name);
}

void Engine::Element() {
    // The subscript was pushed after its container, so it is popped first.
    Value subscript = Pop(), container = Pop();
    SpendOnReading(subscript);
    if (data::List list = container.AsList()) {
        if (!IsInteger(subscript)) return PushMissing("Array index {0} not an integer", subscript);
        std::int64_t index = subscript.Signed();
        // An index must fit into 32 bits: 2147483648 turns into -2147483648 in the cast, differs
        // and throws. -1 fits, but counts as out of range below, since nothing is counted from the
        // end.
        if (index != std::int32_t(index)) throw ExpressionError("Array index {0} has too many digits", index);
        if (index >= 0 && std::size_t(index) < list.Count()) return Push(list[std::size_t(index)]);
        return PushMissing("Array index {0} out of range", index);
    }
    if (data::Dictionary map = container.AsDictionary()) {
        // Numbers are not turned into keys: a map needs the text "1", not 1.
        if (!subscript.IsText()) return PushMissing("Property name {0} not a string", subscript);
        if (const Value* found = map.Find(subscript.Text())) return Push(*found);
        return PushMissing("Property {0} not found", subscript);
    }
    PushMissing("Index {0} of a non-array {1}", subscript, container);
}

bool IsTrue(const Value& value) {
    if (value.IsText()) {
        std::string_view text = value.Text();
        // Only these words are false, in upper or lower case. The text "0" is true, unlike the
        // number 0.
        return !text.empty() && !engine::EqualsIgnoringCase(text, "no") && !engine::EqualsIgnoringCase(text, "false");
    }
    if (value.Is<bool>()) return value.As<bool>();
    if (value.IsInteger() || IsFloating(value)) return Real(value) != 0;
    // Lists and maps are true even without items. Null and objects of other kinds are false.
    return value.IsList() || value.IsDictionary();
}

bool AreEqual(const Value& a, const Value& b) {
    if (IsNumber(a)) {
        // Fits Calculate, which takes null as 0.
        if (b.IsNull()) return Real(a) == 0;
        if (!IsNumber(b)) return false;
        // Whole numbers are compared exactly. With a floating one both sides become double, so 1
        // equals 1.0.
        return IsInteger(a) && IsInteger(b) ? a.Signed() == b.Signed() : Real(a) == Real(b);
    }
    if (a.Kind() != b.Kind()) return false;
    // Lists, maps and objects equal only themselves: two lists with the same items are different.
    bool isReference = a.IsNull() || a.IsList() || a.IsDictionary() || a.Kind() == ValueKind::Object;
    return isReference ? a.IsSame(b) : data::Data::ValuesEqual(a, b);
}
}
