/*
 * Checks which steps the commands of a story script put on the state machine. Push parses a
 * script, gives each line to the handler of its command, and then pushes the chain that the
 * handlers have built. Steps does this without entering them and lists their names, while the fade
 * test enters them to see the effect. The state machine is shared by the cases of a test, so each
 * ends with Forget, or its steps would turn up in the next one's list.
 */
#include "engine/base/text.h"
#include "story/steps/animal_menu_steps.h"
#include "tests/story/story_test.h"
#include "ui/menu_manager.h"
#include "ui/steps/story_command.h"
#include "ui/transition_manager.h"

namespace {

class CommandTest : public StoryTest {
protected:
    // A graph of a single chapter node without tasks or stories, so that nothing but the scripts
    // brings steps.
    CommandTest() { Enter({"[]", R"([{"ChapterNode": "One", "GUID": "chapter-one", "Chapter": 1}])"}); }

    // The handlers only add to the chain, and PushChain hands it over as a whole. That is why a
    // script of several lines gives one list. With enter set to false the steps wait on the stack
    // without running.
    static void Push(const std::string& script, bool enter) {
        for (auto& line : StoryScriptManager::GetCommands(script).lines)
            StoryCommand::Find(line.Command())->handler(line);
        GameManager->StoryFSM->PushChain(enter);
    }
    // The steps that a line of a script brings, in the order in which they will run, without "Action".
    static std::string Steps(const std::string& script) {
        Push(script, false);
        std::string steps;
        // Takes the six letters of "Action" off the front: "ActionDelay" becomes "Delay", while
        // "Menu-Letter" stays whole. Names are joined by single spaces, and a script without steps
        // gives an empty text.
        for (auto& step : GameManager->StoryFSM->ListStackStates())
            steps += (steps.empty() ? "" : " ") + (step.starts_with("Action") ? step.substr(6) : step);
        return steps;
    }
    // Null if the step on top is of another type, so callers have to check it.
    template <class Step> static std::shared_ptr<Step> Top() {
        return std::dynamic_pointer_cast<Step>(GameManager->StoryFSM->GetState());
    }
    // A new state machine is simpler than ending the steps, which have never been entered in most
    // cases.
    static void Forget() { GameManager->StoryFSM = FSMManager::CreateFSM(); }
};

TEST_F(CommandTest, EachCommandBringsItsSteps) {
    // A script and the steps it must bring. An empty text means that the command adds no step
    // here, and it must not log anything either. The two lines of play_latest_level together bring
    // just one step.
    const std::pair<const char*, const char*> cases[] = {
        {"spawn_animal Zebra Here true", "AnimalUnlock"},
        {"remove_animal Zebra", "RemoveAnimal"},
        {"move_to_loc Here 1 true 0.5", "MoveToObject"},
        {"move_camera_in Here 1 true", "MoveCameraTo"},
        {"move_camera_out 1 true", "MoveCameraOut"},
        {"play_latest_level true\nplay_latest_level", "StartLatestLevel"},
        {"request_app_rating", "RateApp"},
        {"chat Zebra ch1_opening_1 true", "AnimalChat"},
        {"letterbox true", "LetterBox"},
        {"feature_unlock Journal", "FeatureUnlock"},
        {"open_tasks", "OpenGuide"},
        {"start_conversation Lion Zebra", "StartConversation"},
        {"add_conversation ch1_opening_1", "ReactConversation AddConversation"},
        {"zoom_out", "ZoomOut"},
        {"end_conversation", "EndConversation"},
        {"fade_text ch1_opening_1 2", "Menu-FullScreenText"},
        {"show_tap_menu Three more words", "Menu-StoryTapMenu"},
        {"show_hud true", "ShowResourcesHUD SetHUDState"},
        {"cutscene Morning Here", "Cutscene"},
        {"choice_cutscene ch1_liamdoor A B C", "ChoiceCutscene"},
        {"play_interact_ftue", "CoverVisit AnimalInteract"},
        {"transition_logo", "TransitionIntro"},
        {"transition_fade WHITE", "TransitionIntro"},
        {"transition_end", "TransitionOutro"},
        {"move_animal Zebra Here true", "PositionWorldAnimal"},
        {"walk_animal_around Zebra Here 3", "MoveAnimalToZone"},
        {"walk_animal Zebra Here true", "WalkAnimalToPosition"},
        {"run_animal Zebra Here true", "WalkAnimalToPosition"},
        {"save_animal Zebra", "Menu-AnimalUnlockMenu"},
        {"animate_animal Zebra W_Tap", "AnimateAnimal"},
        {"wash_animal Zebra", "CoverVisit AnimalInteract"},
        {"play_with_toy Ball Zebra", "CoverVisit AnimalInteract"},
        {"delay 1.5", "Delay"},
        {"music world", "PlayMusic"},
        {"camera_saturation 0.5 2", "CameraSaturation"},
        {"weather 3 create Rain 1", "StoryWeatherEffect"},
        {"remove_obj list", "RemoveTempObject RemovePersistedObject RemoveEffectObject"},
        {"update_tree 2", "UpdateTreeOfLife"},
        {"game_loop", "Menu-GameLoopPopup"},
        {"give_outfit nobody_knows_it", ""},
        {"menu Letter", "Menu-Letter"},
        {"end_of_content", "Menu-EndOfContentPopup"},
        {"chapter_intro 1", "Menu-ChapterBannerMenu"},
        {"set flag", "SetStoryValue"},
        {"open_guide", ""},
        {"guide_notice", ""},
        {"play_task ch1_liamdoor", "PlayTaskVisual"},
        {"complete_task ch1_liamdoor", "CompleteTask"},
        {"clear_fog 2", "ClearFog"},
        {"spawn_obj list pfCrate Here true", "SpawnPersistedObject"},
        {"spawn_obj list pfCrate Here", "SpawnObject"},
        {"spawn_obj_to_parent list pfCrate Zebra", "SpawnObject"},
        {"spawn_effect dust Dust Here", "SpawnEffect"},
        {"spawn_effect_to_parent dust Dust Zebra", "SpawnEffect"},
        {"animate_obj list Roll", "AnimateSpawnedObject"},
        {"camera_shake 1 0.2", "CameraShake"},
        {"set_fov 40 2", "CameraFOV"},
        {"default_fov 2", "CameraFOV"},
        {"animal_res true", "ChangeAnimalRes"},
        {"play_record", "PlayRecord"},
        {"fountain_ritual", "FountainRitual"},
        {"unlock_current_outfit Zebra", "Function"},
        {"feed_baby", "Menu-FeedBabyMenu"},
        {"set_outfit Zebra 32 true", "SetOutfit"},
        {"skip false", "SetSkippable"},
        {"clean_animal Zebra", "Function"},
        {"dirty_animal Zebra", "Function"},
        {"roster_ftue", "SetHUDState AnimalUnlockNotification RosterFTUE"},
        {"equip_outfit Nobody Nothing", ""},
        {"show_rachel_medal_skin", "Function"},
        {"petting_ftue 1", ""},
    };
    // The names of the commands in the table: the first word of a script's first line, so "delay
    // 1.5" gives "delay".
    std::set<std::string> told;
    for (auto& [script, steps] : cases) {
        EXPECT_EQ(Steps(script), steps) << script;
        Forget();
        told.insert(std::string(engine::Split(engine::Split(script, '\n')[0], ' ')[0]));
    }
    // Commands form a linked list through next. Walking it makes the test fail for each command
    // that has no row above, so a new one needs a row too.
    for (auto* command = StoryCommand::first; command; command = command->next)
        EXPECT_TRUE(told.contains(command->name)) << command->name << " isn't in the table";
    EXPECT_EQ(Logged(), "");
}

TEST_F(CommandTest, AFadeIsWhiteOrBlack) {
    MenuManager->Init();
    // The number is the green part of the expected colour. Only WHITE gives 1; another word and a
    // missing one both give 0.
    const std::pair<const char*, float> colours[] = {{"WHITE", 1}, {"red", 0}, {"", 0}};
    for (auto& [colour, light] : colours) {
        Push(std::string("transition_fade ") + colour, true);
        engine::RunSeconds(1);
        ASSERT_TRUE(TransitionManager::HasTransition()) << colour;
        EXPECT_EQ(TransitionManager::GetTransitionInfo()->colorPrimary.g, light) << colour;
        // The fade has to be gone before the next colour, or HasTransition would be true because
        // of the old one.
        TransitionManager::End({}, 0);
        engine::RunFrames(3);
        Forget();
    }
}

TEST_F(CommandTest, AToyIsKnownByItsExactNameOrItsNumber) {
    using enum AnimalInteractManager::OpenType;
    // "Ball" and "2" open the same. A name in other letters, "Collections" and the number 7 all
    // fall back to washing, so an unknown toy still leads to a visit.
    const std::pair<const char*, AnimalInteractManager::OpenType> toys[] = {
        {"Ball", Ball}, {"2", Ball}, {"ball", Washing}, {"Collections", Washing}, {"7", Washing}, {"Drink", Drink}};
    for (auto& [toy, opens] : toys) {
        Steps(std::string("play_with_toy ") + toy + " Zebra");
        // The stack holds CoverVisit above AnimalInteract, as in the table above. The cover has to
        // go before Top can find the visit.
        GameManager->StoryFSM->PopState(false);
        auto visit = Top<ActionAnimalInteract>();
        ASSERT_TRUE(visit);
        EXPECT_EQ(visit->GetOpenType(), opens) << toy;
        EXPECT_EQ(visit->AnimalToShow(), "Zebra");
        Forget();
    }
}
}
