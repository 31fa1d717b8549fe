/*
 * Reads JSON text into a tree of Json values and writes quoted text. Reader goes over the text
 * once, from Document down through Value, which calls itself by way of Members and Items for what
 * is nested. All of its methods share one position and one line number, and the first mistake
 * throws a JsonError with file and line. Besides plain JSON it takes comments and a comma after
 * the last item.
 */
#include "engine/base/json.h"
#include "engine/base/text.h"
#include "gs/data/text.h"

namespace engine {

namespace {

class Reader {
public:
    Reader(std::string_view text, std::string_view file) : _text(text), _file(file) {
        // Some editors put this mark first.
        if (text.starts_with("\xEF\xBB\xBF")) _at = 3;
    }

    void Document(Json& value) {
        Value(value);
        if (Next() != End) Fail("the end of the file");
    }

private:
    static constexpr int End = -1, MaxDepth = 200;

    [[noreturn]] void Fail(std::string_view expected, int line = 0) {
        throw JsonError(std::string(_file) + ":" + ToText(std::int64_t(line ? line : _line)) + ": expected " +
                        std::string(expected));
    }
    // Bytes are answered as 0 to 255, so that none of them can be mistaken for End, which is -1.
    int Peek() const { return _at < _text.size() ? static_cast<unsigned char>(_text[_at]) : End; }

    // Skips blanks and comments and answers the next character that means something.
    int Next() {
        // The loop itself steps past each character, which is why Comment stops on the last one of
        // the comment and not behind it.
        for (;; _at++) {
            int c = Peek();
            if (c == '\n')
                _line++;
            else if (c == '/')
                Comment();
            else if (c != ' ' && c != '\t' && c != '\r')
                return c;
        }
    }

    // Skips a comment up to its last character.
    void Comment() {
        auto opening = _text.substr(_at, 2);
        if (opening == "//") {
            // This stops just before the line break, so that Next sees it and counts the line.
            // Without a line break it stops on the last character of the text.
            _at = std::min(_text.find('\n', _at), _text.size()) - 1;
        } else if (opening == "/*") {
            // An unclosed comment is reported at the line where it opens.
            int line = _line;
            auto end = _text.find("*/", _at + 2);
            if (end == _text.npos) Fail("the end of this comment", line);
            for (; _at < end; _at++)
                if (_text[_at] == '\n') _line++;
            _at = end + 1;
        } else {
            Fail("a comment");
        }
    }
    bool Take(char c) {
        if (Next() != c) return false;
        _at++;
        return true;
    }

    void Value(Json& value) {
        int c = Next();
        // Set before the contents are read, so a list or object has the line of its opening
        // bracket.
        value.line = _line;
        if (c == '{') {
            Members(value);
        } else if (c == '[') {
            Items(value);
        } else if (c == '"') {
            Text(value.text);
            value.kind = Json::Text;
        } else if (c == '-' || (c >= '0' && c <= '9')) {
            Number(value);
        } else {
            Word(value);
        }
    }

    // Enters a list or an object, with room for what most of them hold, so that few ever move.
    void Enter(Json& value, std::size_t usual) {
        value.items.reserve(usual);
        _at++;
        _depth++;
        // Values inside each other are read by recursion, so this limit also bounds the use of the
        // stack. The 201st level fails.
        if (_depth > MaxDepth) Fail("fewer values inside each other");
    }
    void Members(Json& value) {
        value.kind = Json::Object;
        value.keys.reserve(8);
        Enter(value, 8);
        // Each round adds one key and one item, so keys[i] belongs to items[i]. After a comma the
        // loop looks for the closing bracket again, which is what allows {"a": 1,}.
        while (!Take('}')) {
            if (Next() != '"') Fail("a name in quotes or '}'");
            Text(value.keys.emplace_back());
            if (!Take(':')) Fail("':'");
            Value(value.items.emplace_back());
            if (!Take(',') && Next() != '}') Fail("',' or '}'");
        }
        _depth--;
    }
    void Items(Json& value) {
        value.kind = Json::List;
        Enter(value, 4);
        while (!Take(']')) {
            Value(value.items.emplace_back());
            if (!Take(',') && Next() != ']') Fail("',' or ']'");
        }
        _depth--;
    }

    void Text(std::string& text) {
        // The first step passes the opening quote, later ones the last character of an escape.
        // Runs without escapes are appended in one piece. Control characters end a run and fail,
        // so a text can't span lines and no lines need counting here.
        for (_at++;; _at++) {
            auto from = _at;
            while (Peek() >= ' ' && Peek() != '"' && Peek() != '\\') _at++;
            text.append(_text, from, _at - from);
            if (Peek() == '"') break;
            if (Peek() != '\\') Fail("the end of this text");
            Escape(text);
        }
        _at++;
    }

    // Appends what an escape means. It stops at the last character of the escape.
    void Escape(std::string& text) {
        constexpr std::string_view Written = "\"\\/bfnrt", Meant = "\"\\/\b\f\n\r\t";
        _at++;
        if (auto place = Peek() == End ? Written.npos : Written.find(char(Peek())); place != Written.npos) {
            text += Meant[place];
            return;
        }
        char32_t character = Unit();
        if (character >= 0xD800 && character < 0xDC00 && _text.substr(_at + 1, 2) == "\\u") {
            auto back = _at;
            _at += 2;
            char32_t low = Unit();
            if (low >= 0xDC00 && low < 0xE000)
                character = 0x10000 + ((character - 0xD800) << 10) + (low - 0xDC00);
            else
                _at = back;
        }
        AppendCharacter(text, character);
    }

    // Reads the number of an escape, as in uXXXX. It stops at the last digit.
    char32_t Unit() {
        char32_t unit = 0;
        if (Peek() != 'u') Fail("a known escape after '\\'");
        for (int i = 0; i < 4; i++) {
            _at++;
            // Setting this bit turns A to F into a to f, so one range covers both.
            int c = Peek(), low = c | 32;
            if (c >= '0' && c <= '9')
                unit = unit << 4 | char32_t(c - '0');
            else if (c != End && low >= 'a' && low <= 'f')
                unit = unit << 4 | char32_t(low - 'a' + 10);
            else
                Fail("four hexadecimal digits after '\\u'");
        }
        return unit;
    }

    void Digits() {
        if (Peek() < '0' || Peek() > '9') Fail("a digit");
        while (Peek() >= '0' && Peek() <= '9') _at++;
    }
    void Number(Json& value) {
        auto from = _at;
        if (Peek() == '-') _at++;
        // Nothing may follow a leading zero but a fraction or an exponent: in "012" the number
        // ends after the 0 and EndOfWord fails at the 1.
        if (Peek() == '0')
            _at++;
        else
            Digits();
        if (Peek() == '.') {
            _at++;
            Digits();
        }
        if (Peek() == 'e' || Peek() == 'E') {
            _at++;
            if (Peek() == '+' || Peek() == '-') _at++;
            Digits();
        }
        value.kind = Json::Number;
        // The number is kept as written, too.
        value.text = _text.substr(from, _at - from);
        value.number = *gs::data::ParseNumber(value.text);
        EndOfWord();
    }
    void Word(Json& value) {
        auto rest = _text.substr(_at);
        if (rest.starts_with("true")) {
            value.kind = Json::Bool;
            value.boolean = true;
            _at += 4;
        } else if (rest.starts_with("false")) {
            value.kind = Json::Bool;
            _at += 5;
        } else if (rest.starts_with("null")) {
            // Null sets nothing, so the value keeps the kind it was created with. That is why
            // Value has to be given a fresh one.
            _at += 4;
        } else {
            Fail("a value");
        }
        EndOfWord();
    }
    // Keeps values from running into what follows, so "truex" and "1.2.3" fail here.
    void EndOfWord() {
        int c = Peek();
        if ((c >= '0' && c <= '9') || (c != End && (c | 32) >= 'a' && (c | 32) <= 'z') || c == '_' || c == '.')
            Fail("the end of this value");
    }

    std::string_view _text, _file;
    std::size_t _at = 0;
    int _line = 1, _depth = 0;
};
}

const Json* Json::Find(std::string_view key) const {
    // Goes backwards, so the last of several equal keys wins. The pointer is valid only as long as
    // the items don't change.
    for (auto i = keys.size(); i--;)
        if (keys[i] == key) return &items[i];
    return nullptr;
}
Json Json::Parse(std::string_view text, std::string_view file) {
    Json value;
    Parse(text, file, value);
    return value;
}
void Json::Parse(std::string_view text, std::string_view file, Json& into) {
    // Reading only appends to items, keys and text, so earlier contents must go first. The text
    // must therefore not lie inside this value. After a JsonError it holds what was read so far.
    into = Json();
    Reader(text, file).Document(into);
}

void AppendQuoted(std::string& json, std::string_view text) {
    constexpr char Digits[] = "0123456789abcdef";
    json += '"';
    for (char c : text) {
        if (c == '"' || c == '\\') {
            json += '\\';
            json += c;
        } else if (c == '\n') {
            json += "\\n";
        } else if (c == '\t') {
            json += "\\t";
        } else if (static_cast<unsigned char>(c) < ' ') {
            json += "\\u00";
            json += Digits[c >> 4];
            json += Digits[c & 15];
        } else {
            json += c;
        }
    }
    json += '"';
}
}
