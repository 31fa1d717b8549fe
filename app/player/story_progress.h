#pragma once
#include <string_view>

// How far the player has come in the story.
namespace StoryUtil {

// From 1.
int GetPlayerChapter();

void SetPlayerChapter(int chapter);

// The same before the player's state is there, from what this device remembers.
int GetLaunchChapter();

// Whether the player has done a task of the story. There is no story yet, and nothing in it to be done.
bool IsTaskComplete(std::string_view id);
}
