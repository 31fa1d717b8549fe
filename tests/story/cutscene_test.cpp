/*
 * Plays cutscenes in a running world and checks their clock, their cameras and what they leave
 * behind. A test pushes ActionCutscene on the story's state machine and waits until the manager
 * exists and plays. The timeline then pauses at clips that wait for the reader, and GoOn carries
 * it further. The state machine is empty again once the cutscene and all steps after it are over.
 * Then the manager must be gone and the world's camera back, while objects that the cutscene
 * placed in the world remain.
 */
#include "app/player/player_animals.h"
#include "app/player/player_world.h"
#include "core/constants/layers.h"
#include "core/constants/menus.h"
#include "core/events/global_event.h"
#include "core/util/objects.h"
#include "engine/animation/animator.h"
#include "engine/animation/timeline_player.h"
#include "engine/render/camera.h"
#include "engine/render/renderer.h"
#include "story/cutscene_manager.h"
#include "story/steps/conversation_steps.h"
#include "story/steps/cutscene_steps.h"
#include "tests/world/world_test.h"
#include "ui/camera_manager.h"
#include "ui/menu_manager.h"
#include "ui/transition_manager.h"
#include "world/world_animal_animations.h"

namespace {

using State = CutsceneManager::TimelineState;

class CutsceneTest : public WorldTest {
protected:
    // The menus come first, as the cutscenes open dialog boxes and bars in them.
    void SetUp() override {
        MenuManager->Init();
        BeginWorld();
    }
    // Begins the cutscene with a clip of every kind.
    void Play() {
        GameManager->StoryFSM->PushState(std::make_shared<ActionCutscene>("EveryClip"));
        // The manager is there only after the cutscene has loaded, so Now is checked before its
        // state is asked.
        ASSERT_TRUE(engine::RunUntil([] { return Now() && Now()->State() == State::PLAYING; }, 10));
    }
    // Asked anew each time and never kept, since each playing has its own manager and between them
    // there is none.
    static engine::Ref<CutsceneManager> Now() { return CutsceneManager::instance(); }
    static double Time() { return Now()->Director()->Time(); }
    static bool Waits() {
        return engine::RunUntil([] { return Now()->State() == State::PAUSED; }, 5);
    }
    // True only when every pushed step is done, also those chained after the cutscene.
    static bool Ends() {
        return engine::RunUntil([] { return GameManager->StoryFSM->IsEmpty(); }, 20);
    }
    // Needs an open dialog box, so it is called after a wait.
    static void GoOn() { ZkDialogBox::Find()->ContinuePressed(); }
};

// A second playing is like the first.
TEST_F(CutsceneTest, ItWaitsForWhoReadsAndReachesItsEnd) {
    // How many components exist after each playing. The first may load things that stay, so the
    // two are compared with each other and not with the count before.
    std::size_t left[2];
    for (int time = 0; time < 2; time++) {
        Play();
        // The cutscene brings its own figures. If its camera also drew the layer of the world's
        // characters, the lion would be seen twice.
        EXPECT_FALSE(Now()->GetActiveCamera()->Mask & engine::MaskOf({GameConst::UL_WORLD_CHARACTER}))
            << "nobody stands there twice";
        EXPECT_EQ(GameManager->State(), GameState::CUTSCENE);
        ASSERT_TRUE(Waits());
        EXPECT_DOUBLE_EQ(Time(), 1.5) << "it stops at the end of the clip";
        EXPECT_FALSE(CameraEffects->HasWorld());
        EXPECT_TRUE(MenuManager->GetMenu(GameConst::Menu_LetterBoxingMenu));
        EXPECT_LT(Now()->GetActiveCamera()->Depth, CameraManager->GetUICamera()->Depth) << "bars and panels are seen";
        auto lion = Now()->Object().Child("Lion")->FindBelow<engine::Animator>();
        EXPECT_TRUE(CGUtil::FindChildRecursive(Now()->Object().Child("Lion"), "pfStrawHat(Clone)"));
        EXPECT_FALSE(CGUtil::FindChildRecursive(Now()->Object().Child("Lion"), "Shadow")->Active());
        // The timeline stands still however long the reader takes, but the lion keeps moving
        // meanwhile. Its position is read just before going on.
        engine::RunSeconds(5);
        EXPECT_DOUBLE_EQ(Time(), 1.5);
        float position = lion->StatePosition();
        GoOn();
        engine::RunFrames(1);
        auto track = Now()->Director()->Tracks()[0];
        // Where the clip should be at this time, as a share of its length. At 1.6 seconds, a clip
        // that starts at 0.5 and is played from 0.2 is read at 1.3. The position of the figure
        // counts whole loops too, so 3.25 is compared as 0.25.
        float goesOn = track.Clips[0].Animation->At(Time() - track.Clips[0].Start + track.Clips[0].From) /
                       float(track.Clips[0].Animation->Duration());
        EXPECT_NEAR(goesOn, position - std::floor(position), 0.02f) << "the figure doesn't jump";

        // Who goes on early leaps to the clip's end.
        engine::RunUntil([] { return Time() > 1.9; }, 2);
        GoOn();
        // The first tap may only have shown the rest of the line; then it takes a second one to
        // leap. The frame lets the timeline arrive there.
        if (Time() < 2.6) {
            GoOn();
            engine::RunFrames(1);
        }
        EXPECT_GE(Time(), 2.6);
        ASSERT_TRUE(Waits());
        EXPECT_DOUBLE_EQ(Time(), 3.2);
        // 0 in the first playing and 1 in the second, so a playing raises it by one, and only
        // after this moment.
        EXPECT_EQ(PlayerState::GetInt("every_clip_shared"), time);
        engine::RunSeconds(2); // until its line is typed: an earlier tap only shows the rest
        GoOn();
        // Neither a missing menu, nor an unknown speaker, nor the name of a chapter holds it up.
        ASSERT_TRUE(Ends());
        engine::RunFrames(2);
        EXPECT_FALSE(CutsceneManager::IsActive());
        EXPECT_EQ(GameManager->State(), GameState::WORLD);
        EXPECT_TRUE(CameraEffects->HasWorld());
        EXPECT_TRUE(PlayerState::GetWorldObject("every_clip")) << "the box stays in the world";
        // Still one after the second playing: the box is replaced or kept, not doubled.
        EXPECT_EQ(PlayerState::GetWorldObjects().size(), 1u);
        EXPECT_FLOAT_EQ(engine::Time->MaxFrameTime(), 0.13333334f);
        // Gives whatever goes away with a delay the time to do so before the counting, which
        // includes hidden components.
        engine::RunSeconds(3);
        left[time] = engine::FindComponents<engine::Component>(engine::Hidden::Include).size();
    }
    EXPECT_EQ(left[1], left[0]) << "nothing of it stays but the box";
}

TEST_F(CutsceneTest, OneThatIsSkippedIsOverAtOnce) {
    Play();
    ASSERT_TRUE(Waits());
    Now()->SkipCutscene();
    // A second tap on the button while the cutscene is ending must change nothing.
    Now()->SkipCutscene();
    ASSERT_TRUE(Ends());
    engine::RunSeconds(2);
    EXPECT_FALSE(ZkDialogBox::Find());
    EXPECT_FALSE(MenuManager->GetMenu(GameConst::Menu_LetterBoxingMenu));
    EXPECT_FALSE(TransitionManager::HasTransition());
    EXPECT_EQ(GameManager->State(), GameState::WORLD);
    // Skipping takes away the show but not its lasting effect on the world.
    EXPECT_TRUE(PlayerState::GetWorldObject("every_clip"));
}

TEST_F(CutsceneTest, WhatTheStoryOpensNextStaysOpen) {
    // Three steps in one chain: the cutscene, the conversation and its line. The conversation
    // begins right after the skip, so clearing up the cutscene must not close the new box.
    GameManager->StoryFSM->Chain(std::make_shared<ActionCutscene>("EveryClip"));
    GameManager->StoryFSM->Chain(std::make_shared<ActionStartConversation>(std::vector<std::string>{"Lion", "Zebra"}));
    GameManager->StoryFSM->Chain(std::make_shared<ActionAddConversation>("ch1_opening_1", false, ""));
    GameManager->StoryFSM->PushChain();
    ASSERT_TRUE(engine::RunUntil([] { return Now() && Now()->State() == State::PLAYING; }, 10));
    Now()->SkipCutscene();
    ASSERT_TRUE(engine::RunUntil([] { return !CutsceneManager::IsActive(); }, 5));
    engine::RunSeconds(2);
    ASSERT_TRUE(ZkDialogBox::Find());
    auto lion = world->Animals.GetWorldAnimal("Lion");
    ASSERT_TRUE(lion);
    // The lion in the world is made invisible while it talks, and comes back only when the box
    // closes.
    EXPECT_EQ(lion->Object().FindBelow<engine::Renderer>()->Alpha(), 0) << "it talks in the foreground";
    GoOn();
    engine::RunSeconds(1);
    GoOn();
    EXPECT_TRUE(Ends());
    ASSERT_TRUE(ZkDialogBox::Find());
    // The box outlives the steps, so the state machine can be empty while it is still open.
    ZkDialogBox::Find()->Close();
    engine::RunSeconds(1);
    EXPECT_EQ(lion->Object().FindBelow<engine::Renderer>()->Alpha(), 1);
}

// The doors are those that the player has picked for the gate of the world.
TEST_F(CutsceneTest, TheGateOpensForWhoHasKnocked) {
    auto gate = engine::Instantiate(engine::Resources->Load<engine::Template>("World/GardenGate"));
    auto doors = gate->Child("Arch")->Child("Blue");
    engine::RunFrames(2);
    gate->Child("Arch")->SetActive(true);
    doors->SetActive(true);
    GameManager->StoryFSM->PushState(std::make_shared<ActionCutscene>("GateOpens"));
    ASSERT_TRUE(engine::RunUntil([] { return Now() && Time() > 4; }, 10));
    // The left door narrows from a width of 1. The right one is measured against a negative bound,
    // as a mirrored door, so both are nearly folded away.
    EXPECT_LT(doors->Child("Left")->LocalScale().x, 0.3f);
    EXPECT_GT(doors->Child("Right")->LocalScale().x, -0.3f);
    // Noted in the handler, because after Ends it would be too late to tell whether the world was
    // back at the very moment of completion.
    bool isWorldSeen = false;
    Now()->CompletedEvent.Register(engine::Nobody, [&] { isWorldSeen = CameraEffects->HasWorld(); });
    EXPECT_TRUE(Ends());
    EXPECT_TRUE(isWorldSeen) << "its cameras are gone, so the frame would be empty";
    EXPECT_TRUE(PlayerState::GetWorldObject("tortoise"));
    EXPECT_FLOAT_EQ(doors->Child("Left")->LocalScale().x, 1);
}

TEST_F(CutsceneTest, ItsCameraSeesTheSkyAndTheClouds) {
    GameManager->StoryFSM->PushState(std::make_shared<ActionCutscene>("CloudsPass"));
    ASSERT_TRUE(engine::RunUntil([] { return Now() && Time() > 2; }, 10));
    auto pictures = Now()->Object().FindAllBelow<engine::Renderer>();
    // The count also makes sure that the loop below has something to check.
    EXPECT_EQ(pictures.size(), 4u);
    for (auto& picture : pictures)
        EXPECT_TRUE(Now()->GetActiveCamera()->Mask & 1u << picture->Object().Layer()) << picture->Object().Name();
}

TEST_F(CutsceneTest, AStoryGoesOnWithoutItsCutscene) {
    // The event has to come even when nothing could be loaded, once for each of the three names,
    // so that whoever waits for it isn't left waiting.
    int loaded = 0;
    GlobalEvent->CutsceneLoaded.Register(engine::Nobody, [&] { loaded++; });
    for (auto name : {"", "NoSuchCutscene", "pfCrate"}) {
        GameManager->StoryFSM->PushState(std::make_shared<ActionCutscene>(name));
        EXPECT_TRUE(Ends()) << name;
    }
    EXPECT_EQ(loaded, 3);
}
}
