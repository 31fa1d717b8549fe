/*
 * Compares two trees and builds the overlay that leads from the first to the second. Compare sends
 * pairs of dictionaries and pairs of lists to functions of their own, which call it again for what
 * they hold. Each level reports a Difference, and the level above uses its estimate of saved text
 * to choose between a nested overlay and the whole new value.
 */
#include "gs/data/data.h"
#include "gs/data/descent.h"
#include "gs/data/format.h"
#include "gs/data/key_utils.h"
#include "gs/data/overlay_utils.h"
#include "gs/data/text.h"

namespace gs::data {
namespace {
// An overlay that is made with its first entry. Most parts of two trees are equal and need none.
class Overlay {
public:
    explicit operator bool() const { return bool(_entries); }
    const Dictionary& Entries() const { return _entries; }
    void Set(std::string_view key, const Value& value) {
        if (!_entries) _entries = Dictionary::New();
        _entries.Set(key, value);
    }

private:
    Dictionary _entries;
};

// How a value differs from the one that was there before. All lengths are those of the JSON text, roughly.
struct Difference {
    bool isEqual = true;

    // The length of what is equal on both sides.
    std::int64_t kept = 0;

    // Changes the old container in place.
    Overlay overlay;

    // How much shorter the overlay is than the whole new container.
    std::int64_t saved = 0;
};

std::int64_t LengthOf(const Value& leaf) {
    if (leaf.IsNull()) return 4;
    if (leaf.Kind() == ValueKind::Boolean) return leaf.As<bool>() ? 4 : 5;
    if (leaf.IsText()) return std::int64_t(LengthInUtf16(leaf.Text())) + 2;
    // What has no length here counts as nothing, which makes an overlay look a little less useful
    // than it is.
    if (!leaf.IsNumber()) return 0;
    std::string text;
    Render(text, leaf, {});
    return std::int64_t(text.size());
}

// Adds the entry of a value that is new or has changed.
void Enter(Overlay& overlay, std::string_view key, const Value& value, const Difference& difference = {}) {
    // A nested overlay and a whole dictionary are both dictionaries, so the whole one gets
    // REPLACE_KEY before its key to tell them apart.
    if (difference.saved > 0)
        overlay.Set(OverlayUtils::EscapeKey(key), difference.overlay.Entries());
    else if (value.IsDictionary())
        overlay.Set(OverlayUtils::REPLACE_KEY + std::string(key), value);
    else
        overlay.Set(OverlayUtils::EscapeKey(key), value);
}

Difference Compare(const Value& from, const Value& to);

Difference CompareDictionaries(const Dictionary& from, const Dictionary& to) {
    Descent level;
    Difference result;
    Overlay changes;
    List deletions;
    KeyUtils::ForEach(from, to, [&](std::string_view key, const Value* before, const Value* after) {
        // A new entry is as long in the overlay as in the whole dictionary, so nothing is saved or
        // lost.
        if (!before) return Enter(result.overlay, key, *after);
        auto length = std::int64_t(LengthInUtf16(key));
        if (!after) {
            if (!deletions) {
                deletions = List::New();
                result.saved -= 6;
            }
            deletions.Add(OverlayUtils::EscapeKey(key));
            result.saved -= length + 1;
            return;
        }
        Difference below = Compare(*before, *after);
        if (below.isEqual) {
            // The 4 covers quotes, colon and comma: a key of two letters with the equal value 12
            // keeps 2 + 4 + 2 = 8.
            result.kept += length + 4 + below.kept;
            return;
        }
        Enter(changes, key, *after, below);
        bool needsSign = after->IsDictionary() && !before->IsDictionary();
        // Where nothing is saved below, Enter writes the whole value, so a loss there must not
        // count here.
        result.saved += std::max<std::int64_t>(below.saved, 0) - needsSign;
    });
    if (changes)
        for (auto [key, value] : changes.Entries()) result.overlay.Set(key, value);
    if (deletions) result.overlay.Set(OverlayUtils::DELETE_KEY, deletions);
    return result;
}

Difference CompareLists(const List& from, const List& to) {
    Descent level;
    Difference result;
    std::size_t common = std::min(from.Count(), to.Count());
    // Elements are compared by position. One that is inserted in front shifts the others, which
    // are then compared with their former neighbours.
    for (std::size_t i = 0; i < common; ++i) {
        Difference below = Compare(from[i], to[i]);
        if (below.isEqual) {
            result.kept += 1 + below.kept;
            continue;
        }
        Enter(result.overlay, std::to_string(i), to[i], below);
        result.saved += std::max<std::int64_t>(below.saved, 0) - 3;
    }
    if (from.Count() == to.Count()) return result;
    result.saved -= 6;
    // The new list is the shorter one, so its length is enough to describe the end. Otherwise the
    // surplus elements are appended.
    if (common == to.Count()) {
        result.overlay.Set(OverlayUtils::TRUNCATE_KEY, std::int32_t(common));
        return result;
    }
    List appended = List::New(to.Count() - common);
    for (std::size_t i = common; i < to.Count(); ++i) appended.Add(to[i]);
    result.overlay.Set(OverlayUtils::APPEND_KEY, appended);
    return result;
}

Difference Compare(const Value& from, const Value& to) {
    bool areDictionaries = from.IsDictionary() && to.IsDictionary();
    if (!areDictionaries && !(from.IsList() && to.IsList())) {
        bool isEqual = Data::Equals(from, to);
        return {isEqual, isEqual ? LengthOf(to) : 0};
    }
    Difference result = areDictionaries ? CompareDictionaries(from.AsDictionary(), to.AsDictionary())
                                        : CompareLists(from.AsList(), to.AsList());
    result.isEqual = !result.overlay;
    // From {"a":1,"b":2} to {"a":1,"b":3} the equal entry keeps 1 + 4 + 1 = 6 and nothing is
    // deducted. So 6 are saved, and the level above nests the overlay {"b":3}.
    result.saved += result.kept;
    // The bracket counts only where the whole container is kept.
    result.kept += 1;
    return result;
}
}

// The root is given as an overlay even if that saves nothing. Equal trees give an empty
// dictionary, not none.
Dictionary OverlayUtils::ConstructOverlay(const Dictionary& from, const Dictionary& to) {
    if (!from) throw DataError("from");
    if (!to) throw DataError("to");
    Overlay overlay = CompareDictionaries(from, to).overlay;
    return overlay ? overlay.Entries() : Dictionary::New();
}
}
