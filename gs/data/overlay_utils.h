#pragma once
#include "gs/data/value.h"

namespace gs::data {

// An overlay says how to change a tree. Applied to a dictionary, it holds
//     "key": value        sets the value; if both sides have a dictionary or a list there, it is changed in place
//     "=key": value       sets the value in any case
//     "-": ["key", ...]   deletes
// and applied to a list, with the index in place of the key,
//     "-": 3              keeps the first three elements
//     "+": [...]          appends
// In the first form, and among the deleted keys, one that begins with \, = or - has another \ in front.
struct OverlayUtils {
    static constexpr char REPLACE_KEY = '=';
    static constexpr std::string_view APPEND_KEY = "+", TRUNCATE_KEY = "-", DELETE_KEY = "-";

    // Answers a changed copy, or the dictionary itself if none is wanted. The overlay's values become part of it. An
    // overlay that doesn't fit is an InvalidCastError, a FormatError or an IndexOutOfRangeError.
    static Dictionary Apply(const Dictionary& obj, const Dictionary& overlay, bool clone);

    static std::string_view UnescapeKey(std::string_view key);

private:
    static void Recurse(const Value& target, const Dictionary& overlay);
    static void ChangeDictionary(const Dictionary& target, const Dictionary& overlay);
    static void ChangeList(const List& target, const Dictionary& overlay);
};
}
