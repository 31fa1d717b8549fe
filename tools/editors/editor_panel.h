#pragma once
#include "core/engine.h"
#include "engine/ui/text_field.h"

// A panel of the level editor. It shows a part of the working level (Editing), and changes only what somebody edited.
class EditorPanel : public Component {
public:
    // Another level, or another state of it, is the working one.
    virtual void InitWithData() = 0;

    // The level is about to be saved.
    virtual void OnSave() {}

protected:
    using Field = Ref<engine::TextField>;

    // Fills a field, and remembers with what. Only one that was edited since counts.
    void Show(const Field& field, const std::string& text);
    void Show(const Field& field, int number) { Show(field, std::to_string(number)); }
    bool IsEdited(const Field& field) const;

private:
    std::vector<std::pair<Field, std::string>> _shown;
};

// The text fields of the editors. What can't be read turns red, and the last good value stays.
namespace EditorFields {
using Field = Ref<engine::TextField>;

// Fills a field without telling anybody.
void Show(const Field& field, const std::string& text);
inline void Show(const Field& field, int number) { Show(field, std::to_string(number)); }

// None, and the field is red: that is no such number.
std::optional<int> Number(const Field& field);
std::optional<float> Decimal(const Field& field);
void SetWrong(const Field& field, bool isWrong);

// Whether somebody types. Then keys are text and no shortcuts.
bool IsTyping();

// Ends the writing, so that what stands in the field counts.
void Leave();
}
