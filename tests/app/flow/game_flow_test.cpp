/*
 * Follows the game between title, world and board, and checks its states, its stacks of steps,
 * what is stored and what is reported to analytics. PlayLevel lets a level play itself to the end,
 * while EnterLevel, Finish and LeaveWinScreen go through the same round with a result the test
 * chooses. BackInWorld closes each round and insists that no step is left over, so the next round
 * starts from rest. The tests from the middle on deal with interruptions: games closed in a level,
 * configuration that changes while playing, unreadable levels, and memory that grows over many
 * rounds.
 */
#include "app/config/animals/animal_config.h"
#include "app/game/current_level.h"
#include "app/game/level_flow.h"
#include "app/game/level_rewards.h"
#include "app/player/player_flags.h"
#include "app/player/player_levels.h"
#include "app/player/player_state.h"
#include "app/store/player_currency.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/level/level_player.h"
#include "board/screens/in_game_view.h"
#include "board/screens/postgame_menu_controller.h"
#include "board/view/board_startup_manager.h"
#include "core/constants/state_keys.h"
#include "core/events/global_event.h"
#include "engine/base/scheduler.h"
#include "engine/render/camera.h"
#include "gs/data/data.h"
#include "hud/title_screen.h"
#include "services/analytics.h"
#include "services/assets/asset_manager.h"
#include "services/audio_manager.h"
#include "services/service_manager.h"
#include "tests/support/allocations.h"
#include "tests/support/game_test.h"
#include "tests/support/source_dir.h"
#include "ui/camera_manager.h"
#include "world/stream_loader.h"
#include "world/task_state_manager.h"
#include "world/world_animal_animations.h"
#include "world/world_manager.h"

namespace {

class GameFlowTest : public GameTest {
protected:
    // Plays the level that comes next, by itself, and answers whether it was won. Afterwards the player is in the world.
    bool PlayLevel() {
        *LevelPlayer::PlaysAll = true;
        // The switch is set before the level is entered, so the player that plays by itself is at
        // work from the first move.
        PlayNextLevel();
        EXPECT_TRUE(Reach(GameState::BOARD, 5));
        // A won level ends at the win screen, a lost one at the offer to try again. Which of the
        // two is open tells the result.
        auto hasEnded = [] { return IsOpen(GameConst::Menu_PostgameMenu) || IsOpen(GameConst::Menu_PregameMenu); };
        EXPECT_TRUE(engine::RunUntil(hasEnded, 900));
        bool isWon = IsOpen(GameConst::Menu_PostgameMenu);
        if (isWon)
            LeaveWinScreen();
        else
            Press(GameConst::Menu_PregameMenu, "Close");
        EXPECT_TRUE(Reach(GameState::WORLD, 10));
        engine::RunSeconds(1);
        return isWon;
    }

    // The win screen has to be open, since its controller is used without a check. The button
    // itself isn't pressed, so there is no wait for it to become usable.
    static void LeaveWinScreen() { engine::FindComponent<PostgameMenuController>()->ContinueButtonPressed(); }

    // Enters a level that nobody plays.
    void EnterLevel() {
        // The view is taken away once it shows that the level has begun. The current level and its
        // definition can still be read, and the level ends only when a test calls Finish or
        // OnQuit.
        PlayNextLevel();
        ASSERT_TRUE(engine::RunUntil([] { return bool(engine::FindComponent<InGameView>()); }, 5));
        engine::Destroy(engine::FindComponent<InGameView>());
        engine::RunSeconds(1);
    }
    // Only the result and the score differ between tests, the rest of the report is the same each
    // time.
    void Finish(RoundResultType result, int score) {
        ServiceManager::LevelFlow().OnGameFinished(result, score, 3, -1, true);
    }
    // The world's state is entered while steps may still be chained. A second later they must have
    // ended, or the next level would start in the middle of them.
    void BackInWorld() {
        ASSERT_TRUE(Reach(GameState::WORLD, 10));
        engine::RunSeconds(1);
        EXPECT_FALSE(GameManager->HasAction());
    }
};

// What analytics hears of levels.
class Listener : public IAnalytics {
public:
    // A rise to level 15 becomes "up 15".
    void LevelUp(int level) override { lines.push_back("up " + std::to_string(level)); }
    void RoundStart(std::string_view level, std::string_view, int, const std::vector<Vector2Int>&,
                    std::string_view) override {
        lines.push_back("start " + std::string(level));
    }
    void RoundEnd(const RoundReport& round) override {
        // The first win of a level reads "first win " and its name, a later one just "win " and
        // its name, so the two can be told apart in one list.
        lines.push_back((round.firstTime ? "first " : "") + std::string(engine::NameOf(round.result)) + " " +
                        round.levelName);
    }
    std::vector<std::string> lines;
};
const engine::Register<Listener> listener("Listener");

// Which states the game goes through.
struct States : engine::Owner {
    // The event carries no state, so Hear asks the manager for it, and the list holds what was
    // current at each change.
    States() { GlobalEvent->GameStateChanged.Register(this, &States::Hear); }
    void Hear() { seen.push_back(GameManager->State()); }
    std::vector<GameState> seen;
};

TEST_F(GameFlowTest, FromTheTitleThroughLevelsToTheNextOne) {
    EXPECT_EQ(GameManager->State(), GameState::LIMBO);
    // Before the launch the state can't be changed from outside: the request is dropped and the
    // state stays LIMBO.
    GameManager->SetState(GameState::WORLD);
    EXPECT_EQ(GameManager->State(), GameState::LIMBO);

    Launch();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
    EXPECT_EQ(GameManager->State(), GameState::TITLE);
    // Made only at the title, so LIMBO and TITLE are not in the list and it begins with the
    // CUTSCENE of loading.
    States states;
    GameTest::EnterWorld();
    EXPECT_FALSE(engine::FindObject("TitleScreen"));
    engine::RunSeconds(1);

    // Who loses is asked to try again, and comes back to the same level.
    int rounds = 0;
    // Levels are played by chance, so the number of rounds isn't known. 20 is the limit if too
    // many are lost.
    while (rounds < 20 && PlayerState::MaxLevelCompleted() < 2) {
        int before = PlayerState::MaxLevelCompleted();
        bool isWon = PlayLevel();
        // A win adds 1, a loss adds 0 and leaves the player at the same level.
        EXPECT_EQ(PlayerState::MaxLevelCompleted(), before + int(isWon));
        rounds++;
    }
    EXPECT_EQ(PlayerState::MaxLevelCompleted(), 2);
    EXPECT_FALSE(engine::FindObject("BoardRoot"));
    // Each win lowered the music for its tune.
    engine::RunSeconds(3);
    EXPECT_EQ(AudioManager::instance()->GetMusicSource()->Volume, 1);
    std::vector<GameState> expected{GameState::CUTSCENE, GameState::WORLD};
    // Won or lost, each round goes through the same three states. With 3 rounds the list has 2 + 9
    // entries, and the LIMBO of the shutdown makes 12.
    for (int round = 0; round < rounds; round++)
        expected.insert(expected.end(), {GameState::PREGAME_SELECT, GameState::BOARD, GameState::WORLD});
    // The second call must change nothing, so LIMBO is expected only once.
    GameManager->Shutdown();
    GameManager->Shutdown();
    expected.push_back(GameState::LIMBO);
    EXPECT_EQ(states.seen, expected);
}

TEST_F(GameFlowTest, ALevelOfTwoAreasIsPlayedToItsEnd) {
    ReachWorld();
    BackInWorld();
    // With four levels won the next one is the fifth, "mt_5", which is checked below.
    PlayerState::SetMaxLevelCompleted(4);
    // Collects the log from before the level begins. Whether the level is won doesn't matter here,
    // only that it ends and that no line contains "Two steps".
    LogLines log;
    PlayLevel();
    EXPECT_EQ(GameManager->PostGameInfo.levelName, "mt_5");
    for (auto& line : log.Take()) EXPECT_EQ(line.find("Two steps"), line.npos) << line;
}

TEST_F(GameFlowTest, FromTheWorldBackToTheTitle) {
    ReachWorld();
    BackInWorld();
    TitleScreen::ReturnToMainMenu();
    engine::RunSeconds(1);
    EXPECT_TRUE(engine::FindObject("TitleScreen"));
    Press(GameConst::Menu_MainMenu, "Play");
    BackInWorld();
    EXPECT_FALSE(engine::FindObject("TitleScreen"));
    EXPECT_EQ(GameManager->HUDState(), HUDState::ALL);
    // The world that was left for the title must not lie below the new one on the stack.
    EXPECT_EQ(GameManager->WorldFSM->ListStackStates(), std::vector<std::string>{"StateWorld"});
}

TEST_F(GameFlowTest, AnIdleFrameInTheWorldAllocatesNothing) {
    ReachWorld();
    BackInWorld();
    // Now and then they look for a way.
    for (auto& animal : GameManager->CurrentWorld->Animals.GetWorldAnimals()) animal->Stop();
    // Gives the stopped animals and whatever still follows from the start 5 seconds to come to
    // rest.
    engine::RunSeconds(5);
    // An animal that sets off looks for its way once.
    int busyFrames = 0;
    for (int frame = 0; frame < 120; frame++) {
        // The count is compared around each single frame, so a frame adds at most 1 however often
        // it allocates. Of 120 frames 3 may do so.
        auto before = allocations::Count();
        engine::RunFrames(1);
        busyFrames += allocations::Count() != before;
    }
    EXPECT_LE(busyFrames, 3);
}

TEST_F(GameFlowTest, AWonLevelIsRecordedOnceAndForAll) {
    auto heard = std::make_shared<Listener>();
    Launch();
    ServiceManager::SetAnalytics(heard);
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
    PlayerState::SetMaxLevelCompleted(14);
    // Read at the title, before the win, to compare with afterwards.
    int leaves = PlayerState::GetLeavesBalance();
    EnterWorld();
    BackInWorld();
    EnterLevel();
    std::string level = GameManager->CurrentLevel->Name();
    EXPECT_EQ(GameManager->CurrentLevel->Num, 15);
    Finish(RoundResultType::win, 1234);
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PostgameMenu); }, 5));
    // Read while the win screen is open, so that screen comes first. The board is left and the
    // curtain rises before the player is updated, and the menus come after that. Many of the steps
    // have nothing to show here: the test closes only the win screen and is back in the world.
    EXPECT_EQ(GameManager->ActionFSM->ListStackStates(),
              (std::vector<std::string>{"ActionMenu-PostgameMenu",
                                        "ActionExitBoardMode",
                                        "ActionTransitionOutro",
                                        "ActionUpdatePlayer",
                                        "ActionNotify",
                                        "ActionMenu-EndOfContentPopup",
                                        "ActionMenu-CalendarMenu",
                                        "ActionPostGameEventActiveCheck",
                                        "ActionProgressionEventRewards",
                                        "ActionMenu-WinStreakEventMenu",
                                        "ActionCollectReziRivOruruzoReward",
                                        "ActionMenu-ZaduduvAzuzodMenu",
                                        "ActionMenu-ZaduduvAzuzodRewardsMenu",
                                        "ActionMenu-RazirevizezEventMenu",
                                        "ActionMenu-IncentivizePushNotificationMenu",
                                        "ActionSetHUDState",
                                        "ActionShowResourcesHUD",
                                        "ActionTaskButtonFTUE",
                                        "ActionFunction",
                                        "ActionHandleContextLink"}));
    LeaveWinScreen();
    BackInWorld();
    EXPECT_EQ(PlayerState::MaxLevelCompleted(), 15);
    EXPECT_EQ(PlayerState::GetLeavesBalance(), leaves + 1);

    // Level 16 is next now, and it is lost. Its line in the report lies between the two plays of
    // level 15.
    EnterLevel();
    std::string lost = GameManager->CurrentLevel->Name();
    Finish(RoundResultType::lose, 0);
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PregameMenu); }, 5));
    engine::RunSeconds(1);
    Press(GameConst::Menu_PregameMenu, "Close");
    BackInWorld();

    // The won level once more.
    PlayerState::SetMaxLevelCompleted(14);
    EnterLevel();
    // The level was entered as the fifteenth with 14 won. Put back to 15 before the result is
    // reported, the win counts as a repeated one: no "first" and no second "up 15".
    PlayerState::SetMaxLevelCompleted(15);
    Finish(RoundResultType::win, 200);
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PostgameMenu); }, 5));
    LeaveWinScreen();
    BackInWorld();
    EXPECT_EQ(heard->lines, (std::vector<std::string>{"start " + level, "first win " + level, "up 15", "start " + lost,
                                                      "lose " + lost, "start " + level, "win " + level}));

    engine::App->Run({.Headless = true, .Frames = 0});
    // What follows is read from storage by a new launch, not from what the game still held in
    // memory.
    BeginAnew();
    Launch();
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
    auto record = PlayerState::GetLevelRecord(level);
    ASSERT_TRUE(record);
    // The later win with 200 points must not replace the better score.
    EXPECT_EQ(record->Score, 1234);
    // The win and its repetition. The lost level has a record of its own.
    EXPECT_EQ(record->Attempts, 2);
}

TEST_F(GameFlowTest, WhoMeetsTheLastGoalHasWonWhateverHappensThen) {
    struct Owned {
        int level, leaves, coins;
    };
    // Used in the running level and again after the restart, so both sides are read in the same
    // way.
    auto read = [] {
        return Owned{PlayerState::MaxLevelCompleted(), PlayerState::GetLeavesBalance(), PlayerState::GetCoinCurrency()};
    };
    struct {
        const char* killed;
        // Whether the board had come to rest before the game was closed. The coins for the moves
        // left over depend on it.
        bool hasSettled;
    } cases[] = {{"while pieces still fall", false}, {"in the feast", true}, {"after it", true}};
    for (auto& [killed, hasSettled] : cases) {
        SCOPED_TRACE(killed);
        ReachWorld();
        BackInWorld();
        PlayNextLevel();
        ASSERT_TRUE(engine::RunUntil([] { return BoardStartupManager::IsPlayable(); }, 30));
        // Read when the level can be played but before a goal is met, so the reward isn't in it
        // yet.
        auto before = read();
        auto& level = *BoardUtil::InGameModel();
        for (auto& goal : level.GoalTrackers) goal->SetProgress(goal->MyGoal.Value, 0);
        // The last cascade takes a while. Then the moves that are left, more than are paid, bring their coins.
        auto& rewards = *GameConfig::instance().LevelRewardConfig;
        // hasSettled counts as 0 or 1: the game closed while pieces fall brings only the default
        // reward, the others bring the largest payment for left moves on top.
        int coins = rewards.DefaultRewards[0].Amount + hasSettled * rewards.FanfareRewards[0].MaxReceived;
        engine::RunSeconds(1);
        // Tells the level that its last cascade is over, instead of waiting for it. In the first
        // case this is left out, and the game is closed in that gap.
        if (hasSettled) level.OnBalanceDone();
        // Compared as a string_view, since comparing two character pointers would compare
        // addresses and not words.
        if (killed == std::string_view("after it")) {
            ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PostgameMenu); }, 60));
            engine::RunSeconds(1);
            LeaveWinScreen();
            BackInWorld();
        }
        // Two frames are all the game gets before it is closed, so the win has to be stored early
        // and not when the screens are done.
        engine::RunFrames(2);
        BeginAnew();
        Launch();
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }));
        auto after = read();
        // Level and leaf are due in all three cases, even when the win screen was not reached.
        EXPECT_EQ(after.level, before.level + 1);
        EXPECT_EQ(after.leaves, before.leaves + 1);
        EXPECT_EQ(after.coins, before.coins + coins);
        // Ends the launch that was made only for reading. The progress is deleted after it, so the
        // next case starts with a new player.
        BeginAnew();
        engine::Files->Delete(folder + "/kept");
    }
}

TEST_F(GameFlowTest, TheLionPraisesWhoWinsAHardLevel) {
    ReachWorld();
    BackInWorld();
    for (int level : {9, 10}) {
        SCOPED_TRACE(level);
        // The level before it counts as won, so the one entered next is the level under test.
        PlayerState::SetMaxLevelCompleted(level - 1);
        EnterLevel();
        Finish(RoundResultType::win, 100);
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PostgameMenu); }, 5));
        LeaveWinScreen();
        ASSERT_TRUE(Reach(GameState::WORLD, 5));
        // As an event does that asks for more. The lion strolls on meanwhile.
        GameManager->SetHUDState(HUDState::ALL);
        auto& lion = GameManager->CurrentWorld->Animals.GetWorldAnimal(AnimalConfig::LION)->Object();
        // Put at a known place away from the meadow, so that standing there afterwards can only
        // come from the praise.
        lion.SetPosition(StreamLoader::GetLocator("WellRight", true).pos);
        // When there is no praise the full 8 seconds pass, which shows that none comes late.
        bool isPraised = engine::RunUntil([] { return bool(ZkDialogBox::Find()); }, 8);
        // The configuration decides which of the two levels is hard, the test doesn't fix it.
        EXPECT_EQ(isPraised, CurrentLevel::IsHardLevel(level));
        auto open = StreamLoader::GetLocator("LionMeadow", true).pos;
        EXPECT_EQ(engine::Distance(lion.Position(), open) < 0.5f, isPraised) << "elsewhere a tree may stand before him";
        // The HUD was switched on by hand above. The talk must hide it all the same, and without a
        // talk it must stay.
        EXPECT_EQ(GameManager->HUDState(), isPraised ? HUDState::NONE : HUDState::ALL);
        ASSERT_TRUE(ReadUntil([] { return ServiceManager::WorldTouch().IsWorldIdle() && !ZkDialogBox::Find(); }, 10));
        // After the talk the HUD is back and the dark bars are gone, or the player couldn't go on.
        EXPECT_EQ(GameManager->HUDState(), HUDState::ALL);
        EXPECT_FALSE(IsOpen(GameConst::Menu_LetterBoxingMenu));
    }
}

TEST_F(GameFlowTest, AStoryWaitsUntilTheCameraStandsStill) {
    ReachWorld();
    BackInWorld();
    bool isIdle = false;
    GlobalEvent->WorldIdle.Register(engine::Nobody, [&] { isIdle = true; });
    // The camera travels for 1 second. The event is requested right at the start, and is looked
    // for at 0.8 seconds, when it must not have come, and at 1.2, when it must have.
    CameraManager->MoveTo(CameraManager->GetCameraPosition() + Vector3(2, 0, 0), CameraManager->GetFixedRotation(), 1);
    GameManager->RequestIdleEvent();
    engine::RunSeconds(0.8f);
    EXPECT_FALSE(isIdle);
    engine::RunSeconds(0.4f);
    EXPECT_TRUE(isIdle);
}

TEST_F(GameFlowTest, WhoQuitsIsNotAskedAgain) {
    ReachWorld();
    BackInWorld();
    for (bool quits : {true, false}) {
        EnterLevel();
        // Kept now, because the record is looked up by name after the level has been left.
        std::string level = GameManager->CurrentLevel->Name();
        if (quits)
            EXPECT_TRUE(ServiceManager::LevelFlow().OnQuit());
        else
            Finish(RoundResultType::lose, 700);
        // The second round is lost, not quit, and must clear the mark that the first one set.
        EXPECT_EQ(PlayerState::HasQuitLastLevel(), quits);
        engine::RunSeconds(1);
        EXPECT_FALSE(IsOpen(GameConst::Menu_PostgameMenu));
        EXPECT_EQ(IsOpen(GameConst::Menu_PregameMenu), !quits);
        // The offer comes over the board, before it is left.
        EXPECT_EQ(GameManager->GetWorldStateName(), quits ? "StateWorld" : "StateBoard");
        if (!quits) Press(GameConst::Menu_PregameMenu, "Close");
        BackInWorld();
        // A loss with 700 points leaves the score at 0, as only a won level stores one. The record
        // exists in both cases, since it is read without a check.
        EXPECT_EQ(PlayerState::GetLevelRecord(level)->Score, 0);
    }
    EXPECT_EQ(PlayerState::MaxLevelCompleted(), 0);
}

TEST_F(GameFlowTest, ALostLevelIsPlayedAgainFromItsScreen) {
    ReachWorld();
    BackInWorld();
    EnterLevel();
    int losses = 0;
    GlobalEvent->LevelLost.Register(engine::Nobody, [&] { losses++; });
    // The loss is announced within the call: the count is checked with no frame in between.
    Finish(RoundResultType::lose, 0);
    EXPECT_EQ(losses, 1) << "live events go by it";
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_PregameMenu); }, 5));
    engine::RunSeconds(1);
    Press(GameConst::Menu_PregameMenu, "Play");
    ASSERT_TRUE(engine::RunUntil([] { return bool(engine::FindComponent<InGameView>()); }, 5));
    engine::RunSeconds(1);
    EXPECT_TRUE(GameManager->IsReplay);
    // The new board stands directly on the world. The lost one must be gone and not lie between
    // them.
    EXPECT_EQ(GameManager->WorldFSM->ListStackStates(), (std::vector<std::string>{"StateBoard", "StateWorld"}));
    // The first view was removed by EnterLevel, so the one found here belongs to the level played
    // again.
    EXPECT_EQ(engine::FindComponents<InGameView>().size(), 1u);
}

// Counts the seconds that everybody hears.
struct Clock : engine::Owner {
    Clock() { GlobalEvent->Tick.Register(this, &Clock::Hear); }
    void Hear() { ticks++; }
    int ticks = 0;
};

TEST_F(GameFlowTest, AChangedConfigurationReloadsTheGameInAQuietMoment) {
    ReachWorld();
    BackInWorld();
    PlayerState::SetMaxLevelCompleted(1);
    auto cameras = engine::FindComponents<engine::Camera>().size();
    for (int reload = 0; reload < 3; reload++) {
        // An open question is what makes the moment not quiet: the reload has to wait until it is
        // answered.
        MenuManager->ShowWarning("A question");
        // The reference turns false when the object is destroyed. That is how the test sees the
        // old game go, as the new one has an object of the same name.
        engine::Ref<SceneObject> world = engine::FindObject("GameRoot");
        // The middle round brings a new state, the first and the last a new configuration. Each
        // has to cause a reload.
        if (reload == 1)
            client->ReceiveState(gs::data::Data::Clone(client->State()));
        else
            client->ReceiveConfig(gs::data::Dictionary::New());
        engine::RunSeconds(2);
        EXPECT_TRUE(world && GameManager->IsReloadRequested());
        Press(GameConst::Menu_WarningPopup, "Accept");
        // The new world must stand after the old one is gone. The state alone could still be that
        // of the old game.
        ASSERT_TRUE(engine::RunUntil([&] { return !world && GameManager->State() == GameState::WORLD; }, 10));
        EXPECT_FALSE(IsOpen(GameConst::Menu_MainMenu));
        EXPECT_FALSE(engine::FindObject("TitleScreen"));
        engine::RunSeconds(1);
        // A camera more than before would mean that a reload left something of the old game
        // standing.
        EXPECT_EQ(engine::FindComponents<engine::Camera>().size(), cameras);
    }
    Clock clock;
    engine::RunSeconds(5);
    // Three reloads must not leave several clocks running: if each second were announced twice,
    // about 10 would be heard instead of 5.
    EXPECT_NEAR(clock.ticks, 5, 1);
    EnterLevel();
}

// On another device the bridge was mended, and the music muted.
TEST_F(GameFlowTest, ProgressThatArrivesAtTheTitleIsSeenInTheWorld) {
    Launch();
    // The world is loaded behind the title. Waiting for the bridge makes sure that the change
    // arrives when it is there already in its old look.
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu) && engine::FindObject("Bridge"); }));
    engine::RunSeconds(1);
    TaskStateManager::SetWorldTaskState("ch1_savethornvale", TaskState::COMPLETE);
    PlayerState::SetValue(GameConst::PLAYER_MUTED_MUSIC, true);
    // A copy of the client's own state, handed in as if it had come from elsewhere.
    client->ReceiveState(gs::data::Data::Clone(client->State()));
    // The music obeys at once, still at the title and without a frame in between.
    EXPECT_TRUE(engine::Audio->Find("Music")->Muted);
    EnterWorld();
    EXPECT_TRUE(engine::FindObject("Bridge")->Child("After")->Active());
}

TEST_F(GameFlowTest, ALevelThatCannotBeReadIsReplacedByTheFirst) {
    Ship("JsonCompressed/mt_1.json", std::string(*engine::Files->Read(SourceDir("/content/JsonCompressed/mt_1.json"))));
    // The text breaks off in the middle of a key, so it can't be read as JSON. The first level is
    // shipped whole, because it is what the game falls back to.
    Ship("JsonCompressed/mt_2.json", "{\"BoardModel\": {\"TileWi");
    ReachWorld();
    BackInWorld();
    // One level won makes the broken second one the next.
    PlayerState::SetMaxLevelCompleted(1);
    LogLines log;
    EnterLevel();
    ASSERT_TRUE(BoardUtil::GetLevelDef());
    auto lines = log.Take();
    // Exactly once: the fallback itself is read without a further attempt.
    EXPECT_EQ(std::ranges::count(lines, "Trying to load level that doesn't exist! Falling back to level 1"), 1);
}

TEST_F(GameFlowTest, FiftyLevelsLeaveNothingBehind) {
    ReachWorld();
    BackInWorld();
    // Animals walk and rest by chance, each with a timer of its own.
    GameManager->CurrentWorld->Animals.Shutdown();
    auto count = [] {
        // The music comes in for some seconds.
        engine::RunSeconds(3);
        auto assets = AssetManager::Instance();
        // Components, hidden ones too, scheduled calls, bundles, assets and references, compared
        // together as one value.
        return std::tuple(engine::FindComponents<Component>(engine::Hidden::Include).size(), engine::Schedule->Live(),
                          assets->GetLoadedBundles(), assets->GetLoadedAssets(), assets->GetReferenceCount());
    };
    // The type is taken from the lambda without calling it.
    decltype(count()) afterTheSecond;
    std::int64_t memory = 0;
    for (int level = 1; level <= 50; level++) {
        EnterLevel();
        // Odd levels are won and even ones lost, so both ways out of a level are gone through 25
        // times.
        Finish(level % 2 ? RoundResultType::win : RoundResultType::lose, 100);
        auto screen = level % 2 ? GameConst::Menu_PostgameMenu : GameConst::Menu_PregameMenu;
        ASSERT_TRUE(engine::RunUntil([=] { return IsOpen(screen); }, 5));
        engine::RunSeconds(1);
        if (level % 2)
            LeaveWinScreen();
        else
            Press(screen, "Close");
        BackInWorld();
        // Measured after one win and one loss, when both screens have been loaded once. What they
        // keep for later belongs to the baseline.
        if (level == 2) afterTheSecond = count();
        // Each won level is remembered for good, and so is what the test's client hears of it.
        PlayerState::SetMaxLevelCompleted(0);
        client->Identifiers = {};
        // Lists of the engine have reached their size by now.
        if (level == 20) memory = allocations::LiveBytes();
    }
    // Calls count() once more, after the fiftieth level, and with it waits the same 3 seconds as
    // the first time.
    EXPECT_EQ(count(), afterTheSecond);
    // Blocks of memory can be 16 bytes larger than usual, as it happens to lie. If every won level left something,
    // however small, it would be more.
    constexpr int wonSince = 15, smallest = 24;
    // The memory was taken after level 20. From 21 to 49 there are 15 odd levels, each won, so the
    // limit is 15 * 24 = 360 bytes: a single block that is 16 bytes larger passes, but 24 bytes
    // left by each win do not.
    EXPECT_LT(allocations::LiveBytes(), memory + wonSince * smallest);
}
}
