/*
 * Checks the staged scenes that dialogs show: how a layout name is split into animal and
 * animation, and how a stage loads its scene, draws it into a texture and gives both back. Begin
 * launches the game, waits for the main menu and makes a canvas; Open then puts a picture on that
 * canvas and returns its controller. Open needs the object that MakeMenu stores, so MakeMenu has
 * to come before it, directly or through Begin. Loading goes on while the engine runs, so the
 * tests step its time before they look at the result.
 */
#include "app/config/quality_config.h"
#include "engine/animation/animator.h"
#include "engine/animation/clip_player.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "story/dialogue/dialog_scene_names.h"
#include "story/env_dialog_scene.h"
#include "tests/support/fifty_visits.h"
#include "tests/support/screens_test.h"
#include <set>

namespace {

TEST(DialogSceneNamesTest, ALayoutSaysWhoStandsThereAndWhatTheyDo) {
    struct {
        const char *name, *dialogType, *animal, *animation;
    } names[] = {{"parrot_AN_Jump", "win", "frog", "Jump"},
                 {"baby_penguin2_AN_DialogWinLeaf01", "win", "baby_penguin", "DialogWinLeaf01"},
                 {"parakeet_AN_a_AN_b", "connect", "parakeet_social", ""},
                 {"tortoise", "marathon", "tortoise", ""},
                 {"magicLeaf", "win", "", ""}};
    // The part after _AN_ is the animation and the part before it leads to the animal, without a
    // trailing digit: baby_penguin2 gives baby_penguin. Two separators give no animation, though
    // the animal is still found. IsBoardAnimal has to agree with AnimalOf, so it is expected to be
    // true just where the animal column isn't empty.
    for (auto& [name, dialogType, animal, animation] : names) {
        EXPECT_EQ(DialogNames::IsBoardAnimal(name), *animal != 0) << name;
        EXPECT_EQ(DialogNames::AnimalOf(name, dialogType), animal) << name;
        EXPECT_EQ(DialogNames::AnimationOf(name), animation) << name;
    }
    EXPECT_STREQ(DialogNames::PropOf("trophy_waffle"), "PfWafflePile.prefab");
}

// The base is a template parameter, so its members are reached through this-> or Base:: in here; a
// bare Launch() wouldn't compile.
template <class Base> class DialogSceneTestOn : public Base {
protected:
    void Begin() {
        this->Launch();
        ASSERT_TRUE(engine::RunUntil([] { return Base::IsOpen(GameConst::Menu_MainMenu); }));
        MakeMenu();
    }
    void MakeMenu() {
        auto canvas = SceneObject::Make("Canvas")->template Add<engine::Canvas>();
        canvas->ReferenceSize = {1280, 720};
        canvas->SortingOrder = 50;
        menu = canvas->Object();
    }
    Ref<EnvDialogSceneController> Open() {
        picture = engine::Instantiate("Prefabs/Dialogs/ParakeetWin", menu);
        return picture->FindBelow<EnvDialogSceneController>();
    }
    Ref<SceneObject> menu, picture;
};
using DialogSceneTest = DialogSceneTestOn<GameTest>;
using DialogScenePicturesTest = DialogSceneTestOn<ScreensTest>;

TEST_F(DialogSceneTest, TheParakeetsHaveWon) {
    Begin();
    auto stage = Open();
    // In whatever order they come.
    std::set<int> places;
    // Registered before time runs on, so no animal is missed. A set keeps each index once, so its
    // size counts different places even if one were told twice.
    stage->LevelTypeAnimalLoadedEvent.Register(engine::Nobody, [&](auto& animal, int index) {
        places.insert(index);
        EXPECT_EQ(animal->Name(), "parakeet");
        EXPECT_EQ(animal->LocalScale(), Vector3(100, 100, 100));
    });
    engine::RunSeconds(1);
    EXPECT_FALSE(places.empty());
    // This pointer keeps the texture object alive after the stage has let go of it, which is what
    // allows Freed to be asked further down.
    auto texture = stage->Object().Find<engine::RawImage>()->Source;
    ASSERT_TRUE(texture);
    EXPECT_EQ(texture->Width(), 1024);
    EXPECT_EQ(texture->Height(), 576);

    // Each rejoices in its own way, and the leaf comes.
    engine::RunSeconds(0.4f);
    auto land = engine::FindObject("Dialog_Parakeet_Win_Env(Clone)");
    ASSERT_TRUE(land);
    std::size_t number = 0;
    // The number is raised before it is used, so the first animator is expected in DialogWinLeaf01
    // and the second in DialogWinLeaf02. Afterwards it holds the count of animators, which must
    // equal the count of places.
    for (auto& animator : land->FindAllBelow<engine::Animator>())
        EXPECT_EQ(animator->State(), "DialogWinLeaf0" + std::to_string(++number));
    EXPECT_EQ(number, places.size());
    EXPECT_TRUE(land->Child("pfmagicLeaf_3D(Clone)/Leaf")->Active());

    // A menu that was hidden shows it again.
    picture->SetActive(false);
    engine::RunFrames(1);
    EXPECT_TRUE(texture->Freed());
    picture->SetActive(true);
    stage->InitScene("pop");
    engine::RunSeconds(0.4f);
    // A Ref turns false when its object is destroyed, so this shows that the land of the first
    // showing is gone before the new one is looked up by the same name.
    EXPECT_FALSE(land);
    land = engine::FindObject("Dialog_Parakeet_Win_Env(Clone)");
    ASSERT_TRUE(land);
    EXPECT_EQ(land->FindAllBelow<engine::Animator>().size(), number);
    EXPECT_TRUE(stage->SceneCam->Target && stage->SceneCam->Object().ActiveInTree());

    // The land is found by a search through the whole scene, so it has to be shown that it goes
    // together with the picture.
    engine::Destroy(picture);
    engine::RunFrames(1);
    EXPECT_FALSE(land);
}

TEST_F(DialogSceneTest, WeakDevicesDrawHalfTheSize) {
    Begin();
    // Set before the stage exists, so that it counts when the texture is made: 1024 by 576 becomes
    // 512 by 288.
    QualityConfig::Current().HalfRenderTextures = true;
    auto stage = Open();
    engine::RunFrames(3);
    auto texture = stage->Object().Find<engine::RawImage>()->Source;
    ASSERT_TRUE(texture);
    EXPECT_EQ(texture->Width(), 512);
    EXPECT_EQ(texture->Height(), 288);
}

// By itself a stage shows the lion.
TEST_F(DialogSceneTest, TheLionWaitsForNewLevels) {
    Begin();
    auto object = menu->AddChild("Picture");
    object->Add<engine::UIRect>()->SetSize({800, 450});
    object->Add<engine::RawImage>();
    // Hidden while it is put together, so that the stage starts with its type, its camera and the
    // listener already in place when the object is shown.
    object->SetActive(false);
    auto stage = object->Add<BaseDialogSceneController>();
    stage->DialogType = "endofcontent";
    stage->SceneCam = object->AddChild("SceneCam")->Add<engine::Camera>();
    int loaded = 0;
    stage->SceneLoaded.Register(engine::Nobody, [&] { loaded++; });
    object->SetActive(true);
    ASSERT_TRUE(engine::RunUntil([&] { return loaded > 0; }, 5));
    // The camera is child 0 and the loaded scene child 1. Hiding the object has to take away the
    // scene alone, which leaves one child.
    ASSERT_EQ(object->ChildCount(), 2);
    EXPECT_EQ(object->Child(1)->LocalPosition(), Vector3(-200, -0.1f, 0));
    EXPECT_EQ(stage->SceneCam->Object().LocalPosition(), Vector3(-200, 0, 0));
    object->SetActive(false);
    engine::RunFrames(1);
    EXPECT_EQ(object->ChildCount(), 1);
    EXPECT_FALSE(stage->SceneCam->Target);
}

TEST_F(DialogSceneTest, FiftyStagesLeaveNothingBehind) {
    ReachWorld();
    MakeMenu();
    RepeatFiftyTimes([this] {
        auto stage = Open();
        engine::RunSeconds(1.5f);
        auto texture = stage->Object().Find<engine::RawImage>()->Source;
        engine::Destroy(picture);
        engine::RunFrames(2);
        ASSERT_TRUE(texture->Freed());
        // Freed tells that the picture's memory was given back, and a count of 1 that this
        // variable is the last owner. A higher count would mean that something still holds on to a
        // destroyed stage's texture.
        EXPECT_EQ(texture.use_count(), 1);
    });
}

TEST_F(DialogScenePicturesTest, Moment) {
    Begin();
    engine::Screen->SetSize(1280, 720);
    Open();
    // The area lies in the middle of the 1280 by 720 screen: 240 + 800 + 240 across and 135 + 450
    // + 135 down.
    EXPECT_TRUE(WriteFilmStrip(testing::TempDir() + "dialog_scene.png", {240, 135, 800, 450}, 24, 0.15f, 4));
    EXPECT_TRUE(engine::FindObject("Dialog_Parakeet_Win_Env(Clone)"));
    Take("dialog_scene");
}
}
