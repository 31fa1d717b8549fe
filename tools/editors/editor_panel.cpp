/*
 * Fills the text fields of the editor panels and reads back those whose text has changed since.
 * Showing a field stores its text in _shown. Take later compares the two and parses what differs,
 * and Step compares the level before and after to decide whether there is a step to record.
 * EditorFields parses and marks single fields and keeps no state of its own.
 */
#include "tools/editors/editor_panel.h"
#include "engine/base/text.h"
#include "engine/ui/drop_down.h"
#include "tools/editors/level/level_editing.h"
#include <cmath>

void EditorPanel::Describe(Fields& fields) { fields("OnEdited", &EditorPanel::OnEdited); }

// Both states are compared as JSON, so a change that ends where it began records no step, and the
// panel isn't filled anew.
void EditorPanel::Step(const std::function<void()>& change) {
    auto before = Editing->LevelDef->ToJson();
    change();
    if (Editing->LevelDef->ToJson() == before) return;
    Editing->Record();
    InitWithData();
}
bool EditorPanel::IsJustOpened() { return !Editing->undoManager.CanUndo() && !Editing->undoManager.CanRedo(); }

void EditorPanel::Show(const Ref<engine::DropDown>& list, const std::vector<std::string>& options, int choice) {
    if (!list) return;
    // A shorter list would tell of another choice.
    list->SetSilently(0);
    if (list->Options != options) list->SetOptions(options);
    list->SetSilently(choice);
}

void EditorPanel::Show(const Field& field, float number) { Show(field, engine::ToText(number)); }
void EditorPanel::Show(const Field& field, const std::string& text) {
    EditorFields::Show(field, text);
    // Each field has one entry. Showing it again replaces the remembered text, and so the field
    // counts as unedited.
    auto known = std::ranges::find(_shown, field, [](auto& entry) { return entry.first; });
    if (known != _shown.end())
        known->second = text;
    else
        _shown.emplace_back(field, text);
}
// Also puts the ring out on an unedited field, so asking has an effect on the screen. A field that
// was never shown counts as unedited.
bool EditorPanel::IsEdited(const Field& field) const {
    auto known = std::ranges::find(_shown, field, [](auto& entry) { return entry.first; });
    bool isEdited = field && known != _shown.end() && known->second != field->Text();
    if (!isEdited) EditorFields::SetWrong(field, false);
    return isEdited;
}

std::optional<std::string> EditorPanel::Mistake() const {
    for (auto& [field, text] : _shown) {
        auto ring = field && field->Text() != text ? field->Object().Child("Wrong") : nullptr;
        if (ring && ring->Active()) return field->Text();
    }
    return std::nullopt;
}

// For a width of 9, an untouched field answers true and an empty one gives 0. With "x" the answer
// is false and the 9 stays.
bool EditorPanel::Take(const Field& field, int& number) const {
    if (!IsEdited(field)) return true;
    auto written = field->Text().empty() ? std::optional(0) : EditorFields::Number(field);
    number = written.value_or(number);
    return written.has_value();
}
bool EditorPanel::Take(const Field& field, float& number) const {
    if (!IsEdited(field)) return true;
    auto written = field->Text().empty() ? std::optional(0.f) : EditorFields::Decimal(field);
    number = written.value_or(number);
    return written.has_value();
}

void EditorFields::Show(const Field& field, const std::string& text) {
    if (!field) return;
    field->SetSilently(text);
    SetWrong(field, false);
}

std::optional<int> EditorFields::Number(const Field& field) {
    auto number = field ? engine::ToInteger(engine::Trimmed(field->Text())) : std::nullopt;
    // Checked before the cast: 3000000000 is an integer, but would not survive as an int.
    bool fits = number && *number >= INT32_MIN && *number <= INT32_MAX;
    SetWrong(field, !fits);
    return fits ? std::optional(int(*number)) : std::nullopt;
}
std::optional<float> EditorFields::Decimal(const Field& field) {
    auto number = field ? engine::ToNumber(engine::Trimmed(field->Text())) : std::nullopt;
    // A number too big for a float, such as 1e39, turns infinite and is refused.
    bool fits = number && std::isfinite(float(*number));
    SetWrong(field, !fits);
    return fits ? std::optional(float(*number)) : std::nullopt;
}

void EditorFields::SetWrong(const Field& field, bool isWrong) {
    if (auto ring = field ? field->Object().Child("Wrong") : nullptr) ring->SetActive(isWrong);
}

// A selected field doesn't count until it has the focus too.
static EditorFields::Field FieldInUse() {
    auto selected = engine::Pointer->Selected();
    auto field = selected ? selected->Find<engine::TextField>() : nullptr;
    return field && field->Focused() ? field : nullptr;
}
bool EditorFields::IsTyping() { return bool(FieldInUse()); }
void EditorFields::Leave() {
    if (auto field = FieldInUse()) field->Unfocus();
}
