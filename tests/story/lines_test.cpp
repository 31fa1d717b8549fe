/*
 * Checks how a line of dialog is put together from its key: the text comes from the shipped terms,
 * and the speaker, the listener, their faces and the task ids come from the shipped story lines.
 */
#include "story/dialog_from_localization.h"
#include "tests/support/game_test.h"

namespace {

class LinesTest : public GameTest {};

TEST_F(LinesTest, ALineKnowsWhoSaysItAndHow) {
    Ship("Terms/English.json", R"({"hello": "Hello, #PLAYER!", "bye": "Bye!"})");
    Ship("Story/Lines.json", R"({"hello": {"Speaker": "Lion", "SFace": "sad", "Listener": "Zebra", "LFace": "tired",
                                           "TaskIds": "well, bridge,,gate"},
                                 "lost": {"Speaker": "Lion"}})");
    LogLines log;
    DialogFromLocalization hello(" hello  ");
    EXPECT_EQ(hello.Key, "hello");
    // The placeholder is still there: building the line doesn't put in the player's name.
    EXPECT_EQ(hello.Value, "Hello, #PLAYER!");
    EXPECT_EQ(hello.Speaker + " " + hello.Listener, "Lion Zebra");
    EXPECT_EQ(hello.SpeakerState, DialogueAnimType::SAD);
    EXPECT_EQ(hello.ListenerState, DialogueAnimType::HAPPY) << "nobody knows that face";
    // Spaces are trimmed, but the empty entry between two commas is kept.
    EXPECT_EQ(hello.TaskIds, (std::vector<std::string>{"well", "bridge", "", "gate"}));
    DialogFromLocalization bye("bye");
    EXPECT_TRUE(bye.Speaker.empty() && bye.TaskIds.empty());
    EXPECT_EQ(bye.SpeakerState, DialogueAnimType::DEFAULT);
    EXPECT_TRUE(log.Take().empty());
    // Story data without a term isn't enough, so even the speaker stays empty. The message quotes
    // the key untrimmed.
    EXPECT_TRUE(DialogFromLocalization("lost ").Speaker.empty());
    EXPECT_EQ(log.Take(), std::vector<std::string>{"Localization key does not exist: lost "});
}
}
