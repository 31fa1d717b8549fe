/*
 * Turns the text of a story script into steps on StoryFSM. GetCommands cuts the text into lines
 * and words and keeps those whose first word is a known StoryCommand. PlayCommands runs their
 * handlers in order, between the steps that open and close the story, and then pushes the whole
 * chain. PlayStory stands in front of both and refuses to play without a world or a text.
 */
#include "story/story_script_manager.h"
#include "app/config/world/world_config.h"
#include "app/player/player_state.h"
#include "app/player/state_key.h"
#include "core/constants/state_keys.h"
#include "core/log/log.h"
#include "engine/base/text.h"
#include "story/script/script_steps.h"
#include "ui/steps/common_steps.h"
#include "world/story_util.h"

namespace StoryScriptManager {

static constexpr auto sender = "StoryScriptManager";

// ---------------------------------------------------------------------- Reading

// Only these characters count. All others are left out, even between words.
static bool IsKept(char letter) {
    // From space to comma in ASCII, so '#', quotes and brackets are kept. A tab is not: "a\tb"
    // becomes the one word "ab".
    bool isPunctuation = letter >= ' ' && letter <= ',';
    bool isWordLike = (letter >= '0' && letter <= '9') || (letter >= 'A' && letter <= 'Z') ||
                      (letter >= 'a' && letter <= 'z') || letter == '_' || letter == '.';
    return isPunctuation || isWordLike;
}
static std::vector<std::string> WordsOf(std::string_view line) {
    std::string kept;
    std::ranges::copy_if(line, std::back_inserter(kept), IsKept);
    std::vector<std::string> words;
    // Doubled spaces give empty pieces. They are dropped, or the arguments behind them would move
    // to other positions.
    for (auto word : engine::Split(kept, ' '))
        if (!word.empty()) words.emplace_back(word);
    return words;
}

// Lines end as on any system.
static std::vector<std::string_view> LinesOf(std::string_view script) {
    std::vector<std::string_view> lines;
    while (!script.empty()) {
        // Without a line break ahead the search gives npos, which is cut to the size: the last
        // line needs no break.
        auto end = std::min(script.find_first_of("\r\n"), script.size());
        lines.push_back(script.substr(0, end));
        script.remove_prefix(end);
        // "\r\n" counts as one break, and empty lines are kept, so that the numbers in the log are
        // those of an editor. "a\r\n\nb" gives "a", "" and "b".
        script.remove_prefix(script.starts_with("\r\n") ? 2 : std::min<std::size_t>(script.size(), 1));
    }
    return lines;
}

Script GetCommands(std::string_view script, std::string_view storyName) {
    // Some editors begin a file with a byte order mark.
    constexpr std::string_view mark = "\xEF\xBB\xBF";
    if (script.starts_with(mark)) script.remove_prefix(mark.size());
    Script read;
    bool isIncluded = true, hasSeenAny = false;
    int number = 0;
    for (auto line : LinesOf(script)) {
        number++;
        // Tested on the raw line, so '#' has to be its very first character. This is also why the
        // byte order mark must be gone by now.
        if (line.starts_with('#')) continue;
        auto words = WordsOf(line);
        if (words.empty()) continue;
        hasSeenAny = true;
        // No story tells different things by tasks: what is for players without them is left out.
        if (words[0] == "if_tasks" || words[0] == "endif") {
            isIncluded = true;
        } else if (words[0] == "if_not_tasks") {
            // A single flag, so blocks don't nest. Commands in a block that is left out aren't
            // checked either.
            isIncluded = false;
        } else if (isIncluded && StoryCommand::Find(words[0])) {
            read.lines.emplace_back(std::move(words), number);
        } else if (isIncluded) {
            Log::Error(sender, "Invalid command '{0}' in {1}:{2}.", words[0], storyName, number);
            read.hasError = true;
            break;
        }
    }
    // A script of nothing but comments and blank lines counts as an error. One whose commands were
    // all left out doesn't.
    read.hasError |= !hasSeenAny;
    return read;
}

// ---------------------------------------------------------------------- Playing

bool PlayCommands(std::string_view storyGuid, bool complete, const std::vector<StoryLine>& lines) {
    if (lines.empty()) return false;
    Tell<ActionSetHUDState>(HUDState::NONE);
    Tell<ActionShowResourcesHUD>(false);
    Tell<ActionStoryBegin>(std::string(storyGuid));
    // Find isn't checked for null here: the lines must have passed GetCommands. Handlers run now,
    // their steps later.
    for (auto& line : lines) StoryCommand::Find(line.Command())->handler(line);
    Tell<ActionStoryEnd>(std::string(storyGuid), complete);
    GameManager->StoryFSM->PushChainLast();
    return true;
}

bool PlayStory(std::string_view storyGuid, bool complete, std::string_view script) {
    if (!GameManager->CurrentWorld) {
        Log::Error(sender, "World must be initialized to play stories.");
        return false;
    }
    // A guid without a story node is no obstacle. Only the name in the log is missing then.
    auto* node = dynamic_cast<StoryNode*>(StoryUtil::GetNodeByGUID(storyGuid));
    auto* entry = node ? node->GetStoryEntry() : nullptr;
    if (script.empty()) {
        Log::Error(sender, "PlayStory called with empty storyCommands string for story with guid: {0}", storyGuid);
        Log::Error(sender, "Story with guid {0} refers to node {1}", storyGuid, entry ? entry->Name : "NULL");
        return false;
    }
    return PlayCommands(storyGuid, complete, GetCommands(script, entry ? entry->Name : "").lines);
}
}
