/*
 * Writes typed text to a label and checks whether its font has the characters. If one is missing,
 * the label changes to Arial.
 */
#include "social/friends/name_field_detection.h"
#include "engine/base/text.h"
#include "engine/render/text/label.h"

static const Register<NameFieldDetection> registered("NameFieldDetection");

bool NameFieldDetection::ShouldBeArial() const {
    if (!Label) return false;
    // A label without a font of its own is measured against the built-in one.
    auto font = Label->Style().font ? Label->Style().font : engine::Font::BuiltIn();
    auto& text = Label->Text();
    for (std::size_t position = 0; position < text.size();)
        if (!font->Has(engine::NextCharacter(text, position))) return true;
    return false;
}

void NameFieldDetection::TextUpdated() {
    if (!Label) return;
    auto& style = Label->Style();
    style.tags = false;
    _fontSize = int(style.size);
    _startFont = style.font;
    // The change happens once; later texts keep Arial, even if the first font could show them.
    if (_arialSet || !ShouldBeArial()) return;
    _arialSet = true;
    style.font = engine::Resources->Load<engine::Font>("Fonts/Arial");
    style.size = float(_fontSize);
}

void NameFieldDetection::Show(const Ref<NameFieldDetection>& name, std::string text) {
    if (!name || !name->Label) return;
    name->Label->SetText(std::move(text));
    name->TextUpdated();
}
