/*
 * Starts the game from its title with differing stored progress and checks which chain of steps,
 * which level, tutorial or part of the world the player comes to. Progress lives in the folder's
 * "/kept", which outlasts a restart: tests that restart without deleting it follow one player, and
 * those that delete it between cases begin with a new one. Progress is written after the launch,
 * at the title or later, and the tests then wait with a time limit until a condition holds. Levels
 * are won by reporting the result to the level flow, not by moving pieces.
 */
#include "app/game/current_level.h"
#include "app/game/level_flow.h"
#include "app/game/start_flow.h"
#include "app/player/player_levels.h"
#include "app/player/player_tutorials.h"
#include "app/player/story_progress.h"
#include "app/store/player_currency.h"
#include "board/screens/in_game_view.h"
#include "board/screens/postgame_menu_controller.h"
#include "core/constants/state_keys.h"
#include "core/events/global_event.h"
#include "engine/animation/film_player.h"
#include "engine/audio/audio.h"
#include "engine/base/scheduler.h"
#include "engine/input/input.h"
#include "engine/navigation/navigation_mesh.h"
#include "hud/status_menu.h"
#include "services/analytics.h"
#include "services/service_manager.h"
#include "services/sound_manager.h"
#include "tests/support/game_test.h"
#include "tests/support/source_dir.h"
#include "ui/camera_manager.h"
#include "ui/resources_hud.h"
#include "ui/transition_manager.h"
#include "world/world_manager.h"

namespace {

// The road of a player who starts for the first time, and those that lead back.
class FirstPlayTest : public GameTest {
protected:
    // Comes back as soon as the world's state is entered, which is before the film plays, so tests
    // about the film wait for it themselves. A failed ASSERT here leaves only this helper, and the
    // test that called it goes on.
    void PressPlay() {
        Launch();
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
        Press(GameConst::Menu_MainMenu, "Play");
        ASSERT_TRUE(engine::RunUntil([] { return GameManager->GetWorldStateName() == "StateWorld"; }, 5));
    }
    // All steps that are chained, without their "Action".
    static std::string Steps() {
        std::string names;
        // "Action" has six letters, so "ActionIntroVideo" becomes "IntroVideo ". A name shorter
        // than six would throw. Each name is followed by a space, the last one too, so the
        // expected strings must also end with one.
        for (auto& name : GameManager->ActionFSM->ListStackStates()) names += name.substr(6) + " ";
        return names;
    }
    void Kill() { BeginAnew(); }
    // The state and number alone don't suffice: the level counts as reached once its view exists
    // as well.
    static bool IsInLevel(int number) {
        return GameManager->State() == GameState::BOARD && GameManager->GetCurrentLevelNumber() == number &&
               engine::FindComponent<InGameView>();
    }
    static bool ReachLevel(int number, float seconds) {
        return ReadUntil([=] { return IsInLevel(number); }, seconds);
    }
    // Hands the win straight to the level flow and leaves the win screen through its controller.
    // The level must have been entered before, and the caller has to wait for whatever follows.
    static void Win() {
        engine::RunSeconds(3);
        ServiceManager::LevelFlow().OnGameFinished(RoundResultType::win, 1000, 0, -1, true);
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PostgameMenu); }, 5));
        engine::FindComponent<PostgameMenuController>()->ContinueButtonPressed();
    }
};

// The stretch that the four roads below share. It is a plain character pointer, so it has to be
// wrapped in a std::string before other literals can be added to it.
constexpr auto loading = "LoadWorld WaitLoading ExitTitle UpdateFog EnableProgressBar WorldInit ContentCheck ";

TEST_F(FirstPlayTest, EachPlayerHasARoadIntoTheWorld) {
    std::string end = "TrackConsecutiveDays Function TaskButtonFTUE ";
    struct {
        const char* name;
        bool hasSeenFilm, hasHeardStory;
        int won;
        // What Steps() must give right after the start, in this order.
        std::string steps;
    } cases[] = {
        {"new", false, false, 0, "IntroVideo PlayMusic " + std::string(loading) + "Delay " + end},
        {"the film has begun before", true, false, 0,
         "TransitionIntro PlayMusic " + std::string(loading) + "Delay TransitionOutro " + end},
        {"in the first level", true, true, 0, "TransitionIntro " + std::string(loading) + "StartLatestLevel " + end},
        {"later", true, true, 3,
         "TransitionIntro " + std::string(loading) +
             "SetHUDState WelcomeBack Function TransitionOutro GameLaunch Menu-CalendarMenu InitEvents MapSale "
             "ShowResourcesHUD " +
             end}};
    for (auto& player : cases) {
        SCOPED_TRACE(player.name);
        Launch();
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
        // Progress is changed between the title and StartGame, because the chain is chosen from it
        // there.
        if (player.hasSeenFilm) PlayerState::SetValue(GameConst::PLAYED_VIDEO, true);
        // Completing the startup nodes of the first chapter is what sets "in the first level"
        // apart from the case before it: the chain then has StartLatestLevel where it had Delay
        // and TransitionOutro.
        if (player.hasHeardStory)
            for (auto* story : engine::Resources->Load<StoryGraph>("Story/Chapter1")->GetAllStartupNodes())
                story->SetComplete();
        if (player.won) PlayerState::SetMaxLevelCompleted(player.won);
        // Called directly, with no frame run before the steps are read. Otherwise the first steps
        // could have ended already and be missing from the list.
        ServiceManager::StartFlow().StartGame();
        EXPECT_EQ(Steps(), player.steps);
        EXPECT_EQ(GameManager->State(), GameState::CUTSCENE);
        // The next case needs a player without this one's progress.
        engine::Files->Delete(folder + "/kept");
        Kill();
    }
}

// The game was closed when the second level was won, and again below the hand that points at the journal.
TEST_F(FirstPlayTest, TheWayToTheJournalIsShownUntilItIsFound) {
    auto isShown = [] { return IsOpen(GameConst::TUTORIAL_TaskButton_1); };
    // The three rounds are one player, as the stored progress is kept between them. First the hand
    // is shown and not followed, then it is shown again and followed, and the third time it must
    // stay away. isNew says whether the hand is expected.
    for (auto [isNew, follows] : {std::pair(true, false), {true, true}, {false, false}}) {
        Launch();
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
        PlayerState::SetMaxLevelCompleted(2);
        // Topped up only when there are too few, so the rounds don't pile leaves up: a player with
        // 0 gets 2 in the first round and nothing more in the next ones.
        if (PlayerState::GetLeavesBalance() < 2) PlayerState::AddLeaves(2);
        LocalConfig::instance()->SkipFTUE = false;
        EnterWorld();
        EXPECT_EQ(engine::RunUntil(isShown, 3), isNew);
        if (follows) Press(GameConst::Menu_StatusBanner, "Journal");
        // Without the press the journal must stay closed for the whole second.
        EXPECT_EQ(engine::RunUntil([] { return IsOpen(GameConst::Menu_AdventureMenu); }, 1), follows);
        // Until it is written down.
        engine::RunSeconds(1);
        Kill();
    }
}

// The stored state tells of two levels, but has lost the beginning of the story.
TEST_F(FirstPlayTest, NothingPointsAtAJournalThatAStoryStillHides) {
    // The progress is changed once right after the start and once inside the first level, since
    // the two lead to different places.
    for (bool isInFirstLevel : {false, true}) {
        PressPlay();
        LocalConfig::instance()->SkipFTUE = false;
        if (isInFirstLevel) {
            ASSERT_TRUE(ReachLevel(1, 60));
        }
        // Two levels count as won although no story node was completed, which is the contradiction
        // this test is about.
        PlayerState::SetMaxLevelCompleted(2);
        PlayerState::AddLeaves(2);
        if (isInFirstLevel) Win();
        auto hasWorld = [] { return GameManager->State() == GameState::WORLD && !TransitionManager::HasTransition(); };
        // With two levels won, the changed start leads on into level 3. From inside the first
        // level, the win leads back to the world instead.
        EXPECT_TRUE(ReadUntil([=] { return isInFirstLevel ? hasWorld() : IsInLevel(3); }, 60)) << isInFirstLevel;
        Kill();
        // The second case must begin with the film and the first level again, not with two levels
        // won.
        engine::Files->Delete(folder + "/kept");
    }
}

TEST_F(FirstPlayTest, FromTheFilmThroughTwoLevelsWithoutAKey) {
    PressPlay();
    EXPECT_EQ(PlayerState::GetInt(GameConst::PLAYER_FIRST_RUN), 3);
    ASSERT_TRUE(engine::RunUntil([] { return engine::FindComponent<engine::FilmPlayer>()->Playing(); }, 10));
    // Taken in the first frame that finds the film playing. The moment of the transition is
    // measured from here.
    double begin = engine::Time->GameTime();
    EXPECT_EQ(engine::FindComponent<engine::FilmPlayer>()->Length(), 23.5);
    ASSERT_TRUE(engine::RunUntil([] { return TransitionManager::HasTransition(); }, 30));
    // The film is 23.5 seconds long and the transition starts at 20, so the last 3.5 seconds lie
    // behind it.
    EXPECT_NEAR(engine::Time->GameTime() - begin, 20, 0.1);
    engine::RunSeconds(0.4f);
    // The sound fades along with the picture: 0.4 seconds into the transition less than a fifth of
    // the volume is left.
    EXPECT_LT(engine::FindComponent<engine::FilmPlayer>()->Speaker->Volume, 0.2f);

    // Clouds cover the world until the first story opens them. It ends in the first level.
    ASSERT_TRUE(Reach(GameState::WORLD, 10));
    EXPECT_FALSE(engine::FindComponent<engine::FilmPlayer>());
    EXPECT_TRUE(engine::RunUntil([] { return !TransitionManager::HasTransition(); }, 3));
    EXPECT_EQ(GameManager->HUDState(), HUDState::NONE);
    ASSERT_TRUE(ReachLevel(1, 10));
    Win();

    // What the win looks like is taken away by the next story, which gives the player the world.
    auto hasWorld = [] {
        // The HUD can be back while steps are still chained or the screen is still covered, so the
        // three are asked together.
        return GameManager->HUDState() == HUDState::ALL && !GameManager->HasAction() &&
               !TransitionManager::HasTransition();
    };
    ASSERT_TRUE(ReadUntil(hasWorld, 15));
    engine::RunSeconds(1);
    EXPECT_TRUE(CameraEffects->HasWorld());
    // One level was won, and a win brings one leaf.
    EXPECT_EQ(StatusMenu::instance()->ResourcesHUD->LeavesText->Text(), "1");
    PlayNextLevel();
    ASSERT_TRUE(ReachLevel(2, 10));
}

// Keeps the share of the film that was seen, as reported to analytics. It begins at -1, so a
// report that didn't come can't be taken for a film left at once.
struct FilmReport : IAnalytics {
    void AppItemClickedWithData(std::string_view item, const gs::data::Dictionary& data) override {
        if (item == "introMovie") seen = data.Find("completion")->As<double>();
    }
    double seen = -1;
};
const engine::Register<FilmReport> filmReport("FilmReport");

TEST_F(FirstPlayTest, ADoubleTapEndsTheFilm) {
    auto report = std::make_shared<FilmReport>();
    PressPlay();
    // Has to be in place before the film is ended, because the share is reported then.
    ServiceManager::SetAnalytics(report);
    auto film = engine::FindComponent<engine::FilmPlayer>();
    ASSERT_TRUE(engine::RunUntil([=] { return film->Playing(); }, 10));
    auto tapTwice = [] {
        // The two clicks are 0.1 seconds apart, and the pair takes 0.2 seconds in all.
        for (int tap = 0; tap < 2; tap++) {
            engine::Input->Play("click 640 200");
            engine::RunSeconds(0.1f);
        }
    };
    // Who still taps on the title's button wants to see the film.
    tapTwice();
    EXPECT_FALSE(TransitionManager::HasTransition());
    engine::RunSeconds(2);
    tapTwice();
    EXPECT_TRUE(TransitionManager::HasTransition());
    // The first pair took 0.2 seconds, the wait 2, and the second click of the last pair comes 0.1
    // later: 2.3 of 23.5 seconds, about 0.098. The tolerance of 0.01 is a little under a quarter
    // of a second.
    EXPECT_NEAR(report->seen, 2.3 / 23.5, 0.01);
    EXPECT_TRUE(Reach(GameState::WORLD, 10));
}

// Also for who closes the game before that story is over.
TEST_F(FirstPlayTest, TheSadMusicEndsOnceTheWellHasWater) {
    auto isSad = [] { return SoundManager::isPlayingPlaylist("SadMusic"); };
    auto task = [] { return StoryUtil::GetTask("ch1_liamheal"); };
    ReachWorld();
    PlayerState::SetMaxLevelCompleted(2);
    ASSERT_TRUE(engine::RunUntil(isSad, 5));
    SoundManager::PlayWorldMusic();
    EXPECT_TRUE(isSad()) << "also when the game begins anew by itself";
    // The story is started by hand, so the world has to be at rest first.
    ASSERT_TRUE(engine::RunUntil([] { return ServiceManager::WorldTouch().IsWorldIdle(); }, 60));
    task()->PlayNextStory();
    ASSERT_TRUE(ReadUntil([&] { return !isSad(); }, 30));
    EXPECT_TRUE(engine::FindObject("Well")->Child("After")->Active());
    // The music changed in the middle of the task. The game is closed when its next story is
    // "TheAlbum", with the task still open.
    ASSERT_TRUE(ReadUntil([&] { return task()->GetNextStory()->NodeName == "TheAlbum"; }, 30));
    EXPECT_FALSE(isSad());
    engine::RunSeconds(1);
    Kill();
    PressPlay();
    ASSERT_TRUE(Reach(GameState::WORLD));
    engine::RunSeconds(2);
    // Both must be false. The open task shows that the music stays away because of what was told
    // already, not because the task is complete.
    EXPECT_FALSE(isSad() || task()->IsCompleteAll());
}

TEST_F(FirstPlayTest, WithoutItsSceneTheWorldIsAskedForAgain) {
    // Read before the empty scene is shipped in its place, so that it can be put back later.
    std::string world = *engine::Files->Read(SourceDir("/content/Scenes/MainWorld.scene"));
    Ship("Scenes/MainWorld.scene", "[]");
    Launch();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
    PlayerState::SetMaxLevelCompleted(3);
    Press(GameConst::Menu_MainMenu, "Play");
    auto popup = GameConst::Menu_WarningPopupNM;
    // The first Accept tries again with the scene still empty, so the warning must return. Before
    // the second one the scene is put back, and that attempt succeeds.
    for (int attempt = 0; attempt < 2; attempt++) {
        ASSERT_TRUE(engine::RunUntil([=] { return IsOpen(popup); }, 5)) << attempt;
        engine::RunSeconds(1);
        if (attempt == 1) Ship("Scenes/MainWorld.scene", world);
        Press(popup, "Accept");
    }
    // It begins with its animals, so there is land for them to stand on.
    EXPECT_TRUE(engine::RunUntil([] { return bool(GameManager->CurrentWorld); }, 10));
    EXPECT_TRUE(engine::Navigation->Mesh);
    EXPECT_TRUE(Reach(GameState::WORLD, 10));
    // The failed attempts must not leave a root of their own beside the world's.
    EXPECT_EQ(engine::FindTagged("WorldRoot").size(), 1u);
}

// One player is interrupted three times, with the progress kept throughout, so the last start has
// to cope with what all three left.
TEST_F(FirstPlayTest, WhoIsInterruptedFindsTheWay) {
    struct {
        const char* name;
        std::function<bool()> interrupts;
    } moments[] = {{"in the film",
                    [] {
                        auto film = engine::FindComponent<engine::FilmPlayer>();
                        // The film is looked up anew each time, since it may not exist yet when
                        // the condition is first asked.
                        return film && film->Time() > 3;
                    }},
                   {"in the first story", [] { return !GameManager->StoryFSM->IsEmpty(); }},
                   {"in the first level", [] { return IsInLevel(1); }}};
    for (auto& moment : moments) {
        SCOPED_TRACE(moment.name);
        PressPlay();
        ASSERT_TRUE(ReadUntil(moment.interrupts, 60));
        engine::RunSeconds(1);
        Kill();
    }
    PressPlay();
    ASSERT_TRUE(ReachLevel(1, 20));
    engine::RunSeconds(3);
    EXPECT_FALSE(TransitionManager::HasTransition());
    // After four starts the player has the coins of the first gift just once.
    EXPECT_EQ(PlayerState::GetCoinCurrency(), GameConfig::instance().FirstStartupGifts.front().Count);
}
}
