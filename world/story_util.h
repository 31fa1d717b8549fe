#pragma once
#include "app/config/world/story_graph.h"
#include "app/player/story_progress.h"

// What the game asks about the story. Without a world or a chapter the answer is none, 0 or false.
namespace StoryUtil {

// The graphs that the world tells from: that of the player's chapter, and the one with the stories that follow events.
StoryGraph* CurrentGraph();
StoryGraph* CurrentGlobalGraph();

// The node of the player's chapter, and that of any released one.
ChapterNode* GetChapterNode();
ChapterNode* GetChapterNode(int chapter);

int GetCurrentChapterNum();

// The last chapter whose land the player has reached: the opening story of each lifts its fog.
int GetClearedChapter();

// Whether the world still tells the chapter that the player is in. Another device may have ended it.
bool IsPlayerChapterTold();

// Opens the next chapter, unless another device has done so.
void AdvanceChapter();

// In the present graph, then among the stories that follow events.
BaseNode* GetNodeByGUID(std::string_view guid);

void SetComplete(std::string_view nodeGuid);

// What the player can do now, the first of it, and whether the leaves suffice for any of it.
std::vector<TaskNode*> GetActiveTasks();
TaskNode* GetCurrentTask();
bool IsTaskAffordable();

// Those of one chapter, or with -1 those of all, in the game's first world.
std::vector<std::string> GetTaskIds(int chapterFilter);

// From 0 to 1.
float GetChapterProgress();

EventNode* GetEventNode(NodeEventType event);
bool IsFirstTaskComplete(int chapter);

// False, and an error for each, when two nodes or stories of the world have the same GUID.
bool CheckDuplicateNodes();
}
