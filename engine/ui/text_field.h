#pragma once
#include "engine/ui/control.h"

namespace engine {

class Label;

ENGINE_ENUM(TextInput, Text, WholeNumber, Decimal)

// A text that the player writes. A click begins it; return, a press beside it or hiding it ends it.
class TextField : public Control {
public:
    void Describe(Fields& fields) override;

    // The second one is seen while the text is empty.
    Ref<Label> Shown, Placeholder;

    // An object below Shown that marks the caret.
    Ref<UIRect> CaretMark;

    TextInput Accepts = TextInput::Text;

    // 0 allows any number.
    int MaxCharacters = 0;

    bool ManyLines = false;

    // Whether the first click marks the whole text: what is typed next takes its place.
    bool MarksAll = false;
    const std::string& Text() const { return _text; }

    // What the field does not accept is left out.
    void Set(std::string text);
    void SetSilently(std::string text);

    bool Focused() const { return _focused; }
    void Focus();

    // Ends the editing.
    void Unfocus();

    // Counted in characters.
    int Caret() const { return _caret; }
    void SetCaret(int position);

    // Called with the text.
    std::vector<Binding> Change, End;

    // Selected is raised when the field gets the focus.
    Handlers<std::string> Changed, Ended, Selected;

    bool TakesClicks() const override { return true; }
    void OnPointerClick(const PointerEvent&) override;
    void OnSelected() override;
    void OnDeselected() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnUpdate() override;
    void OnLateUpdate() override;

private:
    bool Accept(std::string_view text) const;
    void Insert(std::string_view typed);
    void Erase(int position);
    void Edit();
    void ShowMark();
    void Tell();
    void Show();

    // The place of the gap before a character, counted from the upper left corner of the label.
    Vector2 PlaceOf(int position) const;

    std::string _text;
    bool _focused = false;
    int _caret = 0;
    bool _marked = false;
    float _caretWidth = 0;

    // How far the label was moved to the left.
    float _scrolled = 0;
};
}
