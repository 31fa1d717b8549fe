/*
 * Brings the game to one screen after another and holds the number of draw calls that
 * ShownScreen::Watch reports for it against a fixed limit. Begin and Play set the player's
 * progress and wait until the world or the board has settled, so that loading and opening stay out
 * of the measurement. The tests then fill the screen with as much as it may have to show, such as
 * many animals, mended places or a thousand chat lines. One test counts misses of the atlas
 * instead.
 */
#include "animals/collection/collection_cards.h"
#include "app/config/animals/animal_config.h"
#include "app/game/current_level.h"
#include "app/player/player_tutorials.h"
#include "app/player/state_key.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/screens/board_steps.h"
#include "board/view/board_startup_manager.h"
#include "core/constants/state_keys.h"
#include "engine/render/atlas.h"
#include "hud/status_menu.h"
#include "services/service_manager.h"
#include "services/social/chat_service.h"
#include "services/social/clan_service.h"
#include "services/social/social_events_manager.h"
#include "social/social_panel_controller.h"
#include "tests/support/event_days.h"
#include "tests/support/game_test.h"
#include "tests/support/shown_screen.h"
#include "tests/support/told_chapters.h"
#include "ui/camera_manager.h"
#include "ui/rewards_menu.h"
#include "ui/transition_manager.h"
#include "world/story_util.h"
#include "world/world_manager.h"

namespace {

// What the screens cost while a player looks at them.
class ShownScreensTest : public GameTest {
protected:
    // won is the number of levels already completed. The wait asks for an idle world and an
    // existing StatusMenu, because the tests go on to use the menu without a check of their own.
    void Begin(int won = 0) {
        ReachWorld();
        PlayerState::SetMaxLevelCompleted(won);
        ASSERT_TRUE(
            engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle() && StatusMenu::instance(); }, 60));
    }
    void Play(const char* file, int number) {
        // One less than the level to play, so that it is the player's next: for level 18, 17 are
        // completed.
        Begin(number - 1);
        GameManager->CurrentLevel = std::make_shared<CurrentLevel>(file, number, LevelLocation::MAIN);
        GameManager->WorldFSM->PushState(std::make_shared<StateBoard>());
        ASSERT_TRUE(engine::RunUntil([] { return BoardStartupManager::IsPlayable(); }, 30));
        engine::RunSeconds(3);
    }
    ShownScreen screen;
};

TEST_F(ShownScreensTest, TheWorld) {
    Begin();
    engine::RunSeconds(3);
    EXPECT_LE(ShownScreen::Watch("world").drawCalls, 25);
    // With the whole configured list of animals in the world and the camera moved, the limit rises
    // from 25 to 45.
    for (auto& data : AnimalConfig::instance()->AnimalList) {
        PlayerState::UnlockAnimal(data.Name);
        GameManager->CurrentWorld->Animals.SpawnAnimal(&data, {}, {}, true);
    }
    CameraManager->MoveAbove({}, 1, 0);
    engine::RunSeconds(3);
    EXPECT_LE(ShownScreen::Watch("world from afar").drawCalls, 45);
}

TEST_F(ShownScreensTest, AfterALongStoryTheButtonsAreWholeAtOnce) {
    HasEvents = true;
    Begin(9);
    engine::RunSeconds(3);
    ShownScreen::Settle();
    GameManager->SetHUDState(HUDState::NONE);
    engine::RunSeconds(1);
    // The atlas makes room while the buttons are hidden, the moment at which their pictures could
    // be given up.
    engine::TheAtlas->MakeRoom();
    // The count goes on over the whole run, so its value just before the buttons return is the
    // base. It must still be the same 30 frames later.
    auto missed = engine::TheAtlas->Missed();
    GameManager->SetHUDState(HUDState::ALL);
    engine::RunFrames(30);
    EXPECT_EQ(engine::TheAtlas->Missed(), missed);
}

TEST_F(ShownScreensTest, TheValeWithAllPlacesMended) {
    Launch();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
    int last = OpenWrittenChapters();
    // Chapters are told in order, the last one included, and before EnterWorld, so that the world
    // opens with everything in place.
    for (int told = 1; told <= last; told++) TellChapter(told);
    StoryUtil::SetPlayerChapter(last);
    PlayerState::SetMaxLevelCompleted(79);
    EnterWorld();
    // Presents for all those levels come first.
    engine::RunUntil(
        [] {
            // The condition never comes true, so the engine runs for the full 20 seconds, and any
            // rewards menu that turns up meanwhile is tapped away before the measurement.
            if (auto menu = engine::FindComponent<RewardsMenu>()) menu->Tap();
            return false;
        },
        20);
    EXPECT_LE(ShownScreen::Watch("mended vale").drawCalls, 25);
}

TEST_F(ShownScreensTest, ALevelWithNearlyAllObstacles) {
    Play("ob_18", 18);
    EXPECT_LE(ShownScreen::Watch("level").drawCalls, 20);
}

TEST_F(ShownScreensTest, AWinWithTwentyMovesLeft) {
    // The seed comes before the level is built, so that the same win is measured each time.
    engine::Random->Seed(3);
    Play("mt_4", 4);
    auto* level = BoardUtil::InGameModel();
    level->MyMovesModel->DebugSetMovesLeft(20);
    // Each goal is set to its full value, so HandleGoalsMet finds the level won while 20 moves are
    // still left to be turned into effects.
    for (auto& goal : level->GoalTrackers) goal->SetProgress(goal->MyGoal.Value, 0);
    level->HandleGoalsMet();
    EXPECT_LE(ShownScreen::Watch("win", 1200).drawCalls, 30);
}

TEST_F(ShownScreensTest, TheAlbum) {
    Begin();
    // Lessons that are already completed can't come up over the album and be measured with it.
    for (auto* tutorial : {GameConst::TUTORIAL_RosterFTUE_3, GameConst::TUTORIAL_RosterFTUE_4})
        PlayerState::TutorialCompleted(tutorial, true, false);
    // A lesson comes with the card that turns over.
    PlayerState::SetValue(StateKey(GameConst::PLAYER_ANIMALS_ANIMATED_IN_COLLECTION, "Lion"), true);
    for (auto* animal : {"Lion", "Zebra", "GirlParakeet"}) PlayerState::UnlockAnimalCollection(animal);
    StatusMenu::instance()->CollectionPressed();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_CollectionsMenu); }, 5));
    ASSERT_TRUE(engine::RunUntil([] { return !TransitionManager::HasTransition(); }, 10));
    engine::RunSeconds(8);
    EXPECT_LE(ShownScreen::Watch("album").drawCalls, 40);
    engine::FindComponents<CollectionAnimalEntryController>()[0]->Pressed();
    engine::RunSeconds(1);
    EXPECT_LE(ShownScreen::Watch("an animal's page").drawCalls, 30);
}

TEST_F(ShownScreensTest, TheMenusOfEvents) {
    HasEvents = true;
    GoToDay(0);
    Begin(18);
    ServiceManager::SocialEventsManager().InitScheduledEvents();
    auto seen = WatchEventDays(6, [](auto& menu) { EXPECT_LE(ShownScreen::Watch(menu).drawCalls, 30) << menu; });
    // The limits are checked inside the callback, which would pass unnoticed if no menu came up at
    // all.
    EXPECT_GE(seen.size(), 3u);
}

// A clan service that holds one clan in memory. The player's own entry is looked up under "local",
// so the test fills it in before the service is handed over.
struct Foxes : IClanService {
    std::shared_ptr<ClanModel> MyClan() override { return clan; }
    std::shared_ptr<ClanPlayerModel> MyClanPlayer() override { return clan->ClanPlayers["local"]; }
    std::shared_ptr<ClanModel> clan = std::make_shared<ClanModel>("a", "Foxes");
};

TEST_F(ShownScreensTest, AChatWithAThousandLines) {
    Begin(6);
    for (auto* tutorial : {GameConst::TUTORIAL_PackTutorial_1, GameConst::TUTORIAL_PackTutorialPrivate,
                           GameConst::TUTORIAL_ChatTutorial_1})
        PlayerState::TutorialCompleted(tutorial, true, false);
    GameManager->SetHUDState(HUDState::NONE);
    GameManager->SetHUDState(HUDState::ALL);
    engine::RunSeconds(0.5f);
    auto clans = std::make_shared<Foxes>();
    for (auto* id : {"local", "0", "1"}) {
        clans->clan->ClanPlayers[id] = std::make_shared<ClanPlayerModel>("a", id);
        clans->clan->ClanPlayers[id]->Rank = ClanRank::Member;
    }
    ServiceManager::SetClanService(clans);
    auto panel = StatusMenu::instance()->SocialPanel;
    // Off and on again after the service was replaced, so that the panel starts with the new clan.
    panel->Object().SetActive(false);
    panel->Object().SetActive(true);
    // Foxes doesn't raise this event itself, so the test does it in its place.
    clans->MyClanUpdatedEvent.Invoke();
    panel->ClanPressed();
    engine::RunSeconds(1);
    // Each line has an id of its own. Those whose number divides by three are the player's, 334 in
    // all, and the other 666 come from member "0", so both kinds of line are shown.
    for (int i = 0; i < 1000; i++)
        ServiceManager::ChatService().ChatMessageReceivedEvent.Invoke(
            {ChatType::Text, std::to_string(i), i % 3 ? "0" : "local", "", engine::Time->WallTime(),
             "We are right behind!"});
    engine::RunSeconds(1);
    EXPECT_LE(ShownScreen::Watch("chat").drawCalls, 30);
}
}
