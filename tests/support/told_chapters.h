#pragma once
#include "app/config/world/story_graph.h"
#include "world/task_state_manager.h"

// As if a chapter was told long ago, or its opening and the first of its tasks. Its places are mended, each choice is the
// first one.
inline void TellChapter(int chapter, std::size_t tasksDone = 1000) {
    auto graph = engine::Resources->Load<StoryGraph>("Story/Chapter" + std::to_string(chapter));
    for (auto* opening : graph->GetAllStartupNodes()) opening->SetComplete();
    auto tasks = graph->GetAllTasks();
    tasks.resize(std::min(tasks.size(), tasksDone));
    for (auto* task : tasks) {
        TaskStateManager::SetWorldTaskState(task->TaskId, TaskState::COMPLETE);
        task->SetComplete();
        while (auto* story = task->GetNextStory()) story->SetComplete();
    }
}
