#include "app/config/story_graph.h"
#include "app/config/world_config.h"
#include "app/config/world_data.h"
#include "story/story_script_manager.h"
#include "tests/engine/platform/folders.h"

#include <set>

namespace {

// The story that ships.
class StoryContentTest : public FolderTest {
protected:
    void ExpectScript(const std::string& name, std::string_view script) {
        auto read = StoryScriptManager::GetCommands(script, name);
        EXPECT_FALSE(read.hasError) << name;
        EXPECT_FALSE(read.lines.empty()) << name << " tells nothing";
    }
    void ExpectNew(const std::string& guid) {
        EXPECT_EQ(guid.size(), 22u) << guid;
        EXPECT_TRUE(guids.insert(guid).second) << guid << " is used twice";
    }

    // Whether the node leads back to itself.
    static bool IsInCircle(const BaseNode* node, std::set<const BaseNode*> before = {}) {
        if (!before.insert(node).second) return true;
        for (auto port : {"Next", "Tasks", "Story", "StateNode"})
            for (auto* next : node->GetOutputs(port))
                if (IsInCircle(next, before)) return true;
        return false;
    }
    std::set<std::string> guids;
};

TEST_F(StoryContentTest, EachChapterCanBeToldToItsEnd) {
    auto world = WorldConfig::GetWorldEntry("MainWorld");
    ASSERT_EQ(world.StoryGraphs.size(), 4u);
    for (std::size_t chapter = 0; chapter < world.StoryGraphs.size(); chapter++) {
        auto& graph = world.StoryGraphs[chapter];
        ASSERT_TRUE(graph);
        for (auto* node : graph->GetAllNodes()) {
            ExpectNew(node->GUID);
            EXPECT_FALSE(IsInCircle(node)) << node->NodeName;
            auto* story = dynamic_cast<StoryNode*>(node);
            if (story) ExpectScript(story->NodeName, story->GetCommands());
            EXPECT_TRUE(!story || story->GetStoryEntry()) << node->NodeName << " could not be skipped";
        }
        EXPECT_EQ(graph->GetAllNodes<ChapterNode>().size(), chapter ? 1u : 0u);
        if (!chapter) continue;
        EXPECT_EQ(graph->GetChapterNode()->Chapter, int(chapter));
        EXPECT_FALSE(graph->GetAllNodes<TaskNode>().empty()) << "the chapter would end at once";
    }
    for (auto& chapter : world.StoryConfigs) {
        ASSERT_TRUE(chapter);
        for (auto& story : chapter->Stories) {
            ExpectNew(story.GUID);
            ExpectScript(story.Name, story.GetStoryCommands());
        }
    }
    EXPECT_TRUE(guids.contains("P6-o-BBcp0ak7uY6tahOPQ")) << "it decides who plays for the first time";
}

TEST_F(StoryContentTest, TheLayoutHasItsTilesInTheirPlaces) {
    auto& layout = *WorldConfig::GetWorldEntry("MainWorld").DataRef;
    EXPECT_EQ(layout.TileList.size(), 37u);
    for (std::size_t i = 0; i < layout.TileList.size(); i++) {
        auto& tile = layout.TileList[i];
        EXPECT_EQ(tile.index, int(i));
        EXPECT_TRUE(tile.IsActive());
        EXPECT_GT(tile.cost, 0) << "animals don't walk where nothing costs";
        EXPECT_EQ(std::ranges::count(layout.UnlockOrder, int(i)), 1);
    }
}
}
