/*
 * Checks when a DropdownManager allows another dropdown, and what a copy and a trip through JSON
 * keep of it. The tests set its fields by hand and then ask for its answer.
 */
#include "board/level/files/level_json.h"
#include "board/model/dropdown_manager.h"
#include <gtest/gtest.h>

namespace {

engine::Json Parsed(std::string_view text) { return engine::Json::Parse(text, "a level"); }

TEST(DropdownManagerTest, TheNextOneWaitsForItsTurnAndForRoom) {
    auto manager = DropdownManager::FromJsonData(Parsed(R"({"Total": 3, "MaxOnBoard": 2, "MoveToSpawn": 2})"));
    ASSERT_TRUE(manager);
    manager->NotSpawned = 3;
    EXPECT_FALSE(manager->ShouldSpawnDropdown());
    manager->MovesSinceLastCollect = 1;
    EXPECT_FALSE(manager->ShouldSpawnDropdown());
    manager->MovesSinceLastCollect = 2;
    EXPECT_TRUE(manager->ShouldSpawnDropdown());

    DropdownManager copy = *manager;
    EXPECT_TRUE(copy.Equals(manager.get()));
    // The copy counts its moves anew.
    EXPECT_FALSE(copy.ShouldSpawnDropdown());

    // Two on the board fill MaxOnBoard, however many moves have passed. Equals notices OnBoard,
    // though it passed over the copy's fresh move count above.
    manager->OnBoard = 2;
    EXPECT_FALSE(manager->ShouldSpawnDropdown());
    EXPECT_FALSE(copy.Equals(manager.get()));
    EXPECT_FALSE(copy.Equals(nullptr));
    manager->OnBoard = 1;
    manager->NotSpawned = 0;
    EXPECT_FALSE(manager->ShouldSpawnDropdown());
}

TEST(DropdownManagerTest, LevelsStoreTheRulesWithoutTheCounts) {
    DropdownManager manager;
    manager.TotalDropdowns = 5;
    manager.MaxDropdownsOnBoard = 2;
    manager.MovesToSpawnDropdownAfterCollect = 4;
    manager.OnBoard = 1;
    JsonWriter level;
    level.BeginObject();
    level.Key("ShoeMgr");
    // Given a writer, ToJson puts its text there and returns an empty string; without one it
    // returns the text.
    EXPECT_EQ(manager.ToJson(true, &level), "");
    level.EndObject();
    auto read = DropdownManager::FromJsonData(*Parsed(level.Text()).Find("ShoeMgr"));
    // The JSON leaves OnBoard out, so the original has to go back to 0 before it can equal what
    // was read.
    manager.OnBoard = 0;
    EXPECT_TRUE(manager.Equals(read.get()));
    EXPECT_TRUE(manager.Equals(DropdownManager::FromJsonData(Parsed(manager.ToJson(true))).get()));

    // A missing or zero Total gives null, while an array in place of an object throws.
    EXPECT_FALSE(DropdownManager::FromJsonData(Parsed(R"({"MaxOnBoard": 2})")));
    EXPECT_FALSE(DropdownManager::FromJsonData(Parsed(R"({"Total": 0})")));
    EXPECT_THROW(DropdownManager::FromJsonData(Parsed("[3]")), engine::JsonError);
}
}
