/*
 * Narrows and sorts a list of clans by conditions that come as text. Search hands each filter to
 * ReadFilter, which takes it apart with a Reader and returns a Test, a function that is then asked
 * about the clans one by one. Sort reads an order in the same way and compares what At finds under
 * its path. Reading is strict: wrong or leftover signs end in a Refusal. A Test holds copies of
 * what it needs, because it outlives the Reader it was made with.
 */
#include "backend/clan_search.h"
#include "backend/operation.h"
#include "gs/data/data.h"
#include "gs/data/text.h"
#include <algorithm>
#include <functional>

namespace backend {

using gs::data::Data;

namespace {

using Test = std::function<bool(const FoundClan&)>;

// Reads a filter or an order, word by word.
class Reader {
public:
    // Between calls _rest is empty or starts with something other than a blank, so nobody has to
    // skip blanks before reading. It is only a view, so the text must outlive the Reader.
    explicit Reader(std::string_view text) : _rest(text) { SkipBlanks(); }

    // Whether these signs come next. Then they are passed.
    bool Take(std::string_view signs) {
        if (!_rest.starts_with(signs)) return false;
        _rest.remove_prefix(signs.size());
        SkipBlanks();
        return true;
    }
    void Need(std::string_view signs) {
        if (!Take(signs)) Refuse();
    }
    void End() const {
        if (!_rest.empty()) Refuse();
    }

    std::string Path() {
        std::size_t length = 0;
        while (length < _rest.size() && IsInPath(_rest[length])) length++;
        std::string path(TakeFirst(length));
        // At cuts off the first two letters, so something has to follow "d.".
        if (path != "id" && (!path.starts_with("d.") || path.size() < 3)) Refuse();
        return path;
    }

    double Number() {
        // Stops before a bracket too, so that "d.region = 3)" leaves the ")" to ReadFilter.
        std::size_t length = std::min(_rest.find_first_of(" )"), _rest.size());
        auto number = gs::data::ParseNumber(TakeFirst(length));
        if (!number) Refuse();
        return *number;
    }

    std::string Text() {
        std::string text;
        if (!_rest.starts_with('\'')) Refuse();
        for (std::size_t i = 1; i < _rest.size(); i++) {
            bool isQuote = _rest[i] == '\'';
            // 'it''s' is read as it's: the first quote of the pair is added, and the second one is
            // skipped below.
            bool isDoubled = isQuote && i + 1 < _rest.size() && _rest[i + 1] == '\'';
            if (isQuote && !isDoubled) {
                TakeFirst(i + 1);
                return text;
            }
            text += _rest[i];
            i += isDoubled;
        }
        // The closing quote is missing.
        Refuse();
    }

private:
    [[noreturn]] static void Refuse() { throw Refusal{0, "ClanError", "Nobody understands this search"}; }
    static bool IsInPath(char letter) {
        return (letter >= 'a' && letter <= 'z') || (letter >= 'A' && letter <= 'Z') ||
               (letter >= '0' && letter <= '9') || letter == '_' || letter == '.';
    }
    std::string_view TakeFirst(std::size_t length) {
        auto taken = _rest.substr(0, length);
        _rest.remove_prefix(length);
        SkipBlanks();
        return taken;
    }
    // If nothing but blanks is left, the search gives npos, and min turns that into the whole
    // rest.
    void SkipBlanks() { _rest.remove_prefix(std::min(_rest.find_first_not_of(' '), _rest.size())); }

    std::string_view _rest;
};

Value At(const FoundClan& clan, const std::string& path) {
    // Clients know a clan by this longer id, so comparisons and orders see it with "clan:" in
    // front.
    if (path == "id") return "clan:" + clan.id;
    return Data::Opt<Value>(clan.document, path.substr(2));
}

// A text that can hold any characters in some places.
class Pattern {
public:
    explicit Pattern(std::string_view written) {
        for (std::size_t i = 0; i < written.size(); i++) {
            bool isEscaped = written[i] == '\\' && i + 1 < written.size();
            i += isEscaped;
            bool isAny = !isEscaped && written[i] == '%', isOne = !isEscaped && written[i] == '_';
            _signs.push_back({isAny ? Any : isOne ? One : Letter, written[i]});
        }
    }

    // Whenever the text doesn't fit, what the last % stands for takes one more byte.
    bool Fits(std::string_view text) const {
        // lastAny is the place of the last % passed, or the size while there was none. For "%ab"
        // and "aab", the b fails at the second a, so the search goes back to the sign after the %
        // and starts from byte 1, where "ab" fits. Earlier % needn't be tried again, which keeps
        // the effort within the product of both lengths.
        std::size_t sign = 0, at = 0, lastAny = _signs.size(), lastAt = 0;
        while (at < text.size()) {
            std::size_t length = sign < _signs.size() ? LengthOf(_signs[sign], text.substr(at)) : 0;
            // Has to be asked before length, because LengthOf gives a % the length of a whole
            // character as well.
            if (sign < _signs.size() && _signs[sign].kind == Any) {
                lastAny = sign++;
                lastAt = at;
            } else if (length) {
                at += length;
                sign++;
            } else if (lastAny < _signs.size()) {
                sign = lastAny + 1;
                at = ++lastAt;
            } else {
                return false;
            }
        }
        while (sign < _signs.size() && _signs[sign].kind == Any) sign++;
        // Once the text is used up, only % may be left over, since it can stand for nothing: "a%"
        // fits "a", but "a_" doesn't.
        return sign == _signs.size();
    }

private:
    enum Kind { Letter, One, Any };
    struct Sign {
        Kind kind;
        char letter;
    };

    // How many bytes of the text the sign takes. 0 if it doesn't fit.
    static std::size_t LengthOf(const Sign& sign, std::string_view text) {
        // Letters are compared byte by byte. The text must not be empty, which the loop in Fits
        // ensures.
        if (sign.kind == Letter) return sign.letter == text[0];
        // In UTF-8 these bytes continue a character. A _ takes an "é" with both its bytes and
        // can't begin in the middle of one.
        auto isInside = [](char byte) { return (byte & 0xC0) == 0x80; };
        if (isInside(text[0])) return 0;
        std::size_t length = 1;
        while (length < text.size() && isInside(text[length])) length++;
        return length;
    }

    std::vector<Sign> _signs;
};

Test ReadTest(Reader& reader) {
    bool isLowered = reader.Take("lower(");
    auto path = reader.Path();
    if (isLowered) reader.Need(")");
    // After "lower(" only "like" is accepted, so a "=" there is refused below.
    if (!isLowered && reader.Take("=")) {
        if (path == "id") return [text = reader.Text()](auto& clan) { return "clan:" + clan.id == text; };
        return [path, number = reader.Number()](auto& clan) {
            // A field that gives no number equals none, so such a clan doesn't pass.
            return gs::data::TryConvert<double>(At(clan, path)) == number;
        };
    }
    reader.Need("like ");
    Pattern pattern(reader.Text());
    reader.Need("escape ");
    reader.Need("'\\'");
    // Only the clan's text is lowered, so after "lower(" the pattern has to come in lower case. A
    // value that is no text never fits.
    return [=](auto& clan) {
        Value value = At(clan, path);
        return value.IsText() &&
               pattern.Fits(isLowered ? gs::data::LowerCase(value.Text()) : std::string(value.Text()));
    };
}

// Brackets join tests with "or". To ask for two things at once, a client sends two filters.
Test ReadFilter(const Value& written) {
    Reader reader(written.Text());
    if (!reader.Take("(")) {
        auto test = ReadTest(reader);
        reader.End();
        return test;
    }
    std::vector<Test> tests = {ReadTest(reader)};
    while (reader.Take("or ")) tests.push_back(ReadTest(reader));
    reader.Need(")");
    reader.End();
    return [tests](auto& clan) { return std::ranges::any_of(tests, [&](auto& test) { return test(clan); }); };
}

// Counts entries of a dictionary or list, but bytes of a text. Anything else has length 0.
double LengthOf(const Value& value) {
    if (auto dictionary = value.AsDictionary()) return double(dictionary.Count());
    if (auto list = value.AsList()) return double(list.Count());
    return value.IsText() ? double(value.Text().size()) : 0;
}

// Below zero if the first value comes before the second one. Numbers come before texts.
int Compare(const Value& a, const Value& b) {
    if (a.IsText() && b.IsText()) return gs::data::CompareKeys(a.Text(), b.Text());
    if (a.IsText() || b.IsText()) return a.IsText() ? 1 : -1;
    // What can't be read as a number counts as 0, so that any two values can be compared.
    double first = gs::data::TryConvert<double>(a).value_or(0), second = gs::data::TryConvert<double>(b).value_or(0);
    return first < second ? -1 : first > second;
}

void Sort(std::vector<FoundClan>& clans, const Value& written) {
    Reader reader(written.Text());
    bool isCounted = reader.Take("poly_length(");
    auto path = reader.Path();
    if (isCounted) reader.Need(")");
    bool isFalling = reader.Take("desc");
    reader.End();
    auto keyOf = [&](const FoundClan& clan) { return isCounted ? Value(LengthOf(At(clan, path))) : At(clan, path); };
    std::ranges::stable_sort(clans, [&](const FoundClan& a, const FoundClan& b) {
        int order = Compare(keyOf(a), keyOf(b));
        // Turns the comparison round instead of the finished list, so that equal clans keep their
        // places here too.
        return isFalling ? order > 0 : order < 0;
    });
}
}

void Search(std::vector<FoundClan>& clans, const gs::data::List& filters, const gs::data::List& orderings) {
    // A filter is read before it meets a clan, so a wrong one is refused even when no clan is
    // left. Earlier filters have already shortened the list by then.
    for (const Value& filter : filters) std::erase_if(clans, std::not_fn(ReadFilter(filter)));
    // The least important order comes first, because each one keeps what the one before it has done at a tie.
    for (std::size_t i = orderings.Count(); i-- > 0;) Sort(clans, orderings[i]);
}
}
