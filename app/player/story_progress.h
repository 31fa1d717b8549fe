#pragma once
#include <string_view>

class TaskNode;

// How far the player has come in the story. What else one can ask of it stands in world/story_util.h.
namespace StoryUtil {

// From 1.
int GetPlayerChapter();

void SetPlayerChapter(int chapter);

// The same before the player's state is there, from what this device remembers.
int GetLaunchChapter();

// In any chapter. Of several the one in the last chapter counts.
TaskNode* GetTask(std::string_view taskId);

// Whether the player has done a task of the story, and heard all that is told of it.
bool IsTaskComplete(std::string_view taskId);

// What stories remember of the player.
bool HasStoryValue(std::string_view name);
void SetStoryValue(std::string_view name);
}
