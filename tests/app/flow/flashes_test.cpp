/*
 * Leads the mouse through what a player does from day to day while a watch looks at the picture,
 * and bounds how far it may leap where something should fade or slide. Tap and Touch press real
 * places on the screen, ReadOn taps through talks until a condition holds, and Move makes a swap
 * on the board. Return builds the progress of a long-time player at the title, and ReturnIntoWorld
 * carries on from there into the quiet world. The watch is turned away during stretches that a
 * test isn't about, and is given a name for each stretch that is.
 */
#include "app/config/animals/animal_config.h"
#include "app/game/level_flow.h"
#include "app/player/player_tutorials.h"
#include "app/player/state_key.h"
#include "app/store/inventory_boosters.h"
#include "app/store/player_currency.h"
#include "board/level/in_game_model.h"
#include "board/level/moves_model.h"
#include "core/constants/state_keys.h"
#include "engine/animation/film_player.h"
#include "engine/ui/canvas.h"
#include "services/service_manager.h"
#include "story/steps/chapter_steps.h"
#include "tests/support/days.h"
#include "tests/support/frame_watch.h"
#include "tests/support/mouse_test.h"
#include "tests/support/told_chapters.h"
#include "world/story_util.h"

namespace {

// What everybody meets each day, frame by frame. Nothing may flash.
class FlashesTest : public MouseTest {
protected:
    // Pressing and releasing are 0.2 seconds apart, so the button's pressed look is on the screen
    // for some frames and is watched too.
    static void Touch(Vector2 place) {
        engine::Input->Play("press " + Text(place));
        engine::RunSeconds(0.2f);
        engine::Input->Play("release");
    }
    // Waits for the menu, gives it a second to settle, then takes the first button below it with
    // that name and waits until it can be used. The menu has to open within 10 seconds, or the
    // failure prints the scene.
    void Tap(std::string_view menu, std::string_view name) {
        ASSERT_TRUE(engine::RunUntil([&] { return IsOpen(menu); }, 10)) << menu << "\n" << Scene();
        engine::RunSeconds(1);
        for (auto& button : MenuManager->GetMenu(menu)->FindAllBelow<engine::Button>()) {
            if (button->Object().Name() != name) continue;
            ASSERT_TRUE(engine::RunUntil([&] { return button->Interactable(); }, 5)) << name;
            // Named before the touch, so that the frames the touch causes are counted under this
            // button.
            watch.Name(std::string(name) + " in " + std::string(menu));
            Touch(PlaceOf(*button));
            // Leaves the whole method, so the failure below is reached only when no button had the
            // name.
            return engine::RunSeconds(0.3f);
        }
        FAIL() << menu << " has no button " << name;
    }
    // The condition is asked before each touch, so nothing is touched when it holds already. Up to
    // 60 times it waits a second and then taps in the middle, an eighth of the way along the
    // height: on a screen of 1280 by 720 that is 640, 90.
    static void ReadOn(const std::function<bool()>& condition) {
        for (int line = 0; line < 60; line++) {
            if (engine::RunUntil(condition, 1)) return;
            Touch({float(engine::Device->ScreenWidth) / 2, float(engine::Device->ScreenHeight) / 8});
        }
        FAIL() << Scene();
    }
    // The world can be idle while the HUD is still hidden, and then its buttons couldn't be
    // tapped.
    static bool HasWorld() {
        return ServiceManager::WorldTouch().IsWorldIdle() && GameManager->HUDState() == HUDState::ALL;
    }
    static void Move() {
        // Either a lesson shows a swap or the board waits for one. The shown swap is asked for
        // again after the short wait, and it goes before the best one, because a lesson wants its
        // own move.
        ASSERT_TRUE(engine::RunUntil([] { return ShownSwap() || IsAwaitingMove(); }, 30));
        engine::RunSeconds(0.3f);
        engine::Input->Play(DragOf(ShownSwap().value_or(BestSwap())));
        engine::RunSeconds(0.5f);
    }

    // The title, as somebody finds it who has been here for weeks.
    void Return() {
        // Chapters 1 and 2 are told whole by the loop below, and the third is only begun.
        constexpr int chapter = 3, won = 18;
        HasEvents = true;
        // A fixed day and a fixed seed, so that each run meets the same calendar and the same
        // chances.
        GoToDay(0);
        engine::Random->Seed(1);
        Launch();
        // The configuration is changed after the launch and before Play, while the player is still
        // at the title.
        GameConfig::instance().CalendarConfig->Enabled = true;
        // It would lead the player through its first steps.
        GameConfig::instance().Events->Collection.Events.clear();
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
        GameManager->PushState(std::make_shared<ActionFirstRun>());
        for (int told = 1; told < chapter; told++) TellChapter(told);
        TellChapter(chapter, 1);
        StoryUtil::SetPlayerChapter(chapter);
        PlayerState::SetMaxLevelCompleted(won);
        PlayerState::AddLeaves(20);
        // These lessons count as finished, or their panels would lie over the menus the tests tap
        // on.
        for (auto* tutorial : {GameConst::TUTORIAL_WashFTUE_2, GameConst::TUTORIAL_PettingDripsLocationsFTUE,
                               GameConst::TUTORIAL_RosterFTUE_3, GameConst::TUTORIAL_RosterFTUE_4})
            PlayerState::TutorialCompleted(tutorial, true, false);
        // His card would be shown to the player.
        PlayerState::SetValue(StateKey(GameConst::PLAYER_ANIMALS_ANIMATED_IN_COLLECTION, AnimalConfig::LION), true);
    }
    // The way from the title is not watched here, AMorning does that. The calendar has to be
    // answered first, because it stands before the world.
    void ReturnIntoWorld() {
        watch.LookAway();
        Return();
        Tap(GameConst::Menu_MainMenu, "Play");
        Tap(GameConst::Menu_CalendarMenu, "Today");
        ASSERT_TRUE(engine::RunUntil(HasWorld, 20));
        // News come and go.
        engine::RunSeconds(5);
        watch.LookAgain("the world");
    }
    // It looks from the beginning: tests that judge only a later part turn it away first and call
    // LookAgain when that part comes.
    FrameWatch watch;
};

TEST_F(FlashesTest, FromTheTitleIntoTheFirstLesson) {
    engine::Random->Seed(4);
    Launch();
    LocalConfig::instance()->SkipFTUE = false;
    Tap(GameConst::Menu_MainMenu, "Play");
    auto film = engine::FindComponent<engine::FilmPlayer>();
    // Taps at the very beginning of the film don't end it, so three seconds of it must have
    // passed.
    ASSERT_TRUE(engine::RunUntil([=] { return film->Playing() && film->Time() > 3; }, 10));
    for (int tap = 0; tap < 2; tap++) {
        engine::Input->Play("click 100 40");
        engine::RunSeconds(0.1f);
    }
    watch.Name("after the film");
    // The first story lies between the film and the board and is tapped through here.
    ReadOn([] { return IsOpen("first_lightbox_1"); });
    watch.Name("the first lesson");
    engine::RunSeconds(1.5f);
    Move();
    // The second lesson must follow the first swap within 2 seconds, otherwise the next Move would
    // play without it.
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen("first_lightbox_2"); }, 2));
    engine::RunSeconds(1);
    Move();
    Tap("basic_match_moves", "ContinueButton");
    engine::RunSeconds(1);
}

// Only the talk after the win and the lessons around the journal are watched. The way there and
// the story between the lessons are not.
TEST_F(FlashesTest, TheFirstLeaf) {
    watch.LookAway();
    engine::Random->Seed(4);
    Launch();
    Tap(GameConst::Menu_MainMenu, "Play");
    ReadOn(IsAwaitingMove);
    // Set once the board waits for a move, as the lessons this test is about come after the win.
    LocalConfig::instance()->SkipFTUE = false;
    ServiceManager::LevelFlow().OnGameFinished(RoundResultType::win, 1000, 0, -1, true);
    Tap(GameConst::Menu_PostgameMenu, "Continue");
    ASSERT_TRUE(engine::RunUntil([] { return bool(ZkDialogBox::Find()); }, 20));
    watch.LookAgain("a talk");
    ReadOn(HasWorld);
    Tap(GameConst::Menu_StatusBanner, "Journal");
    Tap("JournalFTUE-2", "ContinueButton");
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen("InteractIntro-2"); }, 2));
    Tap(GameConst::Menu_AdventureMenu, "Begin");
    engine::RunSeconds(2);
    watch.LookAway();
    ReadOn([] { return IsOpen("PlayButton-1"); });
    watch.LookAgain("the last lesson");
    Tap("PlayButton-1", "ContinueButton");
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen("PlayButton-2"); }, 2));
    engine::RunSeconds(0.5f);
    // Asked half a second after the second panel opened, when the change between the two has been
    // seen.
    EXPECT_LT(watch.Leap(), 0.01f) << "one panel fades into the next";
    Tap(GameConst::Menu_StatusBanner, "Play");
    engine::RunSeconds(1);
}

// Nothing is turned away here: the watch sees the launch, the title, the loading and the calendar,
// and then 5 seconds of the world.
TEST_F(FlashesTest, AMorning) {
    Return();
    Tap(GameConst::Menu_MainMenu, "Play");
    Tap(GameConst::Menu_CalendarMenu, "Today");
    engine::RunSeconds(5);
}

TEST_F(FlashesTest, MenusOverMenus) {
    ReturnIntoWorld();
    // With none left in stock, a tap on "Bomb" opens the store instead of choosing the booster.
    // The loop ends only when the stock is empty.
    constexpr auto bomb = PregameItemType::BombSpawnBooster;
    while (InventoryManager::GetPregameBoosters(bomb)) InventoryManager::ConsumePregameBooster(bomb);
    Tap(GameConst::Menu_StatusBanner, "Settings");
    Tap(GameConst::Menu_SettingsMenu, "Close");
    Tap(GameConst::Menu_StatusBanner, "Play");
    // From here the menus are stacked three deep, the last one over the store, and are closed
    // again from the top down.
    Tap(GameConst::Menu_PregameMenu, "Bomb");
    Tap(GameConst::Menu_BoosterStoreMenu, "Buy");
    Tap(GameConst::Menu_ConfirmPurchaseMenu, "No");
    Tap(GameConst::Menu_BoosterStoreMenu, "Close");
    Tap(GameConst::Menu_PregameMenu, "Close");
    Tap(GameConst::Menu_StatusBanner, "Journal");
    Tap(GameConst::Menu_AdventureMenu, "Close");
    engine::RunSeconds(1);
}

TEST_F(FlashesTest, ALevel) {
    ReturnIntoWorld();
    Tap(GameConst::Menu_StatusBanner, "Play");
    Tap(GameConst::Menu_PregameMenu, "Play");
    Move();
    auto* level = BoardUtil::InGameModel();
    // Few moves are left over, so the feast after the win stays short.
    level->MyMovesModel->DebugSetMovesLeft(3);
    watch.Name("a won level");
    // Each goal is set to its full value, which wins the level without playing it.
    for (auto& goal : level->GoalTrackers) goal->SetProgress(goal->MyGoal.Value, 0);
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen("GoalsCompleteBanner"); }, 20));
    engine::RunFrames(2);
    // Two frames after the banner opens its canvas must show already.
    auto banner = MenuManager->GetMenu("GoalsCompleteBanner")->Find<engine::Canvas>();
    EXPECT_TRUE(banner->Shows()) << "it falls already, and can't wait for its cloth";
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PostgameMenu); }, 30));
    engine::RunSeconds(3);
    Tap(GameConst::Menu_PostgameMenu, "Continue");
    ASSERT_TRUE(Reach(GameState::WORLD, 10));
    engine::RunSeconds(3);
}

TEST_F(FlashesTest, TheAlbum) {
    ReturnIntoWorld();
    Tap(GameConst::Menu_StatusBanner, "Collection");
    engine::RunSeconds(3);
    // Cards may share this name. Tap takes the first it finds.
    Tap(GameConst::Menu_CollectionsMenu, "AlbumCard(Clone)");
    Tap(GameConst::Menu_AnimalProfileMenu, "Close");
    Tap(GameConst::Menu_CollectionsMenu, "Close");
    engine::RunSeconds(3);
}

TEST_F(FlashesTest, AStory) {
    ReturnIntoWorld();
    Tap(GameConst::Menu_StatusBanner, "Journal");
    Tap(GameConst::Menu_AdventureMenu, "Begin");
    ASSERT_TRUE(engine::RunUntil([] { return bool(ZkDialogBox::Find()); }, 20));
    // Measured when the dialog is there, so the closing of the journal has been seen.
    EXPECT_LT(watch.Leap(), 0.01f) << "the journal fades";
    watch.Name("a talk");
    engine::RunSeconds(3);
    // A stricter bound than the one for the journal, as the darkening goes on slowly over the
    // whole screen.
    EXPECT_LT(watch.Leap(), 0.004f) << "the screen darkens softly";
    watch.LookAway();
    // It leads back to the journal.
    ReadOn([] { return IsOpen(GameConst::Menu_AdventureMenu); });
    Tap(GameConst::Menu_AdventureMenu, "Close");
    watch.LookAgain("a chapter's name");
    // Pushed by hand, so the banner appears without a chapter having to begin. The journal has to
    // be closed before, or it would lie in the same picture.
    GameManager->PushState(std::make_shared<ActionChapterBannerMenu>(StoryUtil::GetChapterNode()));
    engine::RunSeconds(2);
    // The banner's 6 seconds are split after 2, so that a flash is reported for the part it
    // happened in.
    watch.Name("its end");
    engine::RunSeconds(4);
    EXPECT_LT(watch.Leap(), 0.01f) << "it slides away";
}
}
