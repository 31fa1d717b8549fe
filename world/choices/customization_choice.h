#pragma once
#include "core/engine.h"
#include <string_view>

class ChoiceTask;
class CustomizationWidget;
namespace engine {
class Image;
class Label;
}

// What a look of a place costs, in coins. 0 for what is free or has been bought.
namespace ChoiceCosts {
int GetCost(std::string_view taskId, int index);
}

// The button of one look of a place. The chosen one tells its name in a bubble. What must be bought shows its price.
class CustomizationChoice : public Component {
public:
    void Describe(Fields& fields) override;
    void Init(const Ref<CustomizationWidget>& controller, const ChoiceTask& task, int index, bool isTutorial);
    bool IsPurchaseable() const { return _cost > 0; }
    void Pressed();
    void ShowSpeechBubble(bool show, bool bubble);

    // Points at the button, for who picks a look for the first time. Its bubble waits until then.
    void ShowArrow(bool show);

    // The player has too few coins.
    void PointAtPrice();

    Ref<engine::Image> Icon;
    Ref<SceneObject> Glow, SpeechBubble, SpeechCostPanel, TutArrow;
    Ref<engine::Label> SpeechLabel, SpeechCostLabel;

private:
    Ref<CustomizationWidget> _controller;
    int _choiceIndex = -1, _cost = 0;
};
