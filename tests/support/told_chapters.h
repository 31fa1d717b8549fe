#pragma once
#include "animals/care/feed_baby_controller.h"
#include "app/config/game_config.h"
#include "app/config/world/story_graph.h"
#include "app/config/world/world_config.h"
#include "social/friends/name_enter_controller.h"
#include "world/task_state_manager.h"

// Opens all chapters that are written, with their levels, whether players can reach them yet or not. Answers the last one.
inline int OpenWrittenChapters() {
    auto& config = GameConfig::instance();
    int last = int(WorldConfig::GetWorldEntry("MainWorld").StoryGraphs.size()) - 1;
    config.MaxReleaseChapter = std::max(config.MaxReleaseChapter, last);
    // From the fourth on, each chapter has fifteen.
    for (int* levels : {&config.MaxResidentLevel, &config.MaxReleaseLevel})
        *levels = std::max(*levels, 20 + 15 * (last - 3));
    return last;
}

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

// The newest animal of all gets a fish, or a name that the game has thought up. False when it wants neither.
inline bool CaresForBaby() {
    if (auto fish = engine::FindComponent<FeedBabyController>())
        fish->OnFeedPressed();
    else if (auto name = engine::FindComponent<NameEnterController>())
        name->SubmitPressed();
    else
        return false;
    return true;
}
