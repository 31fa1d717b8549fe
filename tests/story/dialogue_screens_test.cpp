/*
 * Plays story scripts in a loaded world and, at chosen moments of a talk, calls Take with a name
 * for what is on the screen just then. Begin brings the world up, Play hands a script to the story
 * system, Read gives a line its time, and GoOn moves to the next one. Script and test have to keep
 * in step: GoOn needs an open box, and a loop needs as many rounds as its script has lines. Some
 * tests also look at the camera, the player's state or the outfits on the faces.
 */
#include "animals/dressed_face.h"
#include "app/config/animals/animal_config.h"
#include "app/player/player_animals.h"
#include "core/text/script_localization.h"
#include "hud/status_menu.h"
#include "story/cutscene_manager.h"
#include "story/steps/conversation_steps.h"
#include "story/story_script_manager.h"
#include "tests/support/screens_test.h"
#include "ui/camera_manager.h"
#include "world/stream_loader.h"
#include "world/task_state_manager.h"
#include "world/world_manager.h"
#include <set>

namespace {

// How talks look, in both languages.
class DialogueScreensTest : public ScreensTest {
protected:
    void Begin() {
        ReachWorld();
        // An idle world isn't enough, because AnimalsTalk later goes through the status menu to
        // follow an animal.
        ASSERT_TRUE(
            engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle() && StatusMenu::instance(); }, 60));
    }
    static void Play(const std::string& script) { StoryScriptManager::PlayStory("talk", false, script); }

    // Until a line has been typed.
    static void Read() { engine::RunSeconds(1.2f); }
    static void GoOn() { ZkDialogBox::Find()->ContinuePressed(); }
};

TEST_F(DialogueScreensTest, SomebodyComesThroughTheGate) {
    Begin();
    Play("move_to_loc GardenGate 0 true 0.1\n"
         "start_conversation Lion Zebra Tortoise\n"
         "add_conversation ch1_gate_1\nadd_conversation ch1_gate_2\nend_conversation\n"
         "fade_text chapter_1_finish 1\nshow_tap_menu The end\nshow_hud true\n");
    // One round for each add_conversation above. Take comes before GoOn, which leaves the line
    // that is to be seen.
    for (auto name : {"talk_tortoise", "talk_lion"}) {
        Read();
        Take(name);
        GoOn();
    }
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_FullScreenText); }, 3));
    engine::RunSeconds(0.8f);
    Take("talk_black");
    engine::RunSeconds(2);
    Take("talk_card");
    Press(GameConst::Menu_StoryTapMenu, "Everywhere");
    EXPECT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 5));
}

TEST_F(DialogueScreensTest, AnimalsTalk) {
    Begin();
    Play("move_to_loc OldBridge 0 true 0.15\n"
         "start_conversation Lion None GirlParakeet Zebra\n"
         "add_conversation ch1_opening_4 Lion true\n"
         "add_conversation ch1_knocking_3\n"
         "end_conversation\n");
    Read();
    Take("talk_close");
    GoOn();
    Read();
    Take("talk_task");
    GoOn();
    // The first talk has to be gone before the language changes, so that the next script is in
    // German from its first line.
    ASSERT_TRUE(engine::RunUntil([] { return !ZkDialogBox::Find(); }, 5));
    ASSERT_TRUE(ScriptLocalization::SetCurrentLanguage("German"));
    Play("start_conversation Lion None Zebra\nadd_conversation ch1_well_4\nend_conversation\nshow_hud true\n");
    Read();
    Take("talk_german");
    GoOn();
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 5));
    // FollowAnimal comes at the end of a round. So the first bubble is seen from where the camera
    // already stood, and the second after three seconds of following the Lion.
    for (auto name : {"talk_bubble_far", "talk_bubble"}) {
        GameManager->PushState(std::make_shared<ActionAnimalChat>("no_tasks_emergent_1", false, true, true));
        engine::RunSeconds(0.6f);
        EXPECT_TRUE(IsOpen(GameConst::Menu_AnimalChat));
        Take(name);
        StatusMenu::instance()->FollowAnimal("Lion");
        engine::RunSeconds(3);
    }
}

// Who closed the game in the middle of a talk hears it again, and the place is mended by then.
TEST_F(DialogueScreensTest, ATalkThatIsToldAgainIsSeenAtItsPlace) {
    Begin();
    Play("move_to_loc VillageWell 0 true 0.15\n");
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 5));
    // The choice is written straight into the task's state, so play_task meets a task for which
    // something has already been chosen.
    TaskStateManager::SetWorldTaskState("ch1_liamdoor", TaskState::CHOICE0);
    Play("play_task ch1_liamdoor\n");
    engine::RunSeconds(3);
    auto gate = StreamLoader::GetLocator("ch1_liamdoor", true).pos;
    // The middle of the view is 0.5, so the gate may stand between 0.35 and 0.65 of its width.
    EXPECT_NEAR(CameraManager->GetCamera()->WorldToViewport(gate).x, 0.5f, 0.15f);
    // A view that the story has found itself stays.
    Play("move_camera_in EggView 0 true\nplay_task ch1_liamdoor\ndelay 3\n");
    // Two seconds are less than the delay of 3 at the end of the script, so the camera is measured
    // while the story still runs.
    engine::RunSeconds(2);
    auto view = StreamLoader::GetLocator("EggView", true).pos;
    EXPECT_LT(Distance(CameraManager->GetCameraObject()->Position(), view), 0.1f);
}

// What the jokes are about: her hat, his medal, and the masks that a cutscene puts on all of them.
TEST_F(DialogueScreensTest, WhoTalksWearsWhatHeWearsInTheWorld) {
    Begin();
    for (auto& animal : AnimalConfig::instance()->AnimalList)
        PlayerState::CleanAnimal(animal.Name, {}, animal.Name != "Elephant");
    // Collects the names of the objects that hold a sprite below any dressed face in the box. A
    // set keeps one name when several animals wear the same thing, and it is empty when nobody
    // wears anything.
    auto worn = [] {
        std::set<std::string> things;
        for (auto& locator : ZkDialogBox::Find()->Object().FindAllBelow<DressedFace>())
            for (auto& thing : locator->Object().FindAllBelow<engine::Sprite>())
                things.insert(thing->Object().Parent()->Name());
        return things;
    };
    using Things = std::set<std::string>;
    Play("move_to_loc OldBridge 0 true 0.15\n"
         "equip_outfit OldTortoise StrawHat\ngive_outfit Medal\nshow_rachel_medal_skin\n"
         "start_conversation OldTortoise None Elephant\nadd_conversation ch6_roof_6\nend_conversation\n"
         "start_conversation GirlParakeet None Ram\nadd_conversation ch7_hut_1\nadd_conversation ch7_hut_2\n"
         "end_conversation\ncutscene LeafParty OldBridge\n");
    for (auto name : {"talk_hat", "talk_medal", "talk_ram"}) {
        Read();
        Take(name);
        // The name is a plain pointer, so it becomes a std::string to compare the text. The straw
        // hat belongs to the first line, and the other two lines expect an empty set.
        EXPECT_EQ(worn(), name == std::string("talk_hat") ? Things{"pfStrawHat(Clone)"} : Things());
        GoOn();
    }
    // Both conditions are needed: a box alone could still be the one from the Ram's talk, and a
    // cutscene alone may not have begun to speak.
    ASSERT_TRUE(engine::RunUntil([] { return CutsceneManager::IsActive() && ZkDialogBox::Find(); }, 30));
    Read();
    Take("talk_masks");
    EXPECT_EQ(worn(), Things{"pfLeafMask(Clone)"});
}

// He steps into the mud after the first level. It stays on him until the well has water.
TEST_F(DialogueScreensTest, TheLionIsMuddyFromTheBankToTheWell) {
    Begin();
    // The first pair is spelled out so that the list has a type to which the second can convert.
    // The flag is what GetAnimalClean has to say after the story.
    for (auto [story, isClean] : {std::pair("FirstWin", false), {"WellMended", true}}) {
        Play(*engine::Files->Read(SourceDir("/content/Story/") + std::string(story) + ".txt"));
        ASSERT_TRUE(engine::RunUntil([] { return bool(ZkDialogBox::Find()); }, 20));
        Read();
        Take(story);
        // He is still dirty during both talks. For WellMended the answer turns from false here to
        // true below, so the change falls after the talk.
        EXPECT_FALSE(PlayerState::GetAnimalClean("Lion")) << story;
        // The bath follows the talk.
        ASSERT_TRUE(ReadUntil([] { return !ZkDialogBox::Find() && GameManager->StoryFSM->IsEmpty(); }));
        engine::RunSeconds(3);
        EXPECT_EQ(PlayerState::GetAnimalClean("Lion"), isClean) << story;
    }
}
}
