/*
 * Applies an overlay to a tree of dictionaries and lists. RecurseOverlay picks the method for the
 * target's kind, and both methods call it again where an overlay value is itself a dictionary.
 * Entries take effect in the order of the overlay, and an exception halfway leaves the earlier
 * changes in place.
 */
#include "gs/data/overlay_utils.h"
#include "gs/data/data.h"
#include "gs/data/descent.h"

namespace gs::data {
namespace {
std::size_t IndexOf(const Value& value) {
    // Converting lets an index come as a number or as the text of a key.
    auto index = Convert(value, TypeOf<std::int32_t>).As<std::int32_t>();
    if (index < 0) throw IndexOutOfRangeError("An overlay has an index below 0");
    return std::size_t(index);
}
}

Dictionary OverlayUtils::Apply(const Dictionary& obj, const Dictionary& overlay, bool clone) {
    Dictionary changed = clone ? Data::Clone(obj) : obj;
    RecurseOverlay(changed, overlay);
    return changed;
}

std::string OverlayUtils::EscapeKey(std::string_view key) {
    bool isOdd = !key.empty() && std::string_view("\\=-").find(key[0]) != std::string_view::npos;
    return (isOdd ? "\\" : "") + std::string(key);
}
// The bool serves as the start, 0 or 1, so at most one backslash goes.
std::string_view OverlayUtils::UnescapeKey(std::string_view key) { return key.substr(key.starts_with('\\')); }

void OverlayUtils::RecurseOverlay(const Value& target, const Dictionary& overlay) {
    Descent level;
    if (Dictionary dictionary = target.AsDictionary()) ChangeDictionary(dictionary, overlay);
    if (List list = target.AsList()) ChangeList(list, overlay);
}

void OverlayUtils::ChangeDictionary(const Dictionary& target, const Dictionary& overlay) {
    for (auto [key, value] : overlay) {
        // Only the bare "-" deletes. A real key "-" arrives as "\-" and is unescaped further down.
        if (key == DELETE_KEY) {
            for (const Value& deleted : value.As<List>()) target.Remove(UnescapeKey(deleted.Text()));
        } else if (key.starts_with(REPLACE_KEY)) {
            // The rest is taken literally, without unescaping: "=-" sets the key "-".
            target.Set(key.substr(1), value);
        } else {
            std::string_view plain = UnescapeKey(key);
            const Value* present = target.Find(plain);
            if (present && value.IsDictionary())
                RecurseOverlay(Value(*present), value.AsDictionary());
            else
                target.Set(plain, value);
        }
    }
}

void OverlayUtils::ChangeList(const List& target, const Dictionary& overlay) {
    for (auto [key, value] : overlay) {
        if (key == TRUNCATE_KEY) {
            std::size_t count = IndexOf(value);
            // Keeping exactly as many elements as there are is allowed and changes nothing.
            if (count > target.Count()) throw ArgumentError("An overlay cuts a list behind its end");
            target.Truncate(count);
        } else if (key == APPEND_KEY) {
            for (const Value& element : value.As<List>()) target.Add(element);
        } else {
            bool isReplaced = key.starts_with(REPLACE_KEY);
            // Skips the "=" if there is one, so "=2" and "2" both mean index 2.
            std::size_t index = IndexOf(key.substr(isReplaced));
            if (!isReplaced && value.IsDictionary())
                RecurseOverlay(Value(target[index]), value.AsDictionary());
            else
                target.Set(index, value);
        }
    }
}
}
