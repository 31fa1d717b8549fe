#include "gs/data/json.h"
#include "gs/data/descent.h"
#include "gs/data/errors.h"
#include "gs/data/format.h"
#include "gs/data/log.h"
#include "gs/data/sound_keys.h"
#include "gs/data/text.h"
#include <bit>
#include <charconv>
#include <cstring>
#include <forward_list>
#include <fstream>
#include <sstream>

namespace gs::data {
namespace {
// Looks at eight characters of a text at once and marks the first odd one in its top bit. Marks behind that one may be
// wrong. Odd are control characters, quotes and backslashes, which JSON escapes, and everything beyond ASCII, which may
// not be valid.
std::uint64_t MarkOdd(const char* at) {
    constexpr std::uint64_t ones = 0x0101010101010101;
    std::uint64_t eight;
    std::memcpy(&eight, at, 8);
    return ((eight - ones * 0x20) | ((eight ^ ones * '"') - ones) | ((eight ^ ones * '\\') - ones) | eight) &
           ones * 0x80;
}

// How many characters come before the first odd one.
std::size_t PlainLength(const char* at, const char* end) {
    static_assert(std::endian::native == std::endian::little);
    const char* begin = at;
    while (end - at >= 32 && !(MarkOdd(at) | MarkOdd(at + 8) | MarkOdd(at + 16) | MarkOdd(at + 24))) at += 32;
    for (; end - at >= 8; at += 8)
        if (std::uint64_t odd = MarkOdd(at)) return std::size_t(at - begin) + std::size_t(std::countr_zero(odd)) / 8;
    while (at != end && (unsigned char)(*at - 0x20) < 0x60 && *at != '"' && *at != '\\') ++at;
    return std::size_t(at - begin);
}

bool IsWord(char letter) {
    return letter & 0x80 || letter == '_' || unsigned((letter | 32) - 'a') < 26 || unsigned(letter - '0') < 10;
}

class Writer {
public:
    Writer(std::string& out, bool indent, bool sorted) : _out(out), _indent(indent), _sorted(sorted) {}

    void Write(const Value& value) {
        switch (value.Kind()) {
        case ValueKind::Null: _out += "null"; break;
        case ValueKind::Boolean: _out += value.As<bool>() ? "true" : "false"; break;
        case ValueKind::Int8:
        case ValueKind::Int16:
        case ValueKind::Int32:
        case ValueKind::Int64: AppendNumber(_out, value.Signed()); break;
        case ValueKind::UInt8:
        case ValueKind::UInt16:
        case ValueKind::UInt32:
        case ValueKind::UInt64: AppendNumber(_out, value.Unsigned()); break;
        case ValueKind::Single: WriteReal(value.As<float>()); break;
        case ValueKind::Double: WriteReal(value.As<double>()); break;
        case ValueKind::Decimal: WriteDecimal(value); break;
        case ValueKind::Text: WriteText(value.Text()); break;
        case ValueKind::Dictionary: WriteDictionary(value.AsDictionary()); break;
        case ValueKind::List: WriteList(value.AsList()); break;
        default: WriteName(value.GetType());
        }
    }

    std::vector<const Type*> Unsupported;

private:
    template <class Real> void WriteReal(Real number) {
        if (!std::isfinite(number)) _out += '"';
        std::size_t start = _out.size();
        AppendNumber(_out, number);
        if (!std::isfinite(number))
            _out += '"';
        else
            MarkReal(start);
    }

    void WriteName(const Type& type) {
        Unsupported.push_back(&type);
        WriteText("???" + std::string(type.FullName) + "???");
    }

    void WriteDecimal(const Value& value) {
        std::size_t start = _out.size();
        Render(_out, value, {});
        MarkReal(start);
    }

    // Marks the number as a real one, so that it isn't read back as an integer.
    void MarkReal(std::size_t start) {
        if (_out.find_first_of(".E", start) == _out.npos) _out += ".0";
    }

    void WriteText(std::string_view text, SoundKeys* keys = nullptr) {
        _out += '"';
        std::size_t plain = PlainLength(text.data(), text.data() + text.size());
        _out.append(text, 0, plain);
        if (plain < text.size()) WriteOdd(text, plain, keys);
        _out += '"';
    }

    // Writes a text from a character on that needs an escape or a closer look.
    void WriteOdd(std::string_view text, std::size_t at, SoundKeys* keys) {
        std::string repaired;
        if (ValidLength(text.substr(at)) < text.size() - at) {
            if (keys)
                repaired = keys->Repair(text);
            else
                AppendValid(repaired, text);
            text = repaired;
        }
        while (at < text.size()) {
            if (std::size_t plain = PlainLength(text.data() + at, text.data() + text.size())) {
                _out.append(text, at, plain);
                at += plain;
            } else {
                at += WriteCharacter(text.substr(at));
            }
        }
    }

    // Writes the first character of the text and answers its length.
    std::size_t WriteCharacter(std::string_view text) {
        unsigned char first = text[0];
        if (first >= 0x80) {
            std::size_t length = 4;
            if (first < 0xE0)
                length = 2;
            else if (first < 0xF0)
                length = 3;
            std::string_view character = text.substr(0, length);
            if (character == "\u0085")
                _out += "\\u0085";
            else if (character == "\u2028")
                _out += "\\u2028";
            else if (character == "\u2029")
                _out += "\\u2029";
            else
                _out += character;
            return character.size();
        }
        static constexpr std::string_view named = "\"\\\b\f\n\r\t";
        static constexpr std::string_view names = "\"\\bfnrt";
        if (std::size_t name = named.find(text[0]); name != named.npos)
            _out.append(1, '\\').append(1, names[name]);
        else
            _out.append("\\u00").append(1, char('0' + first / 16)).append(1, "0123456789abcdef"[first % 16]);
        return 1;
    }

    void WriteDictionary(const Dictionary& dictionary) {
        Descent level;
        SoundKeys keys(dictionary);
        char before = '{';
        auto write = [&](std::string_view key, const Value& value) {
            Begin(before);
            before = ',';
            WriteText(key, &keys);
            _out += ':';
            if (_indent) _out += ' ';
            Write(value);
        };
        if (_sorted)
            for (auto [key, value] : dictionary.Sorted()) write(key, value);
        else
            for (auto [key, value] : dictionary) write(key, value);
        End(before, "{}");
    }

    void WriteList(const List& list) {
        Descent level;
        char before = '[';
        for (const Value& value : list) {
            Begin(before);
            before = ',';
            Write(value);
        }
        End(before, "[]");
    }

    // Begins an entry or an element.
    void Begin(char before) {
        _out += before;
        if (before != ',') ++_level;
        NewLine();
    }
    void End(char before, const char* empty) {
        if (before != ',') {
            _out += empty;
            return;
        }
        --_level;
        NewLine();
        _out += empty[1];
    }
    void NewLine() {
        if (_indent) _out.append(1, '\n').append(2 * _level, ' ');
    }

    std::string& _out;
    const bool _indent;
    const bool _sorted;
    std::size_t _level = 0;
};

std::string Write(const Value& value, bool indent, bool sorted, bool isStrict = false) {
    if (value.IsNull()) return "null";
    // The buffer keeps its memory, so that only the answer is allocated.
    static thread_local std::string spare;
    // The buffer is taken away meanwhile, because a foreign container may write JSON itself while it is read.
    std::string buffer = std::move(spare);
    buffer.clear();
    buffer.reserve(0x10000);
    Writer writer(buffer, indent, sorted);
    writer.Write(value);
    std::string text = buffer;
    spare = std::move(buffer);
    if (isStrict && !writer.Unsupported.empty())
        throw DataError(Format("A value of type {0} has no JSON form", writer.Unsupported[0]->FullName));
    for (const Type* type : writer.Unsupported)
        LoggerFactory::GetLogger("gs.data.JSON").Info("Stringify(): Unsupported type {0}, ignoring", type->Name());
    return text;
}

class Reader {
public:
    explicit Reader(std::string_view json) : _begin(json.data()), _at(_begin), _end(_begin + json.size()) {}

    Value ReadFirst() {
        Peek();
        Value value = ReadValue();
        // A number or word must not run on, as in 5x or nullify.
        if (_at != _end && IsWord(*_at) && IsWord(_at[-1])) Refuse("Unexpected character");
        return value;
    }

private:
    struct Item {
        // The key, which is empty in a list.
        std::string_view key;
        Value value;
    };

    Value ReadValue() {
        switch (*_at) {
        case '"': return ReadText();
        case '{': return ReadDictionary();
        case '[': return ReadList();
        case 't': return ReadWord("true", true);
        case 'f': return ReadWord("false", false);
        case 'n': return ReadWord("null", nullptr);
        case ']':
        case '}': throw FormatError(Format("TokenType: {0}, ValueType: {1}, Value: '{2}'", Token(), nullptr, nullptr));
        default: return ReadNumber();
        }
    }

    // A container is made when all that is in it has been read, so that it has exactly the room it needs.
    Value ReadDictionary() {
        std::size_t first = Enter();
        for (bool more = !Skip('}'); more; more = GoesOn('}')) {
            if (Peek() != '"')
                throw FormatError(Format("Expected PropertyName: TokenType: {0}, reader: {1}", Token(), Place()));
            std::string_view key = ReadText();
            if (key.data() == _rewritten.data()) key = _rewrittenKeys.emplace_front(key);
            if (!Skip(':')) Refuse("Missing colon");
            Peek();
            Value value = ReadValue();
            _items.push_back({key, std::move(value)});
        }
        Dictionary dictionary = Dictionary::New(_items.size() - first);
        for (std::size_t i = first; i < _items.size(); ++i) dictionary.Set(_items[i].key, std::move(_items[i].value));
        Leave(first);
        return dictionary;
    }

    Value ReadList() {
        std::size_t first = Enter();
        for (bool more = !Skip(']'); more; more = GoesOn(']')) {
            Peek();
            Value value = ReadValue();
            _items.push_back({{}, std::move(value)});
        }
        List list = List::New(_items.size() - first);
        for (std::size_t i = first; i < _items.size(); ++i) list.Add(std::move(_items[i].value));
        Leave(first);
        return list;
    }

    std::size_t Enter() {
        ++_depth;
        if (_depth > JSON::MaxDepth) Refuse("Too many containers inside each other");
        ++_at;
        return _items.size();
    }
    void Leave(std::size_t first) {
        _items.resize(first);
        --_depth;
    }
    bool GoesOn(char bracket) {
        if (Skip(',')) return true;
        if (!Skip(bracket)) Refuse("Missing comma");
        return false;
    }

    Value ReadWord(std::string_view word, Value value) {
        if (!std::string_view(_at, _end).starts_with(word)) Refuse("Unexpected character");
        _at += word.size();
        return value;
    }

    Value ReadNumber() {
        const char* start = _at;
        bool negative = *_at == '-';
        _at += negative;
        std::uint64_t whole = 0;
        const char* digits = _at;
        for (; IsDigit(); ++_at) whole = whole * 10 + std::uint64_t(*_at - '0');
        auto count = _at - digits;
        if (!count || (count > 1 && *digits == '0')) Refuse("Unexpected character");
        if (_at == _end || (*_at != '.' && (*_at | 32) != 'e')) {
            if (count < 19) return negative ? -std::int64_t(whole) : std::int64_t(whole);
            std::int64_t number;
            if (std::from_chars(start, _at, number).ec == std::errc()) return number;
            if (std::from_chars(start, _at, whole).ec == std::errc()) return whole;
        } else {
            if (*_at == '.') SkipDigits(1);
            if (_at != _end && (*_at | 32) == 'e')
                SkipDigits(_end - _at > 1 && (_at[1] == '+' || _at[1] == '-') ? 2 : 1);
        }
        return *ParseNumber({start, _at});
    }
    bool IsDigit() const { return _at != _end && (unsigned char)(*_at - '0') < 10; }
    void SkipDigits(int before) {
        _at += before;
        if (!IsDigit()) Refuse("Missing digit");
        while (IsDigit()) ++_at;
    }

    // The answer is valid until the next text is read.
    std::string_view ReadText() {
        ++_at;
        const char* start = _at;
        _at += PlainLength(_at, _end);
        if (_at != _end && *_at == '"') {
            ++_at;
            return {start, _at - 1};
        }
        _rewritten.clear();
        for (;;) {
            while (_at != _end && *_at & 0x80) _at += 1 + PlainLength(_at + 1, _end);
            AppendValid(_rewritten, {start, _at});
            if (_at == _end) RefuseEnd();
            if (*_at == '"') break;
            if (*_at != '\\') Refuse("Control character");
            ++_at;
            ReadEscape();
            start = _at;
            _at += PlainLength(_at, _end);
        }
        ++_at;
        return _rewritten;
    }

    void ReadEscape() {
        static constexpr std::string_view names = "\"\\/bfnrt";
        static constexpr std::string_view named = "\"\\/\b\f\n\r\t";
        if (_at == _end) RefuseEnd();
        if (*_at != 'u') {
            std::size_t name = names.find(*_at);
            if (name == names.npos) Refuse("Unknown escape");
            ++_at;
            _rewritten += named[name];
            return;
        }
        char32_t character = ReadCodeUnit();
        if (character >= 0xD800 && character < 0xDC00 && std::string_view(_at, _end).starts_with("\\u")) {
            const char* next = _at;
            ++_at;
            char32_t second = ReadCodeUnit();
            if (second >= 0xDC00 && second < 0xE000)
                character = 0x10000 + ((character - 0xD800) << 10) + (second - 0xDC00);
            else
                _at = next;
        }
        AppendCharacter(_rewritten, character);
    }
    // Reads the four digits behind the u of an escape.
    char32_t ReadCodeUnit() {
        if (_end - _at < 5) RefuseEnd();
        std::uint32_t unit = 0;
        if (std::from_chars(_at + 1, _at + 5, unit, 16).ptr != _at + 5) Refuse("Bad escape");
        _at += 5;
        return unit;
    }

    // Goes to the next character that is not white space.
    char Peek() {
        while (_at != _end && (*_at == ' ' || *_at == '\n' || *_at == '\r' || *_at == '\t')) ++_at;
        if (_at == _end) RefuseEnd();
        return *_at;
    }
    bool Skip(char wanted) {
        if (Peek() != wanted) return false;
        ++_at;
        return true;
    }

    const char* Token() const {
        switch (*_at) {
        case '{': return "StartObject";
        case '}': return "EndObject";
        case '[': return "StartArray";
        case ']': return "EndArray";
        default: return IsDigit() ? "Integer" : "Undefined";
        }
    }
    std::string Place() const { return "character " + std::to_string(_at - _begin + 1); }
    [[noreturn]] void Refuse(const char* why) const { throw FormatError(Format("{0} at {1}", why, Place())); }
    [[noreturn]] static void RefuseEnd() { throw FormatError("Unexpected EOS"); }

    const char* _begin;
    const char* _at;
    const char* _end;
    int _depth = 0;
    // The items of all containers that are still open.
    std::vector<Item> _items;
    // The latest text that has escapes or invalid parts, after both were replaced.
    std::string _rewritten;
    std::forward_list<std::string> _rewrittenKeys;
};

Value ReadAs(std::string_view json, const Type& expected) {
    Value value = Reader(json).ReadFirst();
    if (!value.IsNull() && &expected != &TypeOf<Value> && &expected != &value.GetType())
        throw InvalidCastError(Format("Expected {0}, got {1}", expected.Name(), value.GetType().Name()));
    return value;
}

// Closes a file at the end, whatever happens before.
struct Closing {
    std::ios& stream;
    ~Closing() {
        if (auto file = dynamic_cast<std::filebuf*>(stream.rdbuf())) file->close();
    }
};
}

std::string JSON::Stringify(const Value& value, bool indent) { return Write(value, indent, false); }
std::string JSON::StringifyStrictly(const Value& value) { return Write(value, false, false, true); }
std::string JSON::StringifyWithOrder(const Value& value, bool indent) { return Write(value, indent, true); }

void JSON::Stringify(const Value& value, std::ostream& writer, bool indent) {
    Closing closing{writer};
    std::string text = Stringify(value, indent);
    if (!writer.write(text.data(), std::streamsize(text.size())).flush())
        throw IOError("The JSON text can't be written");
}

Value JSON::Read(std::string_view json, const Type& expected) {
    if (!json.data()) throw ArgumentNullError("json");
    try {
        return ReadAs(json, expected);
    } catch (const Error& error) {
        throw ArgumentError("Invalid JSON: " + error.Message() + ", json: '" + std::string(json) + "'",
                            std::current_exception());
    }
}

Value JSON::Read(std::istream& reader, const Type& expected) {
    Closing closing{reader};
    std::ostringstream text;
    text << reader.rdbuf();
    return ReadAs(text.view(), expected);
}

std::string JSON::ToStrict(std::string_view lax) {
    std::string strict;
    for (std::size_t at = 0; at < lax.size(); ++at) {
        std::size_t start = at;
        while (at < lax.size() && IsWord(lax[at])) ++at;
        std::string_view word = lax.substr(start, at - start);
        std::string_view rest = lax.substr(at);
        bool isDoubled = rest.starts_with("::");
        if (!word.empty() && rest.starts_with(':') && !isDoubled)
            strict.append(1, '"').append(word).append(1, '"');
        else
            strict += word;
        if (!rest.empty()) strict += rest[0] == '\'' ? '"' : rest[0];
        at += isDoubled;
    }
    return strict;
}
}
