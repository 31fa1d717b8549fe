/*
 * Plays whole visits to animals, from the world and back: washing, ball, feeding, drinking and
 * dressing up, then what happens when templates are missing or links, stories and messages come in
 * between. Every test reaches the world first. Most then open a visit, wait until it is ready, act
 * through touches or named buttons, and wait until IsOver. The running visit is read through Now
 * and the instance of AnimalInteractController; the instance can be null once a visit has ended,
 * and both are read afresh for a new one. Two replaced services, one for assets and one for
 * analytics, serve the tests of failures and links.
 */
#include "animals/care/animal_fetch_ball_cursor.h"
#include "animals/care/care_widgets.h"
#include "animals/care/feed_baby_controller.h"
#include "app/config/animals/animal_config.h"
#include "app/config/animals/outfit_config.h"
#include "app/store/inventory_cosmetics.h"
#include "core/constants/sfx_names.h"
#include "core/util/objects.h"
#include "engine/base/random.h"
#include "gs/data/data.h"
#include "hud/title_screen.h"
#include "services/analytics.h"
#include "services/assets/asset_manager.h"
#include "services/sound_manager.h"
#include "story/flow/idle_steps.h"
#include "story/story_script_manager.h"
#include "tests/animals/care_test.h"
#include "tests/support/fifty_visits.h"
#include "ui/camera_manager.h"
#include "ui/generic_info_popup.h"
#include "ui/resources_hud.h"

using AnimalInteractManager::Now;

namespace {

// Somebody looks at the pictures.
TEST_F(CareTest, EachVisitEndsInTheWorld) {
    ReachWorld();
    for (int type = 1; type < 8; type++) {
        // The name goes into the trace and into the file names, so each type gets pictures of its
        // own.
        std::string name(engine::NameOf(OpenType(type)));
        SCOPED_TRACE(name);
        Visit(OpenType(type));
        engine::RunSeconds(3);
        Take("visit_" + name);
        Play(OpenType(type));
        Film("visit_" + name + "_film", 24, 0.3f);
        ASSERT_TRUE(engine::RunUntil(IsOver, 30));
    }
}

TEST_F(CareTest, AQuickStrokeLeavesFoamOnAllOfItsWay) {
    ReachWorld();
    Visit(OpenType::Washing);
    ASSERT_TRUE(engine::RunUntil(IsIdle, 10));
    Touch(640, 250);
    engine::RunSeconds(0.5f);
    auto before = Now->BubblesOnAnimal.size();
    // The finger jumps 170 units in one step. Foam at its end alone would add one bubble, so more
    // than one shows that the way between was filled.
    Put(640, 420);
    EXPECT_GT(Now->BubblesOnAnimal.size(), before + 1);
    Release();
}

TEST_F(CareTest, TheThirdThrowEndsTheGame) {
    ReachWorld();
    Visit(OpenType::Ball);
    auto isShownHow = [] { return IsOpen(GameConst::TUTORIAL_SwipeAnimation); };
    // The greeting has to be still going on for the next check to mean anything: the hint may
    // appear only when the animal is ready to play.
    ASSERT_FALSE(IsIdle());
    EXPECT_FALSE(isShownHow()) << "the animal still greets";
    ASSERT_TRUE(engine::RunUntil(IsIdle, 10));
    EXPECT_TRUE(isShownHow());
    auto counter = AnimalInteractController::instance()->BallCount;
    // The counter is read before each throw, so three rounds see 3, 2 and 1, and the visit must
    // still be in the same state each time.
    for (std::string left : {"3", "2", "1"}) {
        EXPECT_EQ(counter->Text(), left);
        EXPECT_TRUE(Is(StateType::Ball));
        ThrowBall();
    }
    EXPECT_EQ(counter->Text(), "0");
    EXPECT_TRUE(Is(StateType::Ball)) << "the animal has still to catch it";
    // The counter reaches 0 at the throw, but the visit closes only after the catch. Closing on
    // the counter alone would cut the last one off.
    EXPECT_TRUE(engine::RunUntil([] { return Is(StateType::Closing); }, 10));
}

TEST_F(CareTest, ABallThatIsLetGoFallsBackAndCanBeThrownAgain) {
    ReachWorld();
    Visit(OpenType::Ball);
    ASSERT_TRUE(engine::RunUntil(IsIdle, 10));
    engine::RunSeconds(0.5f);
    auto ball = AnimalInteractManager::Now->FetchBallCursor->BallObject;
    Vector3 rest = ball->Position();
    Touch(640, 150);
    // 35 small steps carry the ball well away from its rest, but too slowly for a throw. Letting
    // go then has to bring it back and open the hint that says so.
    for (float height = 150; height < 500; height += 10) Put(640, height);
    EXPECT_GT(Distance(ball->Position(), rest), 2);
    Release();
    engine::RunSeconds(0.6f);
    EXPECT_LT(Distance(ball->Position(), rest), 0.01f);
    ASSERT_TRUE(IsOpen(GameConst::TUTORIAL_SwipeAnimation2));
    EXPECT_TRUE(MenuManager->GetMenu(GameConst::TUTORIAL_SwipeAnimation2)->Child("TooSlow")->Active());
    Take("visit_Ball_slow");
    // A touch while it flies ends no throw.
    Touch(640, 150);
    engine::RunSeconds(0.3f);
    // Five steps of 100 are quick enough for a throw, where the steps of 10 before were not.
    for (float height = 150; height < 650; height += 100) Put(640, height);
    Release();
    // This touch comes while the ball is in the air and must neither stop the throw nor start
    // another.
    Touch(640, 150);
    Release();
    engine::RunSeconds(1);
    // Exactly one ball is used up: the slow stroke cost nothing, and neither did the touch during
    // the flight.
    EXPECT_EQ(AnimalInteractController::instance()->BallCount->Text(), "2");
}

// Not everybody is quick: 320 pixels of 720.
TEST_F(CareTest, AnEasyStrokeThrowsTheBall) {
    ReachWorld();
    Visit(OpenType::Ball);
    auto counter = AnimalInteractController::instance()->BallCount;
    // The same way of 320 takes 0.2 and then 0.4 seconds, which is 1600 and 800 units a second;
    // both have to count as throws. The first element is spelled as a pair so that the type of the
    // list can be deduced.
    for (auto& [seconds, left] : {std::pair(0.2f, "2"), {0.4f, "1"}}) {
        ASSERT_TRUE(engine::RunUntil(IsIdle, 10));
        engine::RunSeconds(0.3f);
        Touch(640, 150);
        // The height follows the time that has passed in steps of a sixtieth of a second. After
        // 0.1 of 0.2 seconds it is 150 + 160 = 310.
        for (float passed = 0; passed < seconds; passed += 1 / 60.f) Put(640, 150 + 320 * passed / seconds);
        Release();
        engine::RunSeconds(1);
        EXPECT_EQ(counter->Text(), left);
    }
}

// The player is quicker than the animal.
TEST_F(CareTest, TheLastBananaIsEatenUp) {
    ReachWorld();
    Visit(OpenType::Feeding);
    engine::RunSeconds(2);
    auto feed = [] { Press(GameConst::Menu_Animal_Interact, "Bananas"); };
    // Two of the three bananas go here, so that the last can be given at a chosen moment, in the
    // middle of swallowing.
    for (std::string left : {"3", "2"}) {
        EXPECT_EQ(AnimalInteractController::instance()->BananaCount->Text(), left);
        feed();
    }
    // It swallows one while the last comes.
    ASSERT_TRUE(engine::RunUntil(
        [] { return Now->InteractView->Object().Find<engine::Animator>()->State() == "INT_Swallow_Good_01"; }, 5));
    int swallowed = 0;
    // Registered only now, so ends that came before this swallow aren't counted.
    GlobalEvent->AnimalAnimationEndedEvent.Register(
        engine::Nobody, [&](const std::string& name) { swallowed += name == "INT_Swallow_Good_01"; });
    feed();
    engine::RunSeconds(0.1f);
    // The last banana cuts the running swallow short, which tells its end at once. That end must
    // not be taken for the end of the meal, so the state is still Feeding.
    EXPECT_EQ(swallowed, 1);
    EXPECT_TRUE(Is(StateType::Feeding));
    EXPECT_TRUE(engine::RunUntil([] { return Is(StateType::Closing); }, 5));
    // The second end belongs to the last banana and has to come before the visit closes.
    EXPECT_EQ(swallowed, 2);
}

// In the middle of a story, and for the first time: the player reads what to do, and does it with a finger.
TEST_F(CareTest, BananasAreTappedOrDraggedWhileAStoryIsTold) {
    ReachWorld();
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 60));
    LocalConfig::instance()->SkipFTUE = false;
    StoryScriptManager::PlayStory(
        "visit", false,
        "start_conversation Lion None Monkey\nadd_conversation ch6_crane_1\nend_conversation\n"
        "play_with_toy Feeding Monkey\ntransition_end\nshow_hud true\n");
    // The condition does work too: each time it is asked it taps an open dialog box onwards.
    // Without that the conversation would never end and the visit would not begin.
    ASSERT_TRUE(engine::RunUntil(
        [] {
            if (auto box = ZkDialogBox::Find()) box->ContinuePressed();
            return IsOpen(GameConst::Menu_Animal_Interact) && !TransitionManager::HasTransition();
        },
        20));
    engine::RunSeconds(2);
    auto button = AnimalInteractController::instance()->BananaButton;
    // The button's place is found in pixels of the screen, and Touch counts eight of its units for
    // each of them, hence the factor below.
    Vector3 place = button->FindAbove<engine::Canvas>()->SeenBy()->WorldToScreen(button->Position());
    Touch(place.x * 8, place.y * 8);
    Release();
    engine::RunSeconds(0.5f);
    EXPECT_EQ(AnimalInteractController::instance()->BananaCount->Text(), "2");
    // Or drags one, wherever the finger goes up: back on the others, or elsewhere.
    for (std::string left : {"1", "0"}) {
        Touch(place.x * 8, place.y * 8);
        Put(640, 360);
        // In the first round the finger returns to the button before it goes up, and in the second
        // it goes up in the middle of the screen. Either way exactly one banana is used.
        if (left == "1") Put(place.x * 8, place.y * 8);
        Release();
        engine::RunSeconds(0.5f);
        EXPECT_EQ(AnimalInteractController::instance()->BananaCount->Text(), left);
    }
}

TEST_F(CareTest, FiveSecondsOfPouringEmptyTheCan) {
    ReachWorld();
    Visit(OpenType::Drink);
    engine::RunSeconds(2);
    constexpr auto music = SFXNames::BGM_SAD;
    ASSERT_TRUE(SoundManager::isPlayingPlaylist(music));
    double began = 0, poured = 0;
    bool isEmpty = false;
    Now->DrinkPourStartedEvent.Register(engine::Nobody, [&] { began = engine::Time->GameTime(); });
    // Each burst is added when it ends. The one that empties the can is added by
    // FinishedDrinkEvent, and isEmpty keeps a later end event from adding it a second time.
    Now->DrinkPourEndedEvent.Register(engine::Nobody, [&] {
        if (!isEmpty) poured += engine::Time->GameTime() - began;
    });
    Now->FinishedDrinkEvent.Register(engine::Nobody, [&] {
        poured += engine::Time->GameTime() - began;
        isEmpty = true;
    });
    int bursts = 0;
    // The can is held for at most 1.5 seconds at a time. Three bursts give no more than 4.5, so
    // about four are needed for 5 seconds, and the can has to remember its level in between. The
    // limit of 10 ends the loop if it never runs empty.
    for (; !isEmpty && bursts < 10; bursts++) {
        TouchCan();
        engine::RunUntil([&] { return isEmpty; }, 1.5f);
        Release();
        engine::RunSeconds(1);
    }
    EXPECT_GT(bursts, 2);
    EXPECT_NEAR(poured, 5, 0.2);
    EXPECT_FALSE(SoundManager::isPlayingPlaylist(music));
    EXPECT_TRUE(engine::RunUntil(IsOver, 30));
    EXPECT_TRUE(SoundManager::isPlayingPlaylist(music)) << "the world has its own again";
}

TEST_F(CareTest, AnAnimalThatListensGoesOnAfterTheMessage) {
    ReachWorld();
    Visit(OpenType::Ball);
    auto animator = Now->InteractView->Object().Find<engine::Animator>();
    // Stopped by hand here, as for an animal that waits for a message. Closing the popup has to
    // set the speed back to 1, and no frame runs in between.
    animator->Speed = 0;
    MenuManager->PushMenu(GameConst::Menu_GenericInfoPopup)->Find<GenericInfoPopup>()->Close();
    EXPECT_EQ(animator->Speed, 1);
}

// Stories give what was chosen. What isn't the player's goes with the next start.
TEST_F(CareTest, ADressUpOutlivesARestart) {
    ReachWorld();
    // The first round chooses an outfit without giving it, and the second story unlocks it as
    // well. Only the second choice may remain.
    for (bool isGiven : {false, true}) {
        std::string story = "play_with_toy DressUp Lion\n";
        if (isGiven) story += "unlock_current_outfit Lion\n";
        StoryScriptManager::PlayStory("clothes", false, story + "transition_end\nshow_hud true");
        ASSERT_TRUE(engine::RunUntil([] { return Is(StateType::DressUp); }, 10));
        // The state can be reached while the leaves still cover the screen, so their end is
        // awaited separately before anything is pressed.
        ASSERT_TRUE(engine::RunUntil([] { return !TransitionManager::HasTransition(); }, 10));
        Play(OpenType::DressUp);
        ASSERT_TRUE(engine::RunUntil(IsOver, 30));
        auto* chosen = InventoryManager::GetCurrentOutfitData(1);
        ASSERT_TRUE(chosen);
        // Does without a restart what the next start would do: an outfit that isn't unlocked is
        // taken off. The choice is there before this call in both rounds.
        InventoryManager::ValidateOutfits();
        EXPECT_EQ(InventoryManager::GetCurrentOutfitData(1), isGiven ? chosen : nullptr);
    }
}

// The state of another device comes while the animal shows itself.
TEST_F(CareTest, AStoryGivesWhatWasChosenWhateverComesMeanwhile) {
    ReachWorld();
    // Copied before the story begins, so this state knows nothing of the choice. Receiving it
    // later overwrites what the player did in the meantime.
    auto other = gs::data::Data::Clone(client->State());
    StoryScriptManager::PlayStory("clothes", false,
                                  "play_with_toy DressUp Lion\nunlock_current_outfit Lion\ntransition_end\n");
    ASSERT_TRUE(engine::RunUntil([] { return Is(StateType::DressUp); }, 10));
    ASSERT_TRUE(engine::RunUntil([] { return !TransitionManager::HasTransition(); }, 10));
    Play(OpenType::DressUp);
    auto* chosen = InventoryManager::GetCurrentOutfitData(1);
    ASSERT_TRUE(chosen);
    client->ReceiveState(other);
    // The unlocking comes in the story after the visit. It can't rely on the current outfit in the
    // player's state, since that was just replaced.
    EXPECT_TRUE(engine::RunUntil([=] { return InventoryManager::IsOutfitUnlocked(chosen->ID); }, 20));
}

// The lion wore pyjamas until then, so the hat comes with another figure.
TEST_F(CareTest, WhoConfirmsClothesBeforeTheyAreThereCanLeave) {
    constexpr int pyjamas = 33;
    ReachWorld();
    // Unlocked before it is worn, so the lion starts the visit in an outfit that belongs to the
    // player.
    InventoryManager::UnlockOutfit(pyjamas);
    InventoryManager::ChangeOutfit(1, pyjamas);
    Visit(OpenType::DressUp);
    ASSERT_TRUE(engine::RunUntil(IsIdle, 10));
    // Confirm follows the choice directly, with no wait for the new figure. The visit has to end
    // all the same and must not hang on the loading.
    for (auto* button : {"OutfitButton(Clone)", "Confirm"}) Press(GameConst::Menu_Animal_Interact, button);
    EXPECT_TRUE(engine::RunUntil(IsOver, 30));
}

// With two fingers at once.
TEST_F(CareTest, WhoConfirmsClothesAndTakesOthersCanLeave) {
    ReachWorld();
    Visit(OpenType::DressUp);
    ASSERT_TRUE(engine::RunUntil(IsIdle, 10));
    auto choices = engine::FindComponents<AnimalOutfitSelectButton>();
    // The test needs two different choices, and without this check the second index would reach
    // past the end.
    ASSERT_GT(choices.size(), 1u);
    choices[0]->OnPressed();
    engine::RunSeconds(2);
    Press(GameConst::Menu_Animal_Interact, "Confirm");
    // Called directly and after Confirm, as a second finger would do it. The late choice starts a
    // change of clothes while the visit is already closing.
    choices[1]->OnPressed();
    EXPECT_TRUE(engine::RunUntil(IsOver, 30));
}

// Somebody looks at the pictures.
TEST_F(CareTest, TheBabySleepsWhenItHasEnoughFish) {
    ReachWorld();
    // The scene moves the camera, so its position is kept here and compared at the very end.
    auto before = CameraManager->GetCameraPosition();
    engine::Instantiate("Scenes/Parts/HungryBaby");
    // Looked up anew at each call, because the menu appears late and is gone at the end; a kept
    // result would be out of date.
    auto menu = [] { return engine::FindComponent<FeedBabyController>(); };
    ASSERT_TRUE(engine::RunUntil([&] { return menu() && menu()->FeedButton->Active(); }, 10));
    engine::RunSeconds(1);
    Take("baby");
    // The first press leaves 4 and the fourth leaves 1. The last fish is kept for the press
    // further down, which sends the baby to sleep.
    for (std::string left : {"4", "3", "2", "1"}) {
        Press(GameConst::Menu_FeedBabyMenu, "Feed");
        EXPECT_EQ(menu()->FishRemaining->Text(), left);
        if (left == "3") Film("baby_eats", 12, 0.2f);
    }
    engine::RunSeconds(3);
    // Checked before the last press, so that a fish left over from the first four can't be
    // mistaken for the fifth.
    EXPECT_FALSE(engine::FindObject("pfFish(Clone)")) << "they are eaten";
    Press(GameConst::Menu_FeedBabyMenu, "Feed");
    Film("baby_sleeps", 24, 0.25f);
    EXPECT_TRUE(engine::FindObject("Dreams(Clone)"));
    ASSERT_TRUE(engine::RunUntil([&] { return !menu(); }, 10));
    EXPECT_FALSE(engine::FindObject("Dreams(Clone)")) << "it is awake when the story goes on";
    EXPECT_TRUE(engine::RunUntil([] { return GameManager->HUDState() == HUDState::ALL; }, 5));
    EXPECT_LT(engine::Distance(CameraManager->GetCameraPosition(), before), 0.1f);
}

// Whoever taps on after the talk before it.
TEST_F(CareTest, ATapOnTheLeavesBeginsNothing) {
    ReachWorld();
    for (auto type : {OpenType::Bubbles, OpenType::Skateboard}) {
        // Both actions are put into one chain, so the visit is opened under the leaves and not
        // after them.
        Chain<ActionTransitionIntro>(TransitionType::LEAVES);
        Chain<ActionAnimalInteract>("Lion", type);
        GameManager->ActionFSM->PushChain();
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_Animal_Interact); }, 5));
        // Makes sure that the leaves still cover the visit. Otherwise the taps below would be
        // ordinary ones and prove nothing.
        ASSERT_TRUE(TransitionManager::HasTransition());
        for (int tap = 0; tap < 2; tap++) {
            Touch(200, 300);
            Release();
        }
        ASSERT_TRUE(engine::RunUntil([] { return !TransitionManager::HasTransition(); }, 10));
        auto visit = AnimalInteractController::instance();
        auto toy = type == OpenType::Bubbles ? visit->BubblesButton : visit->SkateboardButton;
        // The toy's button is there until playing begins, so it shows that the taps started
        // nothing. The check after Play proves that it really disappears then.
        EXPECT_TRUE(toy->Active());
        Play(type);
        EXPECT_FALSE(toy->Active());
        ASSERT_TRUE(engine::RunUntil(IsOver, 30));
    }
}

// ---------------------------------------------------------------------- What goes wrong

// Some templates can't be had.
struct AssetsWithout : AssetManager {
    inline static std::string missing;
    std::uint32_t Load(std::string_view name, engine::OwnerRef owner, AssetLoadedCallback callback) override {
        return AssetManager::Load(name == missing ? "nothing.prefab" : name, owner, std::move(callback));
    }
};
const Register<AssetsWithout> assetsWithout("AssetsWithout");

TEST_F(CareTest, WhoeverVisitsAnAnimalComesBack) {
    // Made before the world is reached, so that everything loaded from there on goes through the
    // replacement.
    const DefaultService<IAssetManager, AssetsWithout> service;
    ReachWorld();
    // The hare has no place for foam.
    for (std::string missing :
         {"", "AnimalInteractScene_Basic.prefab", "AnimalScrubbingBrush.prefab", "pfLion.prefab", "foam"}) {
        SCOPED_TRACE("without " + missing);
        AssetsWithout::missing = missing;
        // As a link does, without leaves before.
        GameManager->ActionFSM->PushLast(std::make_shared<ActionAnimalInteract>(missing == "foam" ? "Hare" : "Lion"));
        ASSERT_TRUE(engine::RunUntil([&] { return CanSkip() || IsOver(); }, 40));
        // Without the scene there is nothing that could be skipped, so the visit has to end by
        // itself. In the other cases it opens in spite of what is missing, and the button leads
        // out.
        EXPECT_EQ(CanSkip(), missing != "AnimalInteractScene_Basic.prefab");
        if (CanSkip()) Press(GameConst::Menu_Animal_Interact, "Skip");
        ASSERT_TRUE(engine::RunUntil(IsOver, 10));
    }
}

// A link was followed before the player wanted something else.
TEST_F(CareTest, WhatFollowsAVisitIsNotCovered) {
    ReachWorld();
    GameManager->ActionFSM->PushLast(std::make_shared<ActionAnimalInteract>("Lion"));
    // Put behind the visit, so it starts when the visit is over. The leaves that close the visit
    // must be gone by then, or they would cover this menu.
    GameManager->ActionFSM->PushLast(std::make_shared<ActionMenu>(GameConst::Menu_SettingsMenu, GameStateGroup::WORLD));
    ASSERT_TRUE(engine::RunUntil(CanSkip, 40));
    Press(GameConst::Menu_Animal_Interact, "Skip");
    EXPECT_TRUE(engine::RunUntil(
        [] { return IsOpen(GameConst::Menu_SettingsMenu) && !TransitionManager::HasTransition(); }, 10));
}

// It came while the animal was playing, and waits for the player.
TEST_F(CareTest, AMessageIsSeenAfterTheVisit) {
    ReachWorld();
    Visit(OpenType::Bubbles);
    Play(OpenType::Bubbles);
    // Shown during the play, but the popup must not hold up the end of the visit. The visit's menu
    // closes first, the leaves go, and the message is still there to be accepted.
    MenuManager->ShowWarning("A message");
    ASSERT_TRUE(engine::RunUntil([] { return !IsOpen(GameConst::Menu_Animal_Interact); }, 20));
    engine::RunSeconds(1);
    EXPECT_FALSE(TransitionManager::HasTransition());
    Press(GameConst::Menu_WarningPopup, "Accept");
    EXPECT_TRUE(engine::RunUntil(IsOver, 10));
}

struct EndReport : IAnalytics {
    void InteractEnded(std::string_view interaction, bool skipped) override {
        // Adds to the text instead of replacing it, so comparing the whole text also shows that
        // the end was reported once.
        ended += std::string(interaction) + (skipped ? " skipped" : "");
    }
    std::string ended;
};
const Register<EndReport> endReport("EndReport");

TEST_F(CareTest, ALinkLeadsFromTheTitleToAVisitAndBack) {
    ReachWorld();
    engine::RunSeconds(3);
    TitleScreen::ReturnToMainMenu();
    engine::RunSeconds(1);
    // The link arrives at the title screen, where no visit can start. It has to be kept until Play
    // leads into the world.
    client->Links.CheckHandlers("zk/interact/Lion");
    Press(GameConst::Menu_MainMenu, "Play");
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_Animal_Interact); }, 40));
    EXPECT_TRUE(TransitionManager::HasTransition()) << "the animal isn't drawn yet";
    auto report = std::make_shared<EndReport>();
    // Set while the visit is already open, since only its end is of interest.
    ServiceManager::SetAnalytics(report);
    ASSERT_TRUE(engine::RunUntil(CanSkip, 10));
    EXPECT_TRUE(ResourcesHUD::GetActiveTypes().empty()) << "they would lie over the picture";
    Press(GameConst::Menu_Animal_Interact, "Skip");
    EXPECT_TRUE(engine::RunUntil([] { return GameManager->State() == GameState::WORLD; }, 5));
    EXPECT_TRUE(engine::RunUntil(IsOver, 1.2f)) << "with all of its buttons";
    // The link names no toy, and the visit it opens is a washing.
    EXPECT_EQ(report->ended, "Washing_Lion skipped");
}

// A link that comes as it begins leads to a third one.
TEST_F(CareTest, AStoryCanLeadToTwoVisits) {
    ReachWorld();
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 60));
    PlayerState::UnlockAnimal("Zebra");
    client->Links.CheckHandlers("zk/interact/Zebra");
    // The link is handled just before the story starts, yet the story's two visits come first and
    // the zebra last, which is the order of the loop below.
    GameManager->PushState(std::make_shared<ActionHandleContextLink>());
    StoryScriptManager::PlayStory("visits", false,
                                  "play_with_toy Bubbles Lion\nwash_animal Monkey\ntransition_end\nshow_hud true\n");
    for (auto* animal : {"Lion", "Monkey", "Zebra"}) {
        SCOPED_TRACE(animal);
        // Between two visits the controller or its animal may be missing, so these are checked
        // before the name is read. The name tells the new visit from the one that was just
        // skipped.
        auto isThere = [=] {
            auto visit = AnimalInteractController::instance();
            return visit && visit->SkipButton->Active() && Now->MainAnimalData && Now->MainAnimalData->Name == animal;
        };
        ASSERT_TRUE(engine::RunUntil(isThere, 40));
        EXPECT_TRUE(Now->AnimalObject && GameManager->State() == GameState::ANIMAL_INTERACT);
        Press(GameConst::Menu_Animal_Interact, "Skip");
    }
    EXPECT_TRUE(engine::RunUntil(IsOver, 20));
    // The link is used up by the visit. If it were kept, it would lead to the zebra again the next
    // time.
    EXPECT_TRUE(client->Links.GetUrl().empty()) << "it counts once";
}

// Whatever a child touches there, all come back to the world.
TEST_F(CareTest, EachAnimalCanBeVisitedForEachReason) {
    ReachWorld();
    auto& all = AnimalConfig::instance()->AnimalList;
    // Stride leaves some animals out when it is larger than 1. The inner loop stops before
    // Collections, which has a menu of its own and no skip button in the visit.
    for (std::size_t i = 0; i < all.size(); i += Stride)
        for (int type = 0; type < int(OpenType::Collections); type++) {
            // The touches are random, so a failure has to name the animal and the reason.
            SCOPED_TRACE(all[i].Name + " " + std::string(engine::NameOf(OpenType(type))));
            PlayerState::UnlockAnimal(all[i].Name);
            // The last argument is false for type 0 alone; it is set anew each time, because the
            // visit before may have changed the animal.
            PlayerState::CleanAnimal(all[i].Name, {}, type > 0);
            Visit(OpenType(type), all[i].Name);
            // Touches can bring a visit to its end, so the loop stops early, and the controller
            // may be null when it is asked to skip.
            for (int touches = 0; touches < 4 && !IsOver(); touches++) {
                Touch(engine::Random->Range(200.f, 1000.f), engine::Random->Range(100.f, 600.f));
                engine::RunSeconds(0.2f);
                Release();
            }
            if (auto visit = AnimalInteractController::instance()) visit->SkipPressed();
            ASSERT_TRUE(engine::RunUntil(IsOver, 20));
        }
}

// Nothing can be skipped there.
TEST_F(CareTest, ClothesForNobodyEndTheVisit) {
    const DefaultService<IAssetManager, AssetsWithout> service;
    AssetsWithout::missing = "pfLion.prefab";
    ReachWorld();
    Visit(OpenType::DressUp);
    // There is no figure to put clothes on, and no skip button as a way out. Choosing and
    // confirming alone have to bring the player back.
    Play(OpenType::DressUp);
    EXPECT_TRUE(engine::RunUntil(IsOver, 10));
}

TEST_F(CareTest, FiftyVisitsLeaveNothingBehind) {
    // What is drawn ahead for it is counted elsewhere.
    engine::Window->Close();
    ReachWorld();
    RepeatFiftyTimes([] {
        // Washing and Ball are left at once through the controller, perhaps before they have
        // finished loading, and Collections through the button of its menu. All three have to give
        // back what they took in each of the fifty rounds.
        for (auto type : {OpenType::Washing, OpenType::Ball, OpenType::Collections}) {
            Visit(type);
            if (type == OpenType::Collections)
                Press(GameConst::Menu_CollectionsMenu, "Close");
            else
                AnimalInteractController::instance()->SkipPressed();
            ASSERT_TRUE(engine::RunUntil(IsOver, 10));
        }
    });
}
}
