#pragma once
#include "core/engine.h"
#include "ui/steps/menu_steps.h"
#include "world/world_animal_hiding.h"

class ChoiceTask;
class CustomizationChoice;
namespace engine {
class Button;
class Image;
class Picture;
}

// The player picks one of several looks for a place. Each shows in the world as soon as it is pressed; it counts when it
// is confirmed, and is paid for then.
class CustomizationWidget : public Component {
public:
    void Describe(Fields& fields) override;

    // A forced one can't be closed without a choice.
    void Init(const Ref<ChoiceTask>& choiceTask, bool force);
    void ChoicePressed(int index);
    void SubmitPressed();
    void ClosePressed();
    void OnDestroyed() override;

    Ref<engine::Button> CloseButton, SubmitButton;
    std::shared_ptr<Template> ChoicePrefab;
    Ref<SceneObject> ButtonsParent;

    // A larger picture of the look that is picked, if it has one, and what lies behind that.
    Ref<engine::Image> ChoiceScreenImage;
    Ref<SceneObject> ChoiceScreenImageBG;

    // The player's coins, shown where something costs any.
    Ref<SceneObject> Purse;

    // The first look is picked at once.
    bool AutoSelect = true;

private:
    void ShowPreview(const std::shared_ptr<engine::Picture>& picture);
    void Close();

    // Who closes it from outside has the first look taken, or the present one kept. The story waits for an answer.
    void OnMenuPopped(const std::string& name);
    std::vector<Ref<CustomizationChoice>> _choices;
    Ref<ChoiceTask> _choiceTask;
    bool _force = false, _isExplained = false;
    int _pickIndex = -1;

    // Nobody has pressed what is picked just now.
    bool _isAutoSelectChoice = false;

    // Hides the animals, or one would stand before what there is to choose from.
    void HideAnimals(bool hide);
    WorldAnimalHiding _animals;
    bool _hasHidden = false;
};

// Opens the widget, and waits until it is closed.
class ActionCustomizationWidget : public ActionMenu {
public:
    ActionCustomizationWidget(const Ref<ChoiceTask>& choiceTask, bool force);
    void OnEnter() override;

    // Ends it when the place has gone.
    void OnUpdate() override;

private:
    Ref<ChoiceTask> _choiceTask;
    bool _force;
};
