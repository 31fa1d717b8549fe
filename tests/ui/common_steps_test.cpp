/*
 * Checks the steps that stories and menus put on the game's state machines: waits, calls, menus
 * and transitions. The fixture creates the two machines without launching the game; a test then
 * pushes steps, lets time pass, and asks whether the machine is empty or which step is on top.
 * What a step does depends on shared state in GameManager, above all CutsceneDidSkip and
 * StateGroup, so tests set these before they push.
 */
#include "board/powers/boosters/swap_controller.h"
#include "core/events/global_event.h"
#include "core/flow/fsm_manager.h"
#include "story/cutscene_manager.h"
#include "story/skip_cutscene_button.h"
#include "tests/support/game_test.h"
#include "ui/steps/menu_steps.h"
#include "ui/steps/transition_steps.h"

namespace {

// The machines of the game, without the rest of it.
class CommonStepsTest : public GameTest {
protected:
    CommonStepsTest() {
        Ship("Menus/Plain.template", R"({"CanvasGroup": {}})");
        MenuManager->Init();
        SceneObject::Make("Machines")->Add<FSMManager>();
        GameManager->ActionFSM = FSMManager::CreateFSM();
        GameManager->StoryFSM = FSMManager::CreateFSM();
    }
    // Two long waits with a call between them.
    void PushWaits(FSM& machine) {
        // Chain only collects the steps and PushChain hands them over together. They last 10
        // seconds in all, with the call after 5.
        machine.Chain(std::make_shared<ActionDelay>(5.f));
        machine.Chain(std::make_shared<ActionFunction>([this] { calls++; }));
        machine.Chain(std::make_shared<ActionDelay>(5.f));
        machine.PushChain();
    }
    int calls = 0;
};

TEST_F(CommonStepsTest, ASkippedStoryRunsOnlyWhatMustHappen) {
    GameManager->CutsceneDidSkip = true;
    // With the story skipped, both waits end at once, without a frame being run, but the call
    // between them must still happen, since later steps may count on it.
    PushWaits(*GameManager->ActionFSM);
    EXPECT_TRUE(GameManager->ActionFSM->IsEmpty());
    EXPECT_EQ(calls, 1);

    // A cutscene is skipped as a whole.
    auto cutscene = SceneObject::Make("Cutscene");
    // The manager is disabled, so its mere presence is tested: while it exists, the waits take
    // their full 10 seconds although CutsceneDidSkip is still set.
    cutscene->Add<CutsceneManager>()->SetEnabled(false);
    PushWaits(*GameManager->ActionFSM);
    engine::RunSeconds(9.9f);
    EXPECT_EQ(GameManager->TopActionName(), "ActionDelay");
    engine::RunSeconds(0.2f);
    EXPECT_TRUE(GameManager->ActionFSM->IsEmpty());
}

TEST_F(CommonStepsTest, TheSkipButtonComesWhenAStoryLasts) {
    SkipCutsceneButton::CheckSkipMenu();
    EXPECT_FALSE(SkipCutsceneButton::instance());
    GameManager->CutsceneCanSkip = true;
    PushWaits(*GameManager->StoryFSM);
    SkipCutsceneButton::CheckSkipMenu();
    SkipCutsceneButton::CheckSkipMenu();
    EXPECT_EQ(engine::FindComponents<SkipCutsceneButton>().size(), 1u);
    auto button = SkipCutsceneButton::instance();
    // The button exists from the first check on but stays hidden until the story has lasted 2
    // seconds. Pressing it empties the story machine, and the button is gone a frame later.
    engine::RunSeconds(1.9f);
    EXPECT_FALSE(button->SkipRect->Object().Active());
    engine::RunSeconds(0.2f);
    EXPECT_TRUE(button->SkipRect->Object().Active());
    button->Object().FindAllBelow<engine::Button>().at(0)->Press();
    EXPECT_TRUE(GameManager->StoryFSM->IsEmpty());
    engine::RunFrames(1);
    EXPECT_FALSE(button);
}

TEST_F(CommonStepsTest, AMenuStepPutsBackWhatItHasChanged) {
    struct {
        const char* name;
        const char* menu;
        bool isOpen, waits;
    } cases[] = {{"opens it", "Plain", false, true},
                 {"somebody else has opened it", "Plain", true, false},
                 {"there is none", "Missing", false, false},
                 {"no name", "", false, false}};
    // Only the first row opens a menu and waits for it; in the others the step must end at once
    // and leave the state as it was. CanSwap begins as true in the waiting row and false in the
    // rest, so both values are seen to come back. The popped event is raised by hand, which leaves
    // the menu open until PopAll.
    for (auto& [name, menu, isOpen, waits] : cases) {
        SCOPED_TRACE(name);
        // What somebody else has set, such as the menu below.
        GameManager->StateGroup = GameStateGroup::FTUE;
        SwapController::SetCanSwap(waits);
        if (isOpen) MenuManager->PushMenu(menu);
        GameManager->PushState(std::make_shared<ActionMenu>(menu, GameStateGroup::BOARD));
        EXPECT_EQ(GameManager->HasAction(), waits);
        EXPECT_FALSE(SwapController::CanSwap());
        if (waits) {
            EXPECT_EQ(GameManager->StateGroup, GameStateGroup::BOARD);
            // Names of menus are compared without regard to case.
            MenuManager->MenuPoppedEvent.Invoke("plain");
        }
        EXPECT_FALSE(GameManager->HasAction());
        EXPECT_EQ(SwapController::CanSwap(), waits);
        EXPECT_EQ(GameManager->StateGroup, GameStateGroup::FTUE);
        MenuManager->PopAll();
    }
}

// So what follows a skipped cutscene is covered as well.
TEST_F(CommonStepsTest, ATransitionWaitsForTheEndOfTheLastOne) {
    TransitionManager::BeginLogo({});
    engine::RunSeconds(1);
    TransitionManager::End({}, 0.5f);
    // The logo takes 0.5 seconds to go, so after 0.3 the new step is still waiting. Later it has
    // ended, but its fade stays closed, as the intro leaves the opening to an outro.
    GameManager->ActionFSM->PushState(std::make_shared<ActionTransitionIntro>(TransitionType::FADE));
    engine::RunSeconds(0.3f);
    EXPECT_TRUE(GameManager->HasAction());
    engine::RunSeconds(2);
    EXPECT_FALSE(GameManager->HasAction());
    ASSERT_TRUE(TransitionManager::HasTransition());
    EXPECT_EQ(TransitionManager::GetTransitionInfo()->type, TransitionType::FADE);
}

TEST_F(CommonStepsTest, ATransitionThatWasSkippedNeedsNoEnd) {
    GameManager->CutsceneDidSkip = true;
    GameManager->ActionFSM->Chain(std::make_shared<ActionTransitionIntro>(TransitionType::FADE));
    GameManager->ActionFSM->Chain(std::make_shared<ActionTransitionOutro>());
    GameManager->ActionFSM->PushChain();
    // The skipped intro has begun no transition, so the outro finds nothing to open and must end
    // by itself instead of waiting for it.
    EXPECT_EQ(GameManager->TopActionName(), "ActionTransitionOutro");
    engine::RunFrames(2);
    EXPECT_FALSE(GameManager->HasAction());
}

// A cutscene may write the type as a number.
TEST_F(CommonStepsTest, ATransitionOfNoKnownTypeShowsTheLogo) {
    GameManager->ActionFSM->Chain(std::make_shared<ActionTransitionIntro>(TransitionType(9)));
    GameManager->ActionFSM->Chain(std::make_shared<ActionTransitionOutro>());
    GameManager->ActionFSM->PushChain();
    engine::RunSeconds(0.4f);
    EXPECT_TRUE(IsOpen(GameConst::Menu_LogoTransitionMenu));
    engine::RunSeconds(1);
    EXPECT_FALSE(GameManager->HasAction());
}

// A message may come at any time, such as the one that the app is too old.
TEST_F(CommonStepsTest, WhatHasToBeAnsweredOpensTheScreen) {
    GameManager->ActionFSM->Chain(std::make_shared<ActionTransitionIntro>(TransitionType::LEAVES));
    PushWaits(*GameManager->ActionFSM);
    engine::RunSeconds(2);
    // The outro goes behind the waits, so the leaves would stay closed for 10 seconds and hide the
    // warning. ShowWarning has to open them itself; the outro, when its turn comes, must then end
    // with nothing left to open.
    GameManager->ActionFSM->PushLast(std::make_shared<ActionTransitionOutro>());
    ASSERT_TRUE(TransitionManager::HasTransition());
    MenuManager->ShowWarning("Your app is too old");
    engine::RunSeconds(1);
    EXPECT_FALSE(TransitionManager::HasTransition());
    MenuManager->TopMenu()->Find<WarningController>()->AcceptButtonPressed();
    engine::RunSeconds(11);
    EXPECT_EQ(calls, 1);
    EXPECT_FALSE(GameManager->HasAction());
}
}
