#include "gs/data/format.h"
#include "gs/data/convert.h"
#include "gs/data/date_text.h"
#include "gs/data/errors.h"
#include "gs/data/text.h"
#include <charconv>

namespace gs::data {
namespace {
void AppendDecimal(std::string& out, Decimal decimal) {
    std::string digits;
    AppendNumber(digits, decimal.Digits);
    if (decimal.Scale) {
        std::size_t sign = decimal.Digits < 0;
        if (digits.size() < sign + decimal.Scale + 1)
            digits.insert(sign, sign + decimal.Scale + 1 - digits.size(), '0');
        digits.insert(digits.size() - decimal.Scale, 1, '.');
    }
    out += digits;
}

void AppendPlain(std::string& out, const Value& value) {
    switch (value.Kind()) {
    case ValueKind::Null: return;
    case ValueKind::Boolean: out += value.As<bool>() ? "True" : "False"; return;
    case ValueKind::Int8:
    case ValueKind::Int16:
    case ValueKind::Int32:
    case ValueKind::Int64: return AppendNumber(out, value.Signed());
    case ValueKind::UInt8:
    case ValueKind::UInt16:
    case ValueKind::UInt32:
    case ValueKind::UInt64: return AppendNumber(out, value.Unsigned());
    case ValueKind::Single: return AppendNumber(out, value.As<float>());
    case ValueKind::Double: return AppendNumber(out, value.As<double>());
    case ValueKind::Decimal: return AppendDecimal(out, value.As<Decimal>());
    case ValueKind::Character: return AppendCharacter(out, char32_t(value.Unsigned()));
    case ValueKind::Enumeration: {
        auto nameOf = value.GetType().MemberName;
        std::string_view name = nameOf ? nameOf(std::int32_t(value.Signed())) : std::string_view();
        if (name.empty())
            AppendNumber(out, value.Signed());
        else
            out += name;
        return;
    }
    case ValueKind::Date: return AppendDate(out, value.As<DateTime>());
    case ValueKind::Text: out += value.Text(); return;
    default: break;
    }
    if (auto* error = value.Held<std::exception_ptr>())
        out.append(TypeName(*error)).append(": ").append(MessageOf(*error));
    else
        out += value.GetType().FullName;
}

// Writes a whole number with at most sixteen digits. A negative one is written as its bits, in the width of its type.
void AppendHex(std::string& out, const Value& value, std::size_t digits, bool upper) {
    static constexpr std::uint64_t masks[] = {0xFF, 0xFFFF, 0xFFFFFFFF, ~0ull};
    int width = (int(value.Kind()) - int(ValueKind::Int8)) / 2;
    std::uint64_t bits = 0;
    if (auto number = TryConvert<std::int64_t>(value))
        bits = std::uint64_t(*number);
    else
        bits = TryConvert<std::uint64_t>(value).value_or(0);
    bits &= masks[width];
    char text[16];
    std::string_view written(text, std::to_chars(text, text + sizeof text, bits, 16).ptr - text);
    if (written.size() < digits) out.append(digits - written.size(), '0');
    for (char digit : written) out += upper && digit >= 'a' ? char(digit - 32) : digit;
}

// Turns 1234567.5 into 1,234,567.5.
void Group(std::string& number) {
    std::size_t first = number.starts_with('-') ? 1 : 0;
    std::size_t point = std::min(number.find('.'), number.size());
    for (std::size_t at = point; at > first + 3;) {
        at -= 3;
        number.insert(at, 1, ',');
    }
}

// Writes a number in a pattern such as 0.00, 00 or #,##0. Zeros are digits that always show.
void AppendPattern(std::string& out, double number, std::string_view pattern) {
    if (pattern.find_first_not_of("0#,.") != pattern.npos)
        throw FormatError("Unknown form of a number: " + std::string(pattern));
    std::size_t point = std::min(pattern.find('.'), pattern.size());
    std::string_view whole = pattern.substr(0, point);
    std::string_view part = pattern.substr(std::min(point + 1, pattern.size()));
    std::string text;
    AppendFixed(text, number, int(part.size()));
    // Decimals behind the last zero of the pattern show only if they are not zero.
    std::size_t needed = part.rfind('0') == part.npos ? 0 : part.rfind('0') + 1;
    for (std::size_t decimals = part.size(); decimals > needed && text.back() == '0'; --decimals) text.pop_back();
    if (text.back() == '.') text.pop_back();
    std::size_t sign = text.starts_with('-') ? 1 : 0;
    std::size_t digits = std::min(text.find('.'), text.size()) - sign;
    std::size_t least = std::size_t(std::count(whole.begin(), whole.end(), '0'));
    if (digits < least) text.insert(sign, least - digits, '0');
    if (!least && digits == 1 && text[sign] == '0') text.erase(sign, 1);
    if (whole.find(',') != whole.npos) Group(text);
    out += text;
}

void AppendNumeric(std::string& out, const Value& value, std::string_view form) {
    int digits = -1;
    const char* end = form.data() + form.size();
    char kind = char(form[0] & ~32);
    bool standard = (form[0] | 32) >= 'a' && (form[0] | 32) <= 'z';
    if (standard && form.size() > 1 &&
        (std::from_chars(form.data() + 1, end, digits).ptr != end || digits < 0 || digits > 99))
        standard = false;
    std::string text;
    if (!standard) {
        AppendPattern(text, *TryConvert<double>(value), form);
    } else if (kind == 'D' && value.IsInteger()) {
        AppendPlain(text, value);
        std::size_t sign = text[0] == '-' ? 1 : 0;
        std::size_t length = std::size_t(std::max(digits, 0)) + sign;
        if (text.size() < length) text.insert(sign, length - text.size(), '0');
    } else if (kind == 'X' && value.IsInteger()) {
        AppendHex(text, value, std::size_t(std::max(digits, 0)), form[0] == 'X');
    } else if (kind == 'F' || kind == 'N') {
        AppendFixed(text, *TryConvert<double>(value), digits < 0 ? 2 : digits);
        if (kind == 'N') Group(text);
    } else if (kind == 'G' || kind == 'R') {
        AppendPlain(text, value);
    } else {
        throw FormatError("Unknown form of a number: " + std::string(form));
    }
    out += text;
}

std::size_t Characters(std::string_view utf8) {
    return std::size_t(std::count_if(utf8.begin(), utf8.end(), [](char byte) { return (byte & 0xC0) != 0x80; }));
}
}

void Render(std::string& out, const Value& value, std::string_view form) {
    if (form.empty() || !value.IsNumber())
        AppendPlain(out, value);
    else
        AppendNumeric(out, value, form);
}

std::string FormatValues(std::string_view format, std::span<const Value> arguments, RenderValue render) {
    auto fail = [&](const char* why) {
        throw FormatError(std::string(why) + " in the format: " + std::string(format));
    };
    std::string out;
    std::size_t at = 0;
    // Reads the number of a place or of its width.
    auto number = [&](int most) {
        int read = 0;
        auto [end, error] = std::from_chars(format.data() + at, format.data() + format.size(), read);
        if (error != std::errc() || read < 0 || read > most) fail("Bad number");
        at = std::size_t(end - format.data());
        return std::size_t(read);
    };
    auto skipBlanks = [&] { at = std::min(format.find_first_not_of(' ', at), format.size()); };

    while (at < format.size()) {
        std::size_t brace = std::min(format.find_first_of("{}", at), format.size());
        out.append(format, at, brace - at);
        at = brace;
        if (at == format.size()) break;
        // A doubled brace stands for one brace.
        if (at + 1 < format.size() && format[at + 1] == format[at]) {
            out += format[at];
            at += 2;
            continue;
        }
        if (format[at] == '}') fail("Stray brace");
        ++at;

        std::size_t index = number(1'000'000);
        std::size_t width = 0;
        bool toTheLeft = false;
        skipBlanks();
        if (at < format.size() && format[at] == ',') {
            ++at;
            skipBlanks();
            toTheLeft = at < format.size() && format[at] == '-';
            if (toTheLeft) ++at;
            width = number(10'000);
            skipBlanks();
        }
        std::size_t end = std::min(format.find('}', at), format.size());
        if (end == format.size()) fail("Open brace");
        std::string_view form;
        if (format[at] == ':')
            form = format.substr(at + 1, end - at - 1);
        else if (at != end)
            fail("Bad place");
        at = end + 1;
        if (index >= arguments.size()) fail("Place without an argument");

        std::size_t start = out.size();
        render(out, arguments[index], form);
        std::size_t written = width ? Characters(std::string_view(out).substr(start)) : 0;
        if (written < width) out.insert(toTheLeft ? out.size() : start, width - written, ' ');
    }
    return out;
}
}
