/*
 * Runs the game against a backend in the same process and checks what passes between them:
 * progress, tracked rounds, quests, settings, races and clan events. The fixture puts the backend
 * behind a local server, and ReachTitle points the game at it before the scene loads. Tests
 * disturb or mend the traffic with world->Command or change files in the backend's folder, then
 * let the engine run until the effect shows in the game, in WonOnServer or in Tracked. Quit and
 * BeginAnew start the game over while the backend lives on.
 */
#include "app/config/game_config.h"
#include "app/game/current_level.h"
#include "app/game/level_flow.h"
#include "app/player/player_events.h"
#include "app/player/player_levels.h"
#include "app/player/player_state.h"
#include "app/player/player_tutorials.h"
#include "app/rewards/login_calendar.h"
#include "app/store/player_currency.h"
#include "backend/backend.h"
#include "board/level/board_util.h"
#include "board/level/in_game_model.h"
#include "board/level/level_player.h"
#include "board/level/moves_model.h"
#include "board/model/board_config.h"
#include "board/rules/board_model.h"
#include "board/screens/in_game_root.h"
#include "board/screens/in_game_view.h"
#include "board/screens/postgame_menu_controller.h"
#include "core/events/global_event.h"
#include "engine/base/random.h"
#include "engine/net/sockets.h"
#include "events/catwalk_event.h"
#include "events/end_of_content_event.h"
#include "events/gold_guise_event.h"
#include "events/race_group.h"
#include "gs/clients/companion/companion_messages.h"
#include "gs/core/client.h"
#include "gs/core/device_info.h"
#include "gs/core/gs.h"
#include "gs/data/data.h"
#include "gs/data/json.h"
#include "gs/quest/quest_manager.h"
#include "progression/feat_chain.h"
#include "services/achievement_service.h"
#include "services/device_manager.h"
#include "services/environment.h"
#include "services/service_manager.h"
#include "services/social/challenge_service.h"
#include "services/social/clan_service.h"
#include "services/social/social_events_manager.h"
#include "tests/support/game_test.h"
#include "tests/support/own_address.h"
#include "tests/support/partner.h"
#include "tests/support/source_dir.h"
#include <fstream>

namespace {

// The whole game with a backend in the same process.
class WithServerTest : public GameTest {
protected:
    WithServerTest() {
        // The backend reads the engine's wall clock, so a test that sets the clock moves the game
        // and the server together. It has to exist before the server starts, because the handler
        // below goes straight to it.
        world = std::make_unique<backend::Backend>(
            backend::Backend::Options{folder + "/backend", [] { return engine::Time->WallTime(); },
                                      [this](const std::string& line) { printed.push_back(line); }});
        StartServer([this](const backend::HttpQuestion& question) { return world->Answer(question); });
    }
    void ReachTitle() {
        engine::Time->SetStepped(true);
        // The environment has to be complete before GameMain is loaded, since the game takes its
        // addresses from it. For the same reason a test sets hasCompanion before it calls this.
        auto environment = CreateLocalhostConfig();
        environment->GSAddress = Url() + "/gs/";
        environment->AnalyticsAddress = Url();
        environment->HasCompanion = hasCompanion;
        environment->CompanionAddress = OwnAddress(7);
        ServiceManager::SetEnvironment(environment);
        ASSERT_TRUE(engine::LoadScene("GameMain"));
        ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_MainMenu); }, 30));
    }
    void EnterWorld() {
        // Hides the method of the same name in GameTest, which is called below once the title
        // stands with the environment of this fixture.
        ReachTitle();
        GameTest::EnterWorld();
        engine::RunSeconds(2);
    }
    // What runs depends on the day of the week.
    void BeginOnAFriday() {
        // Milliseconds since the Unix epoch, at ten in the morning UTC, which leaves 14 hours of
        // the Friday. The zone is set too, so that the weekday doesn't depend on the machine.
        constexpr std::int64_t thirdOfJanuary = 1735898400000;
        engine::Time->SetZone("UTC");
        engine::Time->SetWallTime(thirdOfJanuary);
    }
    // Whether a developer's tool can find the game.
    bool hasCompanion = false;

    // The level plays itself until it is won.
    void WinLevel() {
        *LevelPlayer::PlaysAll = true;
        // Repeats the same level until a try is won. A lost try completes nothing, so
        // PlayNextLevel comes to that level again.
        for (bool isWon = false; !isWon;) {
            PlayNextLevel();
            ASSERT_TRUE(Reach(GameState::BOARD, 5));
            // A won try ends in the postgame menu, a lost one in the pregame menu that offers the
            // level again. Which of them is open decides how the way back to the world is taken.
            auto hasEnded = [] { return IsOpen(GameConst::Menu_PostgameMenu) || IsOpen(GameConst::Menu_PregameMenu); };
            ASSERT_TRUE(engine::RunUntil(hasEnded, 900));
            isWon = IsOpen(GameConst::Menu_PostgameMenu);
            if (isWon)
                engine::FindComponent<PostgameMenuController>()->ContinueButtonPressed();
            else
                Press(GameConst::Menu_PregameMenu, "Close");
            ASSERT_TRUE(Reach(GameState::WORLD, 10));
            // The leaves open before anybody can press a button.
            engine::RunSeconds(2);
        }
    }
    // The next thing that a player does who wants to play on.
    void GoOn() {
        // Does at most one thing per call, so callers repeat it and let time run in between. The
        // order matters: a dialog box is answered first, then the menus, and the world's button
        // comes last.
        if (auto box = ZkDialogBox::Find()) return box->ContinuePressed();
        if (IsOpen(GameConst::Menu_PostgameMenu))
            return engine::FindComponent<PostgameMenuController>()->ContinueButtonPressed();
        if (IsOpen(GameConst::Menu_PregameMenu)) return Press(GameConst::Menu_PregameMenu, "Play");
        // The button in the world is pressed only when nothing moves, the whole HUD is there and
        // no passing menu is open. Otherwise the call does nothing, and the next one tries again.
        bool isFree = ServiceManager::WorldTouch().IsWorldIdle() && GameManager->HUDState() == HUDState::ALL;
        if (isFree && !MenuManager->HasNonResidentMenu()) Press(GameConst::Menu_StatusBanner, "Play");
    }
    // What the catwalk shows after a level. False when it shows nothing.
    static bool LooksAtCatwalk() {
        // The crates go before the catwalk itself when both are open. They need a pick before they
        // can be left, and their button is called "Continue" instead of "Close".
        auto crates = MenuManager->GetMenu(GameConst::Menu_CatwalkRewardsMenu);
        if (!crates && !IsOpen(GameConst::Menu_CatwalkMenu)) return false;
        if (crates) crates->Send("CratePicked", 0);
        engine::RunSeconds(3);
        Press(crates ? GameConst::Menu_CatwalkRewardsMenu : GameConst::Menu_CatwalkMenu, crates ? "Continue" : "Close");
        return true;
    }
    void Quit() {
        // The app runs to its end without drawing a frame before everything begins anew. A test
        // that wants a killed game calls BeginAnew alone.
        engine::App->Run({.Headless = true, .Frames = 0});
        BeginAnew();
    }
    // What the backend knows of the player.
    int WonOnServer() {
        // Stays 0 when the backend knows no player. With several players the one visited last
        // decides, so this suits tests with a single player.
        int level = 0;
        auto& players = world->Players();
        players.ForEach(
            [&](backend::Player& player) { level = gs::data::Data::Opt<int>(player.CurrentTree().state, "maxLevel"); });
        return level;
    }
    // What the tracking service has of one kind of event, in order.
    std::vector<gs::data::Dictionary> Tracked(std::string_view event) const {
        std::vector<gs::data::Dictionary> found;
        for (auto& entry : std::filesystem::directory_iterator(folder + "/backend")) {
            // Each line of these files is one JSON record with the event's name and its values.
            // They are read afresh on each call, so a record counts as soon as the backend has
            // written it.
            if (!entry.path().filename().string().starts_with("tracked-")) continue;
            std::ifstream file(entry.path());
            for (std::string line; std::getline(file, line);) {
                auto record = gs::data::JSON::Parse<gs::data::Dictionary>(line);
                if (record.Find("event")->Text() == event) found.push_back(record.Find("values")->AsDictionary());
            }
        }
        return found;
    }
    std::unique_ptr<backend::Backend> world;

    // The lines on the server's terminal.
    std::vector<std::string> printed;
};

TEST_F(WithServerTest, AWonLevelOutlivesTheFilesOfTheDevice) {
    EnterWorld();
    WinLevel();
    auto feats = ServiceManager::Achievement().GetFeats();
    // A chain is recognized by the id of its first feat. The ASSERT below has to come before the
    // iterator is used.
    auto wins = std::ranges::find(feats, "wins", [](auto& chain) { return chain->GetAllFeats().front()->ChainId; });
    ASSERT_NE(wins, feats.end());
    EXPECT_EQ(AchievementExtensions::Progress((*wins)->GetCurrentFeat()), 1);
    Quit();
    // The backend belongs to the fixture, so it can still be asked after the game has ended.
    EXPECT_EQ(WonOnServer(), 1);
    auto kept = engine::Files->Persistent();
    // With the saved files gone, the progress checked below has to come back from the backend;
    // only the preferences stay.
    for (auto& file : engine::Files->List(kept))
        if (file != "preferences.json") engine::Files->Delete(kept + "/" + file);
    EnterWorld();
    // The world can open before the server's answer has arrived, so the level is waited for.
    ASSERT_TRUE(engine::RunUntil([] { return PlayerState::MaxLevelCompleted() == 1; }, 10));
    EXPECT_GT(PlayerState::GetLevelRecord(1)->Score, 0);
}

// Counts the moves of the level in play, and how many times pieces broke in them.
struct BoardCount : engine::Owner {
    // Counting starts over whenever a board becomes playable. After several tries only the last
    // one is left, which is the won one that the test compares.
    BoardCount() { GlobalEvent->BoardPlayable.Register(this, &BoardCount::Begin); }
    void Begin() {
        passes = moves = 0;
        // Registered again for each board, because the event belongs to the board model of the
        // level in play.
        BoardUtil::BoardModel()->CascadeFinishedEvent.Register(this, &BoardCount::Count);
    }
    void Count(int cascades) {
        int made = BoardUtil::InGameModel()->MyMovesModel->MovesMade();
        // Only a higher number of moves counts as a new move. If moves is 4 and a cascade ends
        // with 5 made and cascades at 2, passes grows by 3: the first break and the two that
        // followed. A second call with 5 made adds nothing.
        if (made > moves) passes += cascades + 1;
        moves = made;
    }
    int passes = 0, moves = 0;
};

TEST_F(WithServerTest, WhoWatchesTheServerKnowsHowALevelWent) {
    engine::Chance->Seed(3);
    EnterWorld();
    BoardCount counted;
    WinLevel();
    auto rounds = Tracked("ROUND_END");
    ASSERT_FALSE(rounds.empty());
    // Lost tries leave records too; WinLevel stops at the first win, so the last record is that of
    // the won round.
    auto& won = rounds.back();
    std::string keys;
    // The keys are joined in the order of the record, so a missing, added, renamed or moved one
    // shows up in the comparison.
    for (auto [key, value] : won) keys += std::string(key) + " ";
    EXPECT_EQ(keys,
              "room_id round_id room_ver hc_bal level_cd score create_row create_col create_butterfly create_bomb "
              "create_rainbow breakers_swiped breakers_tapped breakers_created_by_animal pregame_rainbow "
              "pregame_bomb pregame_butterfly booster_reminders no_matches num_booster_rocket num_booster_cross "
              "num_booster_wild num_booster_bomb round_duration num_extra_moves_used num_boosters_purchased "
              "moves_left result_type combinations avg_cascades total_cascades cascade_types avg_cascade_breaks "
              "path_steps_remaining ri goals assisted rb_animal rb_fills rb_fill rb_mpf first_win leaves "
              "leaves_used churnTarget churnHelp level_location boosters event_unix_tm appVersion ");
    int told = 0;
    // Each move falls under one type of cascade, so the counts of all types add up to the moves
    // made.
    for (auto [type, count] : won.Find("cascade_types")->AsDictionary()) told += int(count.Signed());
    EXPECT_EQ(told, counted.moves);
    // For example, 30 passes in 20 moves give 1.5. The value has been written as text and read
    // again, hence the tolerance.
    EXPECT_NEAR(gs::data::Data::Get<float>(won, "avg_cascades"), float(counted.passes) / float(counted.moves), 1e-4f);
    EXPECT_EQ(gs::data::Data::Get<int>(won, "moves_left"), GameManager->PostGameInfo.MovesRemaining);
    EXPECT_EQ(gs::data::Data::Get<int>(won, "level_cd"), 1) << "as at its start";
    EXPECT_EQ(gs::data::Data::Get<int>(won, "leaves"), 0) << "the leaf comes after it";
    auto coins = [](auto& round) { return gs::data::Data::Get<int>(round, "hc_bal"); };
    // The balance at the end of the round equals that of its start, so what the win pays isn't in
    // the record yet.
    EXPECT_EQ(coins(won), coins(Tracked("ROUND_START").back())) << "so do the coins";
    EXPECT_EQ(gs::data::Data::Get<std::string>(won, "rb_animal"), "Lion") << "also for a player who never chose one";
    EXPECT_TRUE(
        std::ranges::any_of(printed, [](auto& line) { return line.find("ROUND_END: mt_1 won at try ") != line.npos; }));
}

TEST_F(WithServerTest, TheServerHearsTheLanguageOfTheGame) {
    // Set before the game starts, because the device's data are put together then. Of "de_DE" only
    // the language is sent.
    engine::Device->Locale = "de_DE";
    ReachTitle();
    EXPECT_EQ(gs::GS::Api().DeviceInfo().GameLocale(), "de");
}

TEST_F(WithServerTest, AWinWithoutTheServerReachesItLater) {
    EnterWorld();
    engine::RunSeconds(3);
    // Until "mend" the game's requests don't get through, so the win has to be kept on the device
    // alone.
    world->Command("lose x*");
    LogLines log;
    WinLevel();
    EXPECT_EQ(PlayerState::MaxLevelCompleted(), 1);
    EXPECT_EQ(WonOnServer(), 0);
    world->Command("mend");
    // Nothing prompts the game here; it has to send the win again by itself, for which it gets two
    // minutes.
    EXPECT_TRUE(engine::RunUntil([this] { return WonOnServer() == 1; }, 120));
}

TEST_F(WithServerTest, ADeviceThatHasANetworkAgainSpeaksWithTheServerAtOnce) {
    ReachTitle();
    engine::RunSeconds(3);
    world->Command("status 500 x*");
    LogLines log;
    PlayerState::SetMaxLevelCompleted(3);
    // After this long a time of failed requests, the game's next try of its own may be far off.
    engine::RunSeconds(400);
    world->Command("mend");
    // No time has run since "mend", so nothing can have been sent yet.
    EXPECT_EQ(WonOnServer(), 0);
    DeviceManager::instance()->ReachabilityChangedEvent.Invoke(engine::Reachability::LocalNetwork);
    // Three seconds are meant to be too short for a regular new try, so the change of the network
    // has to be what brings the level to the server.
    EXPECT_TRUE(engine::RunUntil([this] { return WonOnServer() == 3; }, 3));
}

// A server can send quests that are wrong in themselves, and they stay on the device.
TEST_F(WithServerTest, AWrongQuestCostsThatQuestAlone) {
    // Each wrong quest breaks in a different place, and "good" stands last, so reading that stops
    // at one of the others would lose it. Its condition 1 > 2 can't come true, which keeps it in
    // progress.
    engine::Files->Write(folder + "/backend/configuration.json", R"({"tree": {"__gs": {"quests": {
        "no target": {"unlock": {"eval": "true"}, "completion": {"a": {"eval": "1", "target": "three"}}},
        "no variable": {"unlock": {"eval": "true"}, "vars": {"goal": {"value": "(1 +"}}},
        "no version": {"unlock": {"eval": "true"}, "rewardsVersion": "new"},
        "no subquest": {"unlock": {"eval": "true"}, "subquests": ["nobody"]},
        "no quest": 5,
        "good": {"unlock": {"eval": "true"}, "completion": {"a": {"eval": "1 > 2"}}}
    }}}})");
    engine::Log->SetOutput(false);
    // The first start receives the quests from the server; the second begins with what the first
    // one left on the device.
    for (int start = 0; start < 2; start++) {
        EnterWorld();
        engine::RunSeconds(5);
        // Has the quests looked at once more, so that the wrong ones get the chance to disturb the
        // good one.
        GlobalEvent->AchievementCheck.Invoke("");
        EXPECT_EQ(ServiceManager::Achievement().GetAchievementState("good"), AchievementState::InProgress) << start;
        Quit();
    }
}

TEST_F(WithServerTest, EachProfileFindsItsOwnProgress) {
    auto* partner = Partner::Appear();
    ReachTitle();
    auto signIn = [&](const std::string& id) {
        partner->SignIn(id);
        auto isThere = [&] {
            // The backend's id is the partner's with "ov" before it, so "A" becomes "ovA". The id
            // alone isn't enough: the profile's progress must have arrived too, which ends the
            // wait for a new player state.
            return ServiceManager::QuboClient().SocialId() == "ov" + id && !MenuManager->WaitForNewPlayerState;
        };
        EXPECT_TRUE(engine::RunUntil(isThere, 60)) << id;
        engine::RunSeconds(5);
    };
    signIn("A");
    PlayerState::SetMaxLevelCompleted(3);
    // What the server hasn't heard of yet isn't lost by the change either.
    world->Command("lose x*");
    engine::RunSeconds(2);
    PlayerState::SetMaxLevelCompleted(4);
    engine::RunSeconds(2);
    // Asks the partner directly, because the change can't be completed while requests are lost and
    // signIn would wait for it in vain. It is called for B again after "mend".
    partner->SignIn("B");
    engine::RunSeconds(2);
    world->Command("mend");
    signIn("B");
    // B is new and must not take over anything of A's 4 levels.
    EXPECT_EQ(PlayerState::MaxLevelCompleted(), 0);
    PlayerState::SetMaxLevelCompleted(1);
    engine::RunSeconds(3);
    signIn("A");
    // Level 4 was reached while the server couldn't be heard, just before the change, and still
    // belongs to A.
    EXPECT_EQ(PlayerState::MaxLevelCompleted(), 4);
    signIn("B");
    EXPECT_EQ(PlayerState::MaxLevelCompleted(), 1);
}

// Whoever plays too early loses what was played when the progress comes.
TEST_F(WithServerTest, AKillInTheMiddleOfASwitchKeepsTheTitleClosed) {
    // Asked for anew at each use, because BeginAnew lies between the uses and a kept reference
    // would belong to the game before it.
    auto client = []() -> auto& { return ServiceManager::QuboClient(); };
    auto canPlay = [] { return !MenuManager->WaitForNewPlayerState; };
    // The partner has to be there before the title loads. The caller takes the new pointer each
    // time, as the old partner belongs to the ended game.
    auto begin = [&] {
        auto* partner = Partner::Appear();
        ReachTitle();
        return partner;
    };
    auto* partner = begin();
    partner->SignIn("A");
    ASSERT_TRUE(engine::RunUntil(canPlay, 30));
    PlayerState::SetMaxLevelCompleted(3);
    engine::RunSeconds(5);

    // The game is killed at two moments of the same switch. In the first round the requests are
    // lost from the beginning, in the second only when the sign-in of B is already under way.
    for (bool hasLeft : {false, true}) {
        SCOPED_TRACE(hasLeft);
        if (!hasLeft) world->Command("lose x*");
        partner->SignIn("B");
        // An empty id marks the time between the profiles, when A has been left and B isn't known
        // yet.
        ASSERT_TRUE(engine::RunUntil([&] { return client().SocialId().empty(); }, 5));
        if (hasLeft) {
            ASSERT_TRUE(engine::RunUntil([&] { return !client().IsSocialConfirmed(); }, 30));
            world->Command("lose x*");
            // The id of B is there, but with requests lost its progress can't follow, so the kill
            // falls between the two.
            ASSERT_TRUE(engine::RunUntil([&] { return client().SocialId() == "ovB"; }, 5));
        }
        engine::RunSeconds(1);
        BeginAnew();

        partner = begin();
        engine::RunSeconds(5);
        // The wait for the player's state has to survive the restart; otherwise the title would
        // let the player in with the wrong progress.
        EXPECT_FALSE(canPlay());
        world->Command("mend");
        partner->SignIn("B");
        ASSERT_TRUE(engine::RunUntil(canPlay, 400));
        EXPECT_EQ(client().SocialId(), "ovB");
        EXPECT_EQ(PlayerState::MaxLevelCompleted(), 0);
        // Checks that A kept its 3 levels, and also leaves A signed in, which is where the second
        // round of the loop starts.
        partner->SignIn("A");
        ASSERT_TRUE(engine::RunUntil([&] { return canPlay() && client().SocialId() == "ovA"; }, 60));
        EXPECT_EQ(PlayerState::MaxLevelCompleted(), 3);
    }
}

// What a new player does, with each thing that comes up answered in the simplest way.
TEST_F(WithServerTest, FromTheTitleThroughFiveLevelsWithTheSampleConfiguration) {
    // The configuration has to lie in the backend's folder before the game starts and asks for it.
    std::filesystem::create_directories(folder + "/backend");
    std::filesystem::copy(SourceDir("/backend/configuration.json"), folder + "/backend/configuration.json");
    ReachTitle();
    LocalConfig::instance()->SkipFTUE = true;
    *LevelPlayer::PlaysAll = true;
    Press(GameConst::Menu_MainMenu, "Play");
    double lastWin = engine::Time->RealTime();
    int won = 0;
    // One step and one second at a time. The limit of 900 seconds starts again with each win, so a
    // stuck game is noticed at the level where it happens, with the action that holds it up.
    while (won < 5) {
        GoOn();
        engine::RunSeconds(1);
        if (PlayerState::MaxLevelCompleted() > won) {
            won = PlayerState::MaxLevelCompleted();
            lastWin = engine::Time->RealTime();
        }
        ASSERT_LT(engine::Time->RealTime() - lastWin, 900)
            << "after level " << won << ": " << GameManager->TopActionName();
    }
    EXPECT_TRUE(engine::RunUntil([&] { return WonOnServer() == 5; }, 30));
    EXPECT_TRUE(ServiceManager::QuboClient().QuestManager()->GetQuestState("wins_1")) << "the game's feats";
}

// The sample configuration opens it. Each level brings some yarn, and each full catwalk a crate.
TEST_F(WithServerTest, ACatwalkLeadsFromLevelToLevelToNewClothes) {
    BeginOnAFriday();
    std::filesystem::create_directories(folder + "/backend");
    std::filesystem::copy(SourceDir("/backend/configuration.json"), folder + "/backend/configuration.json");
    EnterWorld();
    LocalConfig::instance()->SkipFTUE = true;
    PlayerState::TutorialCompleted(GameConst::TUTORIAL_FashionIntro_7, true, false);
    PlayerState::SetMaxLevelCompleted(19);
    EXPECT_TRUE(engine::RunUntil([] { return bool(GoldGuiseEvent::Get()); }, 5)) << "the golden lion comes, too";
    // Only the catwalk runs.
    auto& config = GameConfig::instance();
    // Switched off only now, after the server's configuration has arrived, as it would fill these
    // again. LoadData and InitScheduledEvents below then work from what is left.
    config.ProgressionEvents.SetContent(nullptr);
    config.FirstWinEvents.SetContent(nullptr);
    config.WinStreakEvents.SetContent(nullptr);
    config.SpiritChest.SetContent(nullptr);
    config.Events->Collection.Events.clear();
    config.Events->GoldGuise.Events.clear();
    auto& events = ServiceManager::SocialEventsManager();
    events.LoadData();
    events.InitScheduledEvents();
    ASSERT_TRUE(engine::RunUntil([] { return CatwalkEvent::instance()->IsActive(); }, 5));
    *LevelPlayer::PlaysAll = true;
    auto isOver = [this] {
        // Short ones.
        if (ServiceManager::WorldTouch().IsWorldIdle()) PlayerState::SetMaxLevelCompleted(2);
        // What the catwalk shows is dealt with first; GoOn doesn't know its menus and would wait
        // behind them.
        if (!LooksAtCatwalk()) GoOn();
        // Time runs inside the condition itself, so each check moves the game on by a second after
        // its step.
        engine::RunSeconds(1);
        return !CatwalkEvent::instance()->IsActive();
    };
    EXPECT_TRUE(engine::RunUntil(isOver, 3000)) << GameManager->TopActionName();
    EXPECT_EQ(CatwalkEvent::instance()->GetAvailableRewards().size(), 1u);
}

TEST_F(WithServerTest, ARaceHasFourRivals) {
    std::filesystem::copy_file(SourceDir("/backend/events.json"), folder + "/backend/events.json");
    ReachTitle();
    auto& client = ServiceManager::QuboClient();
    std::string race;
    std::size_t runners = 0;
    auto fail = [](const gs::APIError& error) { ADD_FAILURE() << error.Message(); };
    // The answers come in two stages: enter takes the first event's key and asks for its group,
    // and count then reads the group's users. The captured locals live on because RunUntil waits
    // in the same function.
    auto count = [&](const gs::data::Dictionary& answer) {
        runners = gs::data::Data::Get<gs::data::Dictionary>(answer, "group.users").Count();
    };
    auto enter = [&](const gs::data::Dictionary& answer) {
        auto events = gs::data::Data::Get<gs::data::Dictionary>(answer, "events");
        race = (*events.begin()).key;
        client.GetPVPGroup(race, engine::Nobody, count, fail);
    };
    client.GetPVPEvents(engine::Nobody, enter, fail);
    // runners stays 0 until the second answer is in, so a failed request ends in the time limit.
    EXPECT_TRUE(engine::RunUntil([&] { return runners > 0; }, 20));
    EXPECT_EQ(runners, 5u) << "four rivals and the player";
}

TEST_F(WithServerTest, ALevelIsPlayedAsItShipsWhenItsChangesMakeItUnreadable) {
    // Each change puts a wrong kind of value into its level: a text where a width belongs, and a
    // number where goals belong. The second and third level are checked for this below.
    engine::Files->Write(
        folder + "/backend/configuration.json",
        R"({"tree": {"deltaConfigs": {"mt_2": [["BoardModel.TileWidth", "wide"]], "mt_3": [["Goals", 5]]}}})");
    EnterWorld();
    engine::RunSeconds(3);
    // One level completed makes the second the next, which is the one whose width is changed.
    PlayerState::SetMaxLevelCompleted(1);
    LogLines log;
    PlayNextLevel();
    ASSERT_TRUE(engine::RunUntil([] { return BoardUtil::GetLevelDef(); }, 10));
    EXPECT_EQ(BoardUtil::GetLevelDef()->LevelNumber, 2);
    EXPECT_FALSE(log.Take().empty()) << "the changes don't count silently";
    EXPECT_TRUE(InGameRoot::Read(ResourceLevel("mt_2"))) << "nor do they end a path without end";
    EXPECT_FALSE(CurrentLevel("", 3, LevelLocation::MAIN).Goals.empty()) << "the screen before it tells them";
}

TEST_F(WithServerTest, ASettingOfTheServerCountsFromTheNextLevelOn) {
    // Starts with an empty Board, so the speed isn't 3 yet and can be seen to come from the later
    // change.
    engine::Files->Write(folder + "/backend/configuration.json", R"({"tree": {"Board": {}}})");
    EnterWorld();
    engine::RunSeconds(3);
    EXPECT_NE(GameConfig::instance().Board->CascadeSpeed, 3);
    // Remembered before the change, since a higher scene number is the sign that the game has
    // begun anew.
    int scene = engine::SceneNumber();
    engine::Files->Write(folder + "/backend/configuration.json", R"({"tree": {"Board": {"CascadeSpeed": 3}}})");
    // The next request brings it. Then the game begins anew, in a quiet moment and without its title.
    PlayerState::SetValueNow("visits", 1);
    ASSERT_TRUE(engine::RunUntil([=] { return engine::SceneNumber() > scene; }, 30));
    ASSERT_TRUE(Reach(GameState::WORLD, 10));
    EXPECT_EQ(GameConfig::instance().Board->CascadeSpeed, 3);
}

TEST_F(WithServerTest, ADeveloperTriesOutASettingWhileTheGameRuns) {
    using gs::companion::SocketDataReader;
    // Has to come before EnterWorld, because ReachTitle copies it into the environment.
    hasCompanion = true;
    EnterWorld();
    // The tool and the game use the same port, so each gets a local address of its own: 8 for the
    // tool and 7 for the game.
    engine::UdpSocket calls(gs::companion::CompanionSetting::OZM_COMPANION_PORT, OwnAddress(8));
    engine::TcpListener listener(OwnAddress(8));
    // The call over UDP only tells the game where to connect: the tool's address and the port that
    // the listener was given. The orders follow over the TCP connection.
    calls.Send("1234{signature:'companion',id:'connect',ip:'" + OwnAddress(8) +
                   "',port:" + std::to_string(listener.Port()) + "}",
               OwnAddress(7), gs::companion::CompanionSetting::OZM_COMPANION_PORT);
    engine::RunFrames(3);
    auto game = listener.Accept();
    ASSERT_TRUE(game);

    // Read before the first order, because the reset has to bring back exactly this value.
    auto usual = GameConfig::instance().Board->LineBreakerCascadeDelay;
    for (auto [order, delay] : {std::pair(R"({"id":"update","overlay":{"Board":{"LineBreakerCascadeDelay":3}}})", 3.f),
                                {R"({"id":"reset"})", usual}}) {
        game->Send(SocketDataReader::StringToBytesWithPrefix(order));
        engine::RunSeconds(1);
        EXPECT_EQ(GameConfig::instance().Board->LineBreakerCascadeDelay, delay);
    }
}

// From the day on which it begins to the chest for the place.
TEST_F(WithServerTest, WhoHasWonAllLevelsRacesOnAPathWithoutEnd) {
    BeginOnAFriday(); // on Saturdays another such race lasts all day
    for (const char* file : {"/configuration.json", "/events.json"})
        std::filesystem::copy(SourceDir(std::string("/backend") + file), folder + "/backend" + file);
    engine::Chance->Seed(5);
    EnterWorld();
    // The path opens only for somebody with no ordinary level left.
    PlayerState::SetMaxLevelCompleted(GameConfig::MaxPlayableLevel());
    GameConfig::instance().CalendarConfig->Enabled = false;
    world->Command("path 10");
    // With the next answer the game begins anew, and tells of the race.
    PlayerState::SetValueNow("visits", 1);
    // Clears away what stands before the path and then looks again, so it can be asked on each
    // frame until the menu is there.
    auto pathOpens = [] {
        // The golden lion is told of first.
        if (IsOpen(GameConst::Menu_GoldGuiseMenu)) MenuManager->PopMenu(GameConst::Menu_GoldGuiseMenu);
        return IsOpen(GameConst::Menu_EndOfContentPreGameMenu);
    };
    ASSERT_TRUE(ReadUntil(pathOpens, 100)) << GameManager->TopActionName();
    auto path = EndOfContentEvent::Get();
    ASSERT_TRUE(path);
    engine::RunSeconds(2);
    EXPECT_EQ(path->CachedLeaderboard.size(), 5u);
    *LevelPlayer::PlaysAll = true;
    Press(GameConst::Menu_EndOfContentPreGameMenu, "BeginFirst");
    // The same menu opens the path and ends the round. Waiting for the board first keeps the next
    // wait from being satisfied by the menu that was just left.
    ASSERT_TRUE(Reach(GameState::BOARD, 10));
    ASSERT_TRUE(engine::RunUntil([] { return IsOpen(GameConst::Menu_EndOfContentPreGameMenu); }, 600));
    engine::RunSeconds(2);
    EXPECT_GT(path->BestScore(), 0);
    auto* own = FindLocalPlayer(path->CachedLeaderboard);
    ASSERT_TRUE(own);
    // The board may still show the old score and hold the fresh one in NewScore, so the larger of
    // the two is compared with the best.
    EXPECT_EQ(std::max(own->Score, own->NewScore), path->BestScore());
    // The screen closes by itself, and the place is paid.
    int coins = PlayerState::GetCoinCurrency();
    auto chestOpens = [] {
        // New keys may be told of first.
        if (IsOpen(GameConst::OUT_OF_LEVELS_EVENT_POPUP)) MenuManager->PopMenu(GameConst::OUT_OF_LEVELS_EVENT_POPUP);
        return IsOpen(GameConst::Menu_RewardsMenu);
    };
    ASSERT_TRUE(engine::RunUntil(chestOpens, 700));
    EXPECT_GE(PlayerState::GetCoinCurrency(), coins + 200) << "the first place";
    // Once the place is paid the event's score is gone, so it can't be paid a second time.
    EXPECT_FALSE(PlayerState::HasEventScore(path->EventId()));
}

// The clan's event comes up in the world, counts what a level brings, and pays there when its time is over.
TEST_F(WithServerTest, AClanCollectsInLevelsAndIsPaidInTheWorld) {
    std::filesystem::create_directories(folder + "/backend");
    std::filesystem::copy(SourceDir("/backend/events.json"), folder + "/backend/events.json");
    engine::Files->Write(
        folder + "/backend/configuration.json",
        R"({"tree": {"ProgressionEvents": {"Enabled": false}, "SlowAndSteadyEvents": {"Enabled": false}}})");
    // A Tuesday.
    engine::Time->SetStepped(true);
    // The clock is set before the game starts, so the week's event is chosen for this day.
    engine::Time->SetWallTime(1'700'000'000'000);
    EnterWorld();
    PlayerState::SetMaxLevelCompleted(5);
    for (auto known : {GameConst::TUTORIAL_SpiritChestFTUE_1, GameConst::TUTORIAL_TaskButton_1})
        PlayerState::TutorialCompleted(known, true, false);
    ServiceManager::ClanService().Create(ClanModel("", "Hedgehogs"), [](auto&) {});
    engine::RunSeconds(3);
    world->Command("challenge 60");
    // With the next answer the game learns of it.
    PlayerState::SetValueNow("visits", 1);
    auto& challenges = ServiceManager::ChallengeService();
    // Two events are expected, the one just started by command and that of the week.
    ASSERT_TRUE(engine::RunUntil([&] { return challenges.CurrentTeamEvents().size() == 2; }, 60));

    // What a player does who wants to play on, until the menu comes.
    auto goOnTo = [&](const char* menu) {
        // At most 40 steps of a second each, so a screen that nobody answers ends in the failure
        // below. The calendar is handled here because GoOn doesn't know it.
        for (int i = 0; i < 40 && !IsOpen(menu); i++) {
            if (IsOpen(GameConst::Menu_CalendarMenu))
                Press(GameConst::Menu_CalendarMenu, "Today");
            else
                GoOn();
            engine::RunSeconds(1);
        }
        ASSERT_TRUE(IsOpen(menu)) << GameManager->TopActionName();
        engine::RunSeconds(3);
    };
    auto win = [&](int pieces) {
        goOnTo(GameConst::Menu_PregameMenu);
        // With the pregame menu open, GoOn presses its Play button.
        GoOn();
        ASSERT_TRUE(Reach(GameState::BOARD, 10));
        engine::RunSeconds(8);
        // The pieces are reported straight to the events instead of being matched. This has to
        // happen on the board, before the result ends the level.
        for (int i = 0; i < pieces; i++) ServiceManager::SocialEventsManager().Collect("blue");
        ServiceManager::LevelFlow().OnGameFinished(RoundResultType::win, 1000, 3, -1, true);
        engine::RunSeconds(2);
    };
    win(12);
    // That of the week has begun, too.
    for (int i = 0; i < 2; i++) {
        // Each of the two events introduces itself with the same popup, so the first is closed
        // before the second is awaited.
        goOnTo(GameConst::Menu_TeamCollectionEventIntroPopup);
        Press(GameConst::Menu_TeamCollectionEventIntroPopup, "Okay");
        engine::RunSeconds(1);
    }
    // 3,700 seconds are a little more than an hour, which takes the clock past the end of the
    // challenge.
    engine::Time->SetWallTime(engine::Time->WallTime() + 3'700'000);
    // One more level without pieces: it brings the player back into the world, where the finished
    // event is announced.
    win(0);
    goOnTo(GameConst::Menu_EventCompletePopup);
}
}
