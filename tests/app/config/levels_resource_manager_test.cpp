/*
 * Tests how levels are listed from the shipped files, how a level's text is turned into the form
 * of an older version, and how one color's weight passes to another. The fixture writes a few
 * small files and then points the engine's file access at their folder, so the listing sees these
 * levels and no real ones. The other tests work on texts and dictionaries in memory.
 */
#include "app/config/levels_resource_manager.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "tests/engine/base/log_lines.h"
#include "tests/engine/platform/folders.h"

namespace {
using namespace gs::data;

class LevelsResourceManagerTest : public FolderTest {
protected:
    LevelsResourceManagerTest() {
        // The names are written out of order, so the order that the tests see must come from
        // sorting.
        for (auto name : {"2_1", "1_10", "mt_1", "1_2"})
            engine::Files->Write(folder + "/shipped/JsonCompressed/" + name + ".json", name);
        // It has an underscore as levels do, yet it must not appear in the list.
        engine::Files->Write(folder + "/shipped/JsonCompressed/notes_a.json", "");
        engine::Files->SetFolders(folder + "/shipped", folder + "/kept", folder + "/temporary");
    }
};

TEST_F(LevelsResourceManagerTest, LevelsFollowEachOther) {
    std::string names;
    for (auto& level : LevelsResourceManager::GetLevelsJsonCompressedAsCached()) names += level.Name() + " ";
    // Numbers are compared as numbers here, so 2 comes before 10, and the mt levels lead.
    EXPECT_EQ(names, "mt_1 1_2 1_10 2_1 ");
    EXPECT_LT(LevelsResourceManager::sortTextAssets("2_1", "mt_1"), 0);
    // Neighbors follow the order of plain text instead, where "1_10" comes before "1_2". That
    // makes 1_10 the first, with an empty name before it.
    EXPECT_EQ(LevelsResourceManager::GetNextLevelName("1_10"), "1_2");
    EXPECT_EQ(LevelsResourceManager::GetPreviousLevelName("1_2"), "1_10");
    EXPECT_EQ(LevelsResourceManager::GetPreviousLevelName("1_10"), "");
    EXPECT_EQ(LevelsResourceManager::GetNextLevelName("9_9"), "");

    LogLines log;
    engine::Files->SetFolders(folder + "/nowhere", folder + "/kept", folder + "/temporary");
    EXPECT_TRUE(LevelsResourceManager::GetLevelsJsonCompressedAsCached().empty());
    // A folder without levels gives an empty list and one line in the log.
    EXPECT_EQ(log.Take().size(), 1u);
}

TEST_F(LevelsResourceManagerTest, LevelsAreWrittenInOlderForms) {
    // The newer form has named entries with a SWITCH and a DICT. The older one uses the SWITCH
    // itself as the key, so the names "a" and "b" are lost on the way down.
    const std::string board = R"("BoardModel":{"ColorRatioMap":{"a":{"SWITCH":"0.5","DICT":{"RED":1}}}})";
    const std::string spawners = R"("LevelSpawners":{"top":{"DColorRatioMap":{"b":{"SWITCH":"3","DICT":{"BLUE":2}}}}})";
    const std::string oldBoard = R"("BoardModel":{"ColorRatioMap":{"0.5":{"RED":1}}})";
    const std::string oldSpawners = R"("LevelSpawners":{"top":{"DColorRatioMap":{"3":{"BLUE":2}}}})";
    auto level = [](int version, const std::string& board, const std::string& spawners) {
        return "{\"EditorVersion\":" + std::to_string(version) + "," + board + "," + spawners + "}";
    };
    // Each step down changes one part: from 3 to 2 the board, from 2 to 1 the spawners. A text
    // without EditorVersion counts as version 1, so the first case takes both steps. Comments and
    // a trailing comma in the input are accepted.
    struct {
        std::string from, reference;
        bool success;
        std::string result, logged;
    } cases[] = {
        {level(3, board, spawners), "{}", true, level(1, oldBoard, oldSpawners), ""},
        {level(3, board, spawners), R"({"EditorVersion":2})", true, level(2, oldBoard, spawners), ""},
        {"// As it ships.\n" + level(3, board, spawners), R"({"EditorVersion":2,} // older)", true,
         level(2, oldBoard, spawners), ""},
        {"{}", "{}", true, "{}", ""},
        {"{}", R"({"EditorVersion":3})", false, "", "You cannot upgrade a level, only downgrade, version 1 to 3"},
        {R"({"EditorVersion":5})", R"({"EditorVersion":4})", false, "",
         "Level could not be downgraded to 4.  The downgrade option doesn't exist."},
        {"{}", R"({"EditorVersion":0})", false, "",
         "Level could not be downgraded to 0.  The downgrade option doesn't exist."},
    };
    LogLines log;
    for (auto& [from, reference, success, expected, logged] : cases) {
        // The result begins with some text in it to show that a failure empties it and doesn't
        // leave the old content there.
        std::string result = "before";
        EXPECT_EQ(LevelsResourceManager::DowngradeToReferenceLevel(from, reference, result), success) << from;
        EXPECT_EQ(result, expected);
        auto lines = log.Take();
        EXPECT_EQ(lines.empty() ? "" : lines[0], logged);
    }
}

TEST_F(LevelsResourceManagerTest, AColorHandsItsWeightToAFreeOne) {
    auto weights = [](double orange) {
        return Data::Obj("RED", 1, "ORANGE", orange, "YELLOW", 1, "GREEN", 5, "BLUE", 1, "PURPLE", 1);
    };
    // In the first, ORANGE has no weight and can take over the 5 of GREEN. In the second no color
    // is free at the start.
    auto free = weights(0), full = weights(1);
    EXPECT_EQ(LevelsResourceManager::ReplaceColorInRatio(free, BlockColors::GREEN), BlockColors::ORANGE);
    EXPECT_EQ(Data::Get<int>(free, "ORANGE"), 5);
    EXPECT_EQ(Data::Get<int>(free, "GREEN"), 0);
    // Its own weight has just become free.
    EXPECT_EQ(LevelsResourceManager::ReplaceColorInRatio(full, BlockColors::GREEN), BlockColors::GREEN);
    EXPECT_EQ(Data::Get<int>(full, "GREEN"), 5);
}
}
