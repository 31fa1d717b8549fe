/*
 * Checks that preferences reach the disk with each write, and what a reader gets when an entry or
 * the whole file is of no use. The fixture's BeginAnew plays the restart: it resets the engine but
 * keeps the folder, so what is read afterwards comes from the file. A real crash is played by a
 * child that kills itself.
 */
#include "engine/platform/device.h"
#include "engine/platform/preferences.h"
#include "tests/engine/base/log_lines.h"
#include "tests/engine/platform/folders.h"
#include <csignal>

using namespace engine;

using PreferencesTest = FolderTest;

TEST_F(PreferencesTest, SurviveACrashRightAfterTheWrite) {
    // Serves as key and as value, with quotes, a line break, a backslash and a control character
    // that JSON must escape.
    std::string odd = "\"{0}\"\n\t\\ \x01 ÄÖ 🐾";
    int status = Await(Launch([&] {
        Preferences->SetText("gone", "x");
        Preferences->SetNumber(odd, INT64_MIN);
        Preferences->Remove("gone");
        Preferences->SetText("name", odd);
        raise(SIGKILL);
    }));
    ASSERT_TRUE(WIFSIGNALED(status));
    EXPECT_EQ(Preferences->Text("name"), odd);
    EXPECT_EQ(Preferences->Number(odd), INT64_MIN);
    EXPECT_FALSE(Preferences->Has("gone"));

    // Of the other kind, or none: the caller's default.
    EXPECT_EQ(Preferences->Number("name", 5), 5);
    EXPECT_EQ(Preferences->Text(odd, "none"), "none");
    EXPECT_EQ(Preferences->Text("gone", "none"), "none");
    Preferences->SetNumber("name", 3);
    EXPECT_EQ(Preferences->Number("name", 5), 3);
}

TEST_F(PreferencesTest, ADamagedFileGivesDefaults) {
    std::string file = Files->Persistent() + "/preferences.json";
    // The text ends within a key. Even the complete entry before it is not used: 1 is the caller's
    // default, not the 3.
    Files->Write(file, R"({"chapter": 3, "na)");
    LogLines log;
    EXPECT_EQ(Preferences->Number("chapter", 1), 1);
    auto lines = log.Take();
    ASSERT_EQ(lines.size(), 1u);
    EXPECT_NE(lines[0].find("preferences.json:1"), std::string::npos) << lines[0];
    // Writing after the damage must leave a readable file again.
    Preferences->SetNumber("chapter", 2);
    BeginAnew();
    EXPECT_EQ(Preferences->Number("chapter", 1), 2);
}

// The id by which servers know an installation outlasts a restart, and no two installations share it.
TEST_F(PreferencesTest, KeepTheIdOfTheInstallation) {
    std::string id = Device->UniqueId();
    EXPECT_GE(id.size(), 32u);
    BeginAnew();
    EXPECT_EQ(Device->UniqueId(), id);
    // Whoever knows it can sign in as the player.
    auto others = std::filesystem::perms::group_all | std::filesystem::perms::others_all;
    EXPECT_EQ(std::filesystem::status(Files->Persistent()).permissions() & others, std::filesystem::perms::none);
    // The id lives in this folder, so without it the installation counts as a new one.
    Files->Delete(Files->Persistent());
    BeginAnew();
    EXPECT_NE(Device->UniqueId(), id);
    // Nobody could sign in without one.
    Preferences->SetNumber("device.id", 5);
    EXPECT_GE(Device->UniqueId().size(), 32u);
}
