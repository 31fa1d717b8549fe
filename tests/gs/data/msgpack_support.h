#pragma once
#include "gs/data/errors.h"
#include <exception>
#include <string>
#include <string_view>

// Turns a text such as "CC 80" into these two bytes, and back.
std::string Bytes(std::string_view hex);
std::string Hex(std::string_view bytes);

// What a call results in: its value as text, or the class and message of the error that it raises.
template <class F> std::string Outcome(F&& call) {
    try {
        if constexpr (std::is_void_v<decltype(call())>) {
            call();
            return "done";
        } else if constexpr (std::is_arithmetic_v<decltype(call())>) {
            return std::to_string(call());
        } else {
            return std::string(call());
        }
    } catch (const gs::Error& error) {
        return std::string(error.TypeName()) + ": " + error.what();
    }
}
