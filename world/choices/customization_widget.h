#pragma once
#include "core/engine.h"
#include "story/menu_steps.h"

class ChoiceTask;
class CustomizationWidget;
namespace engine {
class Button;
class Image;
class Label;
class Picture;
}

// What a look of a place costs, in coins. 0 for what is free or has been bought.
namespace ChoiceCosts {
int GetCost(std::string_view taskId, int index);
}

// The button of one look: its picture, its price, and a frame when it is the chosen one.
class CustomizationChoice : public Component {
public:
    void Describe(Fields& fields) override;
    void Init(const Ref<CustomizationWidget>& widget, const ChoiceTask& task, int index);
    void Pressed();
    void ShowChosen(bool show);

    Ref<engine::Image> Icon;
    Ref<SceneObject> Glow, Price;
    Ref<engine::Label> PriceLabel;

private:
    Ref<CustomizationWidget> _widget;
    int _index = 0, _cost = 0;
};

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

    Ref<engine::Button> CloseButton, SubmitButton;
    std::shared_ptr<Template> ChoicePrefab;
    Ref<SceneObject> ButtonsParent;

    // A larger picture of the look that is picked, if it has one, and what lies behind that.
    Ref<engine::Image> ChoiceScreenImage;
    Ref<SceneObject> ChoiceScreenImageBG;

    // The first look is picked at once.
    bool AutoSelect = true;

private:
    void ShowPreview(const std::shared_ptr<engine::Picture>& picture);
    void Close();
    std::vector<Ref<CustomizationChoice>> _choices;
    Ref<ChoiceTask> _choiceTask;
    bool _force = false;
    int _pickIndex = -1;
};

// Opens the widget, and waits until it is closed.
class ActionCustomizationWidget : public ActionMenu {
public:
    ActionCustomizationWidget(const Ref<ChoiceTask>& choiceTask, bool force);
    void OnEnter() override;

private:
    Ref<ChoiceTask> _choiceTask;
    bool _force;
};
