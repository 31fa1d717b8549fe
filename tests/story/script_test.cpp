/*
 * Follows story scripts from their text to their end: how lines become commands, how arguments are
 * parsed, and how stories are queued, awaited or refused. Read shows the parsing alone, while the
 * later tests hand scripts to PlayStory or ActionPlayStory and let the engine's time run where
 * steps need it. Told and Logged empty what they return, so a check sees just what is new since
 * the last one.
 */
#include "app/store/player_currency.h"
#include "story/script/script_steps.h"
#include "tests/story/story_test.h"
#include "ui/steps/common_steps.h"

namespace {

class ScriptTest : public StoryTest {
protected:
    // One empty graph for events and one for a single chapter, so the stories told here come from
    // the tests alone.
    ScriptTest() { Enter({"[]", "[]"}); }

    // Each command with its arguments.
    static std::string Read(std::string_view script) {
        auto read = StoryScriptManager::GetCommands(script);
        std::string text;
        // Word 0 is the command itself, so Words(1) is what follows it. Commands read before an
        // error are kept, as in "delay(1)!".
        for (auto& line : read.lines) text += line.Command() + "(" + line.Words(1) + ")";
        return text + (read.hasError ? "!" : "");
    }
};

TEST_F(ScriptTest, AScriptHasACommandOnEachLine) {
    // A line ends at \r\n, \n or \r, and a note needs its # at the very start. A tab doesn't
    // separate words but is dropped, which turns delay and 1 into delay1. Commands in a block
    // whose condition fails aren't checked, so the unknown one there logs nothing, and a block
    // without endif reaches to the end. A script without commands is an error, but without a
    // message.
    struct {
        const char* script;
        const char* commands;
        const char* logged;
    } cases[] = {
        {"delay   1.5\r\n\n# a note\rshow_hud true extra", "delay(1.5)show_hud(true extra)", ""},
        {"delay 1\nwait 2\ndelay 3", "delay(1)!", "Invalid command 'wait' in :2.\n"},
        {"if_not_tasks a\nwait 2\ndelay 2\nendif\ndelay 3\nif_tasks a b\ndelay 4", "delay(3)delay(4)", ""},
        {"delay\t1", "!", "Invalid command 'delay1' in :1.\n"},
        {" # no note", "!", "Invalid command '#' in :1.\n"},
        {"\xEF\xBB\xBF# a note behind a byte order mark\ndelay 1", "delay(1)", ""},
        {"menu a/b-c:d", "menu(abcd)", ""},
        {"\n# only notes\n", "!", ""},
        {"", "!", ""},
    };
    for (auto& [script, commands, logged] : cases) {
        EXPECT_EQ(Read(script), commands) << script;
        EXPECT_EQ(Logged(), logged) << script;
    }
}

TEST_F(ScriptTest, ArgumentsAreReadAsTheyWereMeant) {
    // A comma is dropped as if it parted thousands, so 1,5 is 15, and brackets make a number
    // negative. The 7 is the line that messages name.
    StoryLine line({"delay", "1,5", "(2.5)", "+3", "TRUE", "maybe"}, 7);
    EXPECT_EQ(line.Float(1), 15);
    EXPECT_EQ(line.Float(2), -2.5f);
    EXPECT_EQ(line.Int(3), 3);
    EXPECT_EQ(line.Float(3), 3);
    EXPECT_TRUE(line.Bool(4));
    // Word 9 is past the end and quietly gives 0 or false. The word "maybe" gives the same values,
    // but with a message.
    EXPECT_EQ(line.Float(9), 0);
    EXPECT_FALSE(line.Bool(9));
    EXPECT_EQ(Logged(), "");
    EXPECT_EQ(line.Int(5), 0);
    EXPECT_EQ(line.Float(5), 0);
    EXPECT_FALSE(line.Bool(5));
    EXPECT_EQ(Logged(), "Error parsing integer on line 7\n"
                        "Error parsing float on line 7\n"
                        "Error parsing boolean on line 7\n");
}

TEST_F(ScriptTest, StoriesAreToldOneAfterTheOther) {
    auto& story = GameManager->CurrentWorld->Story;
    EXPECT_TRUE(StoryScriptManager::PlayStory("first", false, "delay 1,5"));
    // Accepted although the first story still runs; its flag stays unset until its turn comes.
    EXPECT_TRUE(StoryScriptManager::PlayStory("second", false, "set seen\ndelay 1"));
    EXPECT_TRUE(story.IsStoryInProgress("first"));
    // The delay of 1,5 is read as 15 seconds, so the first story still runs at 14.9 and is over at
    // 15.1.
    engine::RunSeconds(14.9f);
    EXPECT_EQ(Told(), "");
    EXPECT_FALSE(StoryUtil::HasStoryValue("seen"));
    engine::RunSeconds(0.2f);
    EXPECT_EQ(Told(), "first ");
    EXPECT_TRUE(StoryUtil::HasStoryValue("seen"));
    EXPECT_TRUE(PlayerState::GetBool("seen"));
    EXPECT_TRUE(story.IsStoryInProgress("second"));
    // The second story began at about 15 seconds, so its delay of one second has passed at 16.1.
    engine::RunSeconds(1);
    EXPECT_EQ(Told(), "second ");
    EXPECT_FALSE(story.IsStoryInProgress());
}

TEST_F(ScriptTest, AFlagTakesNothingFromThePlayer) {
    PlayerState::AddLeaves(7);
    EXPECT_TRUE(StoryScriptManager::PlayStory("", false, "set inventory"));
    EXPECT_TRUE(StoryUtil::HasStoryValue("inventory"));
    EXPECT_EQ(PlayerState::GetLeavesBalance(), 7);
}

// What can't be told is refused, and what waits for its end goes on.
TEST_F(ScriptTest, AStepWaitsForItsStory) {
    auto& machine = GameManager->ActionFSM;
    GameManager->PushState(std::make_shared<ActionPlayStory>("delay 1"));
    EXPECT_EQ(GameManager->TopActionName(), "ActionPlayStory");
    engine::RunSeconds(1.1f);
    EXPECT_TRUE(machine->IsEmpty());
    // None of these gives a story whose end could be awaited, so the step has to leave at once or
    // it would block the machine.
    for (auto script : {"", "# nothing", "nonsense"}) {
        GameManager->PushState(std::make_shared<ActionPlayStory>(script));
        EXPECT_TRUE(machine->IsEmpty()) << script;
    }
    GameManager->CurrentWorld = nullptr;
    GameManager->PushState(std::make_shared<ActionPlayStory>("delay 1"));
    EXPECT_TRUE(machine->IsEmpty());
}

// Each step enters the next one inside its own exit.
TEST_F(ScriptTest, AVeryLongScriptRunsToItsEnd) {
    std::string script;
    for (int i = 0; i < 2000; i++) script += "skip true\n";
    // Its steps take no time, so the story is over when PlayStory returns and the engine needn't
    // run.
    StoryScriptManager::PlayStory("long", false, script);
    EXPECT_EQ(Told(), "long ");
}
}
