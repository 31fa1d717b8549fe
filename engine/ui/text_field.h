#pragma once
#include "engine/ui/control.h"

namespace engine {

class Label;

ENGINE_ENUM(TextInput, Text, WholeNumber, Decimal)

// A text that the player writes. A click begins it; return, a press beside it or hiding it ends it.
class TextField : public Control {
public:
    void Describe(Fields& fields) override;
    Ref<Label> Shown, Placeholder; // the placeholder shows while the text is empty
    Ref<UIRect> CaretMark;         // below Shown
    TextInput Accepts = TextInput::Text;
    int MaxCharacters = 0; // 0: any number
    bool ManyLines = false;
    const std::string& Text() const { return _text; }
    void Set(std::string text); // what the field does not accept is left out
    void SetSilently(std::string text);
    bool Focused() const { return _focused; }
    void Focus();
    void Unfocus();                      // ends the editing
    int Caret() const { return _caret; } // in characters
    void SetCaret(int position);
    std::vector<Binding> Change, End;               // given the text
    Handlers<std::string> Changed, Ended, Selected; // Selected: it gets the focus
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
    void Tell();
    void Show();
    Vector2 PlaceOf(int position) const; // of the gap before a character, from the upper left corner of the label

    std::string _text;
    bool _focused = false;
    int _caret = 0;
    float _scrolled = 0; // how far the label was moved to the left
};
}
