/*
 * Gives a button's label its words, place, colors and shadow to match the button's state. OnStart
 * keeps the label's first look as the free one, and places are counted from it, so repeated calls
 * don't add up. Refresh goes by whether the button can be pressed, while the pointer events show a
 * press and its end.
 */
#include "ui/button_text_pressed.h"
#include "core/text/localizer.h"
#include "engine/render/text/label.h"
#include "engine/ui/control.h"
#include "ui/text_fixer.h"

static const Register<ButtonTextPressed> registered("ButtonTextPressed");

void ButtonTextPressed::Describe(Fields& fields) {
    ENGINE_FIELDS(DownOffset, UpScale, DownScale, DownColor, DownShadowColor, DownShadowOffset);
    fields("Refresh", &ButtonTextPressed::Refresh);
    fields("SetText", &ButtonTextPressed::SetText);
}

void ButtonTextPressed::OnStart() {
    _text = Object().FindBelow<engine::Label>();
    _button = Object().Find<engine::Control>();
    if (_text) {
        _original = {_text->Object().LocalPosition(), _text->Tint(), _text->ShadowColor, _text->ShadowOffset};
        // The size to return to is UpScale, not the scale the object has now.
        _originalScale = UpScale;
    }
    Refresh();
}

void ButtonTextPressed::SetText(const std::string& text) {
    if (_text) FixedText(_text, text);
}

void ButtonTextPressed::Show(const char* term, const Look& look) {
    if (!_text) return;
    SetText(Localizer::Key(term));
    _text->Object().SetLocalPosition(look.place);
    _text->SetTint(look.color);
    // Words without a shadow get none.
    if (_original.shadow.a <= 0) return;
    _text->ShadowColor = look.shadow;
    _text->ShadowOffset = look.shadowOffset;
}

void ButtonTextPressed::ShowFree() {
    // A button that can't be pressed keeps its words when the pointer leaves.
    if (_button && _button->Interactable()) Show("select", _original);
}

void ButtonTextPressed::Refresh() {
    if (!_button || _button->Interactable()) return ShowFree();
    // From y 10 the default offset leads to 8.5, however often this runs.
    Show("animal_selected", {_original.place + DownOffset, DownColor, DownShadowColor, _original.shadowOffset});
    GrowBack();
}

void ButtonTextPressed::GrowBack() {
    // If the object is already being tweened, a second tween would fight over its scale, so none
    // is started.
    if (!engine::Schedule->IsBusy(&Object())) engine::Scale(&Object(), _originalScale, 0.3f).With(Ease::OutBack);
}

void ButtonTextPressed::OnSelected() {
    if (!_text) return;
    Show("select", {_original.place + DownOffset, _text->Tint(), DownShadowColor, DownShadowOffset});
    Object().SetLocalScale(DownScale);
}
void ButtonTextPressed::OnPointerLeave(const engine::PointerEvent&) {
    ShowFree();
    GrowBack();
}
