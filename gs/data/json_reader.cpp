#include "gs/data/errors.h"
#include "gs/data/format.h"
#include "gs/data/json.h"
#include "gs/data/json_text.h"
#include "gs/data/text.h"
#include <charconv>
#include <forward_list>

namespace gs::data::json {

namespace {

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
}

Value Read(std::string_view json, const Type& expected) {
    Value value = Reader(json).ReadFirst();
    if (!value.IsNull() && &expected != &TypeOf<Value> && &expected != &value.GetType())
        throw InvalidCastError(Format("Expected {0}, got {1}", expected.Name(), value.GetType().Name()));
    return value;
}
}
