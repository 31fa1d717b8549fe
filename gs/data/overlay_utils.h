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
    // overlay that doesn't fit is an InvalidCastError, a FormatError, an IndexOutOfRangeError or an ArgumentError.
    static Dictionary Apply(const Dictionary& obj, const Dictionary& overlay, bool clone);

    // Changes a dictionary or a list in place. Any other value stays as it is.
    static void RecurseOverlay(const Value& target, const Dictionary& overlay);

    // Answers the overlay that turns one tree into another. It shares its values with the new tree. What has changed
    // only in parts is sent in parts where that makes the JSON text of the overlay shorter.
    static Dictionary ConstructOverlay(const Dictionary& from, const Dictionary& to);

    static std::string EscapeKey(std::string_view key);
    static std::string_view UnescapeKey(std::string_view key);

private:
    static void ChangeDictionary(const Dictionary& target, const Dictionary& overlay);
    static void ChangeList(const List& target, const Dictionary& overlay);
};
}
