#pragma once
#include <optional>
#include <string>
#include <string_view>

// Enumerations that know their names. They are written once:
//     ENGINE_ENUM(BlockColors, NONE = -1, BLUE, RED)
//     NameOf(BlockColors::RED) == "RED"
//     EnumOf<BlockColors>("red", Case::Ignored) == BlockColors::RED
// Inside a class write ENGINE_INNER_ENUM.

namespace engine {

enum class Case { Exact, Ignored };

// These read the names as the macro wrote them, for code that doesn't know the enumeration's type. A value without a
// name answers an empty text.
std::string_view EnumName(const char* written, int value);
std::optional<int> EnumValue(const char* written, std::string_view name, Case letters);

// How many enumerators there are, and the value of each.
int EnumCount(const char* written);
int EnumAt(const char* written, int index);

template <class E> std::string_view NameOf(E value) { return EnumName(NamesOf(E()), int(value)); }
template <class E> std::optional<E> EnumOf(std::string_view name, Case letters = Case::Exact) {
    auto value = EnumValue(NamesOf(E()), name, letters);
    return value ? std::optional<E>(E(*value)) : std::nullopt;
}
}

#define ENGINE_ENUM(Name, ...)                                                                                         \
    enum class Name : int { __VA_ARGS__ };                                                                             \
    constexpr const char* NamesOf(Name) { return #__VA_ARGS__; }
#define ENGINE_INNER_ENUM(Name, ...)                                                                                   \
    enum class Name : int { __VA_ARGS__ };                                                                             \
    friend constexpr const char* NamesOf(Name) { return #__VA_ARGS__; }
