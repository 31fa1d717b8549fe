/*
 * Converts a single value of a tree to a requested type. TryConvert passes on what needs no change
 * and otherwise picks a helper by the kind of the target. The ways to an integer meet in Store,
 * which checks the range on a sign and a 64-bit size, so that signed and unsigned kinds share one
 * path. Decimals are made from written digits instead of a double, which would round them. Convert
 * calls TryConvert and turns its failures into exceptions.
 */
#include "gs/data/convert.h"
#include "gs/data/date_text.h"
#include "gs/data/errors.h"
#include "gs/data/format.h"
#include "gs/data/text.h"
#include <charconv>
#include <cmath>
#include <limits>

namespace gs::data {
namespace {
std::string_view Trimmed(std::string_view text) {
    constexpr std::string_view blanks = " \t\n\v\f\r";
    std::size_t first = text.find_first_not_of(blanks);
    return first == text.npos ? std::string_view() : text.substr(first, text.find_last_not_of(blanks) - first + 1);
}

// Folds only ASCII letters, and only those of the first text. The second one has to be in lower
// case already.
bool IsWord(std::string_view text, std::string_view lowerWord) {
    return text.size() == lowerWord.size() &&
           std::equal(text.begin(), text.end(), lowerWord.begin(),
                      [](char a, char b) { return (a >= 'A' && a <= 'Z' ? a + 32 : a) == b; });
}

bool IsSigned(ValueKind kind) {
    return kind == ValueKind::Int8 || kind == ValueKind::Int16 || kind == ValueKind::Int32 || kind == ValueKind::Int64;
}
// This and the next function rely on the order of ValueKind: integers run from Int8 to UInt64, and
// the range up to Decimal takes in the other numbers.
bool IsInteger(ValueKind kind) { return kind >= ValueKind::Int8 && kind <= ValueKind::UInt64; }
bool IsNumber(ValueKind kind) { return kind >= ValueKind::Int8 && kind <= ValueKind::Decimal; }

// An integer of any kind. That takes 65 bits.
struct Whole {
    std::uint64_t size = 0;
    bool negative = false;
    static Whole Of(std::int64_t number) {
        // The subtraction is unsigned because the smallest 64-bit integer has no positive
        // counterpart. Its size comes out as 2^63.
        return {number < 0 ? 0 - std::uint64_t(number) : std::uint64_t(number), number < 0};
    }
};

template <class T> bool Fit(Whole whole, Value& result) {
    // For Int8 the limit is 127, or 128 with a minus. For an unsigned type it is 0 with a minus,
    // so -0 fits and -1 doesn't.
    std::uint64_t most = whole.negative ? 0 - std::uint64_t(std::int64_t(std::numeric_limits<T>::min()))
                                        : std::uint64_t(std::numeric_limits<T>::max());
    if (whole.size > most) return false;
    // For -5 the subtraction wraps to 2^64 - 5, whose low bits are those of -5 in the narrower
    // type.
    result = T(whole.negative ? 0 - whole.size : whole.size);
    return true;
}

Conversion Store(Whole whole, ValueKind to, Value& result) {
    bool fits = false;
    switch (to) {
    case ValueKind::Int8: fits = Fit<std::int8_t>(whole, result); break;
    case ValueKind::UInt8: fits = Fit<std::uint8_t>(whole, result); break;
    case ValueKind::Int16: fits = Fit<std::int16_t>(whole, result); break;
    case ValueKind::UInt16: fits = Fit<std::uint16_t>(whole, result); break;
    case ValueKind::Int32: fits = Fit<std::int32_t>(whole, result); break;
    case ValueKind::UInt32: fits = Fit<std::uint32_t>(whole, result); break;
    case ValueKind::Int64: fits = Fit<std::int64_t>(whole, result); break;
    // Callers pass integer kinds only, so this is UInt64.
    default: fits = Fit<std::uint64_t>(whole, result);
    }
    return fits ? Conversion::Done : Conversion::Overflow;
}

Whole WholeOf(const Value& integer) {
    return IsSigned(integer.Kind()) ? Whole::Of(integer.Signed()) : Whole{integer.Unsigned()};
}

double RealOf(const Value& number) {
    switch (number.Kind()) {
    case ValueKind::Single: return number.As<float>();
    case ValueKind::Double: return number.As<double>();
    case ValueKind::Decimal: {
        // Digits 125 with Scale 2 go by way of the text 1.25. The answer of ParseNumber is used
        // without a check, so it must be able to read what Render writes for a decimal.
        std::string text;
        Render(text, number, {});
        return *ParseNumber(text);
    }
    default: return IsSigned(number.Kind()) ? double(number.Signed()) : double(number.Unsigned());
    }
}

Conversion ToBoolean(const Value& value, Value& result) {
    if (value.IsNumber()) {
        // NaN differs from zero too and becomes true.
        result = RealOf(value) != 0;
        return Conversion::Done;
    }
    if (!value.IsText()) return Conversion::InvalidCast;
    std::string_view text = Trimmed(value.Text());
    // Only the two words are accepted, in upper or lower case. The text "1" is a BadFormat,
    // although the number 1 converts to true.
    if (!IsWord(text, "true") && !IsWord(text, "false")) return Conversion::BadFormat;
    result = IsWord(text, "true");
    return Conversion::Done;
}

Conversion TextToInteger(std::string_view text, ValueKind to, Value& result) {
    text = Trimmed(text);
    Whole whole;
    // The sign is taken off by hand, because from_chars reads no minus into an unsigned number.
    // For the same reason "+-5" fails: after the plus is gone, the minus is no digit.
    if (!text.empty() && (text[0] == '-' || text[0] == '+')) {
        whole.negative = text[0] == '-';
        text.remove_prefix(1);
    }
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), whole.size);
    // With too many digits from_chars still moves to the end of them. So a long number with a
    // letter behind it is a BadFormat, and only one of pure digits is an Overflow.
    if (error == std::errc::invalid_argument || end != text.data() + text.size()) return Conversion::BadFormat;
    return error == std::errc() ? Store(whole, to, result) : Conversion::Overflow;
}

Conversion ToInteger(const Value& value, ValueKind to, Value& result) {
    switch (value.Kind()) {
    case ValueKind::Boolean: return Store({value.As<bool>()}, to, result);
    case ValueKind::Character: return Store({value.Unsigned()}, to, result);
    case ValueKind::Text: return TextToInteger(value.Text(), to, result);
    case ValueKind::Decimal: {
        auto [digits, scale] = value.As<Decimal>();
        std::uint64_t power = 1;
        for (int i = 0; i < scale; ++i) {
            // The number is less than a half, which rounds to zero.
            if (power > std::numeric_limits<std::uint64_t>::max() / 10) return Store({}, to, result);
            power *= 10;
        }
        Whole whole = Whole::Of(digits);
        std::uint64_t rest = whole.size % power;
        whole.size /= power;
        // Rounds halves to the even neighbour: 2.5 has the rest 5 of 10 and stays 2, while 3.5
        // becomes 4. Comparing with power - rest avoids doubling the rest, which could overflow.
        if (rest > power - rest || (rest == power - rest && whole.size % 2)) ++whole.size;
        return Store(whole, to, result);
    }
    case ValueKind::Single:
    case ValueKind::Double: {
        // Halves are rounded to the even neighbour.
        double rounded = std::nearbyint(RealOf(value));
        // The limit is 2^64. The comparison is negated so that NaN, for which it is false, ends
        // here as well and never reaches the cast, which would be undefined.
        if (!(std::abs(rounded) < 18446744073709551616.0)) return Conversion::Overflow;
        return Store({std::uint64_t(std::abs(rounded)), rounded < 0}, to, result);
    }
    default: return IsInteger(value.Kind()) ? Store(WholeOf(value), to, result) : Conversion::InvalidCast;
    }
}

Conversion ToReal(const Value& value, ValueKind to, Value& result) {
    double number = 0;
    if (value.Kind() == ValueKind::Boolean) {
        number = value.As<bool>();
    } else if (value.IsNumber()) {
        // An integer is converted directly. On the way over a double it would be rounded twice.
        if (to == ValueKind::Single && value.IsInteger()) {
            result = IsSigned(value.Kind()) ? float(value.Signed()) : float(value.Unsigned());
            return Conversion::Done;
        }
        number = RealOf(value);
    } else if (value.IsText()) {
        std::string_view text = Trimmed(value.Text());
        // A single plus is dropped. In "+-5" it stays, or the text would be read as -5.
        if (text.size() > 1 && text[0] == '+' && text[1] != '-') text.remove_prefix(1);
        auto parsed = ParseNumber(text);
        if (!parsed) return Conversion::BadFormat;
        number = *parsed;
    } else {
        return Conversion::InvalidCast;
    }
    // The kind of the result must be the one asked for, so a Single is made from a float and not
    // from the double.
    result = to == ValueKind::Single ? Value(float(number)) : Value(number);
    return Conversion::Done;
}

Conversion ToDecimal(const Value& value, Value& result) {
    std::string text;
    if (value.Kind() == ValueKind::Boolean)
        text = value.As<bool>() ? "1" : "0";
    else if (value.IsNumber())
        Render(text, value, {});
    else if (value.IsText())
        text = Trimmed(value.Text());
    else
        return Conversion::InvalidCast;
    // Takes the number apart as text: "12.50" gives the scale 2 and the digits 1250, and without
    // the last zero it is 125 with the scale 1. Zeros before the point stay, because the loop ends
    // at scale 0.
    std::size_t point = text.find('.');
    std::size_t scale = point == text.npos ? 0 : text.size() - point - 1;
    if (point != text.npos) text.erase(point, 1);
    while (scale && text.ends_with('0')) {
        text.pop_back();
        --scale;
    }
    // The scale is stored in a single byte.
    if (scale > std::numeric_limits<std::uint8_t>::max()) return Conversion::Overflow;
    Value digits;
    // If the digits of a number can't be read, it is the decimal that has no room for them, so the
    // answer is Overflow. A text keeps the reason that TextToInteger gives.
    if (auto done = TextToInteger(text, ValueKind::Int64, digits); done != Conversion::Done)
        return value.IsNumber() ? Conversion::Overflow : done;
    result = Decimal{digits.Signed(), std::uint8_t(scale)};
    return Conversion::Done;
}

// A character is one 16-bit unit.
Conversion ToCharacter(const Value& value, Value& result) {
    if (value.IsInteger()) {
        // Converts into a value of its own, because a character must come out and not a UInt16.
        // Below zero or above 65535 it is an Overflow.
        Value unit;
        Conversion done = ToInteger(value, ValueKind::UInt16, unit);
        if (done == Conversion::Done) result = char32_t(unit.Unsigned());
        return done;
    }
    if (!value.IsText()) return Conversion::InvalidCast;
    auto character = OnlyCharacter(value.Text());
    if (!character) return Conversion::BadFormat;
    result = *character;
    return Conversion::Done;
}

Conversion ToDate(const Value& value, Value& result) {
    if (!value.IsText()) return Conversion::InvalidCast;
    auto date = ParseDate(Trimmed(value.Text()));
    if (!date) return Conversion::BadFormat;
    result = *date;
    return Conversion::Done;
}

Conversion ToText(const Value& value, Value& result) {
    // Relies on the order of ValueKind: a kind that is put between Boolean and Date counts as one
    // that can be written as text.
    bool hasText = value.Kind() >= ValueKind::Boolean && value.Kind() <= ValueKind::Date;
    if (!hasText) return Conversion::InvalidCast;
    std::string text;
    Render(text, value, {});
    result = text;
    return Conversion::Done;
}
}

Conversion TryConvert(const Value& value, const Type& to, Value& result) {
    // Nulls leave here, so the helpers below needn't expect them. Types are compared by address.
    if (value.IsNull() || &to == &TypeOf<Value> || &value.GetType() == &to) {
        result = value;
        return Conversion::Done;
    }
    if (to.Kind == ValueKind::Boolean) return ToBoolean(value, result);
    // The order matters. IsNumber is also true for integers and decimals, so these must be picked
    // out before it or they would end up in ToReal.
    if (IsInteger(to.Kind)) return ToInteger(value, to.Kind, result);
    if (to.Kind == ValueKind::Decimal) return ToDecimal(value, result);
    if (IsNumber(to.Kind)) return ToReal(value, to.Kind, result);
    if (to.Kind == ValueKind::Character) return ToCharacter(value, result);
    if (to.Kind == ValueKind::Date) return ToDate(value, result);
    if (to.Kind == ValueKind::Text) return ToText(value, result);
    return Conversion::InvalidCast;
}

Value Convert(const Value& value, const Type& to) {
    Value result;
    // A function, so that the message is put together only after a failure.
    auto explain = [&] { return Format("Can't convert {0} to {1}", value.GetType().Name(), to.Name()); };
    switch (TryConvert(value, to, result)) {
    case Conversion::Done: return result;
    case Conversion::InvalidCast: throw InvalidCastError(explain());
    case Conversion::BadFormat: throw FormatError(explain());
    case Conversion::Overflow: throw OverflowError(explain());
    }
    return result;
}
}
