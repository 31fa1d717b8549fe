/*
 * Redeems items that move the story on to a task or unlock an animal, then reads the player's
 * state back. The fixture replaces the configured stories with two small graphs, read from JSON,
 * so that the path to each task is known. The animals come from AnimalConfig as it is.
 */
#include "app/config/animals/animal_config.h"
#include "app/config/world/story_graph.h"
#include "app/config/world/world_config.h"
#include "app/player/player_animals.h"
#include "app/player/story_progress.h"
#include "app/store/player_currency.h"
#include "app/store/redeemable_item.h"
#include "engine/base/json.h"
#include "tests/support/player_test.h"
#include "world/task_state_manager.h"

namespace {

// A world with two chapters. The second has a task whose story is told again and again.
class StoryItemsTest : public PlayerTest {
protected:
    StoryItemsTest() {
        auto read = [](const char* nodes) { return StoryGraph::Read(engine::Json::Parse(nodes, "test"), "test"); };
        auto& worlds = WorldConfig::instance()->WorldList;
        worlds.resize(1);
        // A graph's index is its chapter number, so slot 0 stays null. Chapter 2 begins with C and
        // D side by side: C leads to E, and D, which carries the repeating story, leads to F.
        worlds[0].StoryGraphs = {nullptr, read(R"([
            {"ChapterNode": "One", "GUID": "c1", "Chapter": 1, "Tasks": ["A"]},
            {"TaskNode": "A", "GUID": "a", "TaskId": "a", "Cost": 2, "Story": ["Told"], "Next": ["B"]},
            {"StoryNode": "Told", "GUID": "told"},
            {"TaskNode": "B", "GUID": "b", "TaskId": "b", "Cost": 3}])"),
                                 read(R"([
            {"ChapterNode": "Two", "GUID": "c2", "Chapter": 2, "Tasks": ["C", "D"]},
            {"TaskNode": "C", "GUID": "c", "TaskId": "c", "Cost": 1, "Next": ["E"]},
            {"TaskNode": "D", "GUID": "d", "TaskId": "d", "Cost": 1, "Story": ["Again"], "Next": ["F"]},
            {"StoryNode": "Again", "GUID": "again", "CanRepeat": true},
            {"TaskNode": "E", "GUID": "e", "TaskId": "e", "Cost": 1},
            {"TaskNode": "F", "GUID": "f", "TaskId": "f", "Cost": 1}])")};
    }
    static bool GoTo(const char* task) { return RedeemableItem::Create(std::string("task-") + task, 1)->Redeem(false); }
};

TEST_F(StoryItemsTest, ATaskIsTheNextOneAndAllBeforeItAreDone) {
    EXPECT_FALSE(GoTo("unknown"));
    EXPECT_TRUE(GoTo("e"));
    EXPECT_EQ(StoryUtil::GetPlayerChapter(), 2);
    for (auto done : {"a", "b", "c"}) EXPECT_EQ(TaskStateManager::GetState(done), TaskState::COMPLETE) << done;
    EXPECT_EQ(TaskStateManager::GetState("e"), TaskState::INCOMPLETE);
    EXPECT_EQ(BaseNode::GetNodeState("told"), NodeState::COMPLETE);
    // The levels follow from the costs of what lies before e: 2 for a, 3 for b and 1 for c make 6.
    EXPECT_GE(PlayerState::MaxLevelCompleted(), 6);
    // It is done already, so nothing changes.
    EXPECT_TRUE(GoTo("a"));
    EXPECT_EQ(StoryUtil::GetPlayerChapter(), 2);
}

// F comes after D, and the story that D carries can repeat, so there is no point at which
// everything before f is done.
TEST_F(StoryItemsTest, ATaskBehindAStoryWithoutEndIsRefused) { EXPECT_FALSE(GoTo("f")); }

TEST_F(StoryItemsTest, AnAnimalIsUnlockedByItsName) {
    EXPECT_FALSE(PlayerState::IsAnimalUnlocked("Zebra"));
    auto zebra = RedeemableItem::Create("animalZebra", 1);
    EXPECT_TRUE(zebra->Redeem(false));
    EXPECT_TRUE(PlayerState::IsAnimalUnlocked("Zebra"));
    EXPECT_EQ(zebra->Balance(), 1);
    EXPECT_EQ(zebra->GetLocalization(), "Zebra");
    // Going through the whole list also covers animals that are added later: each needs a text
    // without '*' and a picture.
    for (auto& animal : AnimalConfig::instance()->AnimalList) {
        auto item = RedeemableItem::Create("animal" + animal.Name, 1);
        EXPECT_EQ(item->GetLocalization().find('*'), std::string::npos) << animal.Name;
        EXPECT_TRUE(item->GetRewardSprite()) << animal.Name;
    }
    EXPECT_FALSE(RedeemableItem::Create("animalUnicorn", 1)->Redeem(false));
}
}
