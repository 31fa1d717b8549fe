#pragma once
#include "core/engine.h"

namespace engine {
class Label;
}

// Writes the goals of the level anew, from up to four rows of a kind, a colour and a count.
class RecipeModePanel : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;

    // A button of a row waits for a choice.
    void OnTypeSelectPressed(const Ref<SceneObject>& button);
    void OnTypeBtnClicked(const std::string& name) { Choose(name, TypeSelector); }
    void OnColorBtnClicked(const std::string& name) { Choose(name, ColorSelector); }

    // Empties the row of a button.
    void OnDelete(const Ref<SceneObject>& button);
    void OnSaveGoals();

    Ref<SceneObject> Goal1, Goal2, Goal3, Goal4, TypeSelector, ColorSelector;
    std::shared_ptr<Template> ChoiceButton;

private:
    std::array<Ref<SceneObject>, 4> Rows() const { return {Goal1, Goal2, Goal3, Goal4}; }
    void Offer(const std::vector<std::string>& names, const Ref<SceneObject>& grid,
               void (RecipeModePanel::*choose)(const std::string&));
    void Choose(const std::string& name, const Ref<SceneObject>& grid);

    // The button whose text the next choice is.
    Ref<SceneObject> currentSelector;
};
