/*
 * Reads the story content as it lies in the source tree and checks that its references hold:
 * scripts name animals, places, tasks and texts, and each of these must be found where it is
 * defined. The tests walk the graphs and stories of MainWorld and hand each script, key or id to
 * an Expect helper of the fixture. ExpectScript is the hub: it goes through a script line by line
 * and calls the helpers that fit the command. Two fixture members are shared, the raw scene text
 * that is searched for names and the set of GUIDs seen so far.
 */
#include "app/config/animals/animal_config.h"
#include "app/config/animals/outfit_config.h"
#include "app/config/friends_tab_config.h"
#include "app/config/game_config.h"
#include "app/config/world/story_graph.h"
#include "app/config/world/world_config.h"
#include "app/config/world/world_data.h"
#include "core/text/localizer.h"
#include "core/text/script_localization.h"
#include "engine/base/json.h"
#include "engine/base/text.h"
#include "engine/platform/files.h"
#include "story/dialog_from_localization.h"
#include "story/story_script_manager.h"
#include "tests/engine/platform/folders.h"
#include "tests/support/source_dir.h"

#include <set>

namespace {

// The story that ships.
class StoryContentTest : public FolderTest {
protected:
    // Lines are checked in script order, because the meaning of a line depends on those before it:
    // who is in the conversation, and which animals have been washed.
    void ExpectScript(const std::string& name, std::string_view script) {
        auto read = StoryScriptManager::GetCommands(script, name);
        EXPECT_FALSE(read.hasError) << name;
        EXPECT_FALSE(read.lines.empty()) << name << " tells nothing";
        // Holds the words of the latest start_conversation. A line spoken before any conversation
        // has started meets an empty cast and fails in ExpectLine.
        std::vector<std::string> cast;
        std::set<std::string> clean;
        for (auto& line : read.lines) {
            // The helpers report only their own key or name, so the trace adds the script and line
            // they were called for.
            SCOPED_TRACE(name + ":" + std::to_string(line.Number()));
            auto& command = line.Command();
            if (command == "start_conversation") {
                cast = Words(line);
                for (auto& animal : cast) ExpectClothes(animal, script);
            }
            if (command == "add_conversation") ExpectLine(line.Text(1), cast);
            if (command == "play_task" || command == "complete_task") ExpectTask(line.Text(1));
            if (command == "move_to_loc" || command == "move_camera_in") ExpectPlace(line.Text(1));
            if (command == "spawn_obj") ExpectPlace(line.Text(3));
            if (command == "clean_animal") clean.insert(line.Text(1));
            // True for all commands but spawn_animal. A spawn passes only if clean_animal named
            // the same animal further up in this script; washing it afterwards doesn't count.
            bool isWashed = command != "spawn_animal" || clean.contains(line.Text(1));
            EXPECT_TRUE(isWashed) << line.Text(1) << " would come with mud all over";
            if (command == "spawn_animal" || command == "run_animal") {
                EXPECT_TRUE(AnimalConfig::instance()->GetAnimal(line.Text(1))) << line.Text(1);
                ExpectPlace(line.Text(2));
            }
        }
    }
    // Index 0 is skipped, so "start_conversation A B" gives {A, B}. The order is kept because
    // IsLeft reads the side from the position.
    static std::vector<std::string> Words(const StoryLine& line) {
        std::vector<std::string> words;
        for (std::size_t i = 1; line.Has(i); i++) words.push_back(line.Text(i));
        return words;
    }
    // The tortoise of the boards has the name and the face of the player's friend, and nothing on.
    static void ExpectClothes(const std::string& name, std::string_view script) {
        auto config = AnimalConfig::instance();
        auto* guest = config->GetAnimal(name);
        // An unknown name passes here, and ExpectLine reports it once it speaks. An animal that
        // can be found by its ID needs no further check either.
        if (!guest || config->GetAnimal(guest->ID)) return;
        for (auto& animal : config->AnimalList) {
            // The whole script is searched, so it makes no difference whether save_animal stands
            // before or after the conversation.
            bool isMetHere = script.find("save_animal " + animal.Name) != script.npos;
            EXPECT_TRUE(isMetHere || animal.NameLocalizerKey != guest->NameLocalizerKey)
                << name << " would talk without the clothes of " << animal.Name;
        }
    }
    // Who isn't there would close the box and swallow the rest of the scene.
    void ExpectLine(const std::string& key, const std::vector<std::string>& cast) {
        DialogFromLocalization line(key);
        EXPECT_FALSE(line.Value.empty()) << key;
        // Exactly one: none means that the speaker is absent, and two would leave the side
        // unclear, since IsLeft takes the first.
        EXPECT_EQ(std::ranges::count(cast, line.Speaker), 1) << line.Speaker << " says " << key;
        auto* speaker = AnimalConfig::instance()->GetAnimal(line.Speaker);
        EXPECT_TRUE(speaker && speaker->Name == line.Speaker) << line.Speaker;
        // A line without a listener passes. Otherwise the two must stand on opposite sides: with
        // the cast {A, B, C, D}, A may talk to C, but not to B.
        bool isFacing = line.Listener.empty() || IsLeft(cast, line.Listener) != IsLeft(cast, line.Speaker);
        EXPECT_TRUE(isFacing) << key;
        for (auto& task : line.TaskIds) ExpectTask(task);
    }
    // Places 0, 1 and 5 are on the left, and 2, 3 and 4 on the right.
    static bool IsLeft(const std::vector<std::string>& cast, const std::string& animal) {
        auto place = std::ranges::find(cast, animal) - cast.begin();
        // An absent animal gets the place just past the end, which is why the place must be less
        // than the size. ASSERT can't be used here, as it returns without a value and this method
        // returns a bool.
        EXPECT_LT(place, std::ssize(cast)) << animal << " isn't there";
        return place < 2 || place == 5;
    }
    void ExpectTask(const std::string& id) {
        const TaskNode* found = nullptr;
        for (auto& graph : WorldConfig::GetWorldEntry("MainWorld").StoryGraphs)
            for (auto* task : graph->GetAllNodes<TaskNode>())
                if (task->TaskId == id) found = task;
        // Leaves this method before the null pointer is used below. The calling test goes on with
        // its other checks.
        ASSERT_TRUE(found) << "there is no task " << id;
        // What belongs to no chapter is only shown on a card.
        bool isMended = found->Graph()->GetChapterNode();
        // The id is searched with its quotes, so that "Bench1" isn't found inside "Bench12".
        EXPECT_TRUE(!isMended || scene.find('"' + id + '"') != std::string::npos) << id << " has no place in the world";
    }
    void ExpectPlace(const std::string& name) {
        // This compares text and doesn't parse it: the one space after the colon must be in the
        // files as well, and the closing quote keeps a longer name from matching.
        EXPECT_NE(scene.find("\"name\": \"" + name + '"'), std::string::npos) << "there is no place " << name;
    }
    // The language set last stays set afterwards, so a test that depends on the language has to
    // choose it again.
    void ExpectTerm(const std::string& key, const std::string& user) {
        for (auto& language : ScriptLocalization::Languages()) {
            ASSERT_TRUE(ScriptLocalization::SetCurrentLanguage(language));
            EXPECT_TRUE(Localizer::HasKey(key))
                << user << ": content/Terms/" << language << ".json has no text for \"" << key << '"';
        }
    }
    void ExpectNew(const std::string& guid) {
        // insert reports false for a GUID that is already in the set, and that is how a second use
        // is noticed.
        EXPECT_EQ(guid.size(), 22u) << guid;
        EXPECT_TRUE(guids.insert(guid).second) << guid << " is used twice";
    }
    // Graph nodes and chapter stories share this set, so a GUID may not occur in both. Each test
    // gets a new fixture and so begins with an empty set.
    std::set<std::string> guids;

    // The world, and the templates of what stands in it.
    std::string scene = [] {
        // A scene that can't be read becomes empty text, and then the searches for places fail
        // instead of the setup.
        std::string text = engine::Files->Read(SourceDir("/content/Scenes/MainWorld.scene")).value_or("");
        // Only the folder itself is read, not those below it. The order of the templates doesn't
        // matter, since the text is only searched.
        for (auto& part : std::filesystem::directory_iterator(SourceDir("/content/World")))
            if (part.path().extension() == ".template") text += engine::Files->Read(part.path().string()).value_or("");
        return text;
    }();
};

TEST_F(StoryContentTest, EachLineHasAnAnimalThatSaysIt) {
    auto lines = engine::Json::Parse(*engine::Files->Read(SourceDir("/content/Story/Lines.json")), "Lines.json");
    // Without a lower bound, a list of lines that came out empty would pass the loop below
    // unchecked.
    EXPECT_GT(lines.keys.size(), 40u);
    for (auto& key : lines.keys) {
        for (auto language : {"English", "German"}) {
            ASSERT_TRUE(ScriptLocalization::SetCurrentLanguage(language));
            auto text = ScriptLocalization::Get(key);
            EXPECT_FALSE(text.empty()) << key;
            EXPECT_LE(engine::CountCharacters(text), 80) << text;
        }
        // Needed once per key, outside the loop over languages; German is still set here.
        EXPECT_TRUE(AnimalConfig::instance()->GetAnimal(DialogFromLocalization(key).Speaker)) << key;
    }
}

TEST_F(StoryContentTest, EachChapterCanBeToldToItsEnd) {
    auto world = WorldConfig::GetWorldEntry("MainWorld");
    // Graph 0 belongs to no chapter, so the released chapters need one graph more than their
    // number: 5 chapters take at least 6 graphs.
    ASSERT_GT(int(world.StoryGraphs.size()), GameConfig::instance().MaxReleaseChapter);
    for (std::size_t chapter = 0; chapter < world.StoryGraphs.size(); chapter++) {
        auto& graph = world.StoryGraphs[chapter];
        ASSERT_TRUE(graph);
        for (auto* node : graph->GetAllNodes()) {
            ExpectNew(node->GUID);
            auto* story = dynamic_cast<StoryNode*>(node);
            if (story) ExpectScript(story->NodeName, story->GetCommands());
            // Nodes of other kinds pass; a story node must also have a story entry.
            EXPECT_TRUE(!story || story->GetStoryEntry()) << node->NodeName << " could not be skipped";
            if (auto* task = dynamic_cast<TaskNode*>(node)) ExpectTerm(task->LocKey, task->NodeName);
        }
        // Graph 0 must have no chapter node, and each later graph exactly one.
        EXPECT_EQ(graph->GetAllNodes<ChapterNode>().size(), chapter ? 1u : 0u);
        // The checks below read the chapter node, which graph 0 doesn't have.
        if (!chapter) continue;
        // The position in the list is the chapter number, so graphs can't be reordered or left out
        // without renumbering.
        EXPECT_EQ(graph->GetChapterNode()->Chapter, int(chapter));
        for (auto& key : {graph->GetChapterNode()->LocKey, graph->GetChapterNode()->FinishLocKey})
            ExpectTerm(key, graph->GetChapterNode()->NodeName);
        EXPECT_FALSE(graph->GetAllNodes<TaskNode>().empty()) << "the chapter would end at once";
    }
    // These stories belong to no graph node, so the walk above hasn't reached their scripts.
    for (auto& chapter : world.StoryConfigs) {
        ASSERT_TRUE(chapter);
        for (auto& story : chapter->Stories) {
            ExpectNew(story.GUID);
            ExpectScript(story.Name, story.GetStoryCommands());
        }
    }
    // Has to come after both loops, as the GUID may belong to a node or to a story.
    EXPECT_TRUE(guids.contains("P6-o-BBcp0ak7uY6tahOPQ")) << "it decides who plays for the first time";
}

// Each level brings one leaf, once.
TEST_F(StoryContentTest, LeavesSufficeForAllTasks) {
    int needed = 0;
    for (auto& graph : WorldConfig::GetWorldEntry("MainWorld").StoryGraphs) {
        auto* chapter = graph->GetChapterNode();
        // Chapters past the release limit cost nothing yet. If the others cost 30 and 40, 70
        // levels are just enough and 69 are not.
        if (chapter && chapter->Chapter <= GameConfig::instance().MaxReleaseChapter) needed += chapter->TotalCost;
    }
    int levels = GameConfig::MaxPlayableLevel();
    EXPECT_LE(needed, levels) << "Nobody can finish the story: all tasks cost " << needed << " leaves, and " << levels
                              << " levels bring one each. Lower the Cost of later tasks, or add levels";
}

TEST_F(StoryContentTest, EachFriendIsMetInTheStory) {
    for (auto& each : FriendsTabConfig::instance()->Friends)
        if (!each.TaskUnlock.empty()) ExpectTask(each.TaskUnlock);
}

// From a story, the end of a chapter, an event, a quest or a feat.
TEST_F(StoryContentTest, AllClothesInTheAlbumCanBeHad) {
    constexpr int giftOfTheAlbum = 32;
    // All sources of gifts are joined into one text, which is then searched for each outfit.
    std::string given;
    for (auto file : {"/backend/configuration.json", "/content/GameConfig.record", "/content/Configs/QuestConfig.json"})
        given += engine::Files->Read(SourceDir(file)).value_or("");
    auto world = WorldConfig::GetWorldEntry("MainWorld");
    // The added line breaks let a give_outfit on the first or last line of a script match the
    // pattern below, which wants one on both sides.
    for (auto& chapter : world.StoryConfigs)
        for (auto& story : chapter->Stories) given += '\n' + story.GetStoryCommands() + '\n';
    for (auto& graph : world.StoryGraphs)
        if (auto* chapter = graph->GetChapterNode(); chapter && chapter->Rewards)
            for (auto& reward : *chapter->Rewards) given += "\"Id\": \"" + reward.Id + '"';
    for (auto& outfit : AnimalOutfitConfig::instance()->OutfitList) {
        if (outfit.IsHidden || outfit.ID == giftOfTheAlbum) continue;
        // The leading space follows the colon in the patterns below, and the closing quote keeps
        // outfit 7 from being found in outfitUnlock-70.
        auto reward = " \"outfitUnlock-" + std::to_string(outfit.ID) + '"';
        auto isGiven = [&](const std::string& how) { return given.find(how) != std::string::npos; };
        EXPECT_TRUE(isGiven("\ngive_outfit " + outfit.Name + '\n') || isGiven("\"Id\":" + reward) ||
                    isGiven("\"type\":" + reward))
            << "nothing gives players the " << outfit.Name;
    }
}

TEST_F(StoryContentTest, TheLayoutHasItsTilesInTheirPlaces) {
    auto& layout = *WorldConfig::GetWorldEntry("MainWorld").DataRef;
    // One tile in the middle and 6 more per ring than in the ring before: 2 rings give 3 * 2 * 3 +
    // 1 = 19, which is 1 + 6 + 12.
    EXPECT_EQ(int(layout.TileList.size()), 3 * layout.RingCount * (layout.RingCount + 1) + 1);
    for (std::size_t i = 0; i < layout.TileList.size(); i++) {
        auto& tile = layout.TileList[i];
        // UnlockOrder names tiles by number, so a tile's index and its position in the list must
        // agree.
        EXPECT_EQ(tile.index, int(i));
        EXPECT_TRUE(tile.IsActive());
        EXPECT_GT(tile.cost, 0) << "animals don't walk where nothing costs";
        EXPECT_EQ(std::ranges::count(layout.UnlockOrder, int(i)), 1);
    }
}
}
