#pragma once
#include "core/engine.h"
#include <functional>

namespace engine {
class Label;
class TextField;
class Toggle;
}

// Asks the maker for a text, or only for a yes. What comes of it is up to the callbacks, which close it, too.
class EntryDialog : public Component {
public:
    // Gets the text of the field. None when the dialog has no field.
    using Answer = std::function<void(const std::optional<std::string>& text)>;

    void Describe(Fields& fields) override;
    void Init(const std::string& title, const std::string& description, const std::string& okText,
              const std::string& defaultText, Answer onOk, Answer onCancel);
    void OnOkPressed() { Tell(_onOkPressed); }
    void OnCancelPressed() { Tell(_onCancelPressed); }

private:
    void Tell(const Answer& answer) const;
    Ref<engine::Label> _title, _description;
    Ref<engine::TextField> _input;
    Ref<SceneObject> _okButton;
    Answer _onOkPressed, _onCancelPressed;
};

// Shows a hint while somebody writes a text that contains a certain word.
class InputFieldTooltip : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override;
    void OnSelected();

    std::string MatchText;

private:
    void OnValueChanged(const std::string& text);
    bool Matches(const std::string& text) const;
    void Show(bool isShown);
    Ref<engine::TextField> _input;
    Ref<SceneObject> _hint;
};

// A toggle that opens and closes a panel.
class TogglePanel : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void OnToggle();

    Ref<engine::Toggle> MyToggle;
    Ref<SceneObject> Panel;
};
