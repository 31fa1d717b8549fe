/*
 * Turns the difference between two JSON values into small replacements in the text of a file.
 * PlaceReader first finds where each value stands. Editor then walks these places together with
 * both values, and goes down into objects and lists as long as their shapes agree. Each difference
 * becomes a Piece with offsets into the untouched text, so that earlier edits don't shift later
 * ones. Result finally joins the pieces with the text between them.
 */
#include "tools/editors/json_edit.h"
#include <algorithm>
#include <span>

using engine::Json;

// Numbers are compared as they are written, so 1 and 1.0 differ. The order of keys counts too.
bool SameJson(const Json& a, const Json& b) {
    return a.kind == b.kind && a.boolean == b.boolean && a.text == b.text && a.keys == b.keys &&
           std::ranges::equal(a.items, b.items, SameJson);
}

std::string JsonEdit::Text(const Json& value) const {
    // Nested values come through here as well, so Spell is asked about each item of a list or
    // object before the usual spelling is used.
    if (auto spelled = Spell ? Spell(value) : std::nullopt) return *spelled;
    std::string text;
    switch (value.kind) {
    case Json::Null: return "null";
    case Json::Bool: return value.boolean ? "true" : "false";
    case Json::Number: return value.text;
    case Json::Text: engine::AppendQuoted(text, value.text); return text;
    case Json::List:
    case Json::Object: break;
    }
    bool isObject = value.kind == Json::Object;
    text = isObject ? "{" : "[";
    for (std::size_t i = 0; i < value.items.size(); i++) {
        if (i) text += ", ";
        if (isObject) {
            engine::AppendQuoted(text, value.keys[i]);
            text += ": ";
        }
        text += Text(value.items[i]);
    }
    return text + (isObject ? "}" : "]");
}

namespace {

// Where a value stands in the text. Those of an object begin with their keys.
struct Place {
    // In {"a": 1} the member begins at 1, its keyEnd is 4, its value stands at 6 and its end is 7.
    // Ends lie one behind the last character. Outside of objects begin and value are the same, and
    // the key is empty.
    std::size_t begin = 0, end = 0;
    std::size_t keyEnd = 0, value = 0;
    std::string key;
    std::vector<Place> items;
};

// Finds all places in a text that is known to be JSON.
class PlaceReader {
public:
    // The byte order mark is stepped over, not cut off, so that offsets still fit the whole text.
    explicit PlaceReader(std::string_view text) : _text(text) {
        if (text.starts_with("\xEF\xBB\xBF")) _at = 3;
    }
    Place Value() {
        Place place;
        Skip();
        place.begin = place.value = _at;
        char opening = _text[_at];
        if (opening == '{' || opening == '[')
            Items(place, opening == '{');
        else if (opening == '"')
            Quoted();
        else
            _at = std::min(_text.find_first_of(",]} \t\r\n/", _at), _text.size());
        // Blanks and comments behind the value are not part of it, and so outlast its replacement.
        place.end = _at;
        return place;
    }

private:
    // Skips blanks and comments.
    void Skip() {
        // Blanks and comments can take turns, so this goes on until neither is found. A line
        // comment ends before its line break, which the next round skips.
        for (;;) {
            _at = std::min(_text.find_first_not_of(" \t\r\n", _at), _text.size());
            auto opening = _text.substr(_at, 2);
            if (opening == "//")
                _at = std::min(_text.find('\n', _at), _text.size());
            else if (opening == "/*")
                _at = _text.find("*/", _at) + 2;
            else
                return;
        }
    }
    std::string_view Quoted() {
        auto from = _at;
        // The character behind a backslash is stepped over, so \" doesn't end the string. The
        // quotes are part of the answer.
        for (_at++; _text[_at] != '"'; _at++)
            if (_text[_at] == '\\') _at++;
        _at++;
        return _text.substr(from, _at - from);
    }
    void Items(Place& list, bool isObject) {
        _at++;
        for (Skip(); _text[_at] != '}' && _text[_at] != ']'; Skip()) {
            auto from = _at;
            std::string key;
            std::size_t keyEnd = 0;
            if (isObject) {
                // Parsing resolves escapes, so that the key can be compared with those of a Json
                // value.
                key = Json::Parse(Quoted(), "a key").text;
                keyEnd = _at;
                Skip();
                _at++;
            }
            auto& item = list.items.emplace_back(Value());
            item.keyEnd = keyEnd;
            item.begin = isObject ? from : item.begin;
            item.key = std::move(key);
            Skip();
            // The comma is optional here, so one behind the last item does no harm.
            if (_text[_at] == ',') _at++;
        }
        _at++;
    }

    std::string_view _text;
    std::size_t _at = 0;
};

using Values = std::span<const Json>;

class Editor {
public:
    // Keeps a reference and a view. Both the JsonEdit and the text have to outlive the editor.
    Editor(const JsonEdit& how, std::string_view text) : _how(how), _text(text) {}

    // Equal values return at once, so the file keeps its own spelling of them. The opening bracket
    // is checked because the file may write a value in another shape than the program does. A list
    // is edited item by item only if the file has as many items as `before`, and neither side is
    // empty. Whatever doesn't fit is replaced whole, from the value on, so a key before it stays.
    void Change(const Place& place, const Json& before, const Json& after) {
        if (SameJson(before, after)) return;
        char opening = _text[place.value];
        if (before.kind == Json::Object && after.kind == Json::Object && opening == '{') {
            if (ChangeKeys(place, before, after) || ChangeMembers(place, before, after)) return;
        } else if (before.kind == Json::List && after.kind == Json::List && opening == '[' &&
                   place.items.size() == before.items.size() && !before.items.empty() && !after.items.empty()) {
            if (_how.Rows && place.key == _how.Rows->key) return ChangeRows(place, before.items, after.items);
            return ChangeRun(place, 0, before.items, after.items, false);
        }
        Replace(place.value, place.end, _how.Text(after));
    }

    std::string Result() {
        // Stable, because several pieces can begin at one offset and have to keep the order in
        // which they were added. If the row 1, 2 grows by a 3 and gets a new row below, both
        // pieces stand at the end of the 2, and the 3 must come first.
        std::ranges::stable_sort(_pieces, {}, &Piece::begin);
        std::string result;
        std::size_t at = 0;
        for (auto& piece : _pieces) {
            if (piece.begin > at) result += _text.substr(at, piece.begin - at);
            result += piece.text;
            // Never goes back, so text that was already replaced isn't copied again.
            at = std::max(at, piece.end);
        }
        return result + std::string(_text.substr(at));
    }

private:
    struct Piece {
        std::size_t begin, end;
        std::string text;
    };
    void Replace(std::size_t begin, std::size_t end, std::string text) {
        _pieces.push_back({begin, end, std::move(text)});
    }

    // The blanks before a place, if nothing else stands before it in its line.
    std::optional<std::string> LineStart(std::size_t at) const {
        auto line = at ? _text.rfind('\n', at - 1) : _text.npos;
        line = line == _text.npos ? 0 : line + 1;
        auto blanks = _text.substr(line, at - line);
        if (blanks.find_first_not_of(" \t") != blanks.npos) return {};
        return "\n" + std::string(blanks);
    }

    // What stands between an item and a new one behind it: items in lines of their own stay so.
    std::string Gap(const Place& list, std::size_t item) const {
        auto start = LineStart(list.items[item].begin);
        // A next item in the same line means that lines hold several items, and then the new one
        // joins them with a blank.
        bool isFollowed = item + 1 < list.items.size() && !LineStart(list.items[item + 1].begin);
        return start && !isFollowed ? "," + *start : ", ";
    }

    // Removes the items from `first` up to `end`. Those of a run keep the line breaks around it.
    void Remove(const Place& list, std::size_t runStart, std::size_t first, std::size_t end) {
        // One comma has to go with the items. Behind a kept item of the run the cut takes the
        // comma before them: [1, 2, 3] without the 3 becomes [1, 2]. At the start of the run it
        // reaches to the next item: [1, 2] without the 1 becomes [2]. So a grid row that loses a
        // cell at either end keeps its line breaks.
        if (first >= end) return;
        auto& items = list.items;
        if (first > runStart)
            Replace(items[first - 1].end, items[end - 1].end, "");
        else if (end < items.size())
            Replace(items[first].begin, items[end].begin, "");
        else
            Replace(first ? items[first - 1].end : items[first].begin, items[end - 1].end, "");
    }

    // Whether nothing but keys was changed. Then their members keep all that is written in them.
    bool ChangeKeys(const Place& object, const Json& before, const Json& after) {
        // The file must have exactly the keys of `before`, in that order, since members are
        // matched by position from here on. If not, nothing has been recorded yet and
        // ChangeMembers can take over.
        bool isSame = std::ranges::equal(object.items, before.keys, {}, &Place::key) &&
                      std::ranges::equal(before.items, after.items, SameJson);
        for (std::size_t i = 0; isSame && i < after.keys.size(); i++) {
            if (before.keys[i] == after.keys[i]) continue;
            std::string key;
            engine::AppendQuoted(key, after.keys[i]);
            Replace(object.items[i].begin, object.items[i].keyEnd, key);
        }
        return isSame;
    }

    // False: the file knows none of the members, and is better written anew.
    bool ChangeMembers(const Place& object, const Json& before, const Json& after) {
        auto find = [&](const std::string& key) {
            // Searched from the back, so the last one counts when a key stands there twice.
            auto found = std::ranges::find(object.items.rbegin(), object.items.rend(), key, &Place::key);
            return found == object.items.rend() ? object.items.size() : std::size_t(object.items.rend() - found - 1);
        };
        auto isKnown = [&](const std::string& key) { return find(key) < object.items.size(); };
        // Also true when `after` has no members, so the object is then written anew as {}.
        if (std::ranges::none_of(after.keys, isKnown)) return false;
        // A member that the file has but `before` doesn't know is not gone, and stays in the text.
        auto isGone = [&](const Place& member) { return before.Find(member.key) && !after.Find(member.key); };
        bool fillsGaps = _how.FillsGaps && std::ranges::any_of(object.items, isGone);
        // The member behind which new ones go. The size means none so far: new members before the
        // first known one are gathered in atStart.
        auto last = object.items.size();
        std::string atStart;
        for (std::size_t i = 0; i < after.keys.size(); i++) {
            auto& key = after.keys[i];
            auto at = find(key);
            auto* old = before.Find(key);
            if (at < object.items.size()) {
                last = at;
                if (old)
                    Change(object.items[at], *old, after.items[i]);
                else
                    Replace(object.items[at].value, object.items[at].end, _how.Text(after.items[i]));
                continue;
            }
            // What the file leaves out has its usual value.
            if (old && !fillsGaps && SameJson(*old, after.items[i])) continue;
            std::string member;
            engine::AppendQuoted(member, key);
            member += ": " + _how.Text(after.items[i]);
            if (last < object.items.size())
                Replace(object.items[last].end, object.items[last].end, Gap(object, last) + member);
            else
                atStart += member + ", ";
        }
        if (!atStart.empty()) Replace(object.items[0].begin, object.items[0].begin, atStart);
        // Neighbours that are gone are removed in one go. If "a" and "b" were cut singly from
        // {"a": 1, "b": 2, "c": 3}, the comma before "c" would be left over.
        for (std::size_t i = 0; i < object.items.size(); i++) {
            auto first = i;
            while (i < object.items.size() && isGone(object.items[i])) i++;
            Remove(object, 0, first, i);
        }
        return true;
    }

    // Items from `first` on. What is the same at both ends stays.
    void ChangeRun(const Place& list, std::size_t first, Values before, Values after, bool isRow) {
        // For 1, 2, 3 becoming 1, 9, 2, 3, one item is the same at the start and two at the end,
        // so just the 9 is inserted behind the 1. The end may not count what the start already
        // has: with 1, 1 becoming 1 it finds nothing more. What lies between is changed in pairs,
        // and then the rest is removed or inserted.
        std::size_t same = 0, sameEnd = 0, least = std::min(before.size(), after.size());
        while (same < least && SameJson(before[same], after[same])) same++;
        while (sameEnd < least - same &&
               SameJson(before[before.size() - 1 - sameEnd], after[after.size() - 1 - sameEnd]))
            sameEnd++;
        std::size_t at = same, pairs = least - sameEnd;
        for (; at < pairs; at++) Change(list.items[first + at], before[at], after[at]);
        Remove(list, first, first + at, first + before.size() - sameEnd);
        for (std::size_t i = at; i < after.size() - sameEnd; i++) {
            auto text = _how.Text(after[i]);
            if (at) {
                auto& anchor = list.items[first + at - 1];
                Replace(anchor.end, anchor.end, (isRow ? ", " : Gap(list, first + at - 1)) + text);
            } else {
                Replace(list.items[first].begin, list.items[first].begin, text + ", ");
            }
        }
    }

    // Both column counts must be above 0, and the values must fill whole rows. Rows are compared
    // like the items of ChangeRun. If the width changes, no row equals another, and each pair goes
    // through ChangeRun.
    void ChangeRows(const Place& list, Values before, Values after) {
        auto wide = std::size_t(_how.Rows->columnsBefore), newWide = std::size_t(_how.Rows->columnsAfter);
        std::size_t rows = before.size() / wide, newRows = after.size() / newWide;
        auto row = [&](std::size_t i) { return before.subspan(i * wide, wide); };
        auto newRow = [&](std::size_t i) { return after.subspan(i * newWide, newWide); };
        auto isSame = [&](std::size_t i, std::size_t j) { return std::ranges::equal(row(i), newRow(j), SameJson); };
        std::size_t same = 0, sameEnd = 0, least = std::min(rows, newRows);
        while (same < least && isSame(same, same)) same++;
        while (sameEnd < least - same && isSame(rows - 1 - sameEnd, newRows - 1 - sameEnd)) sameEnd++;
        std::size_t at = same;
        for (; at < least - sameEnd; at++) ChangeRun(list, at * wide, row(at), newRow(at), true);
        Remove(list, 0, at * wide, (rows - sameEnd) * wide);
        // New rows take the line break and indent of the first cell, or a blank if that cell
        // doesn't begin its line.
        auto start = LineStart(list.items[0].begin).value_or(" ");
        for (std::size_t i = at; i < newRows - sameEnd; i++) {
            std::string line;
            for (auto& cell : newRow(i)) line += (line.empty() ? "" : ", ") + _how.Text(cell);
            // Places belong to the old text, so the old width finds the last cell of the row
            // above.
            if (at)
                Replace(list.items[at * wide - 1].end, list.items[at * wide - 1].end, "," + start + line);
            else
                Replace(list.items[0].begin, list.items[0].begin, line + "," + start);
        }
    }

    const JsonEdit& _how;
    std::string_view _text;
    std::vector<Piece> _pieces;
};
}

// The text must be valid JSON, comments aside, since PlaceReader doesn't check it.
std::string JsonEdit::Apply(std::string_view text, const Json& before, const Json& after) const {
    Editor editor(*this, text);
    editor.Change(PlaceReader(text).Value(), before, after);
    return editor.Result();
}
