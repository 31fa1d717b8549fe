/*
 * Lets the player write into a label by keyboard. Typed text and text set from code both pass
 * through Insert, which takes them character by character and leaves out what the field refuses.
 * While the field has the focus, each update edits first, then redraws and tells of the change;
 * the late update places the caret mark and scrolls a single line. _caret counts characters, not
 * bytes, and names the gap before the character of that number.
 */
#include "engine/ui/text_field.h"
#include "engine/base/text.h"
#include "engine/input/input.h"
#include "engine/render/text/label.h"

namespace engine {

static const Register<TextField> registered("TextField");

void TextField::Describe(Fields& fields) {
    Control::Describe(fields);
    fields("Text", _text);
    ENGINE_FIELDS(Shown, Placeholder, CaretMark, Accepts, MaxCharacters, ManyLines, MarksAll, Change, End);
    fields("Set", &TextField::Set);
}

// ---- Its text

static std::size_t ByteAt(const std::string& text, int character) { return FirstCharacters(text, character).size(); }

// Whether a text may stand in the field, also one that is still being written, such as "-".
bool TextField::Accept(std::string_view text) const {
    if (Accepts == TextInput::Text) return true;
    if (text.starts_with('-')) text.remove_prefix(1);
    // For whole numbers the point counts as used from the start, so the first one is refused
    // already. A decimal takes "1.5" but not "1.5.2". An empty rest passes, which lets a lone "-"
    // stand.
    bool hasPoint = Accepts == TextInput::WholeNumber;
    return std::ranges::all_of(
        text, [&](char c) { return (c >= '0' && c <= '9') || (c == '.' && !std::exchange(hasPoint, true)); });
}

// Judges the whole text that would result, not the character alone: in a number, "-" goes in at
// the front of "12" but not between its digits. A refused character is skipped and the rest goes
// on, so "1a2" becomes "12".
void TextField::Insert(std::string_view typed) {
    int count = CountCharacters(_text);
    for (std::size_t place = 0; place < typed.size() && (MaxCharacters <= 0 || count < MaxCharacters);) {
        char32_t character = NextCharacter(typed, place);
        if ((character < ' ' && !(character == '\n' && ManyLines)) || character == 127) continue;
        std::string next = _text, added;
        AppendCharacter(added, character);
        next.insert(ByteAt(next, _caret), added);
        if (!Accept(next)) continue;
        _text = std::move(next);
        _caret++;
        count++;
    }
}

// Positions outside the text do nothing, so Backspace at the start and Delete at the end need no
// check. A character may take several bytes, hence the two calls of ByteAt.
void TextField::Erase(int position) {
    if (position < 0 || position >= CountCharacters(_text)) return;
    std::size_t begin = ByteAt(_text, position);
    _text.erase(begin, ByteAt(_text, position + 1) - begin);
    _caret = position;
}

// The text has to come as a copy: OnEnabled passes _text itself, which is emptied here before it
// is inserted again. The caret ends up behind the last accepted character.
void TextField::SetSilently(std::string text) {
    _text.clear();
    _caret = 0;
    Insert(text);
    Show();
}
void TextField::Set(std::string text) {
    std::string old = _text;
    SetSilently(std::move(text));
    // Compared after the filter: setting "5a" on a whole number that reads "5" tells nobody.
    if (_text != old) Tell();
}
void TextField::Tell() {
    // A listener of Change may set the text again; the copy gives Changed the same text all the
    // same.
    std::string text = _text;
    Raise(Change, text);
    Changed.Invoke(text);
}

void TextField::SetCaret(int position) {
    _caret = std::clamp(position, 0, CountCharacters(_text));
    _marked = false;
}

// ---- Editing

void TextField::Focus() {
    if (_focused || !Interactable() || !ActiveAndEnabled()) return;
    // Set before Select, so that an OnSelected raised from there finds the field focused and
    // returns at once.
    _focused = true;
    _caret = CountCharacters(_text);
    _marked = MarksAll && !ManyLines && !_text.empty();
    Pointer->Select(Object());
    // A handler may have taken the focus away during Select; typing must not be switched on then.
    if (!_focused) return;
    Input->SetTyping(true);
    Selected.Invoke(_text);
}

void TextField::Unfocus() {
    // The exchange lets only one call through per focus. The Select below may lead back here by
    // way of OnDeselected, and End would be raised twice.
    if (!std::exchange(_focused, false)) return;
    Input->SetTyping(false);
    if (Pointer->Selected() == Object()) Pointer->Select(nullptr);
    std::string text = _text;
    Raise(End, text);
    Ended.Invoke(text);
}

void TextField::OnSelected() {
    // A press may still become a drag, so there the click decides.
    if (!_pressed) Focus();
}
void TextField::OnDeselected() { Unfocus(); }
void TextField::OnDisabled() {
    Unfocus();
    Control::OnDisabled();
}

void TextField::OnPointerClick(const PointerEvent& event) {
    if (!Interactable()) return;
    bool wasFocused = _focused;
    Focus();
    // The click that marked the whole text must not place the caret, as that would drop the mark.
    if (!wasFocused && _marked) return;
    _marked = false;
    auto point = Shown ? PointIn(Shown->Object().Find<UIRect>(), event) : std::nullopt;
    if (!point) return;
    Rect box = Shown->TextBox();
    Vector2 from{point->x - box.x, point->y - box.y - box.height};
    // The line counts more than the place in it.
    auto farness = [&](int position) {
        // The same third of the letter size is added where the caret mark is placed. One unit of
        // height weighs as much as 1000 aside.
        Vector2 way = PlaceOf(position) + Vector2{0, Shown->Style().size / 3} - from;
        return std::abs(way.y) * 1000 + std::abs(way.x);
    };
    int nearest = 0;
    // There is one gap more than characters: "abc" has 0 to 3. On a tie the earlier one stays.
    for (int i = 1, count = CountCharacters(_text); i <= count; i++)
        if (farness(i) < farness(nearest)) nearest = i;
    SetCaret(nearest);
}

void TextField::OnUpdate() {
    if (!_focused) return;
    // A group around it may have been switched off.
    if (!Interactable()) return Unfocus();
    // However many keys came in one update, the listeners hear of it once, and not at all if the
    // text ends as it was. Return is looked at last, so Change comes before End.
    std::string old = _text;
    Edit();
    if (_text != old) {
        Show();
        Tell();
    }
    if (!ManyLines && Input->WasPressed(Key::Return)) Unfocus();
}

void TextField::Edit() {
    bool erases = Input->WasTyped(Key::Backspace) || Input->WasTyped(Key::Delete);
    // Typing or erasing replaces the marked text as a whole. It is kept aside, since typed
    // characters may all be refused, and then text, caret and mark come back.
    if (_marked && (erases || !Input->Typed().empty())) {
        std::string old = std::exchange(_text, "");
        SetCaret(0);
        Insert(Input->Typed());
        if (erases || !_text.empty()) return;
        // Nothing that it accepts.
        _text = std::move(old);
        _caret = CountCharacters(_text);
        _marked = true;
    }
    // SetCaret keeps the position within the text and drops the mark, so moving the caret leaves a
    // marked text in place.
    if (Input->WasTyped(Key::Left)) SetCaret(_caret - 1);
    if (Input->WasTyped(Key::Right)) SetCaret(_caret + 1);
    if (Input->WasPressed(Key::Home)) SetCaret(0);
    if (Input->WasPressed(Key::End)) SetCaret(CountCharacters(_text));
    if (Input->WasTyped(Key::Backspace)) Erase(_caret - 1);
    if (Input->WasTyped(Key::Delete)) Erase(_caret);
    if (ManyLines && Input->WasTyped(Key::Return)) Insert("\n");
    if (!Input->Typed().empty()) Insert(Input->Typed());
}

// ---- Its look

void TextField::OnEnabled() {
    // The player's text shows as it is.
    if (Shown) Shown->Style().tags = false;
    SetSilently(_text);
    if (CaretMark) CaretMark->Object().SetActive(false);
}

void TextField::Show() {
    if (Shown) Shown->SetText(_text);
    if (Placeholder) Placeholder->Object().SetActive(_text.empty());
}

// Needs Shown; the callers check it. Behind the last character it answers the right end of the
// last glyph, unless a new line has begun or there is no text.
Vector2 TextField::PlaceOf(int position) const {
    const TextLayout& layout = Shown->Layout();
    std::size_t place = std::size_t(position);
    if (place < layout.glyphs.size()) return {layout.glyphs[place].x, layout.glyphs[place].y};
    bool isNewLine = _text.empty() || _text.back() == '\n';
    if (!isNewLine && !layout.glyphs.empty())
        return {layout.glyphs.back().x + layout.glyphs.back().advance, layout.glyphs.back().y};
    // The caret stands where a further letter would stand.
    Rect box = Shown->TextBox();
    // An empty text or a line just begun has no glyph to go by. For "ab\n" the added "0" lands on
    // the second line, and its place is the caret's.
    auto trial = LayOut(_text + "0", Shown->Style(), {box.width, box.height});
    return trial.glyphs.empty() ? Vector2() : Vector2{trial.glyphs.back().x, trial.glyphs.back().y};
}

// The caret becomes as wide as the text, and the text shines through.
void TextField::ShowMark() {
    if (!CaretMark || !MarksAll) return;
    constexpr float seen = 0.35f;
    // Remembered before the first widening. Otherwise the width would grow with each call: a caret
    // of 2 over a text of 80 becomes 82, then 162.
    if (_caretWidth <= 0) _caretWidth = CaretMark->Size().x;
    float width = _marked ? Shown->Layout().size.x : 0;
    CaretMark->SetSize({width + _caretWidth, CaretMark->Size().y});
    if (auto image = CaretMark->Object().Find<Renderer>()) image->SetAlpha(_marked ? seen : 1);
    // OnLateUpdate has just set the position afresh, so the shift does not add up from one frame
    // to the next.
    CaretMark->Object().SetLocalPosition(CaretMark->Object().LocalPosition() - Vector3{width / 2, 0, 0});
}

void TextField::OnLateUpdate() {
    Control::OnLateUpdate();
    if (!Shown) return;
    if (CaretMark && CaretMark->Object().Active() != _focused) CaretMark->Object().SetActive(_focused);
    // A field that lost the focus while scrolled goes on once more, to bring its label back.
    if (!_focused && _scrolled == 0) return;
    Vector2 caret = PlaceOf(_caret);
    Rect box = Shown->TextBox();
    if (CaretMark)
        CaretMark->Object().SetLocalPosition(
            {box.x + caret.x, box.y + box.height + caret.y + Shown->Style().size / 3, 0});
    ShowMark();
    if (ManyLines) return;

    // A line that is longer than the field moves along with the caret.
    float scrolled = _focused ? std::clamp(_scrolled, caret.x - box.width, std::max(caret.x, 0.f)) : 0;
    // The limits keep the caret inside the box: with a width of 100 and the caret at 130, the
    // label scrolls to 30; when the caret returns to 20, it scrolls back to 20.
    if (scrolled == _scrolled) return;
    // Only the difference is applied, so at 0 the label is back at the position it was given.
    if (auto rect = Shown->Object().Find<UIRect>())
        rect->SetPosition(rect->Position() - Vector2{scrolled - _scrolled, 0});
    _scrolled = scrolled;
}
}
