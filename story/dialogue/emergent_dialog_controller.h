#pragma once
#include "core/engine.h"

// Lets the animals mutter to themselves while nothing else happens in the world and the game is in front. They speak of the
// tasks that are open, with the terms TASK_emergent_1, TASK_emergent_2 and so on, and else say no_tasks_emergent_1 and so on.
class EmergentDialogController : public Component {
public:
    void Describe(Fields& fields) override;
    void OnCreated() override { Start(&EmergentDialogController::PushIfIdle); }

    // The pause between two of them.
    int WaitTimeInMilliseconds = 0;

    // With so many waiting for their turn it gives up for good.
    int MaximumChatBubbleStackCount = 0;

private:
    bool IsIdle() const;
    Routine PushIfIdle();
    Routine PushChatBubble();

    // Empty when there is nothing to say.
    std::string GetCurrentKey();

    // Answers whether there are other lines than before.
    bool UpdateTasks();
    void UpdateKeys();
    void AddStringFromBaseKey(const std::string& baseKey);

    int currentIndex = -1, ChatBubbleStackCount = 0;
    std::vector<std::string> dialogueKeys, currentTasks;
};
