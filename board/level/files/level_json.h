#pragma once
#include "engine/base/json.h"
#include <array>
#include <concepts>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// The JSON of level files: one writer that all parts of a level append to, and what their readers accept.

//     writer.BeginObject();
//     writer("Total", 3);
//     writer("Goals", Goals); // each by its ToJson
//     writer.EndObject();
class JsonWriter {
public:
    void BeginObject() { Begin('{'); }
    void EndObject() { End('}'); }
    void BeginList() { Begin('['); }
    void EndList() { End(']'); }
    void Key(std::string_view key);
    void Value(int number);

    // Writes a whole one as 1.0.
    void Value(double number);
    void Value(float number);
    void Value(std::string_view text);

    // As a plain function it would take pointers, too.
    template <std::same_as<bool> B> void Value(B value) { Word(value ? "true" : "false"); }

    // Also objects that have a ToJson, and lists. A pointer to none is left out, and its key with it.
    template <class T> auto Value(const T& object) -> decltype(object.ToJson(*this)) { object.ToJson(*this); }
    template <class T> void Value(const std::shared_ptr<T>& pointer) {
        if (pointer) Value(*pointer);
    }
    template <class T, class A> void Value(const std::vector<T, A>& list) { Value(std::span<const T>(list)); }
    template <class T, std::size_t N> void Value(const std::array<T, N>& list) { Value(std::span<const T>(list)); }
    template <class T> void Value(std::span<const T> list) {
        BeginList();
        for (auto& item : list) Value(item);
        EndList();
    }
    template <class T> void operator()(std::string_view key, const T& value) {
        Key(key);
        Value(value);
    }
    template <class T> void operator()(std::string_view key, const std::shared_ptr<T>& pointer) {
        if (pointer) (*this)(key, *pointer);
    }
    const std::string& Text() const { return _text; }

private:
    void Begin(char bracket);
    void End(char bracket);
    void Word(std::string_view word);

    // Goes to where the next key or value stands.
    void Place();
    void NewLine();
    std::string _text;
    int _depth = 0;
    bool _first = true, _afterKey = false;
};

// As levels store weights and chances: to two decimals, halves to the even one.
double Rounded(float weight);

// These read a value of a level file. What is of another kind throws a JsonError with its line, since half a level must
// not be played.

// Fractions are cut toward zero.
void Read(const engine::Json& value, int& into);
void Read(const engine::Json& value, float& into);
void Read(const engine::Json& value, bool& into);

// Takes numbers and truth values too, as they are written.
void Read(const engine::Json& value, std::string& into);

// Answers null if it has no such key.
const engine::Json* Find(const engine::Json& object, std::string_view key);

// Without such a key it answers false, and the value stays.
template <class T> bool Read(const engine::Json& object, std::string_view key, T& into) {
    auto value = Find(object, key);
    if (value) Read(*value, into);
    return value;
}
[[noreturn]] void ThrowExpected(const engine::Json& value, std::string_view what);

// The scores that earn rewards. Where one doesn't lie above the one before, it is raised.
void LetRise(std::span<int> scores);
