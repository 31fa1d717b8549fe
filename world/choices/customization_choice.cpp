/*
 * Looks up what a choice costs and runs the button that offers it. Init takes picture, name and
 * price from the task, and a press only passes the index on to the widget, which decides what
 * follows. Glow, bubble and arrow are switched from outside.
 */
#include "world/choices/customization_choice.h"
#include "app/config/game_config.h"
#include "app/config/world/choice_task_costs.h"
#include "core/text/localizer.h"
#include "core/util/objects.h"
#include "engine/render/text/label.h"
#include "engine/ui/image.h"
#include "ui/text_fixer.h"
#include "world/choice_task.h"
#include "world/choices/customization_widget.h"
#include "world/task_state_manager.h"

static const Register<CustomizationChoice> registered("CustomizationChoice");

// Its price and its name are kept under the same key.
static std::string ChoiceKey(std::string_view taskId, int index) {
    // Keys count from 1 while indices count from 0, so index 0 ends in "_choice1".
    return std::string(taskId) + "_choice" + std::to_string(index + 1);
}

int ChoiceCosts::GetCost(std::string_view taskId, int index) {
    // What was bought before is free. A price that isn't configured also comes out as 0.
    if (TaskStateManager::GetTaskChoicePurchased(taskId, index)) return 0;
    auto& costs = GameConfig::instance().ChoiceTaskCosts;
    auto* cost = costs ? costs->Find(ChoiceKey(taskId, index)) : nullptr;
    return cost ? *cost : 0;
}

void CustomizationChoice::Describe(Fields& fields) {
    ENGINE_FIELDS(Icon, Glow, SpeechBubble, SpeechCostPanel, TutArrow, SpeechLabel, SpeechCostLabel);
    fields("Pressed", &CustomizationChoice::Pressed);
}

void CustomizationChoice::Init(const Ref<CustomizationWidget>& controller, const ChoiceTask& task, int index,
                               bool isTutorial) {
    _controller = controller;
    _choiceIndex = index;
    _cost = ChoiceCosts::GetCost(task.TaskId, index);
    // The index must lie within the task's Choices.
    if (Icon) Icon->SetPicture(task.Choices[std::size_t(index)].ChoiceSprite);
    FixedText(SpeechLabel, Localizer::Key(ChoiceKey(task.TaskId, index)));
    CGUtil::SetActive(SpeechCostPanel, IsPurchaseable());
    CGUtil::SetText(SpeechCostLabel, _cost);
    ShowArrow(isTutorial);
    ShowSpeechBubble(false, false);
}

void CustomizationChoice::Pressed() {
    if (_controller) _controller->ChoicePressed(_choiceIndex);
}

void CustomizationChoice::PointAtPrice() {
    if (!SpeechCostPanel) return;
    // A running tween would go on pulling at the scale, so it ends before the panel jumps to 1.4
    // and springs back to 1.
    engine::CancelTweens(SpeechCostPanel);
    SpeechCostPanel->SetLocalScale(1.4f);
    engine::Scale(SpeechCostPanel, 1, 0.6f).With(Ease::OutElastic);
}

void CustomizationChoice::ShowSpeechBubble(bool show, bool bubble) {
    CGUtil::SetActive(Glow, show);
    // An active arrow keeps the bubble away but not the glow, so ShowArrow must come first to have
    // an effect here.
    CGUtil::SetActive(SpeechBubble, show && bubble && !(TutArrow && TutArrow->Active()));
}
void CustomizationChoice::ShowArrow(bool show) { CGUtil::SetActive(TutArrow, show); }
