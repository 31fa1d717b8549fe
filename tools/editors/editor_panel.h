#pragma once
#include "core/engine.h"
#include "engine/ui/text_field.h"
#include <functional>

namespace engine {
class DropDown;
}

// A panel of the level editor. It shows a part of the working level (Editing), and changes only what somebody edited:
//     bool isRead = Take(Width, width) & Take(Height, height);
//     if (!isRead) return; // nothing is written before all of it could be read
class EditorPanel : public Component {
public:
    void Describe(Fields& fields) override;

    // Another level, or another state of it, is the working one.
    virtual void InitWithData() = 0;

    // The level is about to be saved.
    virtual void OnSave() { Write(); }

    // A field was left. What was edited becomes a step.
    void OnEdited() {
        Step([this] { Write(); });
    }

    // Something typed that can't be taken: what stands in a red field.
    std::optional<std::string> Mistake() const;

protected:
    // Writes what was edited into the level: all of it, or nothing when a part can't be read.
    virtual void Write() {}

    // Changes the level. If it is another one then, the step is recorded and the panel filled anew.
    void Step(const std::function<void()>& change);

    // Whether the level was only opened. Panels then begin with nothing selected, and else keep what they show.
    static bool IsJustOpened();

    // Offers these, and shows one of them.
    static void Show(const Ref<engine::DropDown>& list, const std::vector<std::string>& options, int choice);

    using Field = Ref<engine::TextField>;

    // Fills a field, and remembers with what. Only one that was edited since counts.
    void Show(const Field& field, const std::string& text);
    void Show(const Field& field, int number) { Show(field, std::to_string(number)); }
    void Show(const Field& field, float number);

    // One that has its old text back isn't red any more.
    bool IsEdited(const Field& field) const;

    // Takes what was edited, and nothing from other fields. An empty one stands for 0. False, and the field is red: that
    // is no such number.
    bool Take(const Field& field, int& number) const;
    bool Take(const Field& field, float& number) const;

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

// Makes a column as long as it has to be. Rows that stay are only filled anew, and each new one is handed to `made`.
template <class Row, class Made> void ResizeRows(std::vector<Ref<Row>>& rows, std::size_t count,
                                                 const std::shared_ptr<Template>& from, const Ref<SceneObject>& parent,
                                                 Made made) {
    for (; rows.size() > count; rows.pop_back())
        if (rows.back()) engine::Destroy(&rows.back()->Object());
    while (rows.size() < count) {
        auto object = engine::Instantiate(from, parent);
        auto row = object ? object->Find<Row>() : nullptr;
        if (!row) return;
        rows.push_back(row);
        made(row);
    }
}
