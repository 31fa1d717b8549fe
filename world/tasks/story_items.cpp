/*
 * Redeems rewards that bring the player to a given task or buy one of a task's looks. TaskItem
 * finds the task's chapter, completes the tasks of the chapters before it, then works through the
 * active tasks of that chapter until the wanted one turns up, adding up the costs. From that sum
 * the highest completed level may be raised, and a loaded world has its graph set anew and a
 * reload requested.
 */
#include "world/story_items.h"
#include "app/config/game_config.h"
#include "app/config/world/story_graph.h"
#include "app/config/world/world_config.h"
#include "app/game/game_manager.h"
#include "app/player/player_state.h"
#include "app/player/story_progress.h"
#include "app/store/reward_kinds.h"
#include "engine/base/text.h"
#include "world/task_state_manager.h"
#include "world/world_manager.h"
#include <set>

namespace {

// A chapter of the first world by its number. Null when there is none.
StoryGraph* ChapterGraph(int chapter) {
    auto graphs = WorldConfig::GetWorldEntry(0).StoryGraphs;
    auto* graph = chapter >= 0 && chapter < int(graphs.size()) ? graphs[std::size_t(chapter)].get() : nullptr;
    return graph && graph->GetChapterNode() ? graph : nullptr;
}

// The search begins at chapter 1, so a task of chapter 0 answers -1, just as an unknown one does.
int ChapterOf(std::string_view taskId) {
    for (int chapter = 1; chapter <= GameConfig::MaxChapter(); chapter++)
        if (auto* graph = ChapterGraph(chapter))
            for (auto* task : graph->GetAllTasks())
                if (task->TaskId == taskId) return chapter;
    return -1;
}

// Does the task, and tells its stories. Answers whether anything of it was left.
bool Complete(TaskNode& task) {
    // Must be read before the state is set, or nothing would seem to have been left.
    bool wasLeft = !task.IsComplete();
    BaseNode::SetNodeState(task.GUID, NodeState::COMPLETE);
    TaskStateManager::SetWorldTaskState(task.TaskId, TaskState::COMPLETE);
    // Stories can lead back to one another.
    std::set<StoryNode*> told;
    for (auto* story = dynamic_cast<StoryNode*>(task.GetOutput("Story")); story && told.insert(story).second;
         story = dynamic_cast<StoryNode*>(story->GetNext())) {
        wasLeft |= !story->IsCompleteNoRepeat();
        BaseNode::SetNodeState(story->GUID, NodeState::COMPLETE);
    }
    return wasLeft;
}

// Does all tasks of the chapter that come before this one, and adds what they cost. False when it can't be reached.
bool GoTo(std::string_view taskId, StoryGraph& graph, int& cost) {
    // Completing tasks can make others active, so the list is fetched again in each round. A round
    // in which nothing was left to do ends the search, or tasks that stay active would keep it
    // running forever.
    for (bool goesOn = true; goesOn;) {
        goesOn = false;
        for (auto* task : graph.GetActiveTasks()) {
            if (task->TaskId == taskId) return true;
            if (!Complete(*task)) continue;
            cost += task->GetCost();
            goesOn = true;
        }
    }
    return false;
}
}

bool TaskItem::Redeem(bool) {
    if (TaskStateManager::GetState(_taskId) != TaskState::INCOMPLETE) return true;
    int chapter = ChapterOf(_taskId), cost = 0;
    if (chapter < StoryUtil::GetPlayerChapter()) return false;
    for (int before = 0; before < chapter; before++)
        if (auto* graph = ChapterGraph(before))
            for (auto* task : graph->GetAllTasks()) {
                Complete(*task);
                cost += task->GetCost();
            }
    // The cost is passed by reference and goes on growing. The wanted task itself is neither done
    // nor counted.
    bool isReached = GoTo(_taskId, *ChapterGraph(chapter), cost);
    if (isReached) StoryUtil::SetPlayerChapter(chapter);
    // Each won level has brought a leaf.
    if (PlayerState::MaxLevelCompleted() < cost && cost < GameConfig::MaxLevel())
        PlayerState::SetMaxLevelCompleted(cost);
    if (GameManager->CurrentWorld) {
        GameManager->CurrentWorld->Story.SetGraph();
        GameManager->RequestReload();
    }
    return isReached;
}

bool TaskChoiceItem::Redeem(bool) {
    TaskStateManager::SetTaskChoicePurchased(_taskId, _choiceIndex);
    return true;
}

static const RewardKind tasks(RewardKind::Beginning, [](std::string_view type, int) -> std::shared_ptr<RedeemableItem> {
    if (!type.starts_with("task")) return nullptr;
    // The part after the first dash is the task's id: "task-abc" gives an item for abc. Without a
    // dash there is no id, and a NullRedeemableItem takes its place.
    auto parts = engine::Split(type, '-');
    if (parts.size() < 2) return std::make_shared<NullRedeemableItem>();
    return std::make_shared<TaskItem>(std::string(parts[1]));
});
