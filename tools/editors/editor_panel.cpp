#include "tools/editors/editor_panel.h"
#include "engine/base/text.h"
#include <cmath>

void EditorPanel::Show(const Field& field, const std::string& text) {
    EditorFields::Show(field, text);
    auto known = std::ranges::find(_shown, field, [](auto& entry) { return entry.first; });
    if (known != _shown.end())
        known->second = text;
    else
        _shown.emplace_back(field, text);
}
bool EditorPanel::IsEdited(const Field& field) const {
    auto known = std::ranges::find(_shown, field, [](auto& entry) { return entry.first; });
    return field && known != _shown.end() && known->second != field->Text();
}

void EditorFields::Show(const Field& field, const std::string& text) {
    if (!field) return;
    field->SetSilently(text);
    SetWrong(field, false);
}

std::optional<int> EditorFields::Number(const Field& field) {
    auto number = field ? engine::ToInteger(engine::Trimmed(field->Text())) : std::nullopt;
    bool fits = number && *number >= INT32_MIN && *number <= INT32_MAX;
    SetWrong(field, !fits);
    return fits ? std::optional(int(*number)) : std::nullopt;
}
std::optional<float> EditorFields::Decimal(const Field& field) {
    auto number = field ? engine::ToNumber(engine::Trimmed(field->Text())) : std::nullopt;
    bool fits = number && std::isfinite(float(*number));
    SetWrong(field, !fits);
    return fits ? std::optional(float(*number)) : std::nullopt;
}

void EditorFields::SetWrong(const Field& field, bool isWrong) {
    if (auto ring = field ? field->Object().Child("Wrong") : nullptr) ring->SetActive(isWrong);
}

static EditorFields::Field FieldInUse() {
    auto selected = engine::Pointer->Selected();
    auto field = selected ? selected->Find<engine::TextField>() : nullptr;
    return field && field->Focused() ? field : nullptr;
}
bool EditorFields::IsTyping() { return bool(FieldInUse()); }
void EditorFields::Leave() {
    if (auto field = FieldInUse()) field->Unfocus();
}
