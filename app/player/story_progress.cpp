/*
 * Reads and writes the player's chapter and the flags of stories, and finds tasks in the story
 * graphs of the world. The chapter is written twice, to the player's state and to the device's
 * preferences, because launch needs it before there is a state.
 */
#include "app/player/story_progress.h"
#include "app/config/world/story_graph.h"
#include "app/config/world/world_config.h"
#include "app/game/game_manager.h"
#include "app/player/player_state.h"
#include "app/player/state_key.h"
#include "core/constants/state_keys.h"
#include "engine/platform/preferences.h"

namespace StoryUtil {

// A chapter never written reads as 0 and becomes 1.
int GetPlayerChapter() { return std::max(1, PlayerState::GetInt(GameConst::PLAYER_CHAPTER)); }

void SetPlayerChapter(int chapter) {
    PlayerState::SetValue(GameConst::PLAYER_CHAPTER, chapter);
    engine::Preferences->SetNumber(GameConst::PLAYER_CHAPTER, chapter);
}

int GetLaunchChapter() {
    if (PlayerState::HasState()) return GetPlayerChapter();
    return std::max(1, int(engine::Preferences->Number(GameConst::PLAYER_CHAPTER)));
}

// The name goes in as a single key, so "a.b" stays one flag and doesn't open a branch.
static std::string KeyOf(std::string_view name) { return StateKey(GameConst::PLAYER_STORY_PREFIX, "val", name); }
bool HasStoryValue(std::string_view name) { return PlayerState::GetBool(KeyOf(name)); }
void SetStoryValue(std::string_view name) { PlayerState::SetValue(KeyOf(name), true); }

TaskNode* GetTask(std::string_view taskId) {
    TaskNode* found = nullptr;
    // The search goes on after a match, so a later graph overrides an earlier one. Entries may be
    // null and are passed over.
    for (auto& graph : GameManager->WorldEntry().StoryGraphs) {
        auto tasks = graph ? graph->GetAllNodes<TaskNode>() : std::vector<TaskNode*>();
        auto task = std::ranges::find(tasks, taskId, &TaskNode::TaskId);
        if (task != tasks.end()) found = *task;
    }
    return found;
}
bool IsTaskComplete(std::string_view taskId) {
    auto* task = GetTask(taskId);
    // An unknown task counts as not done.
    return task && task->IsCompleteAll();
}
}
