/*
 * Two routines work together here. PushIfIdle runs from creation on and, after each pause in which
 * the world ends up idle, starts a PushChatBubble, which waits until there is a line and no other
 * chat is running, then pushes the chat as a game state. ChatBubbleStackCount ties them: it counts
 * the bubbles still waiting, and PushIfIdle ends when it reaches the maximum. The lines are
 * collected anew only when none of the known tasks is open any more.
 */
#include "story/dialogue/emergent_dialog_controller.h"
#include "app/game/world_touch.h"
#include "app/player/player_animals.h"
#include "core/flow/task_manager.h"
#include "core/text/localizer.h"
#include "services/service_manager.h"
#include "story/dialog_from_localization.h"
#include "story/steps/conversation_steps.h"
#include "ui/menu_manager.h"
#include "world/story_util.h"

static const Register<EmergentDialogController> registered("EmergentDialogController");
static constexpr auto NO_TASKS = "no_tasks";

void EmergentDialogController::Describe(Fields& fields) {
    ENGINE_FIELDS(WaitTimeInMilliseconds, MaximumChatBubbleStackCount);
}

bool EmergentDialogController::IsIdle() const {
    return ServiceManager::WorldTouch().IsWorldIdle() && !MenuManager->HasModal();
}

Routine EmergentDialogController::PushIfIdle() {
    co_await engine::NextFrame();
    while (ChatBubbleStackCount < MaximumChatBubbleStackCount) {
        co_await engine::Seconds(float(WaitTimeInMilliseconds) / 1000);
        co_await TaskManager::OnFrameUpdate();
        if (TaskManager::ApplicationQuit()) co_return;
        if (IsIdle()) Start(&EmergentDialogController::PushChatBubble);
    }
}

Routine EmergentDialogController::PushChatBubble() {
    ChatBubbleStackCount++;
    std::string key = GetCurrentKey();
    // A key once found is kept while another chat runs; only an empty one is asked for again in
    // each frame.
    while (key.empty() || GameManager->ActionFSM->ContainsStateInStack("ActionAnimalChat")) {
        co_await TaskManager::OnFrameUpdate();
        if (TaskManager::ApplicationQuit()) co_return;
        if (key.empty()) key = GetCurrentKey();
    }
    GameManager->PushState(std::make_shared<ActionAnimalChat>(key, false, true, true));
    ChatBubbleStackCount--;
}

// ---------------------------------------------------------------------- What to say

std::string EmergentDialogController::GetCurrentKey() {
    // This has to come before the count, as it may refill the list.
    bool isNew = UpdateTasks();
    int count = int(dialogueKeys.size());
    if (count == 0) return {};
    // New lines start at a random one, or at the first if there are no more than two. Known lines
    // go on in turn: of three, index 2 is followed by 0.
    if (isNew)
        currentIndex = count > 2 ? engine::Chance->Range(0, count - 1) : 0;
    else
        currentIndex = (currentIndex + 1) % count;
    return dialogueKeys[std::size_t(currentIndex)];
}

bool EmergentDialogController::UpdateTasks() {
    // Before the first call there are no tasks, so none is open and the keys get collected.
    bool isAnyOpen = std::ranges::any_of(currentTasks, [](auto& id) {
        auto* task = StoryUtil::GetTask(id);
        return task && !task->IsComplete();
    });
    if (isAnyOpen) return false;
    auto before = dialogueKeys;
    UpdateKeys();
    return dialogueKeys != before;
}

void EmergentDialogController::UpdateKeys() {
    dialogueKeys.clear();
    currentTasks.clear();
    for (auto* task : StoryUtil::GetActiveTasks()) {
        currentTasks.push_back(task->TaskId);
        AddStringFromBaseKey(task->TaskId);
    }
    if (dialogueKeys.empty()) AddStringFromBaseKey(NO_TASKS);
}

void EmergentDialogController::AddStringFromBaseKey(const std::string& baseKey) {
    // The numbers must have no gap: with 1, 2 and 4 the search ends at 3 and the last is never
    // said.
    for (int number = 1;; number++) {
        std::string key = baseKey + "_emergent_" + std::to_string(number);
        if (!Localizer::HasKey(key)) return;
        // Whoever is still to be met says nothing yet.
        auto speaker = DialogFromLocalization::getStrForLanguage(key, "Speaker");
        if (baseKey != NO_TASKS || speaker.empty() || PlayerState::IsAnimalUnlocked(speaker))
            dialogueKeys.push_back(key);
    }
}
