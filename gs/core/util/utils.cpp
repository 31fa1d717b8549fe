/*
 * Formats text, takes query strings apart and orders loosely typed values. SafeFormat falls back
 * on Join when formatting throws. CompareObjects first rejects a null or a number paired with
 * something else. It then compares two integers through WholeOf, other numbers through RealOf, and
 * the rest through CompareAlike.
 */
#include "gs/core/util/utils.h"
#include "gs/data/convert.h"
#include "gs/data/errors.h"
#include "gs/data/text.h"

namespace gs::util {

using data::Value;

namespace {
std::string TextOf(const Value& value) {
    std::string text;
    data::Render(text, value, {});
    return text;
}

template <class T> int Order(const T& left, const T& right) {
    if (left < right) return -1;
    return right < left ? 1 : 0;
}

// Any integer of 64 bits, signed or not, in a form that keeps their order: whether it is no less than 0, and its bits.
std::pair<bool, std::uint64_t> WholeOf(const Value& integer) {
    // The conversion fails for unsigned numbers above the signed range, which are then read as
    // unsigned. As false sorts before true, -1 comes before 5 although its bits are the larger
    // number. Among negative numbers the bits keep the order.
    auto whole = data::TryConvert<std::int64_t>(integer);
    return whole ? std::pair(*whole >= 0, std::uint64_t(*whole)) : std::pair(true, integer.Unsigned());
}

// The number as its digits show it. So a float and a double of 0.1 are equal.
double RealOf(const Value& number) {
    // Goes through text because a float of 0.1 widened directly is about 0.1000000015, which is
    // not the double 0.1.
    auto real = data::ParseNumber(TextOf(number));
    if (!real || !std::isfinite(*real)) throw OverflowError("Can't compare the number " + TextOf(number));
    return *real;
}

int CompareAlike(const Value& left, const Value& right) {
    // Testing the left value is enough: if only the right one is of such a kind, the types differ
    // and the next check throws.
    if (left.IsDictionary() || left.IsList() || left.Kind() == data::ValueKind::Object)
        throw InvalidCastError(data::Format("Values of type {0} have no order", left.GetType().FullName));
    if (&left.GetType() != &right.GetType())
        throw ArgumentError(data::Format("Can't compare values of type {0} and {1}", left.GetType().FullName,
                                         right.GetType().FullName));
    // Order against 0 reduces the result to -1, 0 or 1, as for the other kinds.
    if (left.IsText()) return Order(data::CompareKeys(left.Text(), right.Text()), 0);
    if (left.Kind() == data::ValueKind::Date)
        return Order(left.As<data::DateTime>().Ticks, right.As<data::DateTime>().Ticks);
    if (left.Kind() == data::ValueKind::Boolean) return Order(left.As<bool>(), right.As<bool>());
    if (left.Kind() == data::ValueKind::Character) return Order(left.Unsigned(), right.Unsigned());
    // Only enumerations are left.
    return Order(left.Signed(), right.Signed());
}
}

std::string Utils::SafeFormat(std::string_view format, std::span<const Value> arguments, data::RenderValue render) {
    if (arguments.empty()) return std::string(format);
    try {
        return data::FormatValues(format, arguments, render);
    } catch (const std::exception&) {
        // Join renders with data::Render and not with the given function, so a custom one that
        // threw isn't called again.
        return "!!![" + std::string(format) + "|" + Join(arguments, "|") + "]!!!";
    }
}

std::string Utils::Join(std::span<const Value> values, std::string_view separator) {
    std::string joined;
    for (const Value& value : values) {
        // The first value is known by its address and not by an empty result, so an empty first
        // text still gets a separator after it.
        if (&value != values.data()) joined += separator;
        joined += value.IsNull() ? "{!!!}" : TextOf(value);
    }
    return joined;
}

engine::OrderedMap<std::string> Utils::ParseQueryString(std::string_view link) {
    // Without a "?" find answers npos, which becomes 0 here, and the whole text stays.
    link.remove_prefix(link.find('?') + 1);
    engine::OrderedMap<std::string> values;
    // Runs once more after the last "&", so "a=1&" also gives an entry with an empty name, and so
    // does an empty text.
    for (bool more = true; more;) {
        std::size_t end = link.find('&');
        std::string_view piece = link.substr(0, end);
        more = end != link.npos;
        if (more) link.remove_prefix(end + 1);

        std::size_t equals = piece.find('=');
        std::string_view name = piece.substr(0, equals);
        std::string_view value = equals == piece.npos ? "" : piece.substr(equals + 1);
        if (values.Has(name)) throw DuplicateKeyError("The link names it twice: " + std::string(name));
        // A value that holds a further "=" is stored as empty: "a=b=c" gives "" for a.
        values[name] = value.find('=') == value.npos ? value : "";
    }
    return values;
}

int Utils::CompareObjects(const Value& left, const Value& right) {
    if (left.IsNull() && right.IsNull()) return 0;
    if (left.IsNull() || right.IsNull())
        throw Error(data::Format("Can't compare values {0} and {1}", left.IsNull() ? "null" : left,
                                 right.IsNull() ? "null" : right));
    if (left.IsNumber() != right.IsNumber())
        throw Error(data::Format("Can't compare values ({0}){1} and ({2}){3}", left.GetType().FullName, left,
                                 right.GetType().FullName, right));
    if (!left.IsNumber()) return CompareAlike(left, right);
    // Integers stay out of floating point, because a double can't tell 9007199254740993 from
    // 9007199254740992.
    if (left.IsInteger() && right.IsInteger()) return Order(WholeOf(left), WholeOf(right));
    // Reached if at least one side is not an integer. NaN and infinity throw in RealOf.
    return Order(RealOf(left), RealOf(right));
}
}
