#include "gs/data/descent.h"
#include "gs/data/errors.h"
#include "gs/data/format.h"
#include "gs/data/json_text.h"
#include "gs/data/log.h"
#include "gs/data/sound_keys.h"
#include "gs/data/text.h"

namespace gs::data::json {

namespace {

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
}

std::string Write(const Value& value, bool indent, bool sorted, bool isStrict) {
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
}
