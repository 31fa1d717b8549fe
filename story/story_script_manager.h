#pragma once
#include "ui/steps/story_command.h"

// Plays the scripts of stories. A script has a command on each line, with its arguments behind it:
//     transition_end
//     # The lion looks around.
//     delay 1.5
//     show_hud true
// It is read as a whole and becomes one chain of steps, which waits on StoryFSM until the stories before it are told.
namespace StoryScriptManager {

struct Script {
    std::vector<StoryLine> lines;

    // A line could not be read, and the rest was left out; or there was no command at all.
    bool hasError = false;
};

// True when something will be told. Then the begin and the end of the story are known by its GUID (WorldStory,
// GlobalEvent->StoryEnded), and with complete the node with that GUID is complete at the end.
bool PlayStory(std::string_view storyGuid, bool complete, std::string_view script);

// The name tells in the log which story has a mistake.
Script GetCommands(std::string_view script, std::string_view storyName = {});
bool PlayCommands(std::string_view storyGuid, bool complete, const std::vector<StoryLine>& lines);
}
