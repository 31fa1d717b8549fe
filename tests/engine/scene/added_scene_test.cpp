/*
 * Adds scenes beside the present one and checks when their objects appear, what goes with them and
 * what happens if loading fails or is no longer wanted. AddScene answers a handle at once, and the
 * objects come in a later frame. The handle keeps track of its objects and takes them away on
 * Unload, wherever they have been moved.
 */
#include "engine/render/renderer.h"
#include "engine/scene/added_scene.h"
#include "engine/scene/scenes.h"
#include "engine/scene/template.h"
#include "tests/engine/scene/content_folder.h"

using namespace engine;

namespace {

class AddedScenes : public ContentFolderTest {
protected:
    AddedScenes() {
        Write("Sun.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" width="8" height="8"/>)");
        Write("Scenes/Title.scene", R"([{"name": "title", "Probe": {}}])");
        Write("Scenes/World.scene", R"([{"name": "lion", "Probe": {}}, {"name": "sky", "Sprite": {"Image": "Sun"}}])");
        LoadScene("Title");
        Frame();
        Frame();
    }
};

TEST_F(AddedScenes, ComeBesideThePresentOneAndGoWithoutATrace) {
    auto world = AddScene("World");
    EXPECT_FALSE(world->Done());
    journal->Take();
    // Reading may take several frames, but the objects must not be found before the handle says
    // that it is done. The limit of 100 keeps a failure from running forever.
    for (int frames = 0; !world->Done() && frames < 100; frames++) {
        EXPECT_FALSE(FindObject("lion"));
        RunFrames(1);
    }
    EXPECT_EQ(journal->Take(), "lion created, lion enabled") << "in a later frame, and nothing happens to the title";
    EXPECT_EQ(Frame(), "lion start");
    EXPECT_EQ(SceneName(), "Title");
    EXPECT_FALSE(world->Failed());
    EXPECT_EQ(world->Objects().size(), 2u);
    // A weak pointer does not keep the picture alive, so it shows at the end whether anybody else
    // still does.
    std::weak_ptr<Picture> picture = FindObject("sky")->Find<Sprite>()->Image();

    // It takes its objects along wherever they are, and leaves its assets to nobody.
    FindObject("lion")->SetParent(FindObject("title"));
    world->Unload();
    EXPECT_EQ(Frame(), "lion disabled, lion destroyed");
    EXPECT_EQ(RootObjects().size(), 1u);
    EXPECT_TRUE(world->Objects().empty());
    Resources->ReleaseUnused();
    EXPECT_TRUE(picture.expired());
}

TEST_F(AddedScenes, MayBeUnwantedOrMissing) {
    auto missing = AddScene("Nowhere");
    auto unwanted = AddScene("World");
    auto brief = AddScene("World");
    // This comes before anything was made. Such a scene counts as failed and never creates its
    // lion.
    unwanted->Unload();
    // Here the scene is unloaded from within its own making. It must still get done, and only the
    // title may be left.
    journal->acts["lion created"] = [&] { brief->Unload(); };
    EXPECT_TRUE(RunUntil([&] { return missing->Done() && brief->Done(); }, 5));
    RunFrames(2);
    EXPECT_TRUE(missing->Failed() && unwanted->Failed());
    EXPECT_NE(missing->Error().find("Scenes/Nowhere"), std::string::npos);
    EXPECT_EQ(RootObjects().size(), 1u);

    // A change of the scene takes what is there, not what is still to come.
    auto early = AddScene("World");
    RunUntil([&] { return early->Done(); }, 5);
    // It is asked for before the change of the scene but not yet made, so it survives, while the
    // early one is emptied.
    auto late = AddScene("World");
    LoadScene("Title");
    RunUntil([&] { return late->Done(); }, 5);
    EXPECT_TRUE(early->Objects().empty());
    EXPECT_EQ(late->Objects().size(), 2u);
}
}
