#pragma once
#include "core/engine.h"
#include <vector>

class AdventureMenuController;
class TaskNode;
namespace engine {
class Animator;
class Button;
class Image;
class Label;
class Toggle;
}

// A task in the journal: what it is, and how many leaves it takes. A press sends them there, closes the journal and tells
// the story. They are paid when the journal finishes the task.
class AdventureTaskController : public Component {
public:
    void Describe(Fields& fields) override;
    void InitTask(const Ref<AdventureMenuController>& journal, TaskNode& task);
    TaskNode* Task() const { return _currTask; }
    void ButtonPressed();

    // The rows come in one after the other.
    void SlideIn(int index);

    // To be told again when another task has taken leaves.
    void ShowWhetherItCanBePaid();

    // The part before this one has just been done.
    void AnimateLastCheck();

    // Pays the leaves. The row goes later.
    void SetComplete();
    void AnimateAllChecks();
    void AnimateOut();

    Ref<engine::Animator> MainAnim;
    Ref<SceneObject> AnimPanel;
    Ref<engine::Image> TaskIcon;
    Ref<engine::Label> DescriptionLabel, CostLabel, EarnLabel;
    Ref<engine::Button> MainButton;

    // In its place while there are too few leaves: it leads to a level, which brings some.
    Ref<engine::Button> EarnButton;

    // One for each part of a task.
    std::vector<Ref<engine::Toggle>> Checks;

    // Where the leaves fly to, and what shows there once all have come.
    Ref<SceneObject> SpendLocator, SpendObject;

private:
    void ShowChecks(int done);
    void PopIn(int check, float delay);
    void OfferLevel();
    void AnimateLeafBuy();
    void SendLeaf();
    void LeafArrived();
    void SpendLeaf();

    Ref<AdventureMenuController> _controller;
    TaskNode* _currTask = nullptr;
    int _cost = 0, _arrived = 0;
    float _previousCompletionPercentage = 0;

    // It was made while the journal explained itself.
    bool _isTutorial = false;
};
