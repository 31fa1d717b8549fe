/*
 * Writes indented JSON into one growing string and turns parsed values into plain types with
 * strict checks. Begin, Key and Word go through Place, which sets the comma and the new line,
 * steered by three shared fields: the depth, whether the bracket was just opened, and whether a
 * key waits for its value. Calls must therefore come in the order of the text, with a value after
 * each key and an End for each Begin. The Read functions throw through ThrowExpected and leave the
 * target alone when they do.
 */
#include "board/level/files/level_json.h"
#include "engine/base/text.h"
#include <cmath>

void JsonWriter::NewLine() {
    _text += '\n';
    _text.append(std::size_t(_depth) * 2, ' ');
}
// Nothing is added after a key or at depth 0, so a value stays beside its key and the text begins
// without an empty line.
void JsonWriter::Place() {
    if (std::exchange(_afterKey, false) || !_depth) return;
    if (!std::exchange(_first, false)) _text += ',';
    NewLine();
}
void JsonWriter::Begin(char bracket) {
    Place();
    _text += bracket;
    _depth++;
    _first = true;
}
// If _first is still set, nothing was written inside, and the brackets stay together as {} or [].
void JsonWriter::End(char bracket) {
    _depth--;
    if (!std::exchange(_first, false)) NewLine();
    _text += bracket;
}
void JsonWriter::Word(std::string_view word) {
    Place();
    _text += word;
}
void JsonWriter::Key(std::string_view key) {
    Place();
    engine::AppendQuoted(_text, key);
    _text += ": ";
    _afterKey = true;
}
void JsonWriter::Value(std::string_view text) {
    Place();
    engine::AppendQuoted(_text, text);
}
void JsonWriter::Value(int number) { Word(engine::ToText(std::int64_t(number))); }

static std::string Real(std::string text) { return text.find_first_of(".E") == text.npos ? text + ".0" : text; }
void JsonWriter::Value(double number) { Word(Real(engine::ToText(number))); }
void JsonWriter::Value(float number) { Word(Real(engine::ToText(number))); }

// 0.125 becomes 12.5, then 12, and so 0.12, while 0.375 becomes 37.5, then 38, and so 0.38.
double Rounded(float weight) { return std::nearbyint(double(weight) * 100) / 100; }

void ThrowExpected(const engine::Json& value, std::string_view what) {
    throw engine::JsonError("line " + engine::ToText(std::int64_t(value.line)) + ": expected " + std::string(what));
}

void Read(const engine::Json& value, int& into) {
    double whole = std::trunc(value.number);
    // Written as a negated range so that NaN, which fails both comparisons, is refused too.
    if (value.kind != engine::Json::Number || !(whole >= INT32_MIN && whole <= INT32_MAX))
        ThrowExpected(value, "a whole number of 32 bits");
    into = int(whole);
}
void Read(const engine::Json& value, float& into) {
    // Tested after narrowing: 1e39 is finite as a double but not as a float.
    if (value.kind != engine::Json::Number || !std::isfinite(float(value.number))) ThrowExpected(value, "a number");
    into = float(value.number);
}
void Read(const engine::Json& value, bool& into) {
    if (value.kind != engine::Json::Bool) ThrowExpected(value, "true or false");
    into = value.boolean;
}
void Read(const engine::Json& value, std::string& into) {
    switch (value.kind) {
    case engine::Json::Null: into.clear(); break;
    case engine::Json::Bool: into = value.boolean ? "true" : "false"; break;
    case engine::Json::Number:
    case engine::Json::Text: into = value.text; break;
    default: ThrowExpected(value, "a text");
    }
}
const engine::Json* Find(const engine::Json& object, std::string_view key) {
    if (object.kind != engine::Json::Object) ThrowExpected(object, "an object");
    return object.Find(key);
}

// 0, 0, 5 becomes 1, 2, 5. The upper limit leaves room for the scores that follow, so adding 1
// can't overflow.
void LetRise(std::span<int> scores) {
    for (std::size_t i = 0; i < scores.size(); i++) {
        int least = i ? scores[i - 1] + 1 : 1, above = int(scores.size() - 1 - i);
        scores[i] = std::clamp(scores[i], least, INT32_MAX - above);
    }
}
