/*
 * Starts the program without a window and reads from its log how the start went. Run plays ten
 * frames and hands back the lines that were logged meanwhile. The folder with the kept files stays
 * the same within a case, so what is written there before Run is what the game finds.
 */
#include "core/constants/state_keys.h"
#include "core/flow/fsm_manager.h"
#include "engine/scene/scenes.h"
#include "gs/data/json.h"
#include "tests/support/player_test.h"

namespace {

// The program as it is started with --headless.
class HeadlessStartTest : public FolderTest {
protected:
    // BeginAnew resets the program but not the folder, and the log is collected from before the
    // scene loads, so the first step is heard as well.
    std::vector<std::string> Run() {
        BeginAnew();
        LogLines log;
        EXPECT_TRUE(engine::LoadScene(engine::StartOptions().Scene));
        engine::App->Run({.Headless = true, .Frames = 10});
        return log.Take();
    }
    std::string StateFile() { return folder + "/kept/PlayerState.json"; }
};

TEST_F(HeadlessStartTest, TheLogTellsTheSteps) {
    const std::vector<std::string> steps{"Starting the game services",
                                         "The configuration is read: levels up to 51 can be played"};
    auto lines = [&](const std::string& last) {
        auto all = steps;
        all.push_back(last);
        return all;
    };
    EXPECT_EQ(Run(), lines("A new player begins with level 1"));
    engine::Files->Write(StateFile(), R"({"currentLevel": 13, "main": {"first_launch": true}})");
    EXPECT_EQ(Run(), lines("The player goes on with level 13"));
    // At the default level the steps aren't heard.
    engine::Files->Write(folder + "/kept/DeviceLogConfig.json", R"({"Classes": []})");
    EXPECT_EQ(Run(), std::vector<std::string>());
}

TEST_F(HeadlessStartTest, ProgressThatCannotBeReadIsKeptAside) {
    // The closing brace is missing, as if writing had been cut short.
    engine::Files->Write(StateFile(), "{\"currentLevel\": 1");
    auto lines = Run();
    // The three usual lines and the notice, which comes second, before the player is judged new or
    // known.
    ASSERT_EQ(lines.size(), 4u);
    EXPECT_EQ(lines[1], StateFile() + " can't be read, and is kept as " + StateFile() + ".unreadable");
    EXPECT_EQ(engine::Files->Read(StateFile() + ".unreadable"), "{\"currentLevel\": 1");
    // The broken text lives on under the other name, and the game has written a file of its own in
    // the old place.
    EXPECT_NE(engine::Files->Read(StateFile()), std::nullopt);
}
}
