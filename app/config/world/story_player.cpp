#include "app/config/world/story_graph.h"
#include "app/config/world/story_teller.h"
#include "app/config/world/world_config.h"
#include "app/game/game_manager.h"
#include "core/events/global_event.h"
#include "core/log/log.h"
#include "services/service_manager.h"

// How the nodes of a story graph are played, and what comes next in a chapter.

bool StoryNode::Play() {
    if (IsComplete()) {
        auto* next = dynamic_cast<StoryNode*>(GetNext());
        return next && next->Play();
    }
    if (ServiceManager::StoryTeller().PlayStory(GUID, GetCommands())) return true;
    if (!GameManager->CurrentWorld) return false;
    Log::Error(this, "The story '{0}' has nothing to play, so the game goes on without it.", NodeName);
    _hasNothingToTell = true;
    return Play();
}

void StateCheckNode::ApplyStateChanges() const {
    Log::Debug(this, "State check node: " + NodeName);
    ServiceManager::StoryTeller().PlayStory(GUID, StoryCommands);
}

void TaskNode::SetComplete() {
    ServiceManager::StoryTeller().SaveSelection(TaskId);
    FlowNode::SetComplete();
}
bool TaskNode::PlayNextStory() {
    SetActive();
    auto* story = GetNextStory();
    return story && story->Play();
}

// An automatic task begins once the task before it has told all, and goes on with its own stories.
static TaskNode* NextAutoTask(TaskNode& task) {
    if (task.GetNextStory()) return dynamic_cast<AutoTaskNode*>(&task);
    auto* next = dynamic_cast<AutoTaskNode*>(task.GetNext());
    if (!next || next->IsComplete() || next->HasStoryDependency()) return nullptr;
    next->SetComplete();
    return next;
}

// The first story of a task waits until the player starts that. A started one goes on by itself: the game was closed
// while its story was told. What a newer version has added to a done task is told, too: the next task waits for it.
// Automatic tasks have a way of their own.
static bool WaitsForStart(const StoryNode& story, const TaskNode& task) {
    bool isStarted = task.IsActive() && !dynamic_cast<const AutoTaskNode*>(&task);
    return story.HasOtherDependency(isStarted ? &task : nullptr);
}

bool StoryGraph::Play() {
    if (!_chapterNode) {
        Log::Error("StoryGraph", "Chapter node not found.");
        return false;
    }
    auto* opening = _chapterNode->GetNextStory("Next");
    if (opening && opening->Play()) return true;
    auto tasks = GetActiveTasks();
    for (auto* task : tasks) {
        auto* story = task->GetNextStory();
        if (story && !WaitsForStart(*story, *task) && story->Play()) return true;
    }
    for (auto* task : tasks) {
        auto* automatic = NextAutoTask(*task);
        if (!automatic) continue;
        GlobalEvent->TaskPlayed.Invoke();
        if (automatic->PlayNextStory()) return true;
    }
    return false;
}
