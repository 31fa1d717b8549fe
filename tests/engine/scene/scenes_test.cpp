/*
 * Checks when a requested scene replaces the old one and what outlives the change. Each test gets
 * small scene files full of probes, whose hooks the journal records, and the text of a frame shows
 * their order. Acts planted in the journal run in the middle of a change.
 */
#include "engine/scene/scenes.h"
#include "tests/engine/scene/content_folder.h"

using namespace engine;

namespace {

class Scenes : public ContentFolderTest {
protected:
    Scenes() {
        Write("Scenes/Title.scene", R"([{"name": "title", "Probe": {}}, {"name": "sky", "Probe": {}}])");
        Write("Scenes/Level.scene", R"([{"name": "board", "Probe": {}}])");
    }
};

TEST_F(Scenes, AChangeComesAtTheEndOfTheFrameOldObjectsFirst) {
    EXPECT_TRUE(LoadScene("Title"));
    EXPECT_TRUE(RootObjects().empty());
    EXPECT_EQ(Frame(), "title created, sky created, title enabled, sky enabled");
    EXPECT_EQ(SceneName(), "Title");

    // A persistent object below one that goes, and what a dying object makes, belong to the new scene.
    auto title = FindObject("title"), hero = Make("hero", title);
    title->SetPosition({3, 0, 0});
    hero->SetPersistent(true);
    auto sword = Make("sword", hero);
    journal->acts["title destroyed"] = [&] {
        // The old objects are destroyed before the new ones are made, so board isn't there yet.
        EXPECT_FALSE(FindObject("board"));
        Make("heir");
    };
    Frame();
    // Of two requests the last one counts.
    LoadScene("Title");
    LoadScene("Level");
    EXPECT_EQ(Frame(), "title disabled, title destroyed, sky disabled, sky destroyed, board created, board enabled");
    std::vector<std::string> names;
    for (auto& root : RootObjects()) names.push_back(root->Name());
    EXPECT_EQ(names, (std::vector<std::string>{"hero", "heir", "board"}));
    // This place came from title; sword keeps it in the world although title is gone and hero is
    // now a root.
    EXPECT_EQ(sword->Position(), Vector3(3, 0, 0));
    EXPECT_EQ(Frame(), "board start");

    // A scene may be asked for while another one comes.
    journal->acts["board destroyed"] = [] { LoadScene("Level"); };
    LoadScene("Title");
    Frame();
    // The request from the dying board doesn't push Title aside; Level follows one frame later.
    EXPECT_TRUE(SceneName() == "Title" && FindObject("title"));
    Frame();
    EXPECT_TRUE(SceneName() == "Level" && FindObject("board"));
}

TEST_F(Scenes, AMissingOneChangesNothing) {
    auto kept = Make("kept");
    EXPECT_FALSE(LoadScene("Nowhere"));
    EXPECT_FALSE(LoadScene("../Title"));
    EXPECT_NE(Logged().find("Scenes/Nowhere"), std::string::npos);
    Frame();
    EXPECT_TRUE(kept && SceneName().empty());
}
}
