#pragma once
#include "core/engine.h"

class AdventureMenuController;
class TaskNode;
namespace engine {
class Button;
class Image;
class Label;
}

// A task that the player can begin: what it is, and how many leaves it takes.
class AdventureTaskController : public Component {
public:
    void Describe(Fields& fields) override;
    void InitTask(TaskNode* task);
    void ButtonPressed();
    Ref<engine::Image> TaskIcon;
    Ref<engine::Label> DescriptionLabel, CostLabel;
    Ref<engine::Button> MainButton;

private:
    TaskNode* _currTask = nullptr;
};

// The journal lists what can be done now. Tasks whose stories have been told are paid for and done when it opens.
class AdventureMenuController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void ClosePressed();
    std::shared_ptr<Template> TaskPrefab;
    Ref<SceneObject> Tasks, NoTasks;

private:
    static void CompleteTasks();
};

// Opens the journal from the bar around the world. Its badge tells of a new task.
class AdventureButton : public Component {
public:
    void Describe(Fields& fields) override;
    void OnStart() override;
    void Pressed();
    void SetVisible(bool show);
    void AddTask();
    Ref<SceneObject> Notice;
};
